// Themes: where they are found, what is read from their pictures, and how they change.
#include <QBuffer>
#include <QImage>
#include <filesystem>

#include "platform/kernel/files/files.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/suite/skinframe/dialog_numbers.h"
#include "tests/suite/skinframe/program.h"

namespace {

// The marker fills the space between the pieces of a picture, and ink stands for the pieces
// themselves. The edges of a piece are where one meets the other.
constexpr QRgb marker = 0xFFFF00FF, ink = 0xFF204A87;

// Qt writes the bitmap into memory and CFile puts it on the disk, because the paths here are
// Windows paths, which Qt would take for names on the host. RGB888 makes it a bitmap of 24 bits
// for each pixel.
void saveBitmap(const QImage& image, const char* path) {
  QByteArray bytes;
  QBuffer buffer(&bytes);
  buffer.open(QIODevice::WriteOnly);
  image.convertToFormat(QImage::Format_RGB888).save(&buffer, "BMP");
  CFile file(path, CFile::modeCreate | CFile::modeWrite);
  file.Write(bytes.constData(), static_cast<UINT>(bytes.size()));
}

// QRect counts its right and bottom edges as inside, hence the <=. The area {0, 0, 30, 20} covers
// x from 0 to 29 and y from 0 to 19.
void fill(QImage& image, QRect area, QRgb color) {
  for (int y = area.top(); y <= area.bottom(); ++y)
    for (int x = area.left(); x <= area.right(); ++x) image.setPixel(x, y, color);
}

// A caption whose every piece lies at a place of its own.
QImage drawCaption() {
  QImage image(340, 22, QImage::Format_RGB32);
  image.fill(marker);
  fill(image, {0, 0, 30, 20}, ink);
  image.setPixel(4, 16, 0xFF000000);
  image.setPixel(5, 21, ink);
  // Glyphs are 44 apart and their states 11, so state 3 of glyph 2 begins at 32 + 88 + 33 = 153.
  // The last piece ends at 250, before the two pixels that give the text colours.
  for (int glyph = 0; glyph < 5; ++glyph)
    for (int state = 0; state < 4; ++state)
      fill(image, {32 + 44 * glyph + 11 * state, 3, 10, 9}, ink);
  image.setPixel(253, 3, 0xFFFFFFFF);
  image.setPixel(254, 3, 0xFFBABDB6);
  fill(image, {258, 0, 30, 20}, ink);
  fill(image, {290, 0, 24, 16}, ink);
  fill(image, {316, 0, 24, 16}, ink);
  return image;
}

// A border picture is read in thirds: 18 by 21 gives corners of 6 by 7. The pixel at (7, 8) lies
// in the middle third and tells the face colour.
QImage drawBorder(QRgb face) {
  QImage image(18, 21, QImage::Format_RGB32);
  image.fill(ink);
  image.setPixel(7, 8, face);
  return image;
}

// Asked for on each use instead of being kept, as a test may load another theme in between.
CskinframeData& theme() { return *CEButton::GetskinframeData(); }

}  // namespace

TEST(Themes, AreFoundWhereTheCallerSays) {
  const SkinnedProgram program(nullptr);
  CString folder;
  GetModulePath(folder);
  CRegistry registry;
  registry.Connect(CRegistry::keyLocalMachine);
  registry.CreateKey("SOFTWARE\\Themes");
  registry.SetValue("Mine", CString(folder + "\\SK002.DLL"));
  registry.SetValue("MediaPath", CString(folder + "\\SK001.DLL"));
  const CString path = folder + "\\SK001.DLL";
  // For source 2 the name is a registry key followed by the name of a value. Nothing is no value
  // of that key, yet a theme is found because the key exists; without the key, as for Nowhere, the
  // call fails. Source 4 takes a whole path, and a folder alone isn't enough in this setup.
  const struct {
    const char* name;
    UINT source;
    BOOL found;
  } cases[] = {
      {"", 1, TRUE},  // the user's own choice
      {"SK002.DLL", 1, TRUE},
      {"SK002.DLL", 17, TRUE},
      {"SK001.DLL", 9, FALSE},
      {"SK999.DLL", 1, FALSE},
      {path, 4, TRUE},
      {folder, 4, FALSE},
      {"SOFTWARE\\Themes\\Mine", 2, TRUE},
      {"SOFTWARE\\Themes\\Nothing", 2, TRUE},
      {"SOFTWARE\\Nowhere\\Mine", 2, FALSE},
  };
  for (const auto& [name, source, found] : cases)
    EXPECT_EQ(InitGuiData(name, source, FALSE), found) << name << " from " << source;
}

