// Tips for windows that know nothing of them.
#include "tests/platform/controls/common.h"

using namespace platform::test;

namespace {

// The empty string stands both for a hidden window and for one without a current tool, so a caller
// can't tell the two apart.
std::string shownTip(HWND tips) {
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  char text[80]{};
  tool.lpszText = text;
  if (!IsWindowVisible(tips) ||
      !SendMessage(tips, TTM_GETCURRENTTOOL, 0, reinterpret_cast<LPARAM>(&tool)))
    return "";
  // TTM_GETCURRENTTOOL fills in the structure and may have left another pointer here, so the
  // buffer is set again before the text is asked for.
  tool.lpszText = text;
  SendMessage(tips, TTM_GETTEXT, 0, reinterpret_cast<LPARAM>(&tool));
  return text;
}

// What the control says about the place, once it says something.
std::string tipAt(Board& board, UINT getTips, POINT client) {
  const HWND tips(board.send(getTips));
  SendMessage(tips, TTM_SETDELAYTIME, TTDT_INITIAL, 10);
  ClientToScreen(board.control, &client);
  // The pointer first goes elsewhere and the queue is emptied, so that the next move enters the
  // place anew even if the pointer was resting there.
  moveMouse({650, 450});
  pump();
  moveMouse(client);
  pumpUntil([&] { return IsWindowVisible(tips); });
  return shownTip(tips);
}

}  // namespace

TEST(Tooltips, WatchAWindowByThemselvesAndShowNothingWithoutText) {
  Board form("Edit", 0, {100, 20});
  // TTS_ALWAYSTIP shows the tip over an inactive window too, so this test, unlike the others,
  // activates nothing.
  const HWND tips = CreateWindowEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0,
                                   form.window, nullptr, nullptr, nullptr);
  SendMessage(tips, TTM_SETDELAYTIME, TTDT_INITIAL, 10);
  SendMessage(tips, TTM_SETMAXTIPWIDTH, 0, 100);
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  // uId holds a window handle here, and TTF_SUBCLASS lets the tip see that window's mouse messages
  // without anybody passing them on.
  tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
  tool.hwnd = form.window;
  tool.uId = form.control.number();
  tool.lpszText = LPSTR_TEXTCALLBACK;
  SendMessage(tips, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
  std::string text;
  int asked = 0;
  // text and asked are captured by reference, so what is put into text later is the answer to the
  // next question.
  form.answers[TTN_NEEDTEXT] = [&](NMHDR& notice) {
    // TTN_NEEDTEXT is -520, whose low word is 65536 - 520 = 65016.
    EXPECT_EQ(65016, LOWORD(notice.code));
    EXPECT_EQ(form.control.number(), notice.idFrom);
    reinterpret_cast<TOOLTIPTEXT&>(notice).lpszText = text.data();
    ++asked;
    return 0;
  };
  moveMouse(center(form.control));
  // The wait proves that the window was asked, so the tip stays hidden because the text is empty
  // and not because the mouse went unnoticed.
  ASSERT_TRUE(pumpUntil([&] { return asked > 0; }));
  EXPECT_FALSE(IsWindowVisible(tips));
  text = "Your name as others will read it in their mail";
  moveMouse({650, 450});
  pump();
  moveMouse(center(form.control));
  ASSERT_TRUE(pumpUntil([&] { return IsWindowVisible(tips); }));
  RECT area;
  GetWindowRect(tips, &area);
  EXPECT_LE(area.right - area.left, 110);
  EXPECT_GT(area.bottom - area.top, 40) << "the text is broken into lines";
  click(center(form.control));
  pump();
  EXPECT_FALSE(IsWindowVisible(tips));
  DestroyWindow(tips);
}

TEST(Tooltips, ShowLabelsThatAreCutOff) {
  Board list(WC_LISTVIEW, LVS_REPORT);
  addColumn(list.control, 0, "From", 60);
  addRow(list.control, {"Ann"});
  addRow(list.control, {"The postmaster of the provider"});
  SetActiveWindow(list.window);
  // At y 40 the pointer is on the second row, whose label is wider than the 60 pixels of its
  // column.
  EXPECT_EQ("The postmaster of the provider", tipAt(list, LVM_GETTOOLTIPS, {20, 40}));

  Board tree(WC_TREEVIEW, 0, {80, 100});
  addItem(tree.control, nullptr, "Letters from last year");
  SetActiveWindow(tree.window);
  EXPECT_EQ("Letters from last year", tipAt(tree, TVM_GETTOOLTIPS, {20, 5}));
}

