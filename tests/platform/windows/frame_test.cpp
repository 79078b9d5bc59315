// Frames: sizes, parts, moving and sizing by hand, windows that draw their own.
#include "platform/windows/manager/frames/frame.h"
#include "platform/windows/manager/state.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Opens real windows and checks what their frames do: how much room the borders take, how a window
// that draws its own caption gets on with the default handling, and how dragging, arrow keys and
// caption buttons move or size it. Input goes into a queue and pump() hands it to the windows. A
// drag runs in a loop of its own that returns when it is over, so its input is either queued
// beforehand or comes from a second thread. What a window's handler answers with nullopt goes on
// to the default handling.
struct FrameSize {
  const char* name;
  DWORD style;
  DWORD exStyle;
  RECT around;  // left, top, right, bottom
};

}  // namespace

TEST(Frame, WidthsFollowFromTheStyles) {
  const FrameSize cases[] = {
      {"sizable", WS_OVERLAPPEDWINDOW, 0, {4, 23, 4, 4}},
      {"dialog", WS_POPUP | WS_CAPTION | WS_SYSMENU, WS_EX_DLGMODALFRAME, {3, 22, 3, 3}},
      {"plain border", WS_POPUP | WS_BORDER, 0, {1, 1, 1, 1}},
      {"tool window", WS_POPUP | WS_CAPTION, WS_EX_TOOLWINDOW, {3, 19, 3, 3}},
      {"sunken", WS_POPUP, WS_EX_CLIENTEDGE, {2, 2, 2, 2}},
      {"bare", WS_POPUP, 0, {0, 0, 0, 0}},
  };
  for (const FrameSize& each : cases) {
    TestWindow window(each.style, {100, 100, 400, 300}, nullptr, {}, each.exStyle);
    RECT client, outer;
    GetWindowRect(window, &outer);
    GetClientRect(window, &client);
    MapWindowPoints(window, nullptr, &client);
    // Both rectangles must be in screen coordinates here, hence the mapping above. For the sizable
    // window the client area should be {104, 123, 396, 296} inside {100, 100, 400, 300}, which
    // gives {4, 23, 4, 4}.
    const RECT found{client.left - outer.left, client.top - outer.top, outer.right - client.right,
                     outer.bottom - client.bottom};
    EXPECT_TRUE(EqualRect(&each.around, &found))
        << each.name << ": " << found.left << " " << found.top << " " << found.right << " "
        << found.bottom;
    RECT adjusted{0, 0, 100, 100};
    // The same widths the other way round, from a client area outwards and without a menu: the
    // sizable style turns top 0 into -23 and right 100 into 104.
    AdjustWindowRectEx(&adjusted, each.style, FALSE, each.exStyle);
    EXPECT_EQ(-each.around.top, adjusted.top) << each.name;
    EXPECT_EQ(100 + each.around.right, adjusted.right) << each.name;
  }
}

