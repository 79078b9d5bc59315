// The class "ComboBoxEx32": a combo box inside, whose items have pictures and steps of indent.
#include <cstring>

#include "platform/kernel/characters.h"
#include "platform/windows/controls/combo/combo_control.h"
#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/common_control_types.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/image_list.h"

namespace platform {

namespace {

// An indent of 3 moves an item 30 pixels to the right.
constexpr int indentStep = 10;
constexpr int pictureGap = 4;

// Stands between a program and an ordinary "ComboBox" that fills its window. The inner box keeps
// the strings and the selection and asks for its rows to be drawn; pictures, indents and the
// program's values are kept here in items_. Messages that add or remove items therefore go through
// insert(), remove() and reset(), which change both sides, while most other CB_ messages are just
// passed on. What the inner box reports goes through command() to the real parent, as if it came
// from this window.
class PictureCombo {
 public:
  explicit PictureCombo(HWND window) : window_(window) {}
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);
  // False: the parent wants the editing to go on.
  bool endEdit(int why);

 private:
  struct Item {
    // I_IMAGENONE is negative, and draw() paints no picture for it.
    int image = I_IMAGENONE;
    int selectedImage = I_IMAGENONE;
    int overlay = 0;
    int indent = 0;
    LPARAM data = 0;
  };

  LRESULT create(const CREATESTRUCT& creation);
  bool isItem(INT_PTR index) const {
    return index >= 0 && index < static_cast<INT_PTR>(items_.size());
  }
  // Does not check the index; ask isItem() first.
  Item& at(INT_PTR index) { return items_[static_cast<std::size_t>(index)]; }
  LRESULT insert(const COMBOBOXEXITEM& item);
  BOOL set(const COMBOBOXEXITEM& item);
  BOOL get(COMBOBOXEXITEM& item);
  static void take(Item& item, const COMBOBOXEXITEM& from);
  LRESULT remove(int index);
  void reset();
  LRESULT notify(UINT code, NMHDR& header);
  void notifyItem(UINT code, int index);
  LRESULT setPictures(HIMAGELIST list);
  int itemHeight() const;
  void makeRoom();
  void draw(const DRAWITEMSTRUCT& draw);
  LRESULT command(int code);
  LRESULT ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return SendMessage(combo_, message, wParam, lParam);
  }

  HWND window_;
  HWND combo_;
  HWND edit_;
  HIMAGELIST pictures_;
  // Entry i belongs to string i of the inner box. Each change of one side must be made to the
  // other at the same place.
  std::vector<Item> items_;
  Item field_;  // beside a text that is no item
  DWORD extended_ = 0;
  bool changed_ = false;  // a person wrote in the field
  // True from the first CBN_SETFOCUS until CBN_KILLFOCUS, so that CBEN_BEGINEDIT is sent once for
  // it.
  bool editing_ = false;
};

// Keys of the field that end its editing, in front of the combo box's own procedure.
LRESULT CALLBACK fieldProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE)) {
    const HWND combo = GetParent(edit);
    const auto owner = ControlTable<PictureCombo>::instance().find(GetParent(combo));
    // While the list is open these keys close it and do not end the editing.
    if (owner && !SendMessage(combo, CB_GETDROPPEDSTATE, 0, 0))
      owner->endEdit(wParam == VK_RETURN ? CBENF_RETURN : CBENF_ESCAPE);
    // The parent may have destroyed the control in answer to CBEN_ENDEDIT.
    if (!IsWindow(edit)) return 0;
  }
  return comboFieldProcedure(edit, message, wParam, lParam);
}

