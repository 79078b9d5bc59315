// Mouse and keyboard on their way to windows.
#include "platform/kernel/kernel.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

// The shell waits the double-click time on its icon and then looks for the second click.
TEST(Input, DoubleClickThatCameDuringASleepIsFoundAlone) {
  bool found = false, clickLeft = false;
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
                    [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      if (message != WM_NCLBUTTONDOWN) return std::nullopt;
                      MSG second;
                      // Runs while the first click is still being handled. The filter names one
                      // message, so the second press is taken out and the release before it stays
                      // where it is.
                      found = PeekMessage(&second, window.handle, WM_NCLBUTTONDBLCLK,
                                          WM_NCLBUTTONDBLCLK, PM_REMOVE);
                      clickLeft = GetQueueStatus(QS_MOUSEBUTTON) != 0;
                      return 0;
                    });
  pump();
  // Both clicks are in the queue before pump() starts, as if they had come during the sleep. The
  // point lies 12 pixels inside the corner, on the icon.
  doubleClick(POINT{112, 112});
  pump();
  EXPECT_TRUE(found);
  EXPECT_TRUE(clickLeft) << "the releases stay in the queue";
  // The message was taken by PeekMessage and not dispatched, so the window procedure did not see
  // it.
  EXPECT_EQ(0, window.count(WM_NCLBUTTONDBLCLK));
}

TEST(Input, CaptureGetsEveryMoveInItsOwnCoordinates) {
  TestWindow window(WS_POPUP | WS_VISIBLE, {200, 200, 300, 300});
  pump();
  SetCapture(window);
  moveMouse({250, 250});
  pump();
  // Left of the window, which begins at 200. Without the capture it would get nothing from there.
  moveMouse({150, 260});
  pump();
  const MSG* move = window.last(WM_MOUSEMOVE);
  ASSERT_TRUE(move);
  // LOWORD gives an unsigned word, so 150 - 200 = -50 arrives as 65486 and needs the cast.
  EXPECT_EQ(-50, static_cast<SHORT>(LOWORD(move->lParam)));
  EXPECT_EQ(60, static_cast<SHORT>(HIWORD(move->lParam)));
  ReleaseCapture();
  EXPECT_EQ(1, window.count(WM_CAPTURECHANGED));
}

// As buttons do that light up: they hold the mouse until it leaves them.
TEST(Input, TheFirstClickBesideAHoveredButtonReachesItsWindow) {
  TestWindow parent(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
  TestWindow hovered(WS_CHILD | WS_VISIBLE, {10, 10, 110, 60}, parent,
                     [](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
                       // The button is 100 wide. The other one begins 140 to the right of its
                       // edge, so a pointer there gives up the capture. A position to the left is
                       // a large number when unsigned and does so too.
                       if (message == WM_MOUSEMOVE && LOWORD(lParam) > 100) ReleaseCapture();
                       return std::nullopt;
                     });
  TestWindow other(WS_CHILD | WS_VISIBLE, {150, 10, 250, 60}, parent);
  SetCapture(hovered);
  // The movement goes to the hovered button first. The press after it must find its window anew,
  // once the capture is gone.
  click(other);
  pump();
  EXPECT_EQ(1, other.count(WM_LBUTTONDOWN));
  EXPECT_EQ(1, other.count(WM_LBUTTONUP));
}

TEST(Input, ClicksPassThroughTransparentAndDisabledChildren) {
  TestWindow parent(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
  TestWindow below(WS_CHILD | WS_VISIBLE, {10, 10, 110, 60}, parent);
  TestWindow above(WS_CHILD | WS_VISIBLE, {10, 10, 110, 60}, parent,
                   [](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                     // Sends the search on to the window below in the same thread.
                     if (message == WM_NCHITTEST) return HTTRANSPARENT;
                     return std::nullopt;
                   });
  // Both children cover the same place, so the transparent one has to lie on top to be asked
  // first.
  SetWindowPos(above, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
  pump();
  click(POINT{150, 130});
  pump();
  EXPECT_EQ(1, below.count(WM_LBUTTONDOWN));
  EnableWindow(below, FALSE);
  // Still inside both children, at (42, 40) of their area. The disabled one takes no mouse input,
  // so the parent gets the click.
  click(POINT{152, 150});
  pump();
  EXPECT_EQ(1, below.count(WM_LBUTTONDOWN));
  EXPECT_EQ(1, parent.count(WM_LBUTTONDOWN));
}

TEST(Input, KeysReachTheFocusAndBecomeCharacters) {
  TestWindow parent(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
  TestWindow field(WS_CHILD | WS_VISIBLE, {10, 10, 110, 60}, parent);
  SetFocus(field);
  pump();
  type("Hi ü!");
  pressKey('C', control);
  pump();
  std::string typed;
  for (const MSG& message : field.messages)
    if (message.message == WM_CHAR) typed += static_cast<char>(message.wParam);
  // Ctrl+C becomes a character as well, the control code 3.
  EXPECT_EQ("Hi ü!\x03", typed);
  EXPECT_EQ(0, parent.count(WM_CHAR));
}

TEST(Input, FocusFollowsActivationAndComesBack) {
  TestWindow first(WS_POPUP | WS_VISIBLE, {0, 0, 200, 200});
  TestWindow field(WS_CHILD | WS_VISIBLE, {0, 0, 50, 50}, first);
  SetFocus(field);
  EXPECT_EQ(HWND(first), GetForegroundWindow());
  // Showing a new top-level window activates it and takes the focus from the field; destroying it
  // gives the activation back to the first.
  TestWindow second(WS_POPUP | WS_VISIBLE, {300, 0, 500, 200});
  EXPECT_EQ(HWND(second), GetActiveWindow());
  EXPECT_EQ(1, field.count(WM_KILLFOCUS));
  DestroyWindow(second);
  EXPECT_EQ(HWND(first), GetActiveWindow());
}

// Some hosts make a window active before they restore it.
TEST(Input, ARestoredWindowGetsTheFocusThoughItWasActiveBefore) {
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  TestWindow other(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  ShowWindow(letter, SW_MINIMIZE);
  SetForegroundWindow(other);
  // The letter becomes active while it is still minimized, so restoring it changes nothing about
  // which window is active.
  SetForegroundWindow(letter);
  ShowWindow(letter, SW_RESTORE);
  EXPECT_EQ(GetFocus(), letter.handle);
  // The high word tells whether the window is minimized. FALSE shows that the last activation was
  // told after the restoring.
  EXPECT_EQ(letter.last(WM_ACTIVATE)->wParam, MAKEWPARAM(WA_ACTIVE, FALSE));
}

TEST(Input, HoverAndLeaveAreToldOnce) {
  TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 200, 200});
  moveMouse({150, 150});
  pump();
  // The pointer must already rest in the window here. The hover is due after 10 milliseconds, so
  // the test pumps until it comes.
  TRACKMOUSEEVENT track{sizeof track, TME_LEAVE | TME_HOVER, window, 10};
  ASSERT_TRUE(TrackMouseEvent(&track));
  EXPECT_TRUE(pumpUntil([&] { return window.count(WM_MOUSEHOVER) == 1; }));
  moveMouse({500, 500});
  EXPECT_TRUE(pumpUntil([&] { return window.count(WM_MOUSELEAVE) == 1; }));
}
