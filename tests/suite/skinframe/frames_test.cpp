// The program's frame and the frames of documents: what the theme makes of them, and the mouse and
// keys on their captions.
#include "platform/windows/painting/surface.h"
#include "tests/suite/skinframe/shell.h"

using namespace platform;

namespace {

// Measures the program's frame and the document frames on the screen and compares them with the
// borders, caption heights and pictures of the current theme. The theme is asked for anew at each
// use, so the same helpers serve after a switch. Window and client places are taken in screen
// coordinates; from them come the middles of the caption buttons, where the tests click or compare
// pixels. After input the shell is run until idle before a result is read.
const CEDlgFrame& theme() { return *CEButton::GetskinframeData()->GetDlgFrame(); }

CRect placeOf(const CWnd& window) {
  CRect place;
  window.GetWindowRect(place);
  return place;
}

CRect clientOf(const CWnd& window) {
  CRect client;
  window.GetClientRect(client);
  window.ClientToScreen(client);
  return client;
}

// From the right end of a caption, on the screen.
enum CaptionButton { closeButton, maximizeButton, minimizeButton };
// The enumerator is also the number of glyphs to skip from the right, and the close glyph's width
// stands for all three. With a right edge at 500, a frame metric of 4 and glyphs 16 wide, the
// close button ends at 495 and has its middle at 487. The maximise button ends at 500 - 4 - 1 - 2
// - 16 = 477, with its middle at 469.
CPoint middleOf(const CWnd& window, CaptionButton button) {
  const CRect glyph = theme().GetGlyph(CEDlgFrame::close);
  const CRect place = placeOf(window);
  const int gap = button == closeButton ? 0 : 2;
  const int right = place.right - GetSystemMetrics(SM_CXFRAME) - 1 - gap - button * glyph.Width();
  return {right - glyph.Width() / 2, place.top + glyph.CenterPoint().y};
}

// Whether the window shows that part of the theme's caption picture there.
bool shows(const CWnd& window, CPoint screen, CRect piece) {
  const QImage picture = imageOf(HBITMAP(*theme().GetCaptionBitmap()));
  const QImage shown = test::screenshot(window);
  const CRect place = placeOf(window);
  // Turns the middle on the screen into the piece's top left corner within the window's own
  // picture.
  const CPoint corner(screen.x - place.left - piece.Width() / 2,
                      screen.y - place.top - piece.Height() / 2);
  const QRect size(0, 0, piece.Width(), piece.Height());
  // Both cuts are brought to one format, since QImage also compares formats and would otherwise
  // call equal pixels different.
  return shown.copy(size.translated(corner.x, corner.y)).convertToFormat(QImage::Format_RGB32) ==
         picture.copy(size.translated(piece.left, piece.top)).convertToFormat(QImage::Format_RGB32);
}

DWORD storedMaximized() {
  // 99 comes back when nothing is stored, so a missing value cannot pass for 0 or 1.
  return CProfileReg().GetProfileInt("Positions", "Children Maximized", 99);
}

}  // namespace

TEST(Frames, WearTheTheme) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CBaseMDIChildWnd& people = frameOf(shell.OpenDocument(IDR_PEOPLE));
  // Opened last, so this one is active and the people window is not. That is why the two are
  // measured against different caption heights below.
  CBaseMDIChildWnd& search = frameOf(shell.OpenDocument(IDR_SEARCH));

  const int side = theme().GetDlgBorder(CEDlgFrame::left).Width();
  const int bottom = theme().GetDlgBorder(CEDlgFrame::bottom).Height();
  struct Case {
    const CWnd& window;
    int caption;
  };
  for (const Case& each : {Case{frame, theme().GetCaption(TRUE).Height()},
                           Case{search, theme().GetChildCaption(TRUE).Height()},
                           Case{people, theme().GetChildCaption(FALSE).Height()}}) {
    const CRect place = placeOf(each.window), client = clientOf(each.window);
    EXPECT_EQ(client.left - place.left, side);
    EXPECT_EQ(place.right - client.right, side);
    EXPECT_EQ(client.top - place.top, each.caption);
    EXPECT_EQ(place.bottom - client.bottom, bottom);
  }
  for (const CWnd* const active :
       {static_cast<const CWnd*>(&frame), static_cast<const CWnd*>(&search)})
    EXPECT_TRUE(
        shows(*active, middleOf(*active, closeButton), theme().GetGlyph(CEDlgFrame::close)));
}