LRESULT PictureCombo::create(const CREATESTRUCT& creation) {
  // The 3 keeps the kind of combo box. CBS_SORT is left out on purpose: a sorted list would place
  // strings elsewhere than items_ does.
  const DWORD kept =
      static_cast<DWORD>(creation.style) &
      (3 | CBS_AUTOHSCROLL | CBS_UPPERCASE | CBS_LOWERCASE | WS_VSCROLL | WS_DISABLED);
  // The box holds the strings itself, so searching and typing work as usual, but it leaves the
  // drawing to draw().
  combo_ = CreateWindowEx(0, "ComboBox", "",
                          kept | WS_CHILD | WS_VISIBLE | WS_VSCROLL | CBS_OWNERDRAWFIXED |
                              CBS_HASSTRINGS | CBS_AUTOHSCROLL,
                          0, 0, creation.cx, creation.cy, window_, HMENU(GetDlgCtrlID(window_)),
                          nullptr, nullptr);
  COMBOBOXINFO info{};
  info.cbSize = sizeof info;
  if (!GetComboBoxInfo(combo_, &info)) return -1;
  ask(WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number());
  // A different handle means that there is an edit. Its procedure is replaced by fieldProcedure(),
  // which ends in comboFieldProcedure() and so keeps the keys for the list working.
  if (info.hwndItem != combo_) {
    edit_ = info.hwndItem;
    SetWindowLongPtr(edit_, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(fieldProcedure));
  }
  // The size stays as given, but setting it again runs WM_WINDOWPOSCHANGING now that combo_
  // exists, and this window takes the inner box's closed height.
  SetWindowPos(window_, nullptr, 0, 0, creation.cx, creation.cy,
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  return 0;
}

// ---- Items --------------------------------------------------------------------------------

void PictureCombo::take(Item& item, const COMBOBOXEXITEM& from) {
  if (from.mask & CBEIF_IMAGE) item.image = from.iImage;
  if (from.mask & CBEIF_SELECTEDIMAGE)
    item.selectedImage = from.iSelectedImage;
  else if ((from.mask & CBEIF_IMAGE) && item.selectedImage == I_IMAGENONE)
    item.selectedImage = from.iImage;
  if (from.mask & CBEIF_OVERLAY) item.overlay = from.iOverlay;
  if (from.mask & CBEIF_INDENT) item.indent = from.iIndent;
  if (from.mask & CBEIF_LPARAM) item.data = from.lParam;
}

LRESULT PictureCombo::insert(const COMBOBOXEXITEM& item) {
  const INT_PTR index = item.iItem == -1 ? static_cast<INT_PTR>(items_.size()) : item.iItem;
  // The position just behind the last item is allowed, a larger one is not.
  if (index != static_cast<INT_PTR>(items_.size()) && !isItem(index)) return -1;
  // A callback marker is no pointer to text and must not reach the inner box; such an item gets an
  // empty string.
  const bool named = (item.mask & CBEIF_TEXT) && item.pszText && item.pszText != LPSTR_TEXTCALLBACK;
  Item made;
  take(made, item);
  // Before the string, because the inner box may ask for drawing during the insertion and draw()
  // looks the item up here.
  items_.insert(items_.begin() + index, made);
  ask(CB_INSERTSTRING, static_cast<WPARAM>(index),
      reinterpret_cast<LPARAM>(named ? item.pszText : ""));
  notifyItem(CBEN_INSERTITEM, static_cast<int>(index));
  return index;
}

BOOL PictureCombo::set(const COMBOBOXEXITEM& item) {
  // Item -1 is the field itself. What a program puts there is not a person's writing, so changed_
  // is cleared.
  if (item.iItem == -1) {
    take(field_, item);
    if ((item.mask & CBEIF_TEXT) && item.pszText) SetWindowText(combo_, item.pszText);
    changed_ = false;
    makeRoom();
    InvalidateRect(combo_, nullptr, TRUE);
    return TRUE;
  }
  if (!isItem(item.iItem)) return FALSE;
  take(at(item.iItem), item);
  if ((item.mask & CBEIF_TEXT) && item.pszText && item.pszText != LPSTR_TEXTCALLBACK) {
    const auto index = static_cast<WPARAM>(item.iItem);
    // A string can be replaced only by deleting and inserting it, which loses the selection; it is
    // set again afterwards. The entry in items_ stays where it is, and the parent gets no insert
    // or delete notification.
    const bool chosen = ask(CB_GETCURSEL) == item.iItem;
    ask(CB_DELETESTRING, index);
    ask(CB_INSERTSTRING, index, reinterpret_cast<LPARAM>(item.pszText));
    if (chosen) ask(CB_SETCURSEL, index);
  }
  InvalidateRect(combo_, nullptr, TRUE);
  return TRUE;
}

BOOL PictureCombo::get(COMBOBOXEXITEM& item) {
  const bool field = item.iItem == -1;
  if (!field && !isItem(item.iItem)) return FALSE;
  const Item& from = field ? field_ : at(item.iItem);
  if ((item.mask & CBEIF_TEXT) && item.pszText && item.cchTextMax > 0) {
    std::string text;
    // The field's text is in the window, not in the list.
    if (field) {
      text = windowText(combo_);
    } else {
      const auto index = static_cast<WPARAM>(item.iItem);
      // A failed length query gives a negative number and is treated as 0. The extra byte is for
      // the ending zero.
      text.resize(static_cast<std::size_t>(std::max<LRESULT>(0, ask(CB_GETLBTEXTLEN, index))) + 1);
      ask(CB_GETLBTEXT, index, reinterpret_cast<LPARAM>(text.data()));
      text.pop_back();
    }
    copyText(text, item.pszText, item.cchTextMax);
  }
  if (item.mask & CBEIF_IMAGE) item.iImage = from.image;
  if (item.mask & CBEIF_SELECTEDIMAGE) item.iSelectedImage = from.selectedImage;
  if (item.mask & CBEIF_OVERLAY) item.iOverlay = from.overlay;
  if (item.mask & CBEIF_INDENT) item.iIndent = from.indent;
  if (item.mask & CBEIF_LPARAM) item.lParam = from.data;
  return TRUE;
}

LRESULT PictureCombo::remove(int index) {
  if (!isItem(index)) return CB_ERR;
  // Sent while the item still exists, so the parent can release what its lParam stands for.
  notifyItem(CBEN_DELETEITEM, index);
  // The parent may have removed items in its answer, and the index could now lie behind the end.
  if (!isItem(index)) return CB_ERR;
  items_.erase(items_.begin() + index);
  return ask(CB_DELETESTRING, static_cast<WPARAM>(index));
}

void PictureCombo::reset() {
  // Goes from the last item to the first and checks each index again, as the parent may shorten
  // the list meanwhile. With no items the condition fails at once.
  for (std::size_t i = items_.size(); i-- > 0;)
    if (isItem(static_cast<INT_PTR>(i))) notifyItem(CBEN_DELETEITEM, static_cast<int>(i));
  items_.clear();
  field_ = {};
  changed_ = false;
  // This also runs on WM_DESTROY, so the inner window is asked only if it exists.
  if (IsWindow(combo_)) ask(CB_RESETCONTENT);
}

// ---- Notifications ------------------------------------------------------------------------

LRESULT PictureCombo::notify(UINT code, NMHDR& header) {
  // The header must be the first member of a larger structure. The parent gets that structure
  // itself, not a copy, and can write its answer into it.
  header = {window_, static_cast<UINT_PTR>(GetDlgCtrlID(window_)), code};
  return SendMessage(GetParent(window_), WM_NOTIFY, header.idFrom,
                     reinterpret_cast<LPARAM>(&header));
}

void PictureCombo::notifyItem(UINT code, int index) {
  // The index must be valid. The values are copied before the parent is called, so it may change
  // items_ freely. The text is not part of the mask.
  NMCOMBOBOXEX told{};
  const Item& item = at(index);
  told.ceItem = {CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_OVERLAY | CBEIF_INDENT | CBEIF_LPARAM,
                 index,
                 nullptr,
                 0,
                 item.image,
                 item.selectedImage,
                 item.overlay,
                 item.indent,
                 item.data};
  notify(code, told.hdr);
}

bool PictureCombo::endEdit(int why) {
  // Nothing to end: there is no edit, or CBEN_BEGINEDIT was not sent.
  if (!edit_ || !editing_) return true;
  NMCBEENDEDIT ended{};
  const std::string text = windowText(edit_);
  ended.fChanged = changed_;
  // Only a text that equals an item's as a whole counts as that item; otherwise this is -1.
  ended.iNewSelection = static_cast<int>(
      ask(CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(text.c_str())));
  copyText(text, ended.szText, sizeof ended.szText);
  ended.iWhy = why;
  // A parent that returns anything but 0 asks to stay in the field.
  return notify(CBEN_ENDEDIT, ended.hdr) == 0;
}

LRESULT PictureCombo::command(int code) {
  NMHDR header{};
  switch (code) {
    case CBN_SETFOCUS:
      if (edit_ && !std::exchange(editing_, true)) notify(CBEN_BEGINEDIT, header);
      break;
    case CBN_KILLFOCUS:
      endEdit(CBENF_KILLFOCUS);
      // Only a lost focus ends the state. After Enter, Escape or opening the list the field still
      // counts as being edited.
      editing_ = false;
      break;
    case CBN_DROPDOWN:
      endEdit(CBENF_DROPDOWN);
      break;
    case CBN_EDITCHANGE:
      // Comes only for a person's typing, since the inner box keeps quiet about texts it sets
      // itself.
      changed_ = true;
      break;
    case CBN_SELCHANGE:
      changed_ = false;
      break;
    default:
      break;
  }
  // The notifications above may have destroyed this window.
  if (!IsWindow(window_)) return 0;
  // Passed on with this window's number and handle, so the parent does not see the inner box.
  return SendMessage(GetParent(window_), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), code),
                     window_.number());
}

