// List boxes: items in order, what clicks and keys select, what the parent is told.
#include <ctime>

#include "platform/kernel/system.h"
#include "tests/platform/controls/form.h"

namespace {

using Codes = std::vector<int>;

// LB_GETTEXT also writes a closing zero, so one byte more is reserved and then taken off. The
// index must be that of an item: an error of -1 would leave no byte to take off.
std::string itemText(Form& form, int index) {
  std::string text(
      static_cast<std::size_t>(form.send(LB_GETTEXTLEN, static_cast<WPARAM>(index))) + 1, '\0');
  form.send(LB_GETTEXT, static_cast<WPARAM>(index), text.data());
  text.pop_back();
  return text;
}

void fill(Form& form, std::initializer_list<const char*> texts) {
  for (const char* text : texts) form.send(LB_ADDSTRING, 0, text);
}

// Reads up to 100 items and shrinks to the number returned. It is for lists with multiple
// selection; others answer with an error, which is no valid size.
std::vector<int> selected(Form& form) {
  std::vector<int> items(100);
  items.resize(static_cast<std::size_t>(
      form.send(LB_GETSELITEMS, items.size(), reinterpret_cast<LPARAM>(items.data()))));
  return items;
}

// A point in client coordinates, 20 from the left side of the item and halfway down. The item must
// be in view for a click to meet it.
POINT middleOf(Form& form, int index) {
  RECT area{};
  form.send(LB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&area));
  return {area.left + 20, (area.top + area.bottom) / 2};
}

TEST(ListBox, KeepsStringsSortedAndFindsThem) {
  Form form("ListBox", LBS_NOTIFY | LBS_SORT, 150, 100);
  fill(form, {"modem", "Cable", "dsl", "  trailing  "});
  // Blanks at the start are kept and sort before letters, and case does not count: Cable, dsl,
  // modem.
  EXPECT_EQ(itemText(form, 0), "  trailing  ");
  EXPECT_EQ(itemText(form, 1), "Cable");
  EXPECT_EQ(itemText(form, 3), "modem");
  EXPECT_EQ(form.send(LB_FINDSTRING, static_cast<WPARAM>(-1), "MO"), 3);
  EXPECT_EQ(form.send(LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), "MO"), LB_ERR);
  // The search starts after item 3, the last one, and has to go round to the beginning to find 2.
  EXPECT_EQ(form.send(LB_FINDSTRINGEXACT, 3, "DSL"), 2);
  // The value belongs to the item, not to the index: when item 0 goes, dsl moves from 2 to 1 and
  // takes 42 along.
  form.send(LB_SETITEMDATA, 2, 42);
  form.send(LB_DELETESTRING, 0);
  EXPECT_EQ(form.send(LB_GETITEMDATA, 1), 42);
  EXPECT_EQ(form.send(LB_GETCOUNT), 3);
}

TEST(ListBox, ClicksAndKeysSelectOneItem) {
  Form form("ListBox", LBS_NOTIFY, 150, 100);
  fill(form, {"Paris", "London", "Lisbon", "Rome"});
  form.click(middleOf(form, 1));
  EXPECT_EQ(form.send(LB_GETCURSEL), 1);
  EXPECT_EQ(form.takeCodes(), Codes{LBN_SELCHANGE});
  form.press(VK_DOWN);
  EXPECT_EQ(form.send(LB_GETCURSEL), 2);
  EXPECT_EQ(form.takeCodes(), Codes{LBN_SELCHANGE});
  form.type("r");
  EXPECT_EQ(form.send(LB_GETCURSEL), 3);
  // The search goes on from Rome and round to the top, so it meets London before Lisbon.
  form.type("l");
  EXPECT_EQ(form.send(LB_GETCURSEL), 1) << "nothing begins with \"rl\"";
  form.send(LB_SETCURSEL, 0);
  form.codes.clear();
  POINT place = middleOf(form, 2);
  ClientToScreen(form.control, &place);
  test::doubleClick(place);
  test::pump();
  // The first press changes the selection from 0 to 2, the second tells of the double click
  // without another change.
  EXPECT_EQ(form.takeCodes(), (Codes{LBN_SELCHANGE, LBN_DBLCLK}));
  form.send(LB_DELETESTRING, 2);
  // The selected item itself is deleted, and Rome, which moves into its place, does not inherit
  // the selection.
  EXPECT_EQ(form.send(LB_GETCURSEL), LB_ERR);
}

TEST(ListBox, ExtendedSelectionFollowsShiftAndControl) {
  Form form("ListBox", LBS_NOTIFY | LBS_EXTENDEDSEL, 150, 150);
  fill(form, {"a", "b", "c", "d", "e", "f"});
  form.click(middleOf(form, 1));
  // The key is held around the click, since the click itself takes no modifiers. The plain click
  // on 1 set the anchor, so Shift selects from 1 to 3.
  test::holdKey(VK_SHIFT);
  form.click(middleOf(form, 3));
  test::releaseKey(VK_SHIFT);
  EXPECT_EQ(selected(form), (std::vector<int>{1, 2, 3}));
  test::holdKey(VK_CONTROL);
  // Control turns single items over: 2 was selected and goes, 5 was not and comes.
  form.click(middleOf(form, 2));
  form.click(middleOf(form, 5));
  test::releaseKey(VK_CONTROL);
  EXPECT_EQ(selected(form), (std::vector<int>{1, 3, 5}));
  // Without a modifier Home drops the old selection and sets the anchor at 0, from which Shift and
  // Down extend.
  form.press(VK_HOME);
  form.press(VK_DOWN, test::shift);
  EXPECT_EQ(selected(form), (std::vector<int>{0, 1}));
  POINT from = middleOf(form, 2), to = middleOf(form, 4);
  ClientToScreen(form.control, &from);
  ClientToScreen(form.control, &to);
  // A drag without modifiers starts a new selection at the pressed item and extends it to the one
  // under the mouse.
  test::moveMouse(from);
  test::pressMouse();
  test::moveMouse(to);
  test::releaseMouse();
  test::pump();
  EXPECT_EQ(selected(form), (std::vector<int>{2, 3, 4}));
}

