/*
 * Draws scroll bars, follows presses on them, and keeps the numbers behind them, both for bars in
 * a window's frame and for "ScrollBar" controls. The setters store range, page and position under
 * the window lock; scrollShape() turns those numbers into pixels, and painting and hit testing
 * both go by that shape. A press runs a message loop of its own, which sends scroll messages but
 * does not change the position: the thumb moves once the receiver answers with SetScrollInfo() or
 * SetScrollPos(). Which part is held is kept once for the program, under a lock of its own.
 */
#include "platform/windows/manager/frames/scroll_bar.h"

#include "platform/windows/manager/frames/frame.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {

// Set on the pressed window itself, whose own timers must not use this number: the loop keeps such
// ticks to itself and kills the timer at the end.
constexpr UINT_PTR repeatTimer = 0x7FFF0002;
// In milliseconds, as is the next: a part held down acts at once, again after 400, then about
// every 50.
constexpr UINT firstRepeat = 400;
constexpr UINT nextRepeat = 50;
// Also the least room between the arrows for which a thumb is shown at all.
constexpr int smallestThumb = 8;
constexpr int letGoDistance = 150;  // so far from the bar the thumb jumps back

// The part that is drawn as pressed. The lock guards the other three fields, which are read by
// painting and written by the loop of a press.
struct Pressed {
  std::mutex lock;
  HWND window;
  int bar = 0;
  ScrollPart part = ScrollPart::none;
};
Pressed& pressed() {
  // Created on first use and deliberately not destroyed, so it can still be used while the program
  // shuts down.
  static Pressed& current = *new Pressed;
  return current;
}

void fillGround(HDC context, const RECT& area, bool held) {
  FillRect(context, &area, GetSysColorBrush(held ? COLOR_3DDKSHADOW : COLOR_SCROLLBAR));
}

// Only for parts that repeat while held: the caller sorts out the thumb and `none` first, so the
// default stands for pageDown. Horizontal bars use the same codes, left counting as up.
int codeFor(ScrollPart part) {
  switch (part) {
    case ScrollPart::lineUp:
      return SB_LINEUP;
    case ScrollPart::lineDown:
      return SB_LINEDOWN;
    case ScrollPart::pageUp:
      return SB_PAGEUP;
    default:
      return SB_PAGEDOWN;
  }
}

}  // namespace

// The highest position that can be reached. The page takes up the end of the range: with 0 to 99
// and a page of 25 it is 75, where 75 to 99 are in view. Without a page it is the maximum itself.
int lastPosition(const ScrollState& state) {
  return state.page > 0 ? std::max(state.minimum, state.maximum - static_cast<int>(state.page) + 1)
                        : state.maximum;
}

// For example, a bar 200 long with arrows of 17 leaves a space of 166. With 0 to 99, a page of 25
// and position 30, the thumb is 25 * 166 / 100 = 41 long, its travel is 125, and it starts at 17 +
// 125 * 30 / 75 = 67 and ends at 108.
ScrollShape scrollShape(const RECT& area, bool vertical, const ScrollState& state) {
  ScrollShape shape;
  shape.area = area;
  shape.vertical = vertical;
  const int length = vertical ? heightOf(area) : widthOf(area);
  // On a short bar the arrows share the length: at 20 each gets 10 and no space is left.
  shape.arrow = std::min(GetSystemMetrics(vertical ? SM_CYVSCROLL : SM_CXHSCROLL), length / 2);
  const int space = length - 2 * shape.arrow;
  // Counted in 64 bits, since a range across most of the int values would overflow.
  const long long range = 1LL * state.maximum - state.minimum + 1;
  const int last = lastPosition(state);
  // Leaves the shape without a thumb. The checks also protect the steps below: clamp needs `space`
  // to be no less than the smallest thumb, and the last division needs `last` above the minimum.
  if (space < smallestThumb || last <= state.minimum || state.disabled == ESB_DISABLE_BOTH)
    return shape;
  int thumb = state.page > 0 ? static_cast<int>(state.page * 1LL * space / range)
                             : GetSystemMetrics(vertical ? SM_CYVTHUMB : SM_CXHTHUMB);
  thumb = std::clamp(thumb, smallestThumb, space);
  const long long travel = space - thumb;
  shape.thumbStart = shape.arrow + static_cast<int>(travel * (state.position - state.minimum) /
                                                    (last - state.minimum));
  shape.thumbEnd = shape.thumbStart + thumb;
  return shape;
}

