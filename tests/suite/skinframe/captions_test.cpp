// Captions of ordinary windows on systems that have no shaded ones.
#include "platform/kernel/system.h"
#include "tests/suite/skinframe/program.h"

using namespace platform::test;

// Opens an ordinary window under each of three Windows versions, hands it to the caption
// subclassing and reads one pixel of the result to tell a shaded caption from one left to the
// system. Only Windows 95 is expected to get the shading.
TEST(Captions, AreShadedWhereTheSystemPaintsPlainOnes) {
  const SkinnedProgram program;
  const struct {
    platform::WindowsVersion version;
    bool shaded;
  } cases[] = {{platform::WindowsVersion::Windows95, true},
               {platform::WindowsVersion::Windows98, false},
               {platform::WindowsVersion::Windows2000, false}};
  for (const auto& [version, shaded] : cases) {
    platform::setWindowsVersion(version);
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), "Access numbers", WS_OVERLAPPEDWINDOW | WS_VISIBLE,
                    50, 50, 300, 100, HWND(), HMENU());
    ASSERT_TRUE(window.m_hWnd);
    GradientSubclassWnd(window, LoadIcon(nullptr, IDI_APPLICATION));
    window.SetWindowText("Locations");
    window.RedrawWindow(nullptr, nullptr, RDW_FRAME | RDW_INVALIDATE | RDW_UPDATENOW);
    settle();
    const QImage picture = screenshot(window);
    if (shaded) savePicture(window, "shaded_caption");
    // One comparison serves both outcomes: a grey value below 10 of 255 counts as black, and where
    // no shading is due the pixel must be lighter.
    EXPECT_EQ(qGray(picture.pixel(5, 20)) < 10, shaded) << "black at its left end";
    CString text;
    window.GetWindowText(text);
    EXPECT_EQ(text, "Locations");
  }
}
