// Sliders, level bars and the list of drives.
#include "platform/kernel/files/files.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/skinframe/plain_frame.h"

using namespace platform::test;

namespace {

class Levels : public testing::Test {
 protected:
  static QRgb pixel(HWND window, int x, int y) { return screenshot(window).pixel(x, y); }
  // Members go in reverse order, so the frame is destroyed while the program still exists.
  SkinnedProgram program_;
  PlainFrame frame_;
};

// QRgb holds alpha, red, green and blue, in this order.
constexpr QRgb darkBlue = 0xFF00007F, white = 0xFFFFFFFF;

}  // namespace

TEST_F(Levels, ABarIsFilledByItsLevelAndTellsThePercentage) {
  CFillBar bar;
  bar.Create("", WS_CHILD | WS_VISIBLE, {10, 10, 110, 30}, &frame_);
  bar.SetRange(0, 200, TRUE);
  // The bar is 100 pixels wide, 98 without its border. Level 100 of 200 fills 49 of them, so x =
  // 49 is the last blue pixel and 50 the first white one.
  bar.SetLevel(100, TRUE);
  pump();
  EXPECT_EQ(darkBlue, pixel(bar, 49, 2)) << "49 of the 98 pixels inside";
  EXPECT_EQ(white, pixel(bar, 50, 2));
  savePicture(bar, "half a bar");

  bar.SetLevel(5000, TRUE);
  EXPECT_EQ(darkBlue, pixel(bar, 98, 2)) << "never more than all of it";
  bar.SetRange(0, 0, TRUE);
  bar.SetLevel(0, TRUE);
  EXPECT_EQ(darkBlue, pixel(bar, 98, 2)) << "without a range nothing changes";
}

TEST_F(Levels, ATinyBarIsPaintedToo) {
  CFillBar bar;
  // Only 3 pixels wide, far too narrow for the text; painting must still finish.
  bar.Create("", WS_CHILD | WS_VISIBLE, {10, 10, 13, 30}, &frame_);
  bar.SetLevel(50, TRUE);
  bar.SetText("%d percent of everything");
  bar.Update(TRUE);
  EXPECT_TRUE(isUpToDate(bar));
}

TEST_F(Levels, TheDrivesAreListedWithTheirFreeSpace) {
  CFreeSpaceCtrl list;
  list.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_NOCOLUMNHEADER, {10, 40, 310, 200}, &frame_,
              1);
  EXPECT_EQ(S_OK, list.Init());
  ASSERT_GE(list.GetItemCount(), 1);
  EXPECT_THAT(std::string(list.GetItemText(0, 0)), testing::HasSubstr("C:"));
  // Just the unit is checked, as the amount depends on the machine.
  EXPECT_THAT(std::string(list.GetItemText(0, 1)), testing::HasSubstr("B"));
  savePicture(frame_, "drives");
}
