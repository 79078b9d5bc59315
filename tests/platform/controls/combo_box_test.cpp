// Combo boxes: the order of what they tell, their inner windows, pictures of items.
#include "platform/windows/manager/input/input.h"
#include "tests/platform/controls/form.h"

namespace {

using Codes = std::vector<int>;

// Fetches the rectangles and inner windows of a combo box. On failure the test is marked as failed
// but goes on, with a record of zeros apart from its size.
COMBOBOXINFO partsOf(HWND combo) {
  COMBOBOXINFO info{};
  info.cbSize = sizeof info;
  EXPECT_TRUE(GetComboBoxInfo(combo, &info));
  return info;
}

// A combo box with four items, numbered 0 to 3, and a note of the codes that it tells its parent.
// The codes are cleared once it is filled, so a test sees only what its own steps cause.
struct Combo : Form {
  explicit Combo(DWORD style, TestWindow::Handler handler = {})
      : Form("ComboBox", style | WS_VSCROLL, 150, 120, "", std::move(handler)) {
    for (const char* text : {"Home", "Office", "Hotel", "New Profile..."})
      send(CB_ADDSTRING, 0, text);
    codes.clear();
  }
  // The middle of the arrow button, in the combo box's own coordinates, as click() expects by
  // default.
  POINT button() {
    const RECT area = partsOf(control).rcButton;
    return {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  }
  // The list is a window of its own, so the point is in the list's coordinates and the list is
  // passed along. The item must be scrolled into view, or the click lands elsewhere.
  void clickItem(int index) {
    const HWND list = partsOf(control).hwndList;
    RECT area{};
    SendMessage(list, LB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&area));
    click({20, (area.top + area.bottom) / 2}, list);
  }
};

// By this order programs tell a chosen item from one that the arrow keys pass over.
TEST(ComboBox, AChoiceInTheOpenListClosesItBeforeTheSelectionChanges) {
  Combo combo(CBS_DROPDOWNLIST);
  combo.click(combo.button());
  EXPECT_EQ(combo.takeCodes(), Codes{CBN_DROPDOWN});
  EXPECT_TRUE(combo.send(CB_GETDROPPEDSTATE));
  combo.clickItem(2);
  EXPECT_EQ(combo.takeCodes(), (Codes{CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
  EXPECT_EQ(combo.send(CB_GETCURSEL), 2);
  EXPECT_EQ(windowText(combo.control), "Hotel");
  // With the list closed, an arrow key changes the selection at once. No CBN_SELENDOK comes before
  // it, and that is the difference from a chosen item.
  combo.press(VK_DOWN);
  EXPECT_EQ(combo.takeCodes(), Codes{CBN_SELCHANGE});
  EXPECT_EQ(combo.send(CB_GETCURSEL), 3);
}

TEST(ComboBox, TheFieldFollowsAfterTheProgramWasTold) {
  std::string textWhenTold;
  // Declared before the combo box because the handler refers to it, and set once the box exists.
  // The handler reads it only on CBN_SELCHANGE, which the test first causes after that.
  HWND control;
  Combo combo(CBS_DROPDOWN, [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
    if (message == WM_COMMAND && HIWORD(wParam) == CBN_SELCHANGE)
      textWhenTold = windowText(control);
    return {};
  });
  control = combo.control;
  combo.send(CB_SETCURSEL, 0);
  EXPECT_TRUE(combo.codes.empty()) << "a program's choice isn't told";
  combo.press(VK_F4);
  combo.press(VK_DOWN);
  combo.press(VK_RETURN);
  EXPECT_EQ(combo.takeCodes(), (Codes{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
  // At the time of the notice the field still shows the old item. A program that needs the new
  // text must take it from the list, by the current selection.
  EXPECT_EQ(textWhenTold, "Home");
  EXPECT_EQ(windowText(control), "Office");
}

TEST(ComboBox, EscapeAndAClickElsewhereKeepTheChoice) {
  Combo combo(CBS_DROPDOWNLIST);
  combo.send(CB_SETCURSEL, 1);
  combo.press(VK_F4);
  combo.press(VK_DOWN);
  // The arrow key had moved the mark from item 1 to item 2 in the open list. Escape drops that
  // move, so the selection at the end is still 1.
  combo.press(VK_ESCAPE);
  EXPECT_EQ(combo.takeCodes(), (Codes{CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP}));
  combo.click(combo.button());
  // This point belongs to the parent and lies below the open list, so it counts as a click
  // elsewhere.
  combo.click({100, 250}, combo.window);
  EXPECT_FALSE(combo.send(CB_GETDROPPEDSTATE));
  EXPECT_EQ(combo.takeCodes(), (Codes{CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP}));
  EXPECT_EQ(combo.send(CB_GETCURSEL), 1);
}

TEST(ComboBox, TheOpenListScrollsWithItsBar) {
  Combo combo(CBS_DROPDOWNLIST);
  for (int i = 0; i < 40; ++i) combo.send(CB_ADDSTRING, 0, "Another place");
  combo.click(combo.button());
  const HWND list = partsOf(combo.control).hwndList;
  RECT area;
  // The rectangle is in screen coordinates, so the free click function is used, not the form's
  // own. Six points in from the lower right corner is the bar's down arrow, and one click scrolls
  // by one item.
  GetWindowRect(list, &area);
  test::click({area.right - 6, area.bottom - 6});
  test::pump();
  EXPECT_EQ(combo.send(CB_GETTOPINDEX), 1);
  EXPECT_TRUE(combo.send(CB_GETDROPPEDSTATE));
  // The first item is now out of sight, and item 2 stands in the second row. The choice must
  // follow the scrolled rows.
  combo.clickItem(2);
  EXPECT_FALSE(combo.send(CB_GETDROPPEDSTATE));
  EXPECT_EQ(combo.send(CB_GETCURSEL), 2);
}

TEST(ComboBox, WritingTellsAndAProgramsTextDoesNot) {
  Combo combo(CBS_DROPDOWN | CBS_AUTOHSCROLL);
  const HWND edit = partsOf(combo.control).hwndItem;
  EXPECT_EQ(GetFocus(), edit);
  SetWindowText(combo.control, "Office");
  EXPECT_TRUE(combo.codes.empty());
  // The cursor goes behind the text first, so that the letter makes "Offices". No item has that
  // text, and the selection is gone.
  combo.press(VK_END);
  combo.type("s");
  EXPECT_EQ(combo.takeCodes(), (Codes{CBN_EDITUPDATE, CBN_EDITCHANGE}));
  EXPECT_EQ(windowText(combo.control), "Offices");
  EXPECT_EQ(combo.send(CB_GETCURSEL), CB_ERR);
  combo.send(CB_SETCURSEL, 1);
  // Deleting the selected item leaves no selection; its neighbour doesn't take over.
  combo.send(CB_DELETESTRING, 1);
  EXPECT_EQ(combo.send(CB_GETCURSEL), CB_ERR);
}

TEST(ComboBox, ItsHeightIsThatOfTheFieldAndTheListKeepsTheRest) {
  Combo combo(CBS_DROPDOWNLIST);
  RECT window, open;
  GetWindowRect(combo.control, &window);
  EXPECT_EQ(window.bottom - window.top, 21);
  combo.send(CB_GETDROPPEDCONTROLRECT, 0, reinterpret_cast<LPARAM>(&open));
  // The 120 points asked for at creation are the field and the open list together, while the
  // window itself is just the 21 of the field.
  EXPECT_EQ(open.bottom - open.top, 120);
  MoveWindow(combo.control, 10, 10, 180, 200, TRUE);
  GetWindowRect(combo.control, &window);
  EXPECT_EQ(window.bottom - window.top, 21);
  // One that is made as high as another's field opens all the same.
  Form low("ComboBox", CBS_DROPDOWNLIST, 150, 21);
  for (int i = 0; i < 5; ++i) low.send(CB_ADDSTRING, 0, "provider.example");
  low.press(VK_F4);
  GetClientRect(partsOf(low.control).hwndList, &open);
  // A height of 21 leaves nothing for the list, so it grows to fit its five items. The client area
  // starts at 0, and its bottom is therefore its height.
  EXPECT_EQ(open.bottom, 5 * low.send(CB_GETITEMHEIGHT));
}

TEST(ComboBox, ExtendedItemsHavePicturesDataAndText) {
  Form form("ComboBoxEx32", CBS_DROPDOWN | WS_VSCROLL, 200, 150);
  // The wrapper gives up the scroll bar style, which would otherwise put a bar on the outer window
  // instead of the list.
  EXPECT_FALSE(GetWindowLong(form.control, GWL_STYLE) & static_cast<LONG>(WS_VSCROLL));
  const HIMAGELIST pictures = ImageList_Create(16, 16, ILC_COLOR32 | ILC_MASK, 2, 1);
  form.send(CBEM_SETIMAGELIST, 0, static_cast<LPARAM>(pictures.number()));
  // Returns the index that the item got. An index of -1 appends, any other moves the later items
  // down: "Drafts" goes in at 1 and pushes "Sent" to 2.
  const auto insert = [&](int index, const char* text, LPARAM data) {
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_LPARAM | CBEIF_INDENT;
    item.iItem = index;
    item.pszText = const_cast<char*>(text);
    item.lParam = data;
    return form.send(CBEM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
  };
  EXPECT_EQ(insert(-1, "Inbox", 10), 0);
  EXPECT_EQ(insert(-1, "Sent", 30), 1);
  EXPECT_EQ(insert(1, "Drafts", 20), 1);
  EXPECT_EQ(form.send(CB_GETITEMDATA, 2), 30);
  // A start of -1 searches from the first item, and upper and lower case count as the same.
  EXPECT_EQ(form.send(CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), "sent"), 2);
  form.send(CB_SETCURSEL, 1);
  EXPECT_EQ(windowText(form.control), "Drafts");
  // A choice made by the program doesn't count as an edit; the typed letter below does.
  EXPECT_FALSE(form.send(CBEM_HASEDITCHANGED));
  const HWND edit(form.send(CBEM_GETEDITCONTROL));
  EXPECT_EQ(GetFocus(), edit);
  form.codes.clear();
  form.type("x");
  EXPECT_TRUE(form.send(CBEM_HASEDITCHANGED));
  EXPECT_EQ(form.takeCodes(), (Codes{CBN_EDITUPDATE, CBN_EDITCHANGE}));
  form.send(CB_DELETESTRING, 0);
  // With "Inbox" gone the data moves up along with its item, so "Drafts" and its 20 are now first.
  EXPECT_EQ(form.send(CB_GETITEMDATA, 0), 20);
  form.send(CB_RESETCONTENT);
  EXPECT_EQ(form.send(CB_GETCOUNT), 0);
  ImageList_Destroy(pictures);
}

}  // namespace