// Works out a stretch along the bar, then lays it across the full breadth. Parts that are missing
// come out empty.
RECT ScrollShape::part(ScrollPart which) const {
  const int length = vertical ? heightOf(area) : widthOf(area);
  const bool thumb = thumbEnd > thumbStart;
  // Without a thumb the upper page area takes the whole stretch between the arrows and the lower
  // one is empty, so the ground is still painted without a gap.
  const int middle = thumb ? thumbStart : length - arrow;
  int from = 0, to = 0;
  switch (which) {
    case ScrollPart::lineUp:
      to = arrow;
      break;
    case ScrollPart::pageUp:
      from = arrow;
      to = middle;
      break;
    case ScrollPart::thumb:
      from = thumbStart;
      to = thumbEnd;
      break;
    case ScrollPart::pageDown:
      from = thumb ? thumbEnd : length - arrow;
      to = length - arrow;
      break;
    case ScrollPart::lineDown:
      from = length - arrow;
      to = length;
      break;
    case ScrollPart::none:
      break;
  }
  return vertical ? RECT{area.left, area.top + from, area.right, area.top + to}
                  : RECT{area.left + from, area.top, area.left + to, area.bottom};
}

ScrollPart ScrollShape::at(POINT point) const {
  for (const ScrollPart which : {ScrollPart::lineUp, ScrollPart::lineDown, ScrollPart::thumb,
                                 ScrollPart::pageUp, ScrollPart::pageDown})
    if (contains(part(which), point)) return which;
  return ScrollPart::none;
}

// The reverse of scrollShape(): from where the thumb would start to a position. In the example
// there, a start of 67 is an offset of 50 in a travel of 125, and (50 * 75 + 62) / 125 gives 30
// again.
int ScrollShape::positionFor(int start, const ScrollState& state) const {
  const int length = vertical ? heightOf(area) : widthOf(area);
  const int travel = length - 2 * arrow - (thumbEnd - thumbStart);
  // The thumb fills the space, so there is nowhere to go and nothing to divide by.
  if (travel <= 0) return state.minimum;
  // Pulling past either end stops at the first or last position.
  const long long offset = std::clamp(start - arrow, 0, travel);
  const long long steps = 1LL * lastPosition(state) - state.minimum;
  // Half the travel is added so that the division rounds to the nearest position instead of down.
  return state.minimum + static_cast<int>((offset * steps + travel / 2) / travel);
}

