// About box, tips, splash picture and the choice of a folder.
#include "suite/skinframe/dialogs/waiting_messages.h"
#include "suite/skinframe/resource.h"
#include "tests/suite/skinframe/plain_frame.h"
#include "tests/suite/skinframe/shell.h"
#include "tests/support/patience.h"

using namespace platform;

namespace {

// Text beyond 299 characters is cut, since the buffer also holds the closing zero.
CString textOf(HWND dialog, int id) {
  char text[300] = "";
  GetDlgItemText(dialog, id, text, sizeof text);
  return text;
}

CRect placeOf(HWND window) {
  CRect place;
  GetWindowRect(window, place);
  return place;
}

// Messages are pumped after the click so that its effects can be seen by the expectation that
// follows.
void press(HWND dialog, int id) {
  test::click(GetDlgItem(dialog, id));
  test::pump();
}

void writeFile(const char* path, const char* text) {
  CStdioFile file(path, CFile::modeCreate | CFile::modeWrite | CFile::typeText);
  file.WriteString(text);
}

// With 32 bits for each pixel the rows need no padding, so the size is simply width times height
// times 4: 300 by 160 gives 192000 bytes, which start at offset 54, after headers of 14 and 40
// bytes. The one colour makes the order of the rows irrelevant.
void writeBluePicture(const char* path, CSize size) {
  const DWORD bytes = static_cast<DWORD>(size.cx * size.cy * 4);
  BITMAPFILEHEADER file{};
  file.bfType = 0x4D42;  // "BM"
  file.bfOffBits = sizeof file + sizeof(BITMAPINFOHEADER);
  file.bfSize = file.bfOffBits + bytes;
  BITMAPINFOHEADER picture{};
  picture.biSize = sizeof picture;
  picture.biWidth = size.cx;
  picture.biHeight = size.cy;
  picture.biPlanes = 1;
  picture.biBitCount = 32;
  const std::vector<DWORD> blue(bytes / 4, 0x3465A4);
  CFile out(path, CFile::modeCreate | CFile::modeWrite);
  out.Write(&file, sizeof file);
  out.Write(&picture, sizeof picture);
  out.Write(blue.data(), bytes);
}

}  // namespace

TEST(AboutBox, NamesTheProgramAndItsModules) {
  Shell shell;
  test::answer(IDD_ABOUT, [](HWND dialog) {
    savePicture(dialog, "about");
    char title[100] = "";
    GetWindowText(dialog, title, sizeof title);
    EXPECT_STREQ(title, "About Quorvanta Toolbar");
    EXPECT_EQ(textOf(dialog, IDC_ABOUT_VERSION).Find("Quorvanta Toolbar Version 5.0"), 0);
    const HWND list = GetDlgItem(dialog, IDC_ABOUT_MODULES);
    EXPECT_FALSE(IsWindowVisible(list));
    // The size is kept because the second press on the details button must bring back exactly this
    // one.
    const CSize small = placeOf(dialog).Size();
    press(dialog, IDC_ABOUT_DETAILS);
    EXPECT_TRUE(IsWindowVisible(list));
    EXPECT_GT(placeOf(dialog).Height(), small.cy);
    savePicture(dialog, "about-details");
    // Looking up a missing module with [] adds an empty version, so that comparison fails instead
    // of throwing. Absence is therefore tested with count, which adds nothing.
    std::map<std::string, std::string> versions;
    CListCtrl& modules = *static_cast<CListCtrl*>(CWnd::FromHandle(list));
    for (int row = 0; row < modules.GetItemCount(); ++row)
      versions[std::string(modules.GetItemText(row, 0))] = modules.GetItemText(row, 1);
    EXPECT_EQ(versions["skinframe.dll"], "5.0.0.1");
    EXPECT_EQ(versions.count("skinframe-test"), 0u) << "the program itself stands above";
    press(dialog, IDC_ABOUT_DETAILS);
    EXPECT_EQ(placeOf(dialog).Size(), small);
    press(dialog, IDOK);
  });
  COHAboutBox about(nullptr, "Quorvanta Toolbar 5.0");
  EXPECT_EQ(about.DoModal(), IDOK);
}