TEST(Tooltips, GoWhenADialogOpensOverTheirWindow) {
  Board list(WC_LISTVIEW, LVS_REPORT);
  addColumn(list.control, 0, "From", 60);
  addRow(list.control, {"The postmaster of the provider"});
  SetActiveWindow(list.window);
  // Without a tip to begin with, the wait for its going would succeed at once.
  ASSERT_NE("", tipAt(list, LVM_GETTOOLTIPS, {20, 25}));
  // A modal dialog disables its owner; that alone is done here, with no dialog.
  EnableWindow(list.window, FALSE);
  const HWND tips(list.send(LVM_GETTOOLTIPS));
  EXPECT_TRUE(pumpUntil([&] { return !IsWindowVisible(tips); }));
}

TEST(Tooltips, TheParentTellsMoreAboutAnItem) {
  Board list(WC_LISTVIEW, LVS_REPORT);
  // At 200 pixels "Ann" isn't cut off, so a tip can come only from the parent's answer.
  addColumn(list.control, 0, "From", 200);
  addRow(list.control, {"Ann"});
  list.send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_INFOTIP, LVS_EX_INFOTIP);
  list.answers[LVN_GETINFOTIP] = [](NMHDR& notice) {
    auto& ask = reinterpret_cast<NMLVGETINFOTIP&>(notice);
    EXPECT_EQ(LVGIT_UNFOLDED, ask.dwFlags);
    EXPECT_STREQ("", ask.pszText);
    std::snprintf(ask.pszText, static_cast<std::size_t>(ask.cchTextMax), "Written at noon");
    return 0;
  };
  SetActiveWindow(list.window);
  EXPECT_EQ("Written at noon", tipAt(list, LVM_GETTOOLTIPS, {10, 25}));

  Board tree(WC_TREEVIEW, TVS_INFOTIP);
  addItem(tree.control, nullptr, "Inbox");
  tree.answers[TVN_GETINFOTIP] = [](NMHDR& notice) {
    reinterpret_cast<NMTVGETINFOTIP&>(notice).pszText = editable("3 unread");
    return 0;
  };
  SetActiveWindow(tree.window);
  EXPECT_EQ("3 unread", tipAt(tree, TVM_GETTOOLTIPS, {10, 5}));
}

TEST(Tooltips, APaneThatIsTooNarrowExplainsItself) {
  Board bar(STATUSCLASSNAME, SBARS_TOOLTIPS);
  // The numbers are right edges: the first pane ends at 30 pixels, the second, by -1, at the edge
  // of the bar. So the same text is cut off only in the first.
  const int parts[] = {30, -1};
  bar.send(SB_SETPARTS, 2, parts);
  for (const int pane : {0, 1}) {
    bar.send(SB_SETTEXT, static_cast<WPARAM>(pane), "Receiving 3 of 17");
    bar.send(SB_SETTIPTEXT, static_cast<WPARAM>(pane), "Three messages have come");
  }
  SetActiveWindow(bar.window);
  // FindWindow takes the first tooltip window it meets, so no other may exist at this point.
  const HWND tips = FindWindow(TOOLTIPS_CLASS, nullptr);
  SendMessage(tips, TTM_SETDELAYTIME, TTDT_INITIAL, 10);
  POINT narrow{10, 10};
  ClientToScreen(bar.control, &narrow);
  moveMouse(narrow);
  ASSERT_TRUE(pumpUntil([&] { return IsWindowVisible(tips); }));
  EXPECT_EQ("Three messages have come", shownTip(tips));
  moveMouse({narrow.x + 100, narrow.y});
  pump();
  EXPECT_EQ(0, SendMessage(tips, TTM_GETTOOLCOUNT, 0, 0)) << "the wide pane can be read";
}