void drawScrollBar(HDC context, const RECT& area, bool vertical, const ScrollState& state,
                   ScrollPart held, bool disabled) {
  const ScrollShape shape = scrollShape(area, vertical, state);
  // A bar that cannot scroll: both arrows are drawn inactive and the thumb is left out.
  const bool still = disabled || shape.thumbEnd == shape.thumbStart;
  const auto arrow = [&](ScrollPart which, UINT picture, UINT off) {
    RECT button = shape.part(which);
    // One arrow can be switched off by itself, through EnableScrollBar(). An inactive arrow is not
    // drawn as pushed.
    const bool inactive = still || (state.disabled & off);
    DrawFrameControl(context, &button, DFC_SCROLL,
                     picture | DFCS_FLAT | (inactive ? DFCS_INACTIVE : 0u) |
                         (held == which && !inactive ? DFCS_PUSHED : 0u));
  };
  arrow(ScrollPart::lineUp, vertical ? DFCS_SCROLLUP : DFCS_SCROLLLEFT, ESB_DISABLE_LTUP);
  arrow(ScrollPart::lineDown, vertical ? DFCS_SCROLLDOWN : DFCS_SCROLLRIGHT, ESB_DISABLE_RTDN);
  fillGround(context, shape.part(ScrollPart::pageUp), held == ScrollPart::pageUp);
  fillGround(context, shape.part(ScrollPart::pageDown), held == ScrollPart::pageDown);
  RECT thumb = shape.part(ScrollPart::thumb);
  // The box drawn below is smaller than the thumb's area, so the ground has to be there first to
  // show around it. On a bar that cannot scroll this is all that fills the place.
  fillGround(context, thumb, false);
  if (still) return;
  InflateRect(&thumb, vertical ? -3 : -1, vertical ? -1 : -3);
  const COLORREF color = GetSysColor(held == ScrollPart::thumb ? COLOR_3DSHADOW : COLOR_3DDKSHADOW);
  painting::drawShadedBox(context, thumb, {color, color, color});
}

// Both must match, since a window may have two bars and only one is held.
ScrollPart pressedScrollPart(HWND window, int bar) {
  std::lock_guard guard(pressed().lock);
  return pressed().window == window && pressed().bar == bar ? pressed().part : ScrollPart::none;
}

namespace {

// One press on a bar, from the button down to its release.
class ScrollTracking {
 public:
  ScrollTracking(HWND window, int bar) : window_(window), bar_(bar) {}

  // Returns only when the button is up, the capture is lost or messages end. The window may be
  // destroyed by any message sent on the way, hence the check before the closing messages.
  void run(POINT start) {
    const ScrollShape shape = currentShape();
    part_ = shape.at(local(start));
    if (part_ == ScrollPart::none || (shape.thumbEnd == shape.thumbStart)) return;
    // Drags are measured against the range and position at the press, even if the receiver changes
    // them meanwhile.
    const ScrollState before = state();
    // How far into the thumb it was taken. Pressed at 70 with the thumb starting at 67, the grip
    // is 3; moved to 95, the thumb should start at 92, which is position 45 in the example above.
    grip_ = along(local(start)) - shape.thumbStart;
    SetCapture(window_);
    show(part_);
    if (part_ != ScrollPart::thumb) {
      // The first step comes with the press, before any timer.
      send(codeFor(part_), 0);
      SetTimer(window_, repeatTimer, firstRepeat, nullptr);
    }
    MSG message;
    POINT last = start;
    while (GetCapture() == window_ && takeMessage(message)) {
      if (message.message == WM_LBUTTONUP) break;
      if (message.message == WM_MOUSEMOVE) {
        // Kept for the timer, which has to know where the pointer is between movements.
        last = message.pt;
        if (part_ == ScrollPart::thumb)
          drag(last, before);
        else
          show(currentShape().at(local(last)) == part_ ? part_ : ScrollPart::none);
      } else if (message.message == WM_TIMER && message.wParam == repeatTimer &&
                 message.hwnd == window_) {
        // Setting the same timer again replaces its interval, so the long first wait becomes the
        // short one.
        SetTimer(window_, repeatTimer, nextRepeat, nullptr);
        // The shape is taken afresh, so paging pauses once the thumb has come under the pointer,
        // as it does when the pointer leaves the part.
        if (currentShape().at(local(last)) == part_) send(codeFor(part_), 0);
      } else {
        TranslateMessage(&message);
        DispatchMessage(&message);
      }
    }
    KillTimer(window_, repeatTimer);
    // Someone else may have taken the capture, which is then theirs to keep.
    if (GetCapture() == window_) ReleaseCapture();
    if (!IsWindow(window_)) return;
    show(ScrollPart::none);
    // A thumb pressed but not moved reports the position it already has.
    if (part_ == ScrollPart::thumb) send(SB_THUMBPOSITION, tracked_.value_or(state().position));
    send(SB_ENDSCROLL, 0);
  }

