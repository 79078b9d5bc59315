// A host whose user has chosen larger windows.
#include <gtest/gtest.h>

#include "tests/realscreen/person.h"
#include "tests/support/other_program.h"

using platform::test::pumpUntil;

// The program on that host. It ends well when the click arrives where the person saw it.
TEST(Scale, DISABLED_Window) {
  // The program half of the scale test that clicks. gtest skips DISABLED_ tests in a normal run,
  // so OtherProgram starts this one by its name.
  TestWindow window(WS_POPUP | WS_BORDER | WS_VISIBLE, {100, 80, 400, 280});
  ASSERT_TRUE(pumpUntil([&] { return window.count(WM_LBUTTONDOWN) > 0; }));
  // The click at 300,280 on a screen scaled by two is 150,140 for the program. Less the window's
  // corner 100,80 and the border of one, 49,59 is left in client coordinates.
  const LPARAM place = window.last(WM_LBUTTONDOWN)->lParam;
  EXPECT_EQ(LOWORD(static_cast<DWORD>(place)), 49);
  EXPECT_EQ(HIWORD(static_cast<DWORD>(place)), 59);
}

// A mark on white, until somebody clicks.
TEST(Scale, DISABLED_Mark) {
  TestWindow window(WS_POPUP | WS_VISIBLE, {100, 80, 400, 280});
  const auto fill = [&](const RECT& area, int brush) {
    const HDC context = GetDC(window);
    FillRect(context, &area, HBRUSH(GetStockObject(brush).number()));
    ReleaseDC(window, context);
  };
  // At a scale of 1.5 the left and top edges fall inside a screen pixel: 100 * 1.5 + 51 * 1.5 =
  // 226.5 and 80 * 1.5 + 41 * 1.5 = 181.5. Right and bottom end evenly at 303 and 213.
  const RECT mark{51, 41, 102, 62};
  ASSERT_TRUE(pumpUntil([&] { return window.count(WM_PAINT) > 0; }));
  fill({0, 0, 400, 280}, WHITE_BRUSH);
  fill(mark, BLACK_BRUSH);
  ASSERT_TRUE(pumpUntil([&] { return window.count(WM_LBUTTONDOWN) > 0; }));
  fill(mark, WHITE_BRUSH);
  // Keeps the window on the screen while the test looks at its pixels. The second click lets the
  // program end.
  ASSERT_TRUE(pumpUntil([&] { return window.count(WM_LBUTTONDOWN) > 1; }));
}

TEST(Scale, NothingStaysOfWhatWasThereWhenAPixelEndsInsideADot) {
  // 144 dpi against the usual 96 gives the scale of 1.5. It is set before the program starts.
  person::run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi:\t144'");
  OtherProgram program("Scale.DISABLED_Mark");
  const POINT middle{264, 196}, beside{200, 160};
  EXPECT_TRUE(person::waits([&] {
    return person::colorAt(beside) == "#ffffff" && person::colorAt(middle) == "#000000";
  }));
  person::clicks(middle);
  EXPECT_TRUE(person::waits([&] { return person::colorAt(middle) == "#ffffff"; }));
  // Both lines run a few pixels beyond the mark, 181.5 to 213 down and 226.5 to 303 across, so a
  // grey rest at a shared edge pixel is found too.
  for (int y = 176; y < 218; ++y) EXPECT_EQ(person::colorAt({middle.x, y}), "#ffffff") << y;
  for (int x = 220; x < 308; ++x) EXPECT_EQ(person::colorAt({x, middle.y}), "#ffffff") << x;
  person::clicks({middle.x, middle.y + 100});  // elsewhere, else it is a double click
  EXPECT_EQ(program.end(), 0);
}

TEST(Scale, WindowsGrowWithTheScreenAndTheMouseFindsThem) {
  person::run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi:\t192'");
  const POINT target{2 * 150, 2 * 140};
  // Taken before the program starts, so that a change of colour shows that the window is painted
  // there.
  const std::string empty = person::colorAt(target);
  OtherProgram program("Scale.DISABLED_Window");
  std::string place;
  EXPECT_TRUE(person::waits([&] {
    // Position and size both double: 100,80 becomes 200,160 and 300x200 becomes 600x400.
    place = person::placeOf("Quorvanta Mail");
    return place == "200,160 600x400";
  })) << place;
  EXPECT_TRUE(person::waits([&] { return person::colorAt(target) != empty; })) << "is painted";
  person::looks("scaled");
  person::clicks(target);
  EXPECT_EQ(program.end(), 0);
}
