// Progress bars.
#include "tests/platform/controls/common.h"

// Checks that a step past the end of a progress bar wraps round, while a position set directly
// stops at the end.
TEST(Progress, StepsAndBeginsAnewBehindTheEnd) {
  Board bar(PROGRESS_CLASS, 0, {100, 16});
  bar.send(PBM_SETRANGE, 0, MAKELPARAM(0, 100));
  bar.send(PBM_SETPOS, 95);
  EXPECT_EQ(95, bar.send(PBM_STEPIT));
  // The default step of 10 leads to 105. The range 0 to 100 has 101 positions, so 105 - 101 = 4 is
  // left.
  EXPECT_EQ(4, bar.send(PBM_GETPOS));
  bar.send(PBM_SETPOS, 1000);
  EXPECT_EQ(100, bar.send(PBM_GETPOS));
}