 private:
  // A copy, so it can be used after the lock is released; the default state if the window is gone.
  // A control keeps its bar in slot 0.
  ScrollState state() const {
    const WindowPointer record = findWindow(window_);
    std::lock_guard guard(windowLock());
    return record ? screenPart(*record).bars[bar_ == SB_CTL ? 0 : bar_] : ScrollState{};
  }
  bool vertical() const {
    return bar_ == SB_CTL ? (GetWindowLong(window_, GWL_STYLE) & SBS_VERT) != 0 : bar_ == SB_VERT;
  }
  // Worked out anew on each call, because the receiver may resize the window or change the numbers
  // between two messages. state() takes the window lock again while it is held here, so that lock
  // has to allow nesting.
  ScrollShape currentShape() const {
    const WindowPointer record = findWindow(window_);
    if (!record) return {};
    std::lock_guard guard(windowLock());
    RECT area{0, 0, widthOf(record->client), heightOf(record->client)};
    if (bar_ != SB_CTL) {
      const FrameParts parts = frameParts(*record, record->window);
      area = bar_ == SB_VERT ? parts.verticalBar : parts.horizontalBar;
    }
    return scrollShape(area, vertical(), state());
  }
  // From the screen to window coordinates, in which frameParts() gives the bars.
  POINT local(POINT screen) const {
    RECT window;
    GetWindowRect(window_, &window);
    return {screen.x - window.left, screen.y - window.top};
  }
  int along(POINT point) const {
    const RECT area = currentShape().area;
    return vertical() ? point.y - area.top : point.x - area.left;
  }

  void drag(POINT screen, const ScrollState& before) {
    const ScrollShape shape = currentShape();
    RECT near = shape.area;
    InflateRect(&near, letGoDistance, letGoDistance);
    // Too far from the bar, the thumb goes back to where the drag began; coming near again resumes
    // it.
    const int position = contains(near, local(screen))
                             ? shape.positionFor(along(local(screen)) - grip_, before)
                             : before.position;
    // Movements too small to reach another position send nothing.
    if (tracked_ == position) return;
    tracked_ = position;
    {
      const WindowPointer record = findWindow(window_);
      std::lock_guard guard(windowLock());
      // Stored before the message goes out, so that its receiver can ask GetScrollInfo() for the
      // full number. The message carries only 16 bits: 70000 would arrive as 4464.
      if (record) screenPart(*record).bars[bar_ == SB_CTL ? 0 : bar_].tracked = position;
    }
    send(SB_THUMBTRACK, position);
  }

  void send(int code, int position) {
    const bool control = bar_ == SB_CTL;
    // A control tells its parent and names itself in lParam; a bar in the frame tells its own
    // window, with 0 there.
    SendMessage(control ? GetParent(window_) : window_, vertical() ? WM_VSCROLL : WM_HSCROLL,
                MAKEWPARAM(code, position), control ? static_cast<LPARAM>(window_.number()) : 0);
  }

  void show(ScrollPart part) {
    {
      // Held only for the change, not for the repainting below: painting asks pressedScrollPart(),
      // which takes this same lock and would wait for ever.
      std::lock_guard guard(pressed().lock);
      if (pressed().window == window_ && pressed().part == part) return;
      pressed().window = part == ScrollPart::none ? HWND() : window_;
      pressed().bar = bar_;
      pressed().part = part;
    }
    if (bar_ == SB_CTL)
      InvalidateRect(window_, nullptr, FALSE);
    else if (const WindowPointer record = findWindow(window_))
      paintFrame(record, nullptr);
  }