TEST(ListBox, TheParentMeasuresAndDrawsItems) {
  std::vector<UINT> drawn;
  int deleted = 0;
  const auto parent = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
    if (message == WM_MEASUREITEM) {
      auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
      // The item with data 7 is twice as high as the others, so a list that took one height for
      // all would fail below.
      item.itemHeight = item.itemData == 7 ? 40 : 20;
      return TRUE;
    }
    if (message == WM_DRAWITEM) {
      const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
      drawn.push_back(item.itemID);
      EXPECT_EQ(item.rcItem.bottom - item.rcItem.top, item.itemData == 7 ? 40 : 20);
      return TRUE;
    }
    deleted += message == WM_DELETEITEM;
    return {};
  };
  // Of the 84 pixels the edge takes two above and two below. The 80 left hold exactly the items of
  // 20, 40 and 20.
  Form form("ListBox", LBS_NOTIFY | LBS_OWNERDRAWVARIABLE | WS_VSCROLL, 150, 84, "", parent);
  // An owner-drawn list without LBS_HASSTRINGS keeps the value itself as the item's data instead
  // of reading a string.
  for (const LPARAM data : {5, 7, 5, 5, 5}) form.send(LB_ADDSTRING, 0, data);
  // Drops what was drawn before, so that just the painting forced by the next line is counted.
  drawn.clear();
  UpdateWindow(form.control);
  EXPECT_EQ(drawn, (std::vector<UINT>{0, 1, 2}));
  // Item 1 reaches from 20 to 60, so 55 is still in it; rows of equal height would give 2.
  EXPECT_EQ(LOWORD(static_cast<DWORD>(form.send(LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 55)))), 1);
  // Without strings the search compares the data.
  EXPECT_EQ(form.send(LB_FINDSTRING, static_cast<WPARAM>(-1), LPARAM{7}), 1);
  form.send(LB_RESETCONTENT);
  EXPECT_EQ(deleted, 5);
}

TEST(ListBox, TheScrollBarComesWhenItIsNeeded) {
  Form form("ListBox", LBS_NOTIFY | WS_VSCROLL, 150, 100);
  const auto hasBar = [&] {
    // The style bit itself comes and goes with the bar, although the list was created with it.
    return (GetWindowLong(form.control, GWL_STYLE) & static_cast<LONG>(WS_VSCROLL)) != 0;
  };
  fill(form, {"a", "b", "c"});
  EXPECT_FALSE(hasBar());
  for (int i = 0; i < 20; ++i) fill(form, {"more"});
  EXPECT_TRUE(hasBar());
  form.press(VK_END);
  const int top = static_cast<int>(form.send(LB_GETTOPINDEX));
  EXPECT_GT(top, 10);
  EXPECT_EQ(GetScrollPos(form.control, SB_VERT), top);
  // Only whole items show.
  RECT client;
  GetClientRect(form.control, &client);
  // The list makes itself lower until its client area is a multiple of the item height, so no item
  // is cut at the bottom.
  EXPECT_EQ(client.bottom % form.send(LB_GETITEMHEIGHT), 0);
}

TEST(ListBox, ShowsWhatIsLeftAfterChangesOutOfSight) {
  Form form("ListBox", LBS_NOTIFY | WS_VSCROLL, 150, 100);
  for (int i = 0; i < 20; ++i) form.send(LB_ADDSTRING, 0, std::to_string(i).c_str());
  EXPECT_TRUE(isUpToDate(form.window)) << "the bar tells how many there are";
  // Asks for more than can be: the list stops where the last page is full. Deleting the last item
  // then leaves a gap unless the view moves up by one.
  form.send(LB_SETTOPINDEX, 19);
  test::pump();
  form.send(LB_DELETESTRING, 19);
  EXPECT_TRUE(isUpToDate(form.window)) << "the items above moved down";
}

TEST(ListBox, TakesManyStringsWithoutAPause) {
  Form form("ListBox", LBS_NOTIFY | LBS_SORT | WS_VSCROLL, 150, 100);
  constexpr int many = 20000;
  const std::clock_t start = std::clock();  // the processor's, for other tests run beside this one
  // A fixed start gives the same strings in each run, in no order, so most of them go in somewhere
  // in the middle of the sorted list.
  unsigned random = 1;
  char text[20];
  for (int i = 0; i < many; ++i) {
    random = random * 1103515245 + 12345;
    snprintf(text, sizeof text, "%08X", random);
    form.send(LB_ADDSTRING, 0, text);
  }
  const double time = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
  EXPECT_LT(time, 5) << "seconds";
  RecordProperty("Milliseconds", static_cast<int>(time * 1000));
  EXPECT_EQ(form.send(LB_GETCOUNT), many);
  // Looks at about two hundred neighbouring pairs instead of all, which keeps the check short.
  // Equal neighbours are allowed.
  for (int i = 1; i < many; i += 97)
    ASSERT_LE(lstrcmpi(itemText(form, i - 1).c_str(), itemText(form, i).c_str()), 0);
}

}  // namespace