TEST(Frames, FillSmallAndLargeScreens) {
  for (const CSize screen : {CSize(800, 600), CSize(1280, 1024)}) {
    // Set before the shell is made, so that its frame opens on a screen of this size.
    test::setScreen(screen.cx, screen.cy);
    Shell shell;
    ShellFrame& frame = shell.Open(CSize(screen.cx - 20, screen.cy - 20));
    for (const UINT kind : {IDR_SEARCH, IDR_PEOPLE, IDR_NOTES}) shell.OpenDocument(kind);
    frame.MDICascade();
    shell.Idle();
    const std::string size = std::to_string(screen.cx);
    savePicture(frame, "frames-" + size);
    frame.MDIMaximize(frame.MDIGetActive());
    shell.Idle();
    savePicture(frame, "frames-maximised-" + size);
    EXPECT_EQ(frame.GetAvailableRect().Width(), clientOf(*frame.MDIGetActive()).Width() + 4)
        << "with the edge of the area";
  }
}

TEST(Frames, StayUsableWhenTheyAreSmall) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CBaseMDIChildWnd& people = frameOf(shell.OpenDocument(IDR_PEOPLE));
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  people.ShowWindow(SW_MINIMIZE);
  // No size is checked here: the window only has to get through this and be drawn.
  notes.SetWindowPos(nullptr, 20, 20, 1, 1, SWP_NOZORDER);
  shell.Idle();
  savePicture(frame, "frames-child-small");
  notes.SetWindowPos(nullptr, 20, 20, 300, 200, SWP_NOZORDER);
  for (const CSize size : {CSize(400, 300), CSize(250, 150), CSize(1, 1)}) {
    frame.SetWindowPos(nullptr, 10, 10, size.cx, size.cy, SWP_NOZORDER);
    shell.Idle();
    savePicture(frame, "frames-small-" + std::to_string(size.cx));
    // The middle is reckoned from the frame's real right edge. Even when 1 by 1 is asked for, the
    // frame has to stay wide enough for its leftmost button.
    EXPECT_GT(middleOf(frame, minimizeButton).x, placeOf(frame).left + 20) << size.cx;
  }
}

TEST(Frames, ACaptionButtonActsWhenItIsReleased) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  shell.OpenDocument(IDR_PEOPLE);
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  const CRect normal = theme().GetGlyph(CEDlgFrame::close);
  CRect pressed = normal;
  // The pressed glyph lies in the same picture, moved by the offset of that state.
  pressed.OffsetRect(theme().GetStateOffset(CEDlgFrame::pressed));
  // The handle can still be tested with IsWindow after the window has closed, when the frame
  // object must no longer be used.
  const HWND window = notes;
  const CPoint button = middleOf(notes, closeButton);

  test::moveMouse(button);
  test::pressMouse();
  shell.Idle();
  EXPECT_TRUE(shows(notes, button, pressed));
  // Away from the button while the mouse is still held: it has to look normal again, and letting
  // go there must not close the window.
  test::moveMouse(button + CSize(0, 90));
  shell.Idle();
  EXPECT_TRUE(shows(notes, button, normal));
  test::releaseMouse();
  shell.Idle();
  ASSERT_TRUE(IsWindow(window)) << "released beside it";
  test::click(button);
  shell.Idle();
  EXPECT_FALSE(IsWindow(window));

  // The frame survives the click, so that its count and the look of its button can be checked
  // afterwards.
  frame.refusesClose = true;
  test::click(middleOf(frame, closeButton));
  shell.Idle();
  EXPECT_EQ(frame.closed, 1);
  EXPECT_TRUE(shows(frame, middleOf(frame, closeButton), normal)) << "not left pressed";
}

TEST(Frames, TheNextDocumentOpensAsTheLastOneWasShown) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  test::click(middleOf(notes, maximizeButton));
  shell.Idle();
  EXPECT_TRUE(notes.IsZoomed());
  // Maximising one child sets a state of the whole frame, and the next document opens by it.
  EXPECT_TRUE(frame.IsChildrenMaximized());
  CBaseMDIChildWnd& people = frameOf(shell.OpenDocument(IDR_PEOPLE));
  EXPECT_TRUE(people.IsZoomed());

  people.SendMessage(WM_SYSCOMMAND, SC_RESTORE);
  EXPECT_FALSE(frame.IsChildrenMaximized());
  // In the middle of the caption's width, 8 pixels below the top edge and away from the buttons at
  // its right end.
  test::doubleClick(CPoint(placeOf(people).CenterPoint().x, placeOf(people).top + 8));
  shell.Idle();
  EXPECT_TRUE(people.IsZoomed());
  EXPECT_TRUE(frame.IsChildrenMaximized());
  frame.DestroyWindow();
  // The frame has just been destroyed, so the shell must not keep pointing to it. The stored value
  // is read after that, and the next frame has to start from it.
  shell.m_pMainWnd = nullptr;
  EXPECT_EQ(storedMaximized(), 1u);
  EXPECT_TRUE(shell.Open().IsChildrenMaximized()) << "also the next time";
}