// ---- Pictures -----------------------------------------------------------------------------

int PictureCombo::itemHeight() const {
  // The inner box asks for a height while it is still being created, when combo_ is empty; the
  // system font serves then.
  const HFONT font(combo_ ? ask(WM_GETFONT) : 0);
  const HDC screen = GetDC(nullptr);
  const HGDIOBJ before = SelectObject(screen, font ? HGDIOBJ(font) : GetStockObject(SYSTEM_FONT));
  TEXTMETRIC metrics{};
  GetTextMetrics(screen, &metrics);
  // The old font must be back in the context before it is released.
  SelectObject(screen, before);
  ReleaseDC(nullptr, screen);
  int width = 0, height = 0;
  if (pictures_) ImageList_GetIconSize(pictures_, &width, &height);
  // The text gets 2 pixels of air: a font of 13 needs 15, and with pictures 16 high the row
  // becomes 16.
  return std::max<int>(metrics.tmHeight + 2, height);
}

// The field's text begins after the picture.
void PictureCombo::makeRoom() {
  const auto combo = ControlTable<ComboBox>::instance().find(combo_);
  // Without an edit draw() places text and picture itself, and no room has to be kept.
  if (!combo || !edit_) return;
  int width = 0, height = 0;
  if (pictures_ && !(extended_ & (CBES_EX_NOEDITIMAGE | CBES_EX_NOEDITIMAGEINDENT))) {
    ImageList_GetIconSize(pictures_, &width, &height);
    // A picture 16 wide moves the edit by 16 + 4 = 20 pixels; without pictures the room goes back
    // to 0.
    width += pictureGap;
  }
  combo->setPictureRoom(width);
}

