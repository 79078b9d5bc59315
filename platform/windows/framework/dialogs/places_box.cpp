/*
 * Fills a combo box with the usual places and, below the one nearest to the open folder, an
 * indented item for each folder on the way down to it. Filling adds items and records their
 * folders in step; showPlaces then stores the folders with the box, where chosenPlace looks them
 * up by the selected index. An item shows only a name, so its path comes from that stored list.
 */
#include "platform/windows/framework/dialogs/places_box.h"

#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/front_procedure.h"
#include "platform/windows/framework/dialogs/places.h"

namespace platform {
namespace {

struct Places {
  std::vector<CString> folders;  // by the numbers of the box's items
};
using PlacesBoxes = FrontProcedures<Places>;

// Alters nothing: each message goes on to the box's usual procedure.
LRESULT CALLBACK procedure(HWND box, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto front = PlacesBoxes::instance().at(box, message);
  return CallWindowProc(front.usual, box, message, wParam, lParam);
}

// Empties the box first, so that item numbers and indexes in folders_ both start at 0.
class Filling {
 public:
  explicit Filling(HWND box) : box_(box) { SendMessage(box, CB_RESETCONTENT, 0, 0); }

  void add(const CString& folder, const CString& name, int indent) {
    HIMAGELIST pictures;
    const int picture = pictureOfFolder(folder, pictures);
    if (pictures) SendMessage(box_, CBEM_SETIMAGELIST, 0, pictures.number());
    CString text = name;
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_INDENT;
    // -1 appends at the end, which keeps the item's number equal to its index in folders_.
    item.iItem = -1;
    item.pszText = text.GetBuffer(0);
    item.iImage = item.iSelectedImage = picture;
    item.iIndent = indent;
    SendMessage(box_, CBEM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
    folders_.push_back(folder);
  }
  const std::vector<CString>& folders() const { return folders_; }

 private:
  HWND box_;
  std::vector<CString> folders_;
};

}  // namespace

void showPlaces(HWND box, const CString& openFolder) {
  const std::vector<UsualPlace> places = usualPlaces();
  const UsualPlace* const start = placeAbove(places, openFolder);

  Filling filling(box);
  std::size_t open = 0;
  for (const UsualPlace& place : places) {
    filling.add(place.folder, place.name, 0);
    // Compares addresses, which works because start points into this same vector.
    if (&place != start) continue;
    int indent = 0;
    // For "C:\Work\Old" under "C:\", end goes from 3 to 7 and then 11, adding "Work" with indent 1
    // and "Old" with indent 2. If the place is the open folder itself, nothing is added.
    for (int end = place.folder.GetLength(); end < openFolder.GetLength();) {
      const int next = openFolder.Find('\\', end + 1);
      end = next < 0 ? openFolder.GetLength() : next;
      const CString folder = openFolder.Left(end);
      filling.add(folder, folder.Mid(folder.ReverseFind('\\') + 1), ++indent);
    }
    // The item added last is the open folder. With no place above it, open stays 0 and the first
    // item is selected.
    open = filling.folders().size() - 1;
  }
  PlacesBoxes::instance().put(box, procedure,
                              [&](Places& data) { data.folders = filling.folders(); });
  SendMessage(box, CB_SETCURSEL, open, 0);
}

CString chosenPlace(HWND box) {
  const auto chosen = static_cast<std::size_t>(SendMessage(box, CB_GETCURSEL, 0, 0));
  const Places places = PlacesBoxes::instance().at(box, WM_NULL).data;
  // With no selection CB_ERR turns into a huge unsigned number, so this test also covers that case
  // and gives an empty path.
  return chosen < places.folders.size() ? places.folders[chosen] : CString();
}

}  // namespace platform
