// A bar at the edge of a real screen.
#include <gtest/gtest.h>

#include "platform/windows/manager/host/application_bars.h"
#include "tests/realscreen/person.h"

using platform::test::pumpUntil;

TEST(Bar, KeepsOtherProgramsOutOfItsStrip) {
  TestWindow bar(WS_POPUP, {0, 0, 100, 100}, nullptr, {}, WS_EX_TOOLWINDOW | WS_EX_TOPMOST);
  SetWindowText(bar, "Toolbar");
  APPBARDATA data{sizeof data, bar, WM_APP, ABE_TOP, {}, 0};
  ASSERT_TRUE(SHAppBarMessage(ABM_NEW, &data));
  // This is only a proposal: ABM_SETPOS may change the rectangle, and the window is then placed by
  // what came back.
  data.rc = {0, 0, GetSystemMetrics(SM_CXSCREEN), 40};
  ASSERT_TRUE(SHAppBarMessage(ABM_SETPOS, &data));
  // Right and bottom can serve as width and height because the strip starts at 0,0.
  SetWindowPos(bar, nullptr, 0, 0, data.rc.right, data.rc.bottom, SWP_SHOWWINDOW | SWP_NOACTIVATE);
  SHAppBarMessage(ABM_WINDOWPOSCHANGED, &data);
  // The second number of the work area is its top edge. The cut leaves the space before it, hence
  // " 40".
  const auto workArea = [] { return person::run("xprop -root _NET_WORKAREA | cut -d, -f2"); };
  EXPECT_TRUE(pumpUntil([&] { return workArea() == " 40"; })) << workArea();
  EXPECT_EQ(person::placeOf("Toolbar").substr(0, 4), "0,0 ");
  person::looks("bar");
  // Removing the bar must give the strip back, so the top edge returns to 0.
  SHAppBarMessage(ABM_REMOVE, &data);
  EXPECT_TRUE(pumpUntil([&] { return workArea() == " 0"; })) << workArea();
}

// In a corner of the screen the pointer always ends at the same place.
TEST(Bar, NoticesThePointerEachTimeItComesToTheSamePlace) {
  const TestWindow bar(WS_POPUP | WS_VISIBLE, {0, 0, 2, 600}, nullptr, {},
                       WS_EX_TOOLWINDOW | WS_EX_TOPMOST);
  SetWindowText(bar, "Hidden toolbar");
  // The pointer may move only once the window is really at its place on the screen.
  ASSERT_TRUE(pumpUntil([] { return person::placeOf("Hidden toolbar") == "0,0 2x600"; }));
  for (int time = 0; time < 3; ++time) {
    person::does(person::at({500, 300}));
    POINT pointer{};
    // The bar is 2 wide, so an x above 2 is outside it. The first round skips this wait.
    const auto hasLeft = [&] { return GetCursorPos(&pointer) && pointer.x > 2; };
    EXPECT_TRUE(time == 0 || pumpUntil(hasLeft)) << time;
    // Moves add up over the rounds, so each round compares with the count just before the pointer
    // comes back.
    const int before = bar.count(WM_MOUSEMOVE);
    person::does(person::at({0, 0}));
    EXPECT_TRUE(pumpUntil([&] { return bar.count(WM_MOUSEMOVE) > before; })) << time;
  }
}