// A theme's frame: 30 pixels of caption, 6 at the sides, 7 below. It adds what the default takes
// off and paints the band itself, hiding the window's style bit from the default painter.
TEST(Frame, OwnFrameCancelsTheDefaultOne) {
  constexpr COLORREF band = RGB(0, 128, 64);
  HWND self;
  // A window context has its origin at the outer corner, not at the client area, so this rectangle
  // covers the upper 30 rows over the full width of 300. It needs self to be set before.
  const auto paintBand = [&] {
    const HDC context = GetWindowDC(self);
    const RECT area{0, 0, 300, 30};
    const HBRUSH brush = CreateSolidBrush(band);
    FillRect(context, &area, brush);
    DeleteObject(brush);
    ReleaseDC(self, context);
  };
  // The default handling of these messages would draw its own caption over the band. Without
  // WS_VISIBLE it does its other work and draws nothing. The style read at the start is written
  // back, so the window counts as visible again before the band is painted.
  const auto withoutStyle = [&](UINT message, WPARAM wParam, LPARAM lParam) {
    const LONG style = GetWindowLong(self, GWL_STYLE);
    SetWindowLong(self, GWL_STYLE, style & ~static_cast<LONG>(WS_VISIBLE));
    const LRESULT result = DefWindowProc(self, message, wParam, lParam);
    SetWindowLong(self, GWL_STYLE, style);
    paintBand();
    return result;
  };
  TestWindow window(
      WS_OVERLAPPEDWINDOW, {50, 50, 350, 250}, nullptr,
      [&](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        switch (message) {
          case WM_NCCREATE:
            self = window.handle;
            return std::nullopt;
          case WM_NCCALCSIZE: {
            // The rectangle stands first in NCCALCSIZE_PARAMS too, so the cast fits both forms of
            // the message. The default takes its widths off afterwards: left moves by 6 - 4 = 2
            // here and by 4 there, the top by 30 - 19 - 4 = 7 here and by 23 there.
            RECT& area = *reinterpret_cast<RECT*>(lParam);
            area.left += 6 - GetSystemMetrics(SM_CXFRAME);
            area.right -= 6 - GetSystemMetrics(SM_CXFRAME);
            area.top += 30 - GetSystemMetrics(SM_CYCAPTION) - GetSystemMetrics(SM_CYFRAME);
            area.bottom -= 7 - GetSystemMetrics(SM_CYFRAME);
            return std::nullopt;
          }
          case WM_NCPAINT:
            self = window.handle;
            paintBand();
            return 0;
          case WM_NCACTIVATE:
          case WM_SETTEXT:
            self = window.handle;
            return withoutStyle(message, wParam, lParam);
          case WM_NCHITTEST: {
            RECT outer;
            GetWindowRect(window.handle, &outer);
            return HIWORD(static_cast<DWORD>(lParam)) - outer.top < 30 ? HTCAPTION : HTCLIENT;
          }
          default:
            return std::nullopt;
        }
      });
  ShowWindow(window, SW_SHOW);
  RECT client;
  GetClientRect(window, &client);
  EXPECT_EQ(300 - 12, client.right);
  EXPECT_EQ(200 - 37, client.bottom);
  // Asks the default directly, past the handler above. Row 27 lies below the default caption,
  // which ends at 23, and above the client area, which begins at 30.
  EXPECT_EQ(HTNOWHERE, DefWindowProc(window, WM_NCHITTEST, 0, MAKELPARAM(150, 50 + 27)))
      << "the rest of the band is the window's own matter";
  SetWindowText(window, "Inbox");
  SendMessage(window, WM_NCACTIVATE, FALSE, 0);
  // Fails if the style bit was not put back after the two messages.
  EXPECT_TRUE(IsWindowVisible(window));
  const QImage picture = screenshot(window);
  EXPECT_EQ(QColor(0, 128, 64), picture.pixelColor(150, 12));
  EXPECT_EQ(QColor(Qt::white), picture.pixelColor(150, 100));
}

TEST(Frame, DraggingTheCaptionMovesAndSpeaksLastAfterTheRelease) {
  std::vector<std::pair<UINT, bool>> told;  // message, button down at that moment
  // The second thread watches this number instead of the vector, which belongs to the thread of
  // the window.
  std::atomic<int> count = 0;
  TestWindow window(WS_POPUP | WS_CAPTION | WS_VISIBLE, {100, 100, 300, 200}, nullptr,
                    [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      if (message == WM_MOVING || message == WM_WINDOWPOSCHANGING)
                        told.emplace_back(message, GetAsyncKeyState(VK_LBUTTON) < 0);
                      count = static_cast<int>(told.size());
                      return std::nullopt;
                    });
  pump();
  // Creating the window may have told positions too; front() below has to be the first message of
  // the drag.
  told.clear();
  count = 0;
  const POINT grip{150, 110};
  moveMouse(grip);
  pressMouse();
  // The press starts the drag loop inside pump(), which returns after the release. Somebody else
  // must move and let go meanwhile, and must wait for two messages so that the release does not
  // overtake the movement.
  std::thread hand([&] {
    moveMouse({grip.x + 40, grip.y + 25});
    while (count < 2) std::this_thread::yield();
    releaseMouse();
  });
  pump();
  // Joining before pump() would block for good, since the thread waits for messages that pump()
  // delivers.
  hand.join();
  pump();
  RECT area;
  GetWindowRect(window, &area);
  EXPECT_EQ(140, area.left);
  EXPECT_EQ(125, area.top);
  // Two messages came before the release and at least one must follow it.
  ASSERT_GE(told.size(), 3u);
  EXPECT_EQ(WM_MOVING, told.front().first);
  EXPECT_EQ(std::make_pair(UINT{WM_WINDOWPOSCHANGING}, false), told.back());

  told.clear();
  // The window has moved by (40, 25), so this is the same spot of its caption.
  click(POINT{grip.x + 40, grip.y + 25});
  pump();
  EXPECT_TRUE(told.empty()) << "a click alone says nothing about the place";
}