TEST(Themes, AMissingOneIsNamedAndReplaced) {
  const SkinnedProgram program(nullptr);
  EXPECT_FALSE(InitGuiData("SK999.DLL", 1, FALSE));
  EXPECT_FALSE(VerifyGraphics());
  EXPECT_EQ(CEDialog(IDD_NOTICE).DoModal(), IDCANCEL) << "no dialog without a theme";
  // With TRUE as its last argument InitGuiData reports the failure in a box, so the answer must be
  // waiting. The result is still FALSE, but another theme has taken the missing one's place: the
  // dialog that gave IDCANCEL above now opens and gives IDOK.
  platform::test::answer("Unable to initialize graphic engine: SK999.DLL", IDOK);
  EXPECT_FALSE(InitGuiData("SK999.DLL", 1, TRUE));
  platform::test::answer(IDD_NOTICE, IDOK);
  EXPECT_EQ(CEDialog(IDD_NOTICE).DoModal(), IDOK);
}

// Its file may go, as in an update from outside, before all of its pictures were needed.
TEST(Themes, ServeAlsoWithoutTheirFile) {
  const SkinnedProgram program(nullptr);
  CString folder;
  GetModulePath(folder);
  // The test works on a copy so that it can delete the file without taking the theme from other
  // tests.
  ASSERT_TRUE(CopyFile(folder + "\\SK002.DLL", "C:\\SK050.DLL", TRUE));
  ASSERT_TRUE(InitGuiData("C:\\SK050.DLL", themePath, FALSE));
  // The standard library needs the path on the host. remove returns true only if there was a file
  // to delete, so the theme can't be found there afterwards.
  ASSERT_TRUE(std::filesystem::remove(platform::hostPath("C:\\SK050.DLL")));
  EXPECT_TRUE(VerifyGraphics());
  // This picture is asked for only after the file has gone. The failed switch that follows must
  // leave the loaded theme usable.
  EXPECT_TRUE(theme().GetImage(CECtrlImg::horizontalSlider));
  EXPECT_FALSE(InitGuiData("SK050.DLL", themeSwitch, FALSE));
  EXPECT_TRUE(VerifyGraphics());
}

TEST(Themes, WithoutACaptionLoadButShowNoDialogs) {
  const SkinnedProgram program(nullptr);
  // TRUE from InitGuiData means only that the library was loaded. Whether dialogs can be drawn is
  // told by VerifyGraphics, and without that a message box returns IDCANCEL at once, so no answer
  // is prepared.
  EXPECT_TRUE(InitGuiData("mfcplus.dll", 1, FALSE)) << "any library with resources";
  EXPECT_FALSE(VerifyGraphics());
  EXPECT_EQ(EMessageBox(nullptr, "Hello", "Quorvanta 5.0"), IDCANCEL);
}

TEST(Themes, KeepThePicturesOfControls) {
  const SkinnedProgram program;
  EXPECT_TRUE(theme().GetImage(CECtrlImg::pushButton));
  // Pictures of controls stay with the theme, so two calls give the same pointer and the caller
  // must not delete it. A caption bar is made anew for each call and belongs to the caller, hence
  // the unique_ptrs below.
  EXPECT_EQ(theme().GetImage(CECtrlImg::pushButton), theme().GetImage(CECtrlImg::pushButton));
  const std::unique_ptr<CECtrlImg> first(theme().GetImage(CECtrlImg::captionBar)),
      second(theme().GetImage(CECtrlImg::captionBar));
  EXPECT_TRUE(first);
  EXPECT_NE(first, second) << "each its caller's";
  for (const UINT none : {6u, 8u, 13u, 14u, 19u, 29u, 1000u})
    EXPECT_FALSE(theme().GetImage(none)) << none;
}

TEST(Themes, ChangeWhileTheProgramRuns) {
  const SkinnedProgram program;
  const COLORREF before = theme().GetDlgFrame()->GetFaceColor();
  for (const char* const unusable :
       {"SK999.DLL", "mfcplus.dll"}) {  // none, and one without pictures
    // The library without pictures loads with source 1 in the test above but is refused here: a
    // switch takes place only if the new theme can be used.
    EXPECT_FALSE(InitGuiData(unusable, themeSwitch, FALSE)) << unusable;
    EXPECT_TRUE(theme().GetDlgFrame()) << "the old one stays";
  }
  EXPECT_TRUE(InitGuiData("SK002.DLL", themeSwitch, FALSE));
  ASSERT_TRUE(theme().GetDlgFrame());
  EXPECT_NE(theme().GetDlgFrame()->GetFaceColor(), before);
}

