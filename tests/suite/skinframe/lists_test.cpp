// Lists with columns: sorted by their headings, with check boxes and columns that keep their
// widths.
#include "tests/platform/windows/test_window.h"
#include "tests/suite/skinframe/plain_frame.h"

using namespace platform::test;

namespace {

// The people of an address book.
class AddressList : public CEListCtrl {
 public:
  explicit AddressList(CWnd* parent) {
    Create(WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_SHOWSELALWAYS, {0, 0, 400, 200}, parent, 1);
    const char* const headings[] = {"Name", "City", "Age"};
    for (int i = 0; i < 3; ++i) InsertColumn(i, headings[i], LVCFMT_LEFT, 100);
  }
  // Appends a row and fills it by the index that InsertItem returns. The first letter of the name
  // is kept as the row's data, which shows later whether data move along when rows are sorted.
  void add(const char* name, const char* city, const char* age) {
    const int row = InsertItem(GetItemCount(), name);
    SetItemText(row, 1, city);
    SetItemText(row, 2, age);
    SetItemData(row, static_cast<DWORD_PTR>(name[0]));
  }
  // Each name is followed by a space, the last one too, so two rows give "Ben Dora ".
  std::string names() {
    std::string all;
    for (int i = 0; i < GetItemCount(); ++i) all += CString(GetItemText(i, 0) + " ");
    return all;
  }
  // The heading's place is relative to the header control, but the click needs a point on the
  // screen.
  void clickHeading(int column) {
    CRect place;
    GetHeaderCtrl()->GetItemRect(column, &place);
    GetHeaderCtrl()->ClientToScreen(&place);
    click(place.CenterPoint());
    pump();
  }
};

class Lists : public testing::Test {
 protected:
  SkinnedProgram program_;
  PlainFrame frame_;
};

}  // namespace

TEST_F(Lists, AClickOnAHeadingSortsAndTheSecondOneTurnsTheOrderAround) {
  AddressList list(&frame_);
  for (const auto& [name, city, age] : {std::tuple("Dora", "Graz", "41"),
                                        {"anna", "Linz", "9"},
                                        {"Carl", "Graz", "41"},
                                        {"Ben", "Wels", "7"}})
    list.add(name, city, age);
  pump();
  list.clickHeading(0);
  EXPECT_EQ("Ben Carl Dora anna ", list.names()) << "by letters, capitals first";
  list.clickHeading(0);
  EXPECT_EQ("anna Dora Carl Ben ", list.names());
  // As texts the ages are ordered 41, 41, 7, 9, which puts anna last. As numbers, 7 would come
  // first and 41 last.
  list.clickHeading(2);
  EXPECT_EQ("anna", list.GetItemText(3, 0)) << "texts, not numbers";
  EXPECT_EQ('a', static_cast<char>(list.GetItemData(3))) << "a row's data go with it";
  savePicture(frame_, "sorted list");
}

TEST_F(Lists, SortingRefusesWhatIsNoRange) {
  AddressList list(&frame_);
  // Refused are an empty list, a column after the last one (they count from 0 to 2) and a range
  // from row 1 to row 1. Only then is a full sort tried, which shows that the same two rows can be
  // sorted.
  EXPECT_FALSE(list.SortTextItems(0, TRUE));
  list.add("Dora", "", "");
  list.add("Ben", "", "");
  EXPECT_FALSE(list.SortTextItems(3, TRUE));
  EXPECT_FALSE(list.SortTextItems(0, TRUE, TRUE, 1, 1));
  EXPECT_TRUE(list.SortTextItems(0, TRUE));
  EXPECT_EQ("Ben Dora ", list.names());
}

TEST_F(Lists, ColumnsKeepTheirWidths) {
  {
    AddressList list(&frame_);
    const int widths[] = {120, 69, 200};
    for (int i = 0; i < 3; ++i) list.SetColumnWidth(i, widths[i]);
    // The widths are stored when the window is destroyed. The block ends this list before a second
    // one reads them back.
    list.DestroyWindow();
  }
  EXPECT_EQ("120,69,200,", AfxGetApp()->GetProfileString("Settings", "Control"));

  AddressList list(&frame_);
  list.LoadColumnWidths();
  EXPECT_EQ(120, list.GetColumnWidth(0));
  EXPECT_EQ(200, list.GetColumnWidth(2));
  EXPECT_NE(69, list.GetColumnWidth(1)) << "too narrow to be kept: as wide as the heading needs";
  // There is no column 3, so no width is stored for it.
  EXPECT_EQ(0, list.GetRegColumnWidth(3));
}