TEST(Frames, KeepTheirMeasuresWhateverTheSystemsAre) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  const CSize client = clientOf(frame).Size();
  const int border = theme().GetDlgBorder(CEDlgFrame::left).Width();
  // The system's frame is made two pixels narrower than the theme's border, while the client area
  // has to keep its size.
  for (const int metric : {SM_CXFRAME, SM_CYFRAME}) test::setMetric(metric, border - 2);
  test::setMetric(SM_CYCAPTION, 15);
  // Place and size stay as they are; the call is there for SWP_FRAMECHANGED, which makes the
  // window work out its client area again under the new metrics.
  frame.SetWindowPos(nullptr, 0, 0, 0, 0,
                     SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER);
  shell.Idle();
  EXPECT_EQ(clientOf(frame).Size(), client);

  // Where the system's narrower frame ends, the theme's goes on.
  const CRect place = placeOf(frame);
  struct Case {
    CPoint point;
    LRESULT code;
  };
  // Halfway down, so that the left and right edges are met and no corner is. The close button is
  // expected to answer as plain caption.
  const int middle = place.CenterPoint().y;
  for (const Case& each :
       {Case{CPoint(place.left, middle), HTLEFT}, Case{CPoint(place.left + 1, middle), HTLEFT},
        Case{CPoint(place.left + 2, middle), HTCLIENT},
        Case{CPoint(place.right - 1, middle), HTRIGHT},
        Case{middleOf(frame, closeButton), HTCAPTION}})
    EXPECT_EQ(frame.SendMessage(WM_NCHITTEST, 0, MAKELPARAM(each.point.x, each.point.y)), each.code)
        << each.point.x - place.left;
}

TEST(Frames, FollowAChangeOfTheTheme) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  // The theme changes before the frames are told, and shows then compares them with the new
  // theme's picture.
  ASSERT_TRUE(InitGuiData("SK002.DLL", themeSwitch, FALSE));
  // What the settings' dialog tells its parent.
  frame.PostMessage(WM_REFRESHTHEME);
  shell.Idle();
  savePicture(frame, "frames-plum");
  for (const CWnd* const window :
       {static_cast<const CWnd*>(&frame), static_cast<const CWnd*>(&notes)})
    EXPECT_TRUE(
        shows(*window, middleOf(*window, closeButton), theme().GetGlyph(CEDlgFrame::close)));
}

TEST(Frames, AMaximisedOneStaysInItsPlace) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  frame.ShowWindow(SW_MAXIMIZE);
  shell.Idle();
  const CRect place = placeOf(frame);
  // A drag of 190 pixels down from the caption would move an ordinary window.
  test::moveMouse(CPoint(300, 10));
  test::pressMouse();
  test::moveMouse(CPoint(300, 200));
  test::releaseMouse();
  shell.Idle();
  EXPECT_EQ(placeOf(frame), place);
}

// The hidden window behind the program's frame carries its button in the task bar.
TEST(Frames, TellTheirOwnerHowTheyAreShown) {
  class Owner : public CWnd {
   public:
    std::vector<WPARAM> told;

   protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message == WM_FRAME_SIZE_CHANGED) told.push_back(wParam);
      return CWnd::WindowProc(message, wParam, lParam);
    }
  };
  Shell shell;
  Owner owner;
  ASSERT_TRUE(owner.CreateEx(0, nullptr, "Shell", WS_POPUP, CRect(0, 0, 0, 0), nullptr, 0));
  // Made with new and not deleted here, because MFC frame windows delete themselves when they are
  // destroyed.
  auto* const frame = new CBaseMDIFrameWnd;
  shell.m_pMainWnd = frame;
  ASSERT_TRUE(frame->LoadFrame(IDR_SHELL, WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, &owner));
  frame->ShowWindow(SW_SHOWNORMAL);
  // Drops what creating and first showing the frame reported, so that just the two commands below
  // are compared, in their order.
  owner.told.clear();
  for (const int command : {SW_MAXIMIZE, SW_MINIMIZE}) frame->ShowWindow(command);
  EXPECT_THAT(owner.told, testing::ElementsAre(SIZE_MAXIMIZED, SIZE_MINIMIZED));
  // Destroyed while its owner, a local object, still exists.
  frame->DestroyWindow();
  shell.m_pMainWnd = nullptr;
}
