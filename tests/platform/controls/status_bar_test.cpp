// Status bars: panes and who draws them.
#include "tests/platform/controls/common.h"

using namespace platform::test;

// Checks that a status bar places itself at the foot of its parent, divides into panes and has the
// parent draw a pane marked as owner drawn.
TEST(StatusBar, PanesStretchAndAnOwnerDrawsThem) {
  Board bar(STATUSCLASSNAME, 0);
  RECT area;
  GetWindowRect(bar.control, &area);
  EXPECT_EQ(500, area.bottom) << "at the lower edge of its parent";
  EXPECT_EQ(700, area.right);
  // The right edge of each pane; -1 stretches the last one to the end of the bar.
  const int parts[] = {250, -1};
  bar.send(SB_SETPARTS, 2, parts);
  // With SBT_OWNERDRAW the last argument is a plain value for the parent and not a text.
  bar.send(SB_SETTEXT, 1 | SBT_OWNERDRAW, LPARAM{77});
  pump();
  const MSG* const draw = bar.window.last(WM_DRAWITEM);
  ASSERT_TRUE(draw);
  bar.send(SB_SETTEXT, 0, "Ready");
  char text[20]{};
  // The low word is the length of the text, the high word how it is drawn.
  EXPECT_EQ(5, LOWORD(bar.send(SB_GETTEXT, 0, text)));
  EXPECT_STREQ("Ready", text);
  RECT pane;
  bar.send(SB_GETRECT, 1, &pane);
  EXPECT_EQ(252, pane.left);
  EXPECT_EQ(600, pane.right);
}
