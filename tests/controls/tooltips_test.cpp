// Tips for windows that know nothing of them.
#include "tests/controls/common.h"

using namespace platform::test;

// Adds a tip to an edit field whose parent supplies the text when asked, and moves the mouse over
// it twice. With an empty text the tip must stay hidden; with a long one it must appear, broken
// into lines, and vanish at a click.
TEST(Tooltips, WatchAWindowByThemselvesAndShowNothingWithoutText) {
  Board form("Edit", 0, {100, 20});
  const HWND tips = CreateWindowEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0,
                                   form.window, nullptr, nullptr, nullptr);
  SendMessage(tips, TTM_SETDELAYTIME, TTDT_INITIAL, 10);
  SendMessage(tips, TTM_SETMAXTIPWIDTH, 0, 100);
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
  tool.hwnd = form.window;
  tool.uId = form.control.number();
  tool.lpszText = LPSTR_TEXTCALLBACK;
  SendMessage(tips, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
  std::string text;
  int asked = 0;
  form.answers[TTN_NEEDTEXT] = [&](NMHDR& notice) {
    // TTN_NEEDTEXT is -520, whose low word is 65536 - 520 = 65016.
    EXPECT_EQ(65016, LOWORD(notice.code));
    EXPECT_EQ(form.control.number(), notice.idFrom);
    reinterpret_cast<TOOLTIPTEXT&>(notice).lpszText = text.data();
    ++asked;
    return 0;
  };
  moveMouse(center(form.control));
  ASSERT_TRUE(pumpUntil([&] { return asked > 0; }));
  EXPECT_FALSE(IsWindowVisible(tips));
  text = "Your name as others will read it in their mail";
  // The mouse has to leave first, so that coming back starts a new wait.
  moveMouse({650, 450});
  pump();
  moveMouse(center(form.control));
  ASSERT_TRUE(pumpUntil([&] { return IsWindowVisible(tips); }));
  RECT area;
  GetWindowRect(tips, &area);
  // The 100 set as the greatest text width, and up to 10 more around it.
  EXPECT_LE(area.right - area.left, 110);
  EXPECT_GT(area.bottom - area.top, 40) << "the text is broken into lines";
  click(center(form.control));
  pump();
  EXPECT_FALSE(IsWindowVisible(tips));
  DestroyWindow(tips);
}
