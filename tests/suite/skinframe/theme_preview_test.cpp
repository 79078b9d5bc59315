// A small window that shows a theme before it is chosen.
#include "tests/platform/windows/test_window.h"
#include "tests/suite/skinframe/plain_frame.h"

using namespace platform::test;

TEST(ThemePreview, ShowsTheChosenThemeAndLeavesTheProgramsOwn) {
  const SkinnedProgram program("SK001.DLL");
  PlainFrame frame;
  CThemePreview preview;
  CString plum("SK002.DLL");
  // Reload must also work before Create, while there is no window to repaint. The first picture
  // below still has to show the program's theme.
  preview.Reload(plum);  // nothing was painted yet
  preview.Create("", WS_CHILD | WS_VISIBLE, {10, 10, 210, 130}, &frame);
  pump();
  // The preview is 200 by 120, so the pixel at (8, 110) lies near its lower left corner.
  const QImage current = screenshot(preview);
  const COLORREF face = CEButton::GetskinframeData()->GetDlgFrame()->GetFaceColor();
  EXPECT_EQ(RGB(current.pixelColor(8, 110).red(), current.pixelColor(8, 110).green(),
                current.pixelColor(8, 110).blue()),
            face)
      << "the user's theme comes first";
  // Now the preview has to change, while the program's own face colour stays.
  preview.Reload(plum);
  pump();
  EXPECT_TRUE(current != screenshot(preview));
  EXPECT_EQ(face, CEButton::GetskinframeData()->GetDlgFrame()->GetFaceColor());
}
