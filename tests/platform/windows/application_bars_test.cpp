// Bars at the edges of the screen, of two programs.
#include "platform/windows/manager/host/application_bars.h"

#include "tests/platform/windows/test_window.h"
#include "tests/support/other_program.h"

using namespace platform::test;

namespace {

constexpr UINT callback = 2034;
constexpr DWORD barStyle = WS_POPUP | WS_VISIBLE;
constexpr char topBar[] = "Toolbar at the top";

RECT workArea() {
  MONITORINFO monitor{};
  monitor.cbSize = sizeof monitor;
  GetMonitorInfo(MonitorFromPoint({0, 0}, MONITOR_DEFAULTTONEAREST), &monitor);
  return monitor.rcWork;
}
// As text, a failed comparison shows all four edges at once: left,top right,bottom.
std::string text(const RECT& area) {
  return std::to_string(area.left) + "," + std::to_string(area.top) + " " +
         std::to_string(area.right) + "," + std::to_string(area.bottom);
}

// ABM_SETPOS writes the granted place back into the structure, which may differ from the one asked
// for. It does not move the window.
RECT dock(HWND window, UINT edge, RECT area) {
  APPBARDATA bar{sizeof bar, window, callback, edge, area, 0};
  SHAppBarMessage(ABM_SETPOS, &bar);
  return bar.rc;
}
// The last field says whether the edge is taken or given back. The call fails if another bar holds
// the edge.
bool holdEdge(HWND window, UINT edge, bool hold) {
  APPBARDATA bar{sizeof bar, window, callback, edge, {}, hold};
  return SHAppBarMessage(ABM_SETAUTOHIDEBAR, &bar) != 0;
}
bool isNew(HWND window) {
  APPBARDATA bar{sizeof bar, window, callback, 0, {}, 0};
  return SHAppBarMessage(ABM_NEW, &bar) != 0;
}

}  // namespace

// Not a test of its own. The next test starts it by name as the second program.
TEST(ApplicationBars, DISABLED_AtTheTop) {
  TestWindow bar(barStyle, {0, 0, 100, 40});
  ASSERT_TRUE(isNew(bar));
  const RECT place = dock(bar, ABE_TOP, {0, 0, 800, 40});
  MoveWindow(bar, place.left, place.top, place.right - place.left, place.bottom - place.top, TRUE);
  holdEdge(bar, ABE_TOP, true);
  // The title comes last because the other program searches for it. Whoever finds the window finds
  // it docked, moved and holding its edge.
  SetWindowText(bar, topBar);
  // Keeps the program answering messages until the other test ends it.
  pumpUntil([&] { return !IsWindow(bar); });
}

TEST(ApplicationBars, ShareTheEdgesAmongPrograms) {
  TestWindow mail(WS_OVERLAPPEDWINDOW | WS_VISIBLE | WS_MAXIMIZE);
  TestWindow bar(barStyle, {0, 0, 50, 800});
  ASSERT_TRUE(isNew(bar));
  // A window can be registered only once.
  EXPECT_FALSE(isNew(bar));
  EXPECT_EQ(text(dock(bar, ABE_LEFT, {0, 0, 50, 800})), "0,0 50,800");
  EXPECT_EQ(text(workArea()), "50,0 800,800");
  // The maximised window follows the work area, which begins at 50, and its frame reaches 4 beyond
  // it: 50 - 4 = 46.
  RECT maximized{};
  EXPECT_TRUE(pumpUntil([&] { return GetWindowRect(mail, &maximized) && maximized.left == 46; }));

  OtherProgram program("ApplicationBars.DISABLED_AtTheTop");
  HWND other;
  ASSERT_TRUE(pumpUntil([&] { return (other = FindWindow(nullptr, topBar)) != nullptr; }));
  RECT top{};
  GetWindowRect(other, &top);
  // The other bar asked for 0,0 800,40, but the first 50 columns were taken, so its left edge
  // moved to 50.
  EXPECT_EQ(text(top), "50,0 800,40") << "who came first keeps its place";
  // The counts of this message add up over the whole test: one for the new bar, two after its end,
  // three and four for the window that covers the screen.
  EXPECT_TRUE(pumpUntil([&] { return bar.count(callback) == 1; }));
  EXPECT_EQ(bar.last(callback)->wParam, ABN_POSCHANGED);
  EXPECT_EQ(text(workArea()), "50,40 800,800");
  // As a bar does that is told of a change.
  EXPECT_EQ(text(dock(bar, ABE_LEFT, {0, 0, 50, 800})), "0,0 50,800");

  APPBARDATA edge{sizeof edge, {}, 0, ABE_TOP, {}, 0};
  EXPECT_EQ(SHAppBarMessage(ABM_GETAUTOHIDEBAR, &edge), other.number());
  // Refused as long as the other program holds the top edge. The same call succeeds below, once
  // that program is gone.
  EXPECT_FALSE(holdEdge(bar, ABE_TOP, true));
  // The program gets no chance to take its bar back, so its space and its edge must come free
  // without its help.
  program.kill();
  EXPECT_TRUE(pumpUntil([&] { return text(workArea()) == "50,0 800,800"; }));
  EXPECT_TRUE(holdEdge(bar, ABE_TOP, true));
  EXPECT_TRUE(pumpUntil([&] { return bar.count(callback) == 2; }));

  {
    // Covers the whole screen of 800 by 800. The bar is told with lParam set when it opens, and
    // with lParam 0 after the block has destroyed it.
    TestWindow film(WS_POPUP | WS_VISIBLE, {0, 0, 800, 800});
    EXPECT_TRUE(pumpUntil([&] { return bar.count(callback) == 3; }));
    EXPECT_EQ(bar.last(callback)->wParam, ABN_FULLSCREENAPP);
    EXPECT_TRUE(bar.last(callback)->lParam);
  }
  EXPECT_TRUE(pumpUntil([&] { return bar.count(callback) == 4; }));
  EXPECT_FALSE(bar.last(callback)->lParam);
  // The bar was never removed with ABM_REMOVE. Destroying its window has to be enough to give the
  // space back.
  DestroyWindow(bar);
  EXPECT_EQ(text(workArea()), "0,0 800,800");
}

// As an owner outside the screens that bears the state of its window.
TEST(WorkArea, LeavesEmptyWindowsAlone) {
  const RECT outside{10000, 1000, 10000, 1000};
  TestWindow owner(WS_POPUP | WS_VISIBLE, outside);
  // Only the style bit is set, and the window is not really maximised. A new screen size fits
  // maximised windows to the work area, but an empty one has to keep its place.
  SetWindowLong(owner, GWL_STYLE, GetWindowLong(owner, GWL_STYLE) | WS_MAXIMIZE);
  setScreen(900, 700);
  pump();
  RECT place{};
  GetWindowRect(owner, &place);
  EXPECT_TRUE(EqualRect(&place, &outside)) << place.left;
}