  HWND window_;
  int bar_;
  // Chosen at the press and kept to the end, wherever the pointer goes.
  ScrollPart part_ = ScrollPart::none;
  int grip_ = 0;
  // The position last reported while dragging; empty until the thumb is first moved.
  std::optional<int> tracked_;
};

LRESULT CALLBACK scrollBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  const DWORD style = static_cast<DWORD>(GetWindowLong(window, GWL_STYLE));
  const bool box = style & (SBS_SIZEBOX | SBS_SIZEGRIP);
  switch (message) {
    case WM_PAINT: {
      PAINTSTRUCT paint;
      BeginPaint(window, &paint);
      RECT area;
      GetClientRect(window, &area);
      if (box) {
        FillRect(paint.hdc, &area, GetSysColorBrush(COLOR_3DFACE));
        DrawFrameControl(paint.hdc, &area, DFC_SCROLL, DFCS_SCROLLSIZEGRIP);
      } else {
        ScrollState state;
        {
          const WindowPointer record = findWindow(window);
          std::lock_guard guard(windowLock());
          // Copied under the lock, so that drawing happens without it.
          state = screenPart(*record).bars[0];
        }
        drawScrollBar(paint.hdc, area, style & SBS_VERT, state, pressedScrollPart(window, SB_CTL),
                      style & WS_DISABLED);
      }
      EndPaint(window, &paint);
      return 0;
    }
    case WM_ERASEBKGND:
      // WM_PAINT covers the whole area, so erasing first would only flicker.
      return 1;
    case WM_LBUTTONDOWN:
    // The class asks for double clicks, so the second of two quick presses arrives as this message
    // and must scroll like the first.
    case WM_LBUTTONDBLCLK: {
      if (box) return 0;
      if (style & WS_TABSTOP) SetFocus(window);
      // The halves are signed: 0xFFFF means -1, not 65535.
      POINT point{static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam))),
                  static_cast<SHORT>(HIWORD(static_cast<DWORD>(lParam)))};
      ClientToScreen(window, &point);
      trackScrollBar(window, SB_CTL, point);
      return 0;
    }
    case WM_KEYDOWN: {
      static const auto& codes = *new std::map<WPARAM, int>{
          {VK_UP, SB_LINEUP},      {VK_LEFT, SB_LINEUP},  {VK_DOWN, SB_LINEDOWN},
          {VK_RIGHT, SB_LINEDOWN}, {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN},
          {VK_HOME, SB_TOP},       {VK_END, SB_BOTTOM}};
      const auto code = codes.find(wParam);
      if (code == codes.end()) break;
      const UINT number = style & SBS_VERT ? WM_VSCROLL : WM_HSCROLL;
      const LPARAM self = static_cast<LPARAM>(window.number());
      // Like a press with the mouse, a key only tells the parent, which is to set the new
      // position; the end of scrolling follows at once.
      SendMessage(GetParent(window), number, MAKEWPARAM(code->second, 0), self);
      SendMessage(GetParent(window), number, MAKEWPARAM(SB_ENDSCROLL, 0), self);
      return 0;
    }
    case WM_GETDLGCODE:
      return 1;  // the arrow keys
    case WM_ENABLE:
      InvalidateRect(window, nullptr, FALSE);
      return 0;
    case SBM_SETPOS:
      return SetScrollPos(window, SB_CTL, static_cast<int>(wParam), static_cast<BOOL>(lParam));
    case SBM_GETPOS:
      return GetScrollPos(window, SB_CTL);
    case SBM_SETRANGE:
    case SBM_SETRANGEREDRAW: {
      const int before = GetScrollPos(window, SB_CTL);
      SetScrollRange(window, SB_CTL, static_cast<int>(wParam), static_cast<int>(lParam),
                     message == SBM_SETRANGEREDRAW);
      // The old position if the new range forced it to change, otherwise 0.
      return before == GetScrollPos(window, SB_CTL) ? 0 : before;
    }
    case SBM_GETRANGE:
      return GetScrollRange(window, SB_CTL, reinterpret_cast<int*>(wParam),
                            reinterpret_cast<int*>(lParam));
    case SBM_ENABLE_ARROWS:
      return EnableScrollBar(window, SB_CTL, static_cast<UINT>(wParam));
    case SBM_SETSCROLLINFO:
      return SetScrollInfo(window, SB_CTL, reinterpret_cast<const SCROLLINFO*>(lParam),
                           static_cast<BOOL>(wParam));
    case SBM_GETSCROLLINFO:
      return GetScrollInfo(window, SB_CTL, reinterpret_cast<SCROLLINFO*>(lParam));
    default:
      break;
  }
  return DefWindowProc(window, message, wParam, lParam);
}

}  // namespace