TEST(Themes, OfLooseFilesTellTheFrameByTheirPixels) {
  const SkinnedProgram program(nullptr);
  CreateDirectoryPath("C:\\Themes\\Mine");
  saveBitmap(drawCaption(), "C:\\Themes\\Mine\\captionbar.bmp");
  saveBitmap(drawBorder(0xFFEEEEEC), "C:\\Themes\\Mine\\d_border.bmp");
  saveBitmap(drawBorder(0xFFD3D7CF), "C:\\Themes\\Mine\\p_border.bmp");
  // ThemeSource is written before the folder is loaded, because a folder of loose bitmaps is
  // accepted here only with this setting in place.
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "ThemeSource", DWORD{1});
  ASSERT_TRUE(InitGuiData("C:\\Themes\\Mine", themePath, FALSE));
  ASSERT_TRUE(VerifyGraphics());

  const CEDlgFrame& frame = *theme().GetDlgFrame();
  EXPECT_EQ(frame.GetCaption(TRUE), CRect(0, 0, 30, 20));
  // The rectangle begins one column before the piece drawn at 258. Its tile is counted from that
  // edge, 10 to the right and 5 wide: 267 to 272.
  EXPECT_EQ(frame.GetCaption(FALSE), CRect(257, 0, 288, 20));
  EXPECT_EQ(frame.GetCaptionTile(TRUE), CRect(10, 0, 15, 20));
  EXPECT_EQ(frame.GetCaptionTile(FALSE), CRect(267, 0, 272, 20));
  EXPECT_EQ(frame.GetChildCaption(TRUE), CRect(290, 0, 314, 16));
  EXPECT_EQ(frame.GetChildCaption(FALSE), CRect(316, 0, 340, 16));
  EXPECT_EQ(frame.GetChildCaptionTile(TRUE), CRect(298, 0, 302, 16));
  EXPECT_EQ(frame.GetChildCaptionTile(FALSE), CRect(324, 0, 328, 16));
  // Left and bottom lie one past the black pixel at (4, 16).
  EXPECT_EQ(frame.GetTextMargins(), CRect(5, 1, -1, 17));
  for (int i = 0; i < 5; ++i)
    EXPECT_EQ(frame.GetGlyph(CEDlgFrame::Glyph(i)), CRect({32 + 44 * i, 3}, CSize(10, 9))) << i;
  // The inactive state is the last of four: 3 times 11 is 33.
  EXPECT_EQ(frame.GetStateOffset(CEDlgFrame::inactive), CSize(33, 0));
  EXPECT_EQ(frame.GetCaptionTextColor(TRUE), RGB(255, 255, 255));
  EXPECT_EQ(frame.GetCaptionTextColor(FALSE), RGB(0xBA, 0xBD, 0xB6));
  EXPECT_EQ(frame.GetDlgBorder(CEDlgFrame::bottomRight), CRect(12, 14, 18, 21));
  EXPECT_EQ(frame.GetFaceColor(), RGB(0xEE, 0xEE, 0xEC));
  EXPECT_EQ(frame.GetPageFaceColor(), RGB(0xD3, 0xD7, 0xCF));
  // 6 is the width of the border's left third and 20 the height of the caption.
  EXPECT_EQ(frame.GetClientOffset(), CSize(6, 20));
}

// Whatever the pictures hold, no search leaves them, and windows can be painted and answered.
TEST(Themes, WithOddPicturesDoNoHarm) {
  const SkinnedProgram program(nullptr);
  CreateDirectoryPath("C:\\Odd");
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "ThemeSource", DWORD{1});
  // The sizes run from a single pixel over a usual caption to a very narrow and a very flat
  // picture. All are filled with the marker, so a search for the edge of a piece finds none and
  // has to stop at the picture's own edge.
  for (const QSize size : {QSize(1, 1), QSize(340, 22), QSize(3, 40), QSize(60, 2)}) {
    QImage plain(size, QImage::Format_RGB32);
    plain.fill(marker);
    for (const char* const name :
         {"captionbar", "d_border", "p_border", "p_btn", "c_btn", "r_btn", "t_btn", "t_scrl_l",
          "t_scrl_r", "l_box", "d_wmark", "p_wmark", "hslider", "vslider", "uparrow", "dnarrow"})
      saveBitmap(plain, CString("C:\\Odd\\") + name + ".bmp");
    ASSERT_TRUE(InitGuiData("C:\\Odd", themePath, FALSE));
    EXPECT_TRUE(VerifyGraphics()) << size.width();
    platform::test::answer(IDD_ACCOUNT, [](HWND dialog) {
      platform::test::screenshot(dialog);
      platform::test::pressKey(VK_ESCAPE);
    });
    EXPECT_EQ(CEDialog(IDD_ACCOUNT).DoModal(), IDCANCEL);
    platform::test::answer("", [](HWND) { platform::test::pressKey('Y'); });
    EXPECT_EQ(EMessageBox(nullptr, "Odd?", "", MB_YESNO), IDYES);
    CEDialog settings;
    settings.Create(IDD_SETTINGS);
    // Declared after its parent dialog, so it is destroyed first, while the parent still exists.
    CETabCtrl tabs;
    tabs.Init(&settings, IDC_PAGES, CETabCtrl::tabsOnTop);
    // Forty tabs don't fit into the header, so the last one can only be shown by scrolling.
    // ActivatePage gives 0 on success.
    for (int i = 0; i < 40; ++i) tabs.AddPage(new CETabPage(IDD_PAGE_GENERAL), "General");
    tabs.ShowHeader(SW_SHOW);
    settings.ShowWindow(SW_SHOW);
    EXPECT_EQ(tabs.ActivatePage(39), 0);
    platform::test::screenshot(settings);
  }
}