TEST_F(Lists, AClickOnACheckBoxTogglesItOrChecksAllSelectedRows) {
  AddressList list(&frame_);
  list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  // Unlike in a plain CListCtrl, where a new extended style replaces the old one, the second call
  // must add to the first.
  list.SetExtendedStyle(LVS_EX_CHECKBOXES);
  EXPECT_EQ(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES, list.GetExtendedStyle());
  for (const char* name : {"Anna", "Ben", "Carl"}) list.add(name, "", "");
  pump();
  const auto clickBox = [&](int row) {
    CRect place;
    list.GetItemRect(row, &place, LVIR_ICON);
    // The box stands directly left of the icon's place; 8 pixels are half of a box 16 wide.
    CPoint box(place.left - 8, place.CenterPoint().y);
    list.ClientToScreen(&box);
    click(box);
    pump();
  };
  const auto checked = [&] {
    return std::vector{list.GetCheck(0), list.GetCheck(1), list.GetCheck(2)};
  };
  clickBox(1);
  EXPECT_THAT(checked(), testing::ElementsAre(FALSE, TRUE, FALSE));
  clickBox(1);
  EXPECT_THAT(checked(), testing::ElementsAre(FALSE, FALSE, FALSE));
  // Now all rows are selected and none is checked, so a click on the last box has to check all
  // three. The clicks before it changed row 1 alone.
  for (int row = 0; row < 3; ++row) list.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
  clickBox(2);
  EXPECT_THAT(checked(), testing::ElementsAre(TRUE, TRUE, TRUE));
}

TEST_F(Lists, TheSpaceKeyTurnsACheckBoxWhoeverDrawsIt) {
  AddressList list(&frame_);
  for (const char* name : {"Anna", "Ben"}) list.add(name, "", "");
  CImageList boxes;
  boxes.Create(16, 16, ILC_COLOR24 | ILC_MASK, 2, 0);
  // The pictures come from the test and LVS_EX_CHECKBOXES isn't set, so the control doesn't turn
  // the boxes by itself.
  list.SetImageList(&boxes, LVSIL_STATE);
  // State picture 0 means none, 1 is the empty box and 2 the checked one. GetCheck takes one away,
  // so the row starts as FALSE; without a picture it would have no box to turn.
  list.SetItemState(0, INDEXTOSTATEIMAGEMASK(1), LVIS_STATEIMAGEMASK);
  list.SetItemState(0, LVIS_FOCUSED | LVIS_SELECTED, LVIS_FOCUSED | LVIS_SELECTED);
  list.SetFocus();
  for (const BOOL checked : {TRUE, FALSE}) {
    pressKey(VK_SPACE);
    pump();
    EXPECT_EQ(list.GetCheck(0), checked);
  }
}

// Whether something is written below the first row.
static bool hasTextBelow(CListCtrl& list) {
  CRect area;
  list.GetClientRect(&area);
  CClientDC dc(&list);
  // The bottom right corner serves as the background's colour, so nothing may be written there.
  const COLORREF ground = dc.GetPixel(area.right - 1, area.bottom - 1);
  // Starts at 40 to skip the headings and the first row. A list with a single row therefore counts
  // as having no text below.
  for (int y = 40; y < area.bottom; ++y)
    for (int x = 0; x < area.right; ++x)
      if (dc.GetPixel(x, y) != ground) return true;
  return false;
}

TEST_F(Lists, AnEmptyOneSaysWhatBelongsThereUntilItDoes) {
  AddressList list(&frame_);
  list.SetEmptyText("Everybody who writes to you\nis listed here.\nSo far nobody did.");
  // The list has to be painted before its pixels are read, so each change is followed by a pump.
  pump();
  EXPECT_TRUE(hasTextBelow(list));
  list.add("Anna", "Linz", "9");
  pump();
  EXPECT_FALSE(hasTextBelow(list));
  list.DeleteAllItems();
  pump();
  EXPECT_TRUE(hasTextBelow(list));
}
