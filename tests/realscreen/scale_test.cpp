// A host whose user has chosen larger windows.
#include <gtest/gtest.h>

#include "tests/realscreen/person.h"
#include "tests/support/other_program.h"

using platform::test::pumpUntil;

// The program on that host. It ends well when the click arrives where the person saw it.
TEST(Scale, DISABLED_Window) {
  TestWindow window(WS_POPUP | WS_BORDER | WS_VISIBLE, {100, 80, 400, 280});
  ASSERT_TRUE(pumpUntil([&] { return window.count(WM_LBUTTONDOWN) > 0; }));
  const LPARAM place = window.last(WM_LBUTTONDOWN)->lParam;
  EXPECT_EQ(LOWORD(static_cast<DWORD>(place)), 49);
  EXPECT_EQ(HIWORD(static_cast<DWORD>(place)), 59);
}

TEST(Scale, WindowsGrowWithTheScreenAndTheMouseFindsThem) {
  person::run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi:\t192'");
  const POINT target{2 * 150, 2 * 140};
  const std::string empty = person::colorAt(target);
  OtherProgram program("Scale.DISABLED_Window");
  std::string place;
  EXPECT_TRUE(person::waits([&] {
    place = person::placeOf("Quorvanta Mail");
    return place == "200,160 600x400";
  })) << place;
  EXPECT_TRUE(person::waits([&] { return person::colorAt(target) != empty; })) << "is painted";
  person::looks("scaled");
  person::clicks(target);
  EXPECT_EQ(program.end(), 0);
}