void trackScrollBar(HWND window, int bar, POINT screen) { ScrollTracking(window, bar).run(screen); }

void registerScrollBar() {
  WNDCLASS scrollBar{};
  // Redrawn whole on any change of size, since the thumb and the far arrow depend on the length.
  scrollBar.style = CS_GLOBALCLASS | CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW;
  scrollBar.lpfnWndProc = scrollBarProcedure;
  scrollBar.hCursor = LoadCursor(nullptr, IDC_ARROW);
  scrollBar.lpszClassName = "ScrollBar";
  RegisterClass(&scrollBar);
}

}  // namespace platform

using namespace platform;

namespace {

// Call with the window lock held, and use the result only as long as it is. A control shares slot
// 0 with the horizontal bar; SB_BOTH names no single state and gives null.
ScrollState* stateOf(const WindowPointer& window, int bar) {
  if (!window || bar < SB_HORZ || bar > SB_CTL) return nullptr;
  return &screenPart(*window).bars[bar == SB_CTL ? 0 : bar];
}

void showChange(const WindowPointer& window, int bar, bool redraw) {
  if (!redraw) return;
  if (bar == SB_CTL)
    InvalidateRect(window->handle, nullptr, FALSE);
  else if (IsWindowVisible(window->handle))
    runOnOwner(window, [&] { paintFrame(window, nullptr); });
}

DWORD styleOf(int bar) {
  return bar == SB_BOTH ? WS_HSCROLL | WS_VSCROLL : bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
}

}  // namespace

// Stores the fields named in the mask, then brings all of them into agreement, and returns the
// position that came of it, which may differ from the one asked for.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw) {
  const WindowPointer record = findWindow(window);
  if (!record) return 0;
  bool needed, shown;
  int position;
  {
    std::lock_guard guard(windowLock());
    ScrollState* state = stateOf(record, bar);
    if (!state) return 0;
    if (info->fMask & SIF_RANGE) {
      state->minimum = info->nMin;
      // Keeps the range at one position or more, on which the limits below rely.
      state->maximum = std::max(info->nMin, info->nMax);
    }
    if (info->fMask & SIF_PAGE) state->page = info->nPage;
    if (info->fMask & SIF_POS) state->position = info->nPos;
    const long long range = 1LL * state->maximum - state->minimum + 1;
    // The page goes before the position, whose upper limit depends on it. With 0 to 99 and a page
    // of 25, a request for 90 ends at 75.
    state->page = static_cast<UINT>(std::min<long long>(state->page, range));
    state->position = std::clamp(state->position, state->minimum, lastPosition(*state));
    position = state->position;
    // False when everything fits on one page: 0 to 9 with a page of 10 leaves only position 0.
    needed = lastPosition(*state) > state->minimum;
    shown = bar != SB_CTL && (record->style & styleOf(bar));
    if (info->fMask & SIF_DISABLENOSCROLL)
      state->disabled = needed ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH;
  }
  // A bar of a window comes and goes with the need for it.
  if (bar != SB_CTL && (info->fMask & (SIF_RANGE | SIF_PAGE)) && shown != needed &&
      !(info->fMask & SIF_DISABLENOSCROLL && !needed)) {
    // Outside the lock, as it sends messages to the window. The changed frame takes the place of
    // showChange() here.
    ShowScrollBar(window, bar, needed);
    return position;
  }
  if (bar == SB_CTL || shown) showChange(record, bar, redraw);
  return position;
}

BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info) {
  const WindowPointer record = findWindow(window);
  // pressedScrollPart() below takes its lock inside this one, so the window lock must not be taken
  // while the other is held.
  std::lock_guard guard(windowLock());
  const ScrollState* state = stateOf(record, bar);
  if (!state || !info) return FALSE;
  if (info->fMask & SIF_RANGE) {
    info->nMin = state->minimum;
    info->nMax = state->maximum;
  }
  if (info->fMask & SIF_PAGE) info->nPage = state->page;
  if (info->fMask & SIF_POS) info->nPos = state->position;
  // Differs from the position only while the thumb of this very bar is held.
  if (info->fMask & SIF_TRACKPOS)
    info->nTrackPos =
        pressedScrollPart(window, bar) == ScrollPart::thumb ? state->tracked : state->position;
  return TRUE;
}

int SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
  const int before = GetScrollPos(window, bar);
  SCROLLINFO info{sizeof info, SIF_POS, 0, 0, 0, position, 0};
  SetScrollInfo(window, bar, &info, redraw);
  return before;
}
// 0 also when there is no such window or bar.
int GetScrollPos(HWND window, int bar) {
  SCROLLINFO info{sizeof info, SIF_POS, 0, 0, 0, 0, 0};
  return GetScrollInfo(window, bar, &info) ? info.nPos : 0;
}
// The page stays, but the position may move: at 60 with a page of 10, a new range of 0 to 49
// brings it to 40.
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw) {
  if (!findWindow(window)) return FALSE;
  const SCROLLINFO info{sizeof info, SIF_RANGE, minimum, maximum, 0, 0, 0};
  SetScrollInfo(window, bar, &info, redraw);
  return TRUE;
}
BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum) {
  SCROLLINFO info{sizeof info, SIF_RANGE, 0, 0, 0, 0, 0};
  if (!GetScrollInfo(window, bar, &info)) return FALSE;
  *minimum = info.nMin;
  *maximum = info.nMax;
  return TRUE;
}

BOOL ShowScrollBar(HWND window, int bar, BOOL show) {
  // A control is a window of its own, so it is shown or hidden as one.
  if (bar == SB_CTL) return ShowWindow(window, show ? SW_SHOW : SW_HIDE), TRUE;
  const WindowPointer record = findWindow(window);
  if (!record) return FALSE;
  {
    std::lock_guard guard(windowLock());
    const DWORD style = show ? record->style | styleOf(bar) : record->style & ~styleOf(bar);
    // Nothing to do, and no new frame to work out.
    if (style == record->style) return TRUE;
    record->style = style;
  }
  // Neither moves nor sizes the window; it only has the frame worked out again, so that the client
  // area makes room for the bar or takes its place.
  SetWindowPos(window, nullptr, 0, 0, 0, 0,
               SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
  return TRUE;
}

// Replaces the arrows' flags rather than adding to them, and returns whether any bar changed, so a
// repeated call gives FALSE.
BOOL EnableScrollBar(HWND window, UINT bar, UINT arrows) {
  const WindowPointer record = findWindow(window);
  if (!record) return FALSE;
  bool changed = false;
  {
    std::lock_guard guard(windowLock());
    for (const int each : {SB_HORZ, SB_VERT}) {
      // SB_BOTH goes through both slots, a control through slot 0 alone.
      if (bar != SB_BOTH && static_cast<int>(bar == SB_CTL ? 0 : bar) != each) continue;
      UINT& disabled = screenPart(*record).bars[each].disabled;
      changed = changed || disabled != arrows;
      disabled = arrows;
    }
  }
  if (changed) showChange(record, static_cast<int>(bar), true);
  return changed;
}