// A busy host answers late.
TEST(Frame, TheEndOfADragLeavesAWindowAloneThatWasMaximizedSince) {
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300});
  const auto placeAfterDrag = [&] {
    // The drag began at this rectangle and went (60, 40) further, so a normal window ends at {160,
    // 140, 460, 340}.
    platform::finishDrag(platform::findWindow(letter), 0, {100, 100, 400, 300}, {60, 40});
    RECT area{};
    GetWindowRect(letter, &area);
    return area;
  };
  EXPECT_TRUE(platform::isSame(placeAfterDrag(), {160, 140, 460, 340}));
  ShowWindow(letter, SW_MAXIMIZE);
  RECT maximized{};
  GetWindowRect(letter, &maximized);
  // The same late answer again must not bring the old rectangle back.
  EXPECT_TRUE(platform::isSame(placeAfterDrag(), maximized));
}

TEST(Frame, ArrowKeysMoveItAndAMovementOfTheMouseGoesOnFromThere) {
  TestWindow window(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE, {100, 100, 300, 200});
  moveMouse({150, 150});
  pump();
  // Keys and movements are queued first, because SC_MOVE below returns when Enter has ended the
  // loop.
  pressKey(VK_RIGHT);
  pressKey(VK_RIGHT);
  moveMouse({150, 150});  // the host reports the pointer anew when a window moves below it
  pressKey(VK_DOWN);
  moveMouse({151, 150});
  pressKey(VK_RETURN);
  SendMessage(window, WM_SYSCOMMAND, SC_MOVE, 0);
  RECT area;
  GetWindowRect(window, &area);
  // Two steps of 8 to the right and one pixel by the mouse make 100 + 16 + 1; one step down makes
  // 108. Had the repeated position (150, 150) counted as a movement, the steps before it would be
  // lost.
  EXPECT_EQ(117, area.left);
  EXPECT_EQ(108, area.top);
}

// A bar for the desktop: it says itself where it would dock, and is thin there.
TEST(Frame, ABarIsDraggedByItsClientAreaAndTakesAnotherShape) {
  const RECT docked{700, 0, 742, 300};
  struct Case {
    std::vector<int> way;  // of the mouse, from 200 on
    RECT end;
  };
  // At 250 the bar would be at 150 and docks. Going on to 300 must give {200, 100, 500, 150}, its
  // first size again, so the loop has to reckon from the rectangle at the start and not from the
  // docked one.
  for (const Case& each : {Case{{250}, docked}, Case{{250, 300}, {200, 100, 500, 150}}}) {
    std::atomic<bool> held = false;
    std::atomic<int> moves = 0;
    TestWindow bar(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, {100, 100, 400, 150}, nullptr,
                   [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
                     if (message == WM_LBUTTONDOWN)
                       return SendMessage(bar.handle, WM_NCLBUTTONDOWN, HTCAPTION, 0);
                     // Movements sent before the loop runs would not belong to the drag, so the
                     // thread waits for this.
                     if (message == WM_ENTERSIZEMOVE) held = true;
                     if (message != WM_MOVING) return std::nullopt;
                     RECT& next = *reinterpret_cast<RECT*>(lParam);
                     if (next.left == 100 + 50) next = docked;
                     ++moves;
                     // TRUE says that the message was handled and the rectangle in lParam counts.
                     return TRUE;
                   });
    pump();
    moveMouse({200, 120});
    pressMouse();
    std::thread hand([&] {
      while (!held) std::this_thread::yield();
      for (std::size_t step = 0; step < each.way.size(); ++step) {
        // Waits after this movement until the bar has been told of it; otherwise two movements
        // could be merged and the docking place skipped.
        moveMouse({each.way[step], 120});
        while (moves <= static_cast<int>(step)) std::this_thread::yield();
      }
      releaseMouse();
    });
    pump();
    hand.join();
    pump();
    RECT area;
    GetWindowRect(bar, &area);
    EXPECT_TRUE(EqualRect(&each.end, &area)) << area.left << " " << area.right;
  }
}

TEST(Frame, CaptionButtonsGiveSystemCommands) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
                    [](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      // Without this answer the default would destroy the window that the rest of
                      // the test needs.
                      if (message == WM_CLOSE) return 0;
                      return std::nullopt;
                    });
  pump();
  // From the upper right corner 4 pixels of border and 8 more into the close button, which is
  // (388, 112).
  click(POINT{400 - 4 - 8, 100 + 4 + 8});
  pump();
  EXPECT_EQ(1, window.count(WM_CLOSE));
  doubleClick(POINT{200, 112});
  pump();
  EXPECT_TRUE(IsZoomed(window));
  SendMessage(window, WM_SYSCOMMAND, SC_RESTORE, 0);
  RECT area;
  GetWindowRect(window, &area);
  EXPECT_EQ(100, area.left);
}