LRESULT PictureCombo::setPictures(HIMAGELIST list) {
  const HIMAGELIST before = std::exchange(pictures_, list);
  const int height = itemHeight();
  // Index -1 means the field, index 0 the rows of the list.
  ask(CB_SETITEMHEIGHT, static_cast<WPARAM>(-1), height);
  ask(CB_SETITEMHEIGHT, 0, height + 1);
  makeRoom();
  RECT window;
  GetWindowRect(window_, &window);
  // The size is unchanged, but setting it runs WM_WINDOWPOSCHANGING, which takes over the inner
  // box's new closed height.
  SetWindowPos(window_, nullptr, 0, 0, widthOf(window), heightOf(window),
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  return before.number();
}

void PictureCombo::draw(const DRAWITEMSTRUCT& asked) {
  const bool field = asked.itemState & ODS_COMBOBOXEDIT;
  const bool selected = asked.itemState & ODS_SELECTED;
  const auto index = static_cast<int>(asked.itemID);
  // A copy, because CBEN_GETDISPINFO below lets the parent change items_ while the item is in use.
  // An index of -1 gives field_.
  Item item = isItem(index) ? at(index) : field_;
  const HDC context = asked.hDC;
  RECT area = asked.rcItem;
  // The combo box has already filled the ground of its field, so that is painted again only when
  // selected.
  if (selected || !field) {
    const HBRUSH ground = CreateSolidBrush(GetBkColor(context));
    FillRect(context, &area, ground);
    DeleteObject(ground);
  }
  // Indent belongs to the list only; in the field the item starts at the left.
  if (!field) area.left += item.indent * indentStep;
  const bool showsPicture = pictures_ && !(field && (extended_ & CBES_EX_NOEDITIMAGE));
  if (showsPicture) {
    int width = 0, height = 0;
    ImageList_GetIconSize(pictures_, &width, &height);
    int image = selected || field ? item.selectedImage : item.image;
    // The picture is asked for at each drawing and not remembered, so the parent can change its
    // answer at any time.
    if (image == I_IMAGECALLBACK) {
      NMCOMBOBOXEX wanted{};
      wanted.ceItem.mask = selected || field ? CBEIF_SELECTEDIMAGE : CBEIF_IMAGE;
      wanted.ceItem.iItem = index;
      wanted.ceItem.lParam = item.data;
      notify(CBEN_GETDISPINFO, wanted.hdr);
      image = selected || field ? wanted.ceItem.iSelectedImage : wanted.ceItem.iImage;
    }
    if (image >= 0)
      ImageList_Draw(
          pictures_, image, context, area.left + 1, area.top + (heightOf(area) - height) / 2,
          ILD_TRANSPARENT | (selected ? ILD_SELECTED : 0u) | INDEXTOOVERLAYMASK(item.overlay));
    // Moved even when no picture was drawn, so the texts stay in line with those of other items.
    area.left += width + pictureGap;
  }
  if (field && edit_) return;  // the text is the edit's
  std::string text;
  if (isItem(index)) {
    const auto number = static_cast<WPARAM>(index);
    text.resize(static_cast<std::size_t>(std::max<LRESULT>(0, ask(CB_GETLBTEXTLEN, number))) + 1);
    ask(CB_GETLBTEXT, number, reinterpret_cast<LPARAM>(text.data()));
    text.pop_back();
  }
  area.left += 1;
  SetBkMode(context, TRANSPARENT);
  DrawText(context, text.data(), static_cast<int>(text.size()), &area,
           DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
  if (asked.itemState & ODS_FOCUS) {
    RECT frame = asked.rcItem;
    DrawFocusRect(context, &frame);
  }
}

// ---- Messages -----------------------------------------------------------------------------

LRESULT PictureCombo::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    // The bits are removed from this window only; create() still finds them in the creation data.
    case WM_NCCREATE:  // only the list inside scrolls
      SetWindowLong(
          window_, GWL_STYLE,
          GetWindowLong(window_, GWL_STYLE) & static_cast<LONG>(~DWORD{WS_VSCROLL | WS_HSCROLL}));
      return DefWindowProc(window_, message, wParam, lParam);
    case WM_CREATE:
      return create(*reinterpret_cast<const CREATESTRUCT*>(lParam));
    case WM_DESTROY:
      reset();
      break;
    case WM_WINDOWPOSCHANGING: {
      auto& position = *reinterpret_cast<WINDOWPOS*>(lParam);
      if (!combo_ || (position.flags & SWP_NOSIZE)) break;
      // The inner box gets the full height, keeps it for its open list and shrinks to its field.
      // This window then follows: asked for 200 by 150, it may end up 200 by 24. A simple combo
      // box keeps its height.
      MoveWindow(combo_, 0, 0, position.cx, position.cy, TRUE);
      RECT inner;
      GetWindowRect(combo_, &inner);
      position.cy = heightOf(inner);
      break;
    }
    case WM_MEASUREITEM:
      reinterpret_cast<MEASUREITEMSTRUCT*>(lParam)->itemHeight = static_cast<UINT>(itemHeight());
      return TRUE;
    case WM_DRAWITEM:
      draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
      return TRUE;
    case WM_DELETEITEM:
      return TRUE;
    case WM_COMMAND:
      if (HWND(lParam) == combo_) return command(HIWORD(wParam));
      break;
    // The real parent chooses the colours, as it would for a plain combo box.
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORSTATIC:
      return SendMessage(GetParent(window_), message, wParam, lParam);
    case WM_SETFOCUS:
      SetFocus(combo_);
      return 0;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_ENABLE:
      EnableWindow(combo_, static_cast<BOOL>(wParam));
      return 0;
    case WM_SETFONT:
      ask(message, wParam, lParam);
      // The same pictures again: this recalculates the row height, the room in the field and the
      // window's height for the new font.
      setPictures(pictures_);
      return 0;
    case WM_SETTEXT:
      // A text set by a program is no editing by a person.
      changed_ = false;
      [[fallthrough]];
    case WM_GETTEXT:
    case WM_GETTEXTLENGTH:
    case WM_GETFONT:
    case WM_CUT:
    case WM_COPY:
    case WM_PASTE:
    case WM_CLEAR:
    case WM_UNDO:
      return combo_ ? ask(message, wParam, lParam) : 0;

    case CBEM_INSERTITEM:
      return lParam ? insert(*reinterpret_cast<const COMBOBOXEXITEM*>(lParam)) : -1;
    case CBEM_SETITEM:
      return lParam && set(*reinterpret_cast<const COMBOBOXEXITEM*>(lParam));
    case CBEM_GETITEM:
      return lParam && get(*reinterpret_cast<COMBOBOXEXITEM*>(lParam));
    case CBEM_SETIMAGELIST:
      return setPictures(HIMAGELIST(lParam));
    case CBEM_GETIMAGELIST:
      return pictures_.number();
    case CBEM_GETCOMBOCONTROL:
      return combo_.number();
    case CBEM_GETEDITCONTROL:
      return edit_.number();
    case CBEM_HASEDITCHANGED:
      return changed_;
    case CBEM_GETEXSTYLE:
      return extended_;
    case CBEM_SETEXSTYLE:
    case CBEM_SETEXTENDEDSTYLE: {
      const bool masked = message == CBEM_SETEXTENDEDSTYLE && wParam;
      // Only masked bits change: style 1 with mask 2 and value 2 becomes 3. CBEM_SETEXSTYLE, or a
      // mask of 0, replaces everything.
      const auto mask = masked ? static_cast<DWORD>(wParam) : ~DWORD{0};
      const auto wanted = static_cast<DWORD>(message == CBEM_SETEXSTYLE ? wParam : lParam);
      const DWORD before = std::exchange(extended_, (extended_ & ~mask) | (wanted & mask));
      makeRoom();
      InvalidateRect(combo_, nullptr, TRUE);
      return before;
    }

    case CB_ADDSTRING:
    case CB_INSERTSTRING: {
      COMBOBOXEXITEM item{};
      item.mask = CBEIF_TEXT;
      // An inserted string with index -1 goes to the end as well. With only text in the mask, the
      // item has no picture.
      item.iItem = message == CB_ADDSTRING ? -1 : static_cast<int>(wParam);
      item.pszText = reinterpret_cast<LPSTR>(lParam);
      return insert(item);
    }
    case CB_DELETESTRING:
      return remove(static_cast<int>(wParam));
    case CB_RESETCONTENT:
      reset();
      return CB_OKAY;
    // The program's value lives in items_, so the inner box must not be asked for it.
    case CB_GETITEMDATA:
      return isItem(static_cast<int>(wParam)) ? at(static_cast<int>(wParam)).data : CB_ERR;
    case CB_SETITEMDATA:
      if (!isItem(static_cast<int>(wParam))) return CB_ERR;
      at(static_cast<int>(wParam)).data = lParam;
      return CB_OKAY;
    case CB_SETCURSEL:
    case CB_SELECTSTRING:
      // A choice made by a program replaces what was typed, but the inner box reports no
      // CBN_SELCHANGE for it that could clear this.
      changed_ = false;
      return ask(message, wParam, lParam);
    default:
      // What is left of the combo box messages does not change the number or order of items, so
      // the inner box can answer alone.
      if (message >= CB_GETEDITSEL && message <= CB_INITSTORAGE)
        return ask(message, wParam, lParam);
      break;
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

}  // namespace

void registerComboBoxEx() { registerControl<PictureCombo>(WC_COMBOBOXEX); }

}  // namespace platform
