// Moving and sizing a window by its frame or from the keyboard.
#include "platform/messages/geometry.h"
#include "platform/windows/manager/frames/frame.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

constexpr int keyboardStep = 8;

bool atLeft(int edge) {
  return edge == WMSZ_LEFT || edge == WMSZ_TOPLEFT || edge == WMSZ_BOTTOMLEFT;
}
bool atRight(int edge) {
  return edge == WMSZ_RIGHT || edge == WMSZ_TOPRIGHT || edge == WMSZ_BOTTOMRIGHT;
}
bool atTop(int edge) { return edge >= WMSZ_TOP && edge <= WMSZ_TOPRIGHT; }
bool atBottom(int edge) { return edge >= WMSZ_BOTTOM; }

// One run of the loop: from taking hold of the frame to letting it go.
class FrameDrag {
 public:
  // From the keyboard the edge to size is chosen by the first arrow key.
  FrameDrag(const WindowPointer& window, bool sizing, int edge, POINT start, bool byKeyboard)
      : window_(window),
        handle_(window->handle),
        sizing_(sizing),
        edge_(edge),
        start_(start),
        keyboard_(byKeyboard) {
    GetWindowRect(handle_, &first_);
    now_ = first_;
    limits_ = askLimits(window);
  }

  void run() {
    SetCapture(handle_);
    SendMessage(handle_, WM_ENTERSIZEMOVE, 0, 0);
    MSG message;
    bool running = true;
    while (running && GetCapture() == handle_ && takeMessage(message)) running = handle(message);
    if (!IsWindow(handle_)) return;
    ReleaseCapture();
    // The last word comes after the button went up; a click alone says nothing.
    if (moved_) place(now_);
    if (IsWindow(handle_)) SendMessage(handle_, WM_EXITSIZEMOVE, 0, 0);
  }

  void finish(const RECT& from, POINT by) {
    first_ = now_ = from;
    SendMessage(handle_, WM_ENTERSIZEMOVE, 0, 0);
    follow(by);
    place(now_);
    SendMessage(handle_, WM_EXITSIZEMOVE, 0, 0);
  }

 private:
  bool isFirstStep(POINT to) const {
    return !keyboard_ && !moved_ && (to.x != start_.x || to.y != start_.y);
  }

  // Bars take part in where they go.
  bool isPlain() const {
    std::lock_guard guard(windowLock());
    return !window_->parent && (window_->style & WS_CAPTION) == WS_CAPTION &&
           !(window_->exStyle & WS_EX_TOOLWINDOW);
  }

  bool handle(const MSG& message) {
    switch (message.message) {
      case WM_MOUSEMOVE:
      case WM_LBUTTONUP:  // it may come from further on than the last movement
        if (message.message == WM_MOUSEMOVE && isFirstStep(message.pt) && isPlain() &&
            dragOnHost(handle_, start_, sizing_ ? edge_ : 0))
          return false;
        if (message.pt.x != start_.x || message.pt.y != start_.y || moved_)
          follow({message.pt.x - start_.x, message.pt.y - start_.y});
        return keyboard_ || message.message == WM_MOUSEMOVE;
      case WM_LBUTTONDOWN:
        return !keyboard_;
      case WM_KEYDOWN:
        return key(message);
      case WM_KEYUP:
      case WM_CHAR:
        return true;
      default:
        TranslateMessage(&message);
        DispatchMessage(&message);
        return IsWindow(handle_);
    }
  }

  bool key(const MSG& message) {
    const WPARAM code = message.wParam;
    if (code == VK_RETURN) return false;
    if (code == VK_ESCAPE) {
      if (moved_) step(first_);
      return false;
    }
    const int distance = GetKeyState(VK_CONTROL) < 0 ? 1 : keyboardStep;
    POINT by{code == VK_LEFT    ? -distance
             : code == VK_RIGHT ? distance
                                : 0,
             code == VK_UP     ? -distance
             : code == VK_DOWN ? distance
                               : 0};
    if (by.x == 0 && by.y == 0) return true;
    // The first arrow chooses the edge that moves.
    if (sizing_ && edge_ == 0)
      edge_ = by.x < 0 ? WMSZ_LEFT : by.x > 0 ? WMSZ_RIGHT : by.y < 0 ? WMSZ_TOP : WMSZ_BOTTOM;
    follow({total_.x + by.x, total_.y + by.y});
    // The pointer goes on from here, not from where it was at the beginning.
    start_ = {message.pt.x - total_.x, message.pt.y - total_.y};
    return true;
  }

  void follow(POINT by) {
    total_ = by;
    RECT next = first_;
    if (!sizing_) {
      OffsetRect(&next, by.x, by.y);
    } else {
      const auto limit = [](int size, int least, int most) {
        return std::clamp(size, least, std::max(least, most));
      };
      const POINT least = limits_.ptMinTrackSize, most = limits_.ptMaxTrackSize;
      const int width = widthOf(first_), height = heightOf(first_);
      if (atLeft(edge_)) next.left = next.right - limit(width - by.x, least.x, most.x);
      if (atRight(edge_)) next.right = next.left + limit(width + by.x, least.x, most.x);
      if (atTop(edge_)) next.top = next.bottom - limit(height - by.y, least.y, most.y);
      if (atBottom(edge_)) next.bottom = next.top + limit(height + by.y, least.y, most.y);
    }
    step(next);
  }

  void step(RECT next) {
    if (isSame(next, now_) && !moved_) return;
    moved_ = true;
    SendMessage(handle_, sizing_ ? WM_SIZING : WM_MOVING, static_cast<WPARAM>(edge_),
                reinterpret_cast<LPARAM>(&next));
    now_ = next;
    if (systemSettings().dragFullWindows) place(next);
  }

  void place(const RECT& area) {
    POINT origin;
    RECT before;
    {
      std::lock_guard guard(windowLock());
      origin = parentOrigin(*window_);
      before = window_->window;
    }
    // A bar takes another shape where it would dock, and its own again further on.
    const bool resized = widthOf(area) != widthOf(before) || heightOf(area) != heightOf(before);
    SetWindowPos(handle_, nullptr, area.left - origin.x, area.top - origin.y, widthOf(area),
                 heightOf(area),
                 SWP_NOZORDER | SWP_NOACTIVATE | (resized ? 0 : SWP_NOSIZE));
  }

  WindowPointer window_;
  HWND handle_;
  bool sizing_;
  int edge_;
  POINT start_;
  bool keyboard_;
  RECT first_{};
  RECT now_{};
  POINT total_{};
  MINMAXINFO limits_{};
  bool moved_ = false;
};

}  // namespace

static bool canMove(const Window& window) {
  std::lock_guard guard(windowLock());
  return (window.style & (WS_VISIBLE | WS_MAXIMIZE)) == WS_VISIBLE;
}

void moveOrSize(const WindowPointer& window, bool sizing, int edge, POINT start, bool byKeyboard) {
  if (!canMove(*window)) return;
  // Told by hand, without a button down: there is nothing to follow.
  if (!byKeyboard && GetKeyState(VK_LBUTTON) >= 0) return;
  FrameDrag(window, sizing, edge, start, byKeyboard).run();
}

void finishDrag(const WindowPointer& window, int edge, const RECT& from, POINT by) {
  // It may have been maximised or minimised since.
  if (!canMove(*window) || IsIconic(window->handle)) return;
  FrameDrag(window, edge != 0, edge, {}, false).finish(from, by);
}

}  // namespace platform
