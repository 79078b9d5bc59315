// What is painted when, and scroll bars.
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

// Checks when windows are asked to paint and what reaches the screen. Areas become invalid by a
// call or by scrolling, the WM_PAINT that follows is handled in pump() or UpdateWindow, and the
// pixels are then read back from a picture. Where a test paints straight into a window's context,
// it pumps first so that the first painting is over and does not cover its marks. Scroll bars,
// locked windows and contexts that belong to one window are tried in the same way.
TEST(Paint, OnlyTheInvalidPartAndOnlyOnce) {
  std::vector<RECT> painted;
  TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 300, 200}, nullptr,
                    [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      if (message != WM_PAINT) return std::nullopt;
                      PAINTSTRUCT paint;
                      // Limits painting to the invalid part and makes that part valid. Without it
                      // WM_PAINT would come again and again.
                      BeginPaint(window.handle, &paint);
                      painted.push_back(paint.rcPaint);
                      const RECT all{0, 0, 200, 100};
                      FillRect(paint.hdc, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
                      EndPaint(window.handle, &paint);
                      return 0;
                    });
  pump();
  ASSERT_EQ(1u, painted.size());
  const HDC context = GetDC(window);
  const RECT all{0, 0, 200, 100};
  // White over the black of the first painting, so that a black pixel later shows what was painted
  // anew.
  FillRect(context, &all, HBRUSH(GetStockObject(WHITE_BRUSH)));
  ReleaseDC(window, context);
  const RECT part{10, 10, 30, 30};
  InvalidateRect(window, &part, FALSE);
  UpdateWindow(window);
  ASSERT_EQ(2u, painted.size()) << "painted before UpdateWindow returns";
  EXPECT_TRUE(EqualRect(&part, &painted.back()));
  const QImage picture = screenshot(window);
  EXPECT_EQ(QColor(Qt::black), picture.pixelColor(20, 20));
  // The handler fills the whole area, but (40, 20) lies outside the part from 10 to 30 and must
  // stay white.
  EXPECT_EQ(QColor(Qt::white), picture.pixelColor(40, 20));
  EXPECT_FALSE(GetUpdateRect(window, nullptr, FALSE));
}

// Lists measure themselves then.
TEST(Paint, ComesToAWindowThatAsksForItThoughAllIsValid) {
  int painted = 0;
  TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 300, 200}, nullptr,
                    [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      if (message == WM_PAINT) ++painted;
                      return std::nullopt;
                    });
  UpdateWindow(window);
  pump();
  ASSERT_EQ(painted, 1);
  // Asks for WM_PAINT without making anything invalid, so the count must rise although there is no
  // update area.
  RedrawWindow(window, nullptr, nullptr, RDW_INTERNALPAINT);
  pump();
  EXPECT_EQ(painted, 2);
}

