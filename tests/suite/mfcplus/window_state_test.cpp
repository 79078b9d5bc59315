/*
 * Checks how window places are saved, read back and fitted to the screen, and where new MDI
 * children go. A place is stored as one line of text in the default profile, which the fixture
 * creates before each test. Reading returns FALSE and a default place when the line is missing,
 * damaged or off the screen. The tests set the screen's size first, because the results depend on
 * the work area. Small tests of runtime classes and of the browser's host handler follow.
 */
#include "suite/mfcplus/window_state.h"

#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/mfcplus/mfcplus.h"

namespace {

// The odd starting values show what a read has touched: after a failed one the two flags are 0,
// while the style is still 7.
struct Place {
  CRect rect{1, 2, 3, 4};
  int maximized = 7, minimized = 7;
  DWORD style = 7;
  BOOL read(CWnd* reference = nullptr) {
    return CWindowState::GetWindowPosition("Mail", rect, maximized, minimized, style, reference);
  }
};

// Places belong to a profile, and the first one is the default.
class WindowState : public testing::Test {
 protected:
  WindowState() {
    CProfileReg("Ann").WriteProfileInt("", "Made", 1);
    platform::test::setScreen(1600, 1200);
  }
};

TEST_F(WindowState, ComesBackWhereItWas) {
  CWindowState saved;
  EXPECT_EQ(saved.m_dwStyle, WS_VISIBLE);
  saved.m_rectWindow = CRect(-8, -8, 500, 400);
  saved.m_bMaximized = TRUE;
  saved.m_dwStyle = WS_POPUP | WS_VISIBLE;
  saved.SaveWindowPosition("Mail");
  // The fields are left, top, right, bottom, maximized, minimized and style. The style is written
  // as a signed number: 0x90000000 is 2415919104, less 4294967296 gives -1879048192.
  EXPECT_STREQ(CProfileReg().GetProfileString("Positions", "Mail", ""),
               "-8,-8,500,400,1,0,-1879048192");
  CWindowState read;
  EXPECT_TRUE(read.GetWindowPosition("Mail", nullptr));
  EXPECT_EQ(read.m_rectWindow, saved.m_rectWindow);
  EXPECT_EQ(read.m_bMaximized, TRUE);
  EXPECT_EQ(read.m_dwStyle, saved.m_dwStyle);
}

TEST_F(WindowState, ForgetsPlacesOffTheScreen) {
  platform::test::setScreen(1000, 800);
  CRect screen;
  SystemParametersInfo(SPI_GETWORKAREA, 0, &screen, 0);
  CString right, below;
  // Only 20 pixels would reach into the work area, which is too little to count as visible. The
  // line below does the same at the lower edge.
  right.Format("%d,0,2000,500,1,0,0", screen.Width() - 20);
  below.Format("0,%d,500,2000,1,0,0", screen.Height() - 20);
  // The second text has six fields instead of seven, so it is refused although its rectangle would
  // fit.
  for (const char* stored :
       {"", "10,10,500,400,1,0", "text", right.GetString(), below.GetString()}) {
    CProfileReg().WriteProfileString("Positions", "Mail", stored);
    Place place;
    EXPECT_FALSE(place.read()) << stored;
    EXPECT_EQ(place.maximized + place.minimized, 0);
    EXPECT_EQ(place.style, 7u);
    EXPECT_EQ(place.rect.Width(), screen.Width() * 95 / 100);
  }
}

TEST_F(WindowState, FitsIntoASmallerScreen) {
  platform::test::setScreen(800, 600);
  CRect screen;
  SystemParametersInfo(SPI_GETWORKAREA, 0, &screen, 0);
  // The first window is 600 by 500 and keeps its size, moving 100 left and 100 up. The second,
  // 1200 by 900, is larger than the screen and is cut to it. The third reaches 8 pixels past the
  // corner, as maximized windows do, and stays.
  constexpr struct {
    const char* stored;
    RECT expected;
  } cases[] = {{"300,200,900,700,0,0,0", {200, 100, 800, 600}},
               {"50,40,1250,940,0,0,0", {0, 0, 800, 600}},
               {"-8,-8,500,400,0,0,0", {-8, -8, 500, 400}}};
  for (const auto& [stored, expected] : cases) {
    CProfileReg().WriteProfileString("Positions", "Mail", stored);
    Place place;
    EXPECT_TRUE(place.read());
    // The cut with the work area allows for one that is smaller than the screen.
    EXPECT_EQ(place.rect, CRect(expected) & CRect(-8, -8, screen.right, screen.bottom)) << stored;
  }
}

TEST_F(WindowState, BeginsInTheMiddle) {
  // Without a stored place the size comes from the reference window. 640 by 480 and 800 by 600
  // each lose 40 both ways; 900 by 700 gives 95 percent, 855 by 665.
  constexpr struct {
    int width, height;
    CRect place() const { return {0, 0, width, height}; }
    SIZE size;
  } cases[] = {{640, 480, {600, 440}}, {800, 600, {760, 560}}, {900, 700, {855, 665}}};
  for (const auto& around : cases) {
    CWnd window;
    window.CreateEx(0, "#32770", "", WS_POPUP, around.place() + CPoint(50, 60), nullptr, 0);
    Place place;
    EXPECT_FALSE(place.read(&window));
    EXPECT_EQ(place.rect.Size(), CSize(around.size));
    // The result is in screen coordinates, so the reference's own corner counts: for 640 by 480
    // the left is 50 + 20 = 70 and the top 60 + 20 = 80.
    EXPECT_EQ(place.rect.left, 50 + (around.width - around.size.cx) / 2);
    EXPECT_EQ(place.rect.top, 60 + (around.height - around.size.cy) / 2);
    window.DestroyWindow();
  }
}

// As where the host shows everything larger than its screen was made for.
TEST_F(WindowState, BeginsNoLargerThanTheScreen) {
  for (const SIZE screen : {SIZE{683, 512}, {1024, 400}, {500, 400}}) {
    platform::test::setScreen(screen.cx, screen.cy);
    CRect area;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
    Place place;
    EXPECT_FALSE(place.read());
    // Equal to its own cut with the work area, so no part lies outside.
    EXPECT_EQ(place.rect & area, place.rect) << screen.cx;
    EXPECT_GT(place.rect.Width(), area.Width() * 9 / 10);
  }
}

// A program whose frame has so much room for its children.
class Program : public CWinApp {
 public:
  // Borders and menu take an unknown share of the frame, so it is created first and measured, then
  // resized by the difference. If its client were 680 wide and 420 were wanted, the frame would go
  // from 700 to 440.
  explicit Program(CSize room) : CWinApp("Browser") {
    auto* const frame = new CMDIFrameWnd;
    m_pMainWnd = frame;
    frame->Create(nullptr, "Browser", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 700, 500));
    CRect client, whole;
    ::GetClientRect(frame->m_hWndMDIClient, &client);
    frame->GetWindowRect(&whole);
    frame->SetWindowPos(nullptr, 0, 0, whole.Width() + room.cx - client.Width(),
                        whole.Height() + room.cy - client.Height(), SWP_NOZORDER);
  }
  ~Program() override { m_pMainWnd->DestroyWindow(); }
  // Takes the place proposed at this moment, so each call influences the next proposal.
  CMDIChildWnd* add() {
    CRect place;
    EXPECT_TRUE(CWindowState::GetNextMDIChildDefaultRect(place));
    auto* const child = new CMDIChildWnd;
    EXPECT_TRUE(child->Create(nullptr, "Mail", WS_CHILD | WS_VISIBLE | WS_OVERLAPPEDWINDOW, place));
    return child;
  }
};

