// The caret and the shape of the pointer.
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/icons.h"

namespace platform {

// Shows the caret of this thread's state where it is now, as far as its window can be seen.
void refreshCaret() {
  std::lock_guard guard(windowLock());
  const auto state = inputState();
  Caret& caret = state->caret;
  const WindowPointer window = caret.window ? findWindow(caret.window) : nullptr;
  QRect area;
  HWND top;
  if (window) {
    // From client to screen and then to image coordinates: with client.left 110, position.x 5 and
    // the root's window.left 100, the caret stands at 115 and is reported at 15.
    const QRect place(window->client.left + caret.position.x, window->client.top + caret.position.y,
                      caret.size.cx, caret.size.cy);
    const Window& root = rootOf(*window);
    if (caret.hidden == 0)
      area = (visiblePart(*window, {}) & place)
                 .boundingRect()
                 .translated(-root.window.left, -root.window.top);
    top = root.handle;
  }
  // The caret has left this top-level window, so it is cleared there. Input methods are told to
  // stop only if the focus is still in that window.
  if (caret.shownIn && caret.shownIn != top) {
    // The person may write on before the program knows that he has come back to a window.
    const WindowPointer focus = state->focus ? findWindow(state->focus) : nullptr;
    const bool isElsewhere = !focus || rootOf(*focus).handle != caret.shownIn;
    caretView(caret.shownIn, {}, isElsewhere ? std::optional<bool>() : false);
  }
  // A new caret is hidden until all is known of it.
  if (top) caretView(top, area, caret.hidden ? std::optional<bool>() : caret.takesWords);
  // Remembered so that the next refresh can clear the caret there.
  caret.shownIn = top;
}

void takeWords(bool takes) {
  {
    std::lock_guard guard(windowLock());
    inputState()->caret.takesWords = takes;
  }
  refreshCaret();
}

namespace {

// The shape that the screen shows now; every thread sets the same one.
void showCursor(HCURSOR cursor, bool visible) {
  static std::atomic<std::uint32_t> shown{0xFFFFFFFF};
  const std::uint32_t number = visible ? cursor.number() : 0;
  // The exchange lets only one of several threads with the same shape go on to the screen; 0
  // stands for a hidden pointer.
  if (shown.exchange(number) == number) return;
  PointerShape shape;
  shape.hidden = number == 0;
  if (!shape.hidden) {
    shape.system = systemCursorOf(cursor);
    if (!shape.system) {
      shape.image = imageOf(HICON(cursor));
      const POINT spot = hotspotOf(cursor);
      shape.hotspot = QPoint(spot.x, spot.y);
    }
  }
  shapePointer(shape);
}

}  // namespace

void refreshCursor() {
  HCURSOR cursor;
  int level;
  {
    std::lock_guard guard(windowLock());
    cursor = inputState()->cursor;
    level = inputState()->cursorLevel;
  }
  // ShowCursor counts: at 0 the pointer is seen, at -1 hidden, and two calls with FALSE need two
  // with TRUE.
  showCursor(cursor, level >= 0);
}

}  // namespace platform

using namespace platform;

HCURSOR SetCursor(HCURSOR cursor) {
  HCURSOR before;
  {
    std::lock_guard guard(windowLock());
    before = std::exchange(inputState()->cursor, cursor);
  }
  refreshCursor();
  return before;
}
int ShowCursor(BOOL show) {
  int level;
  {
    std::lock_guard guard(windowLock());
    level = inputState()->cursorLevel += show ? 1 : -1;
  }
  refreshCursor();
  return level;
}

BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height) {
  if (!findWindow(window)) return FALSE;
  SIZE size{std::max(1, width), std::max(1, height)};
  BITMAP picture{};
  // Numbers 0 and 1 are no picture, so width and height count; a real bitmap brings its own size.
  if (bitmap.number() > 1 && GetObject(bitmap, sizeof picture, &picture))
    size = {picture.bmWidth, picture.bmHeight};
  {
    std::lock_guard guard(windowLock());
    Caret& caret = inputState()->caret;
    // Hidden once, so one ShowCaret makes it visible. shownIn stays so that refreshCaret can clear
    // the former window, and takesWords stays for a caret in the same window.
    caret = {window, size, {0, 0}, 1, caret.shownIn, caret.window == window && caret.takesWords};
  }
  refreshCaret();
  return TRUE;
}
BOOL DestroyCaret() {
  bool had;
  {
    std::lock_guard guard(windowLock());
    had = static_cast<bool>(inputState()->caret.window);
    Caret& caret = inputState()->caret;
    // shownIn survives, as refreshCaret needs it to clear the caret from the screen.
    caret = {{}, {}, {}, 1, caret.shownIn, false};
  }
  refreshCaret();
  return had;
}

namespace {
bool changeCaret(HWND window, int change) {
  {
    std::lock_guard guard(windowLock());
    Caret& caret = inputState()->caret;
    // A null window means whichever has the caret of this thread's state.
    if (!caret.window || (window && caret.window != window)) return false;
    // Extra calls to show are not saved up: from 1, two ShowCaret calls give 0, and a single +1
    // then hides it again.
    caret.hidden = std::max(0, caret.hidden + change);
  }
  refreshCaret();
  return true;
}
}  // namespace

BOOL ShowCaret(HWND window) { return changeCaret(window, -1); }
BOOL SetCaretPos(int x, int y) {
  {
    std::lock_guard guard(windowLock());
    inputState()->caret.position = {x, y};
  }
  refreshCaret();
  return TRUE;
}