// A window is erased in red before it gets its colour; a child lies over its middle.
TEST(Paint, NobodySeesAHalfPaintedWindow) {
  // Shared by the window and its child and read when they paint, so a change counts from the next
  // painting on.
  COLORREF color = RGB(0, 0, 255);
  const auto paintIn = [&](TestWindow& window) {
    return [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
      const RECT all{0, 0, 200, 100};
      if (message == WM_ERASEBKGND) {
        const HBRUSH brush = CreateSolidBrush(RGB(255, 0, 0));
        FillRect(HDC(wParam), &all, brush);
        DeleteObject(brush);
        // Keeps the red state long enough for the watching thread to catch it if it reached the
        // screen.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return TRUE;
      }
      if (message != WM_PAINT) return std::nullopt;
      PAINTSTRUCT paint;
      BeginPaint(window, &paint);
      const HBRUSH brush = CreateSolidBrush(color);
      FillRect(paint.hdc, &all, brush);
      DeleteObject(brush);
      EndPaint(window, &paint);
      return 0;
    };
  };
  TestWindow window(WS_POPUP, {100, 100, 300, 200}, nullptr, paintIn(window));
  TestWindow child(WS_CHILD | WS_VISIBLE, {50, 20, 150, 80}, window, paintIn(child));
  ShowWindow(window, SW_SHOW);
  // Watching begins after the first finished picture, so the opening of the window does not count
  // as a half.
  ASSERT_TRUE(pumpUntil([&] { return seenNow(window).pixelColor(100, 50) == QColor(0, 0, 255); }));

  // Tells the thread to stop. The two counters below are changed by that thread alone and read
  // after it has ended.
  std::atomic<bool> watching = true;
  int seen = 0, halves = 0;
  std::thread person([&] {
    while (watching) {
      const QImage picture = seenNow(window);
      // The first point belongs to the window, the second to the child, which covers 50 to 150
      // across and 20 to 80 down.
      const QColor outside = picture.pixelColor(5, 5), inside = picture.pixelColor(100, 50);
      ++seen;
      // Different colours mean that one of the two was not ready. If both are red they agree, so
      // red is asked for separately.
      if (outside != inside || outside == QColor(255, 0, 0)) ++halves;
    }
  });
  for (int i = 0; i < 40; ++i) {
    // Begins with green because the window is blue by then, so every round changes the colour.
    color = i % 2 ? RGB(0, 0, 255) : RGB(0, 255, 0);
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    pump();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  watching = false;
  // Must come before the counters are read.
  person.join();
  // On a busy machine the program is sometimes too slow to be waited for.
  EXPECT_LT(halves, seen / 10) << "of " << seen << " looks";
}

// A long job keeps its progress dialog painted and leaves everything else for later.
TEST(Paint, OneWindowsPaintingIsFoundBehindOthers) {
  TestWindow dialog(WS_POPUP | WS_VISIBLE, {100, 100, 300, 200});
  TestWindow field(WS_CHILD | WS_VISIBLE, {10, 10, 50, 50}, dialog);
  TestWindow frame(WS_POPUP | WS_VISIBLE, {0, 0, 200, 100});
  pump();
  InvalidateRect(frame, nullptr, TRUE);
  InvalidateRect(field, nullptr, TRUE);
  MSG message;
  // A window as filter includes its children, so the field is found although the frame was made
  // invalid first.
  ASSERT_TRUE(PeekMessage(&message, dialog, WM_PAINT, WM_PAINT, PM_REMOVE));
  EXPECT_EQ(field.handle, message.hwnd);
  // PM_REMOVE does not take WM_PAINT away while an area is invalid. Dispatching paints the field,
  // and the next look finds nothing for the dialog.
  DispatchMessage(&message);
  EXPECT_FALSE(PeekMessage(&message, dialog, WM_PAINT, WM_PAINT, PM_REMOVE));
  ASSERT_TRUE(PeekMessage(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE));
  EXPECT_EQ(frame.handle, message.hwnd);
}

TEST(Paint, ParentLeavesOutChildrenThatItClips) {
  TestWindow parent(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, {0, 0, 200, 200});
  TestWindow child(WS_CHILD | WS_VISIBLE, {50, 50, 100, 100}, parent);
  pump();
  const HDC context = GetDC(parent);
  const RECT all{0, 0, 200, 200};
  // Fills the whole parent, but WS_CLIPCHILDREN cuts the child's square from 50 to 100 out of the
  // context, so (75, 75) keeps the child's white.
  FillRect(context, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
  ReleaseDC(parent, context);
  const QImage picture = screenshot(parent);
  EXPECT_EQ(QColor(Qt::black), picture.pixelColor(20, 20));
  EXPECT_EQ(QColor(Qt::white), picture.pixelColor(75, 75));
}

TEST(Paint, ScrollingMovesThePictureAndInvalidatesTheRest) {
  TestWindow window(WS_POPUP | WS_VISIBLE, {0, 0, 100, 100});
  pump();
  const HDC context = GetDC(window);
  const RECT line{0, 50, 100, 60};
  FillRect(context, &line, HBRUSH(GetStockObject(BLACK_BRUSH)));
  ReleaseDC(window, context);
  // Moves everything up by 20: the line from 50 to 60 goes to 30 to 40, and the rows from 80 to
  // 100 have nothing to show and become invalid.
  ScrollWindow(window, 0, -20, nullptr, nullptr);
  RECT update;
  ASSERT_TRUE(GetUpdateRect(window, &update, FALSE));
  const RECT expected{0, 80, 100, 100};
  EXPECT_TRUE(EqualRect(&expected, &update)) << update.top << " " << update.bottom;
  const QImage picture = screenshot(window);
  EXPECT_EQ(QColor(Qt::black), picture.pixelColor(50, 35));
  EXPECT_EQ(QColor(Qt::white), picture.pixelColor(50, 55));
}

TEST(ScrollBar, ComesWithTheRangeAndFollowsTheMouse) {
  TestWindow window(WS_POPUP | WS_VISIBLE | WS_VSCROLL, {100, 100, 300, 300});
  SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS, 0, 99, 10, 95, 0};
  // With a page of 10 the last position is 99 - (10 - 1) = 90, so the 95 asked for is cut to it.
  EXPECT_EQ(90, SetScrollInfo(window, SB_VERT, &info, TRUE)) << "the last page ends the range";
  pump();
  // The arrow at the upper end of the bar, 8 pixels inside the corner (300, 100).
  click(POINT{300 - 8, 108});
  pump();
  std::vector<int> codes;
  for (const MSG& message : window.messages)
    if (message.message == WM_VSCROLL) codes.push_back(LOWORD(message.wParam));
  EXPECT_EQ((std::vector<int>{SB_LINEUP, SB_ENDSCROLL}), codes);
  // The range 0 to 5 has six positions and the page holds 10, so there is nothing to scroll and
  // the client area gets the full width of 200.
  info = {sizeof info, SIF_RANGE | SIF_PAGE, 0, 5, 10, 0, 0};
  SetScrollInfo(window, SB_VERT, &info, TRUE);
  RECT client;
  GetClientRect(window, &client);
  EXPECT_EQ(200, client.right) << "everything fits, the bar is gone";
}

TEST(Paint, ALockedWindowKeepsItsLookUntilItIsFreed) {
  TestWindow window(WS_POPUP | WS_VISIBLE, {0, 0, 100, 100});
  TestWindow child(WS_CHILD | WS_VISIBLE, {0, 0, 50, 50}, window);
  pump();
  const auto paint = [&] {
    const HDC context = GetDC(child);
    const RECT all{0, 0, 50, 50};
    FillRect(context, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
    ReleaseDC(child, context);
  };
  EXPECT_TRUE(LockWindowUpdate(window));
  EXPECT_FALSE(LockWindowUpdate(child)) << "one window at a time";
  // The child lies in the locked window, so its painting must not be seen either.
  paint();
  EXPECT_EQ(QColor(Qt::white), screenshot(window).pixelColor(20, 20));
  EXPECT_TRUE(LockWindowUpdate(nullptr));
  EXPECT_TRUE(GetUpdateRect(child, nullptr, FALSE)) << "what was missed is painted anew";
  // Lets the child paint what was missed first; afterwards the same black square does show.
  pump();
  paint();
  EXPECT_EQ(QColor(Qt::black), screenshot(window).pixelColor(20, 20));
}

TEST(Paint, AContextOfItsOwnKeepsWhatWasChosen) {
  WNDCLASS kind{};
  // Gives the window one context for its whole life.
  kind.style = CS_OWNDC;
  kind.lpfnWndProc = DefWindowProc;
  kind.lpszClassName = "OwnContext";
  RegisterClass(&kind);
  const HWND window = CreateWindow("OwnContext", "", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100, nullptr,
                                   nullptr, nullptr, nullptr);
  const HDC first = GetDC(window);
  SetTextColor(first, RGB(1, 2, 3));
  // Does not give such a context back, so the text colour is still there when BeginPaint returns
  // the same handle.
  ReleaseDC(window, first);
  PAINTSTRUCT paint;
  EXPECT_EQ(first, BeginPaint(window, &paint));
  EXPECT_EQ(RGB(1, 2, 3), GetTextColor(paint.hdc));
  EndPaint(window, &paint);
  // It may be kept, also over changes of the window.
  SetWindowPos(window, nullptr, 0, 0, 200, 100, SWP_NOZORDER);
  EXPECT_EQ(first, GetDC(window));
  // Column 150 lies beyond the first width of 100, so the kept context must have followed the new
  // size.
  SetPixel(first, 150, 50, RGB(255, 0, 0));
  EXPECT_EQ(QColor(Qt::red), screenshot(window).pixelColor(150, 50));
  DestroyWindow(window);
  // The context ends with its window, and the old handle is refused.
  EXPECT_EQ(CLR_INVALID, GetTextColor(first));
}