CRect next() {
  CRect place;
  CWindowState::GetNextMDIChildDefaultRect(place);
  return place;
}

TEST_F(WindowState, ChildrenLieOneBehindTheOther) {
  CRect unchanged(1, 2, 3, 4);
  // No program exists yet, so there is no frame to ask, and the rectangle must stay as it was.
  EXPECT_FALSE(CWindowState::GetNextMDIChildDefaultRect(unchanged));
  EXPECT_EQ(unchanged, CRect(1, 2, 3, 4));

  Program program({420, 700});
  EXPECT_EQ(next(), CRect(0, 0, 420, 700));
  program.add();
  CMDIChildWnd* const second = program.add();
  // Two children stand at 0 and 10, so the third goes to 20. Its size shrinks by the same 20, and
  // it still ends at 420 by 700.
  EXPECT_EQ(next(), CRect(CPoint(20, 20), CSize(400, 680)));
  second->MDIMaximize();
  EXPECT_EQ(next().left, 20) << "it still has its place";
  second->MDIRestore();
  second->SetWindowPos(nullptr, 100, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
  // The second child has left its place at 10, which is free again.
  EXPECT_EQ(next().left, 10);
  program.add();
  program.add();
  EXPECT_EQ(next().left, 0) << "there is no more room";
  program.add();
  // A child already stands at 10, but after the return to 0 the steps are simply repeated.
  EXPECT_EQ(next().left, 10);
}

TEST_F(WindowState, ChildrenAreNotTooLarge) {
  Program program({1200, 1000});
  // In a large room the first child no longer fills everything, as it did at 420 by 700.
  EXPECT_EQ(next(), CRect(0, 0, 680, 850));
}

// --- Small things of the library ---

TEST(RuntimeClass, IsKnownByName) {
  // Another object with the same name in different case. It still matches, so classes are compared
  // by name along the chain of bases, not by address.
  CRuntimeClass twin{"cFrameWND", 0, 0xFFFF, nullptr, nullptr};
  EXPECT_TRUE(IsDynamicallyDerivedFrom(RUNTIME_CLASS(CMDIChildWnd), &twin));
  EXPECT_TRUE(IsDynamicallyDerivedFrom(RUNTIME_CLASS(CFrameWnd), &twin));
  // CWnd is the base of CFrameWnd, not derived from it.
  EXPECT_FALSE(IsDynamicallyDerivedFrom(RUNTIME_CLASS(CWnd), &twin));
  EXPECT_FALSE(IsDynamicallyDerivedFrom(nullptr, &twin));
  EXPECT_FALSE(IsDynamicallyDerivedFrom(&twin, nullptr));
}

TEST(DocHostUIHandler, LivesAsLongAsTheControlHoldsIt) {
  // Static, because a local struct can't use the function's automatic variables.
  static bool gone = false;
  struct Handler : CDocHostUIHandler {
    using CDocHostUIHandler::CDocHostUIHandler;
    ~Handler() override { gone = true; }
  };
  IDocHostUIHandler* const handler = new Handler(nullptr);
  // A new handler starts at zero references, so the first AddRef gives 1 and the matching Release
  // deletes it.
  EXPECT_EQ(handler->AddRef(), 1u);
  void* object = &object;
  EXPECT_EQ(handler->QueryInterface(IDocHostUIHandler::interfaceId, &object), E_FAIL);
  // S_OK tells the browser control that the host has dealt with the menu, so it shows none of its
  // own.
  EXPECT_EQ(handler->ShowContextMenu(0, nullptr, nullptr, nullptr), S_OK);
  EXPECT_EQ(handler->Release(), 0u);
  EXPECT_TRUE(gone);
}

}  // namespace