TEST(TipOfDay, GoesThroughTheFileAndRound) {
  Shell shell;
  // Four lines, but three tips: the first line is not counted as one.
  writeFile("C:\\tips.txt", "Tips\nOne\nTwo\nThree & more");
  test::answer(IDD_TIP, [](HWND dialog) {
    savePicture(dialog, "tip");
    press(dialog, IDC_TIP_NEXT);
    press(dialog, IDC_TIP_SHOW);
    press(dialog, IDC_TIP_OK);
  });
  // Tip 4 wraps to 1, and the one press on Next leads to 2. The press on the check box turns the
  // TRUE given here into FALSE.
  CTipOfDay tips("C:\\tips.txt", 4, TRUE, FALSE, nullptr);
  tips.DoModal();
  EXPECT_EQ(tips.GetCurrentTip(), 2) << "the fourth of three is the first";
  EXPECT_FALSE(tips.GetShowAtStartup());

  test::answer(IDD_TIP, [](HWND dialog) {
    savePicture(dialog, "tip-missing");
    // Posted rather than sent, so this handler can return before the dialog deals with the
    // message. Registering the same string again gives the same message number.
    PostMessage(dialog, RegisterWindowMessage("OHExitNow"), 0, 0);
  });
  CTipOfDay missing("C:\\missing.txt", 0, TRUE, TRUE, nullptr);
  EXPECT_EQ(missing.DoModal(), IDCANCEL);
}

TEST(Splash, ShowsThePictureForItsTime) {
  Shell shell;
  EXPECT_FALSE(std::make_unique<CSplashWnd>(4711, 100, FALSE, FALSE)->Create());
  static const char path[] = "C:\\splash.bmp";
  writeBluePicture(path, CSize(300, 160));
  // The first parameter takes a number above and a pointer to a path here. The array is static, so
  // the pointer stays valid however long the window uses it.
  auto* const splash = new CSplashWnd(reinterpret_cast<UINT_PTR>(path), 300, FALSE, FALSE);
  splash->SetBuildNoString("5.06.8 Q5-CLIENT");
  ASSERT_TRUE(splash->Create());
  const HWND window = *splash;
  savePicture(window, "splash");
  EXPECT_EQ(placeOf(window).CenterPoint(),
            CPoint(GetSystemMetrics(SM_CXSCREEN) / 2, GetSystemMetrics(SM_CYSCREEN) / 2));
  // The wait looks at the window's handle and not at the object, so it doesn't depend on the
  // object outliving its window.
  EXPECT_TRUE(test::pumpUntil([=] { return !IsWindow(window); }));
}

TEST(FolderBrowser, GivesTheChosenFolder) {
  Shell shell;
  for (const char* const folder : {"C:\\Quorvanta\\Mail", "C:\\Program Files"})
    CreateDirectoryPath(folder);
  // The folder string goes in as start and must come out as chosen. OK on a folder that doesn't
  // exist gives C:\Program Files, while Cancel returns 1 and leaves the string as it was.
  struct Case {
    const char* start;
    int button;
    int answer;
    const char* chosen;
  };
  for (const Case& each : {Case{"C:\\Quorvanta\\Mail", IDOK, 0, "C:\\Quorvanta\\Mail"},
                           Case{"C:\\Missing", IDOK, 0, "C:\\Program Files"},
                           Case{"C:\\Quorvanta", IDCANCEL, 1, "C:\\Quorvanta"}}) {
    test::answer("Browse for Folder", [&](HWND dialog) {
      savePicture(dialog, "folders");
      press(dialog, each.button);
    });
    CString folder = each.start;
    EXPECT_EQ(FolderBrowser(nullptr, folder, nullptr), each.answer);
    EXPECT_EQ(folder, each.chosen);
  }
}

// Before it has painted one picture, the next one is due.
class EndlessAnimation : public PlainFrame {
 public:
  int pictures = 0;

 protected:
  // The base class paints first; invalidating afterwards makes the next WM_PAINT due at once. This
  // stops when patience has run out, so that a loop waiting for an empty queue can still end.
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    const LRESULT result = PlainFrame::WindowProc(message, wParam, lParam);
    if (message == WM_PAINT && GetTickCount() - begin_ < patience) Invalidate();
    pictures += message == WM_PAINT;
    return result;
  }

 private:
  const DWORD begin_ = GetTickCount();
};

TEST(LongWork, GetsOnBesideAnAnimationOnASlowComputer) {
  constexpr DWORD work = 1000;  // milliseconds
  EndlessAnimation animation;
  const DWORD begin = GetTickCount();
  int steps = 0;
  for (; GetTickCount() - begin < work; ++steps) dispatchWaitingMessages();
  // More than 100 steps in 1000 milliseconds means that a call takes less than about 10 on
  // average, although a picture is due nearly all the time. The next check makes sure that
  // painting isn't starved in return.
  EXPECT_GT(steps, 100);
  EXPECT_GT(animation.pictures, 1);
  animation.DestroyWindow();
}
