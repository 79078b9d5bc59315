// The class "msctls_trackbar32".
#include "platform/windows/controls/trackbar.h"

#include <cmath>

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/tooltips.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

namespace {

// Draws a slider and turns mouse, keys and TBM messages into a position between minimum_ and
// maximum_. handle takes the window messages and passes the rest to barMessage, which reads and
// sets the state. A press sets held_, and mouse moves or the repeat timer act on it until release
// clears it. Moves by the user go through moveTo and are reported with tell. placeOf and
// positionAt convert between positions and pixels, for drawing and for the mouse alike. Reports
// run the receiver's code, which may destroy the window, so alive() is asked before going on.
constexpr UINT_PTR repeatTimer = 1;
// Milliseconds. The first wait is longer, so that a short click pages just once.
constexpr UINT firstRepeat = 400;
constexpr UINT nextRepeat = 50;
constexpr int channelThickness = 4;
constexpr int ticLength = 4;

// All places are worked out along the bar and across it, then turned for a vertical one.
class Trackbar : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT barMessage(UINT message, WPARAM wParam, LPARAM lParam);
  bool vertical() const { return has(TBS_VERT); }
  RECT turned(int from, int to, int top, int bottom) const;
  int length() const { return vertical() ? heightOf(clientArea()) : widthOf(clientArea()); }
  // Odd, so that the thumb has a middle pixel: a length of 21 gives 10 | 1 = 11. A length of 5
  // gives the least width, 5.
  int thumbWidth() const { return std::max(5, (thumbLength_ / 2) | 1); }
  int acrossStart() const;
  int first() const { return 8 + thumbWidth() / 2; }  // the middle of the thumb at the minimum
  // The mirror of first(): on a bar 200 pixels long with an 11-pixel thumb, the middle runs from
  // 13 to 186.
  int last() const { return length() - 1 - first(); }
  int placeOf(int position) const;
  int positionAt(int along) const;
  RECT thumb() const;
  RECT channel() const;
  std::vector<int> tics() const;

  void tell(int code, int position = 0) const;
  bool moveTo(long long position);  // true: it moved
  void moveBy(int code, long long position);
  void press(POINT point);
  void follow(POINT point);
  void release();
  bool pressKey(int key);
  void showTip(bool show);
  void placeBuddies();
  void paint(HDC context) override;
  void drawTics(HDC context) const;
  void drawThumb(HDC context) const;

  int minimum_ = 0;
  int maximum_ = 100;
  int position_ = 0;
  int line_ = 1;
  // Negative means the size is worked out at each use, so it follows changes of the range.
  int page_ = -1;  // a fifth of the range
  int frequency_ = 1;
  // In the order they were added, not sorted; duplicates stay.
  std::vector<int> ownTics_;
  int selectionStart_ = 0;
  int selectionEnd_ = 0;
  int thumbLength_ = 21;
  // 0 stands left of the bar or above it, 1 right of it or below.
  HWND buddies_[2];
  HWND tips_;
  enum class Held { none, thumb, channel } held_ = Held::none;
  int grabbed_ = 0;    // from the thumb's middle
  int direction_ = 0;  // of pages, while the channel is held
  // The last known place of the mouse, for WM_TIMER, which brings none.
  POINT mouse_{};
};

// Swaps the axes for a vertical bar, so that callers can think of it as horizontal. from and to
// run along the bar, top and bottom across it; to and bottom lie just outside the area.
RECT Trackbar::turned(int from, int to, int top, int bottom) const {
  return vertical() ? RECT{top, from, bottom, to} : RECT{from, top, to, bottom};
}

// The thumb lies beside its tics.
int Trackbar::acrossStart() const {
  if (has(TBS_NOTICKS)) return 2;
  // With tics above, the thumb starts at 8: a margin of 3, tics of 4 and a gap of 1.
  return has(TBS_BOTH) || has(TBS_TOP) ? 3 + ticLength + 1 : 2;
}

// Works in double, so the distance between far-apart ends can't overflow an int. An empty range
// counts as 1, which puts the thumb at first(). With 0 to 100 on a 200-pixel bar and an 11-pixel
// thumb, position 50 stands at 13 + round(50 * 173 / 100) = 100.
int Trackbar::placeOf(int position) const {
  const double range = std::max(1.0, 1.0 * maximum_ - minimum_);
  return first() +
         static_cast<int>(std::lround((1.0 * position - minimum_) * (last() - first()) / range));
}

// The way back from placeOf. Places beyond the ends give the minimum or maximum, so a drag may
// leave the window. On the same bar, place 100 gives 87 / 173 = 0.503 and so position 50. room is
// at least 1, or a bar too short for its thumb would divide by zero.
int Trackbar::positionAt(int along) const {
  const int room = std::max(1, last() - first());
  const double part = std::clamp(1.0 * (along - first()) / room, 0.0, 1.0);
  return minimum_ + static_cast<int>(std::lround(part * (1.0 * maximum_ - minimum_)));
}

RECT Trackbar::thumb() const {
  const int middle = placeOf(position_), half = thumbWidth() / 2, top = acrossStart();
  return turned(middle - half, middle + half + 1, top, top + thumbLength_);
}

// Centred on the thumb's length. Its ends are where the outer edges of the thumb stand at the
// minimum and the maximum.
RECT Trackbar::channel() const {
  const int top = acrossStart() + (thumbLength_ - channelThickness) / 2;
  return turned(8, length() - 8, top, top + channelThickness);
}

// Where tics stand: both ends and what lies between.
std::vector<int> Trackbar::tics() const {
  // TBM_GETTIC and TBM_GETTICPOS count on the minimum being first and the maximum last. What lies
  // between needn't be in order.
  std::vector<int> all{minimum_};
  if (has(TBS_AUTOTICKS)) {
    // 64 bits, so that the last addition can't overflow when maximum_ is near the largest int.
    for (long long each = 1LL * minimum_ + frequency_; each < maximum_; each += frequency_) {
      all.push_back(static_cast<int>(each));
      if (all.size() > 10000) break;
    }
  }
  all.insert(all.end(), ownTics_.begin(), ownTics_.end());
  all.push_back(maximum_);
  return all;
}

// Sends and waits: the receiver has run when this returns, and the window may be gone. The
// position travels in the high word, so only its low 16 bits arrive; codes called without one
// carry 0.
void Trackbar::tell(int code, int position) const {
  SendMessage(receiver(), vertical() ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, position),
              window_.number());
}

// Takes 64 bits so that callers can add a step near the limits of int; the clamp brings the sum
// back into the range. When nothing changes, nothing is redrawn.
bool Trackbar::moveTo(long long position) {
  const int wanted = static_cast<int>(std::clamp<long long>(position, minimum_, maximum_));
  if (wanted == position_) return false;
  position_ = wanted;
  invalidate();
  return true;
}

// Tells even if the thumb already stood at the end, unlike follow, which reports changes only.
void Trackbar::moveBy(int code, long long position) {
  moveTo(position);
  tell(code);
}

// Text and place are set before the tip is switched on, so it doesn't come up with an old number
// or in an old place. The tool needs the same hwnd and zero uId as the one added in WM_CREATE,
// because the tip finds it by that pair.
void Trackbar::showTip(bool show) {
  if (!tips_) return;
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  tool.hwnd = window_;
  std::string text = std::to_string(position_);
  tool.lpszText = text.data();
  SendMessage(tips_, TTM_UPDATETIPTEXT, 0, reinterpret_cast<LPARAM>(&tool));
  RECT at = thumb();
  MapWindowPoints(window_, nullptr, &at);
  SendMessage(tips_, TTM_TRACKPOSITION, 0, MAKELPARAM(at.left, at.bottom + 2));
  SendMessage(tips_, TTM_TRACKACTIVATE, show, reinterpret_cast<LPARAM>(&tool));
}

void Trackbar::press(POINT point) {
  SetFocus(window_);
  // The change of focus runs handlers of other windows, and they may destroy this one.
  if (!alive()) return;
  mouse_ = point;
  const RECT grip = thumb();
  const int along = vertical() ? point.y : point.x;
  SetCapture(window_);
  if (PtInRect(&grip, point) && !has(TBS_NOTHUMB)) {
    held_ = Held::thumb;
    // Keeps the thumb from jumping to the mouse. Pressed at 103 with the middle at 100, this is 3,
    // and a mouse at 120 then asks for place 117.
    grabbed_ = along - placeOf(position_);
    invalidate();
    showTip(true);
    return;
  }
  held_ = Held::channel;
  // Fixed for the whole hold, so that paging stops at the mouse instead of swinging back and forth
  // around it.
  direction_ = along < placeOf(position_) ? -1 : 1;
  SetTimer(window_, repeatTimer, firstRepeat, nullptr);
  // By default a fifth of the range, but at least 1: 0 to 100 pages by 20, 0 to 3 by 1.
  const int page = page_ < 0 ? std::max(1, (maximum_ - minimum_) / 5) : page_;
  moveBy(direction_ < 0 ? TB_PAGEUP : TB_PAGEDOWN, 1LL * position_ + direction_ * page);
}

// mouse_ is kept up to date for a held channel too, since the timer reads it. Mouse moves that
// stay within one position send nothing. The tip is updated before telling, as the receiver may
// destroy the window.
void Trackbar::follow(POINT point) {
  mouse_ = point;
  if (held_ != Held::thumb) return;
  if (moveTo(positionAt((vertical() ? point.y : point.x) - grabbed_))) {
    showTip(true);
    tell(TB_THUMBTRACK, position_);
  }
}

// held_ is cleared first: ReleaseCapture sends WM_CAPTURECHANGED, which leads back here and must
// find nothing held, or the end would be told twice. The receiver gets TB_THUMBPOSITION after a
// drag, then TB_ENDTRACK, then NM_RELEASEDCAPTURE.
void Trackbar::release() {
  const Held held = std::exchange(held_, Held::none);
  if (held == Held::none) return;
  KillTimer(window_, repeatTimer);
  if (GetCapture() == window_) ReleaseCapture();
  invalidate();
  if (held == Held::thumb) {
    showTip(false);
    tell(TB_THUMBPOSITION, position_);
  }
  if (alive()) tell(TB_ENDTRACK);
  if (alive()) notify(NM_RELEASEDCAPTURE);
}

// Left and up lower the position, because the minimum lies at the left or at the top. For false,
// handle passes the key on to answerUsual.
bool Trackbar::pressKey(int key) {
  const int page = page_ < 0 ? std::max(1, (maximum_ - minimum_) / 5) : page_;
  switch (key) {
    case VK_LEFT:
    case VK_UP:
      moveBy(TB_LINEUP, 1LL * position_ - line_);
      return true;
    case VK_RIGHT:
    case VK_DOWN:
      moveBy(TB_LINEDOWN, 1LL * position_ + line_);
      return true;
    case VK_PRIOR:
      moveBy(TB_PAGEUP, 1LL * position_ - page);
      return true;
    case VK_NEXT:
      moveBy(TB_PAGEDOWN, 1LL * position_ + page);
      return true;
    case VK_HOME:
      moveBy(TB_TOP, minimum_);
      return true;
    case VK_END:
      moveBy(TB_BOTTOM, maximum_);
      return true;
    default:
      return false;
  }
}

// Windows at both ends, for words like "slow" and "fast".
void Trackbar::placeBuddies() {
  RECT area;
  GetWindowRect(window_, &area);
  // The buddies are placed in coordinates of the bar's parent, just outside the bar and centred
  // across it. A 40-pixel buddy before a bar at x 100 goes to x 60.
  MapWindowPoints(nullptr, GetParent(window_), &area);
  for (int i = 0; i < 2; ++i) {
    if (!IsWindow(buddies_[i])) continue;
    RECT own;
    GetWindowRect(buddies_[i], &own);
    const int width = widthOf(own), height = heightOf(own);
    const int x = vertical() ? area.left + (widthOf(area) - width) / 2
                             : (i == 0 ? area.left - width : area.right);
    const int y = vertical() ? (i == 0 ? area.top - height : area.bottom)
                             : area.top + (heightOf(area) - height) / 2;
    SetWindowPos(buddies_[i], nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
}

void Trackbar::drawTics(HDC context) const {
  const int below = acrossStart() + thumbLength_ + 1;
  const int above = acrossStart() - 1 - ticLength;
  const COLORREF color = GetSysColor(has(WS_DISABLED) ? COLOR_GRAYTEXT : COLOR_BTNTEXT);
  for (const int each : tics()) {
    // The ends get tics of 4 pixels, the others 3.
    const bool end = each == minimum_ || each == maximum_;
    const int at = placeOf(each), size = end ? ticLength : ticLength - 1;
    if (!has(TBS_TOP) || has(TBS_BOTH))
      fillRect(context, turned(at, at + 1, below, below + size), color);
    // Shorter tics lose their far end here, so all of them begin at the same distance from the
    // thumb.
    if (has(TBS_TOP) || has(TBS_BOTH))
      fillRect(context, turned(at, at + 1, above + ticLength - size, above + ticLength), color);
  }
}

// A raised plate that points at the tics; dotted while it is held or can't be.
void Trackbar::drawThumb(HDC context) const {
  RECT area = thumb();
  const bool pointed = !has(TBS_BOTH) && !has(TBS_NOTICKS);
  const bool dotted = held_ == Held::thumb || has(WS_DISABLED);
  const int half = thumbWidth() / 2;
  const COLORREF face = GetSysColor(COLOR_3DFACE);
  if (!pointed) {
    DrawEdge(context, &area, EDGE_RAISED, BF_RECT | BF_SOFT | BF_MIDDLE);
    if (dotted) fillDots(context, area);
    return;
  }
  // Row by row across the bar; the last rows grow narrower towards the tics.
  const bool up = has(TBS_TOP);
  const int top = acrossStart(), middle = placeOf(position_);
  const COLORREF light = GetSysColor(COLOR_3DHIGHLIGHT), shadow = GetSysColor(COLOR_3DSHADOW),
                 dark = GetSysColor(COLOR_3DDKSHADOW);
  for (int row = 0; row < thumbLength_; ++row) {
    const int across = up ? top + thumbLength_ - 1 - row : top + row;
    // With a length of 21 and a half width of 5, rows 0 to 15 keep the full width. Row 20 loses 5
    // on each side, so from and to meet in the middle.
    const int narrower = std::max(0, row - (thumbLength_ - 1 - half));
    const int from = middle - half + narrower, to = middle + half - narrower;
    const auto dot = [&](int start, int end, COLORREF color) {
      if (end > start) fillRect(context, turned(start, end, across, across + 1), color);
    };
    // Row 0 is the flat end. It is lit when it lies on top, and dark when the thumb points up and
    // this is its lower edge.
    if (row == 0) {
      dot(from, to + 1, up ? dark : light);
      continue;
    }
    dot(from, to + 1, face);
    if (dotted && to - from > 2) fillDots(context, turned(from + 1, to, across, across + 1));
    dot(from, from + 1, light);
    dot(to - 1, to, shadow);
    dot(to, to + 1, dark);
  }
}

void Trackbar::paint(HDC context) {
  const RECT all = clientArea();
  // The receiver can choose the background, as it does for static text; without a brush it is the
  // colour of dialogs.
  const HBRUSH brush(
      SendMessage(receiver(), WM_CTLCOLORSTATIC, context.number(), window_.number()));
  FillRect(context, &all, brush ? brush : GetSysColorBrush(COLOR_3DFACE));
  const LRESULT whole = notifyDraw(context, CDDS_PREPAINT, 0, all, 0);
  if (!alive() || (whole & CDRF_SKIPDEFAULT)) return;
  const auto part = [&](DWORD_PTR which, const RECT& area, const auto& draw) {
    drawInTurns(context, whole, which, area, 0, draw);
  };
  // The thumb comes last because it covers part of the channel.
  if (!has(TBS_NOTICKS)) part(TBCD_TICS, all, [&] { drawTics(context); });
  part(TBCD_CHANNEL, channel(), [&] {
    RECT groove = channel();
    DrawEdge(context, &groove, EDGE_SUNKEN, BF_RECT | BF_MIDDLE);
    if (has(TBS_ENABLESELRANGE) && selectionEnd_ > selectionStart_) {
      // Leaves the outer rows of the groove for its edge. On the 200-pixel bar, a selection of 20
      // to 40 out of 100 fills places 48 to 82.
      const int top = acrossStart() + (thumbLength_ - channelThickness) / 2;
      fillRect(context,
               turned(placeOf(selectionStart_), placeOf(selectionEnd_) + 1, top + 1,
                      top + channelThickness - 1),
               GetSysColor(COLOR_HIGHLIGHT));
    }
  });
  if (!has(TBS_NOTHUMB)) part(TBCD_THUMB, thumb(), [&] { drawThumb(context); });
  if (alive() && GetFocus() == window_) FrameRect(context, &all, GetSysColorBrush(COLOR_HIGHLIGHT));
  if (alive() && (whole & CDRF_NOTIFYPOSTPAINT)) notifyDraw(context, CDDS_POSTPAINT, 0, all, 0);
}

LRESULT Trackbar::barMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int value = static_cast<int>(lParam);
  // Shared ending of the setters that answer 0. Many of them let wParam decide whether to repaint.
  const auto redraw = [&](bool wanted) {
    if (wanted) invalidate();
    return 0;
  };
  switch (message) {
    case TBM_GETPOS:
      return position_;
    case TBM_GETRANGEMIN:
      return minimum_;
    case TBM_GETRANGEMAX:
      return maximum_;
    // The program made this change itself, so no scroll message goes out.
    case TBM_SETPOS:
      position_ = std::clamp(value, minimum_, maximum_);
      return redraw(wParam != 0);
    case TBM_SETRANGE:
    case TBM_SETRANGEMIN:
    case TBM_SETRANGEMAX:
      if (message == TBM_SETRANGE) {
        // SHORT keeps the sign: the word 0xFFFB becomes -5.
        minimum_ = static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam)));
        maximum_ = static_cast<SHORT>(HIWORD(static_cast<DWORD>(lParam)));
      } else {
        (message == TBM_SETRANGEMIN ? minimum_ : maximum_) = value;
      }
      // These two lines keep minimum_ <= maximum_, which std::clamp needs. On 0 to 100, a new
      // minimum of 150 lifts the maximum to 150, and a new maximum of -20 pulls the minimum down
      // to -20.
      if (message == TBM_SETRANGEMIN) maximum_ = std::max(minimum_, maximum_);
      minimum_ = std::min(minimum_, maximum_);
      position_ = std::clamp(position_, minimum_, maximum_);
      return redraw(wParam != 0);
    case TBM_GETTIC: {
      const auto all = tics();
      // Index 0 is the entry after the minimum, and the maximum is left out. With tics at 0, 10
      // and so on to 100 there are 11 entries: wParam 0 gives 10, 8 gives 90 and 9 gives -1.
      return wParam + 2 < all.size() ? all[wParam + 1] : -1;
    }
    case TBM_SETTIC:
      if (value < minimum_ || value > maximum_) return FALSE;
      ownTics_.push_back(value);
      invalidate();
      return TRUE;
    case TBM_CLEARTICS:
      ownTics_.clear();
      return redraw(wParam != 0);
    case TBM_GETNUMTICS:
      return has(TBS_NOTICKS) ? 0 : static_cast<LRESULT>(tics().size());
    case TBM_GETTICPOS: {
      const auto all = tics();
      return wParam + 2 < all.size() ? placeOf(all[wParam + 1]) : -1;
    }
    case TBM_SETTICFREQ:
      // With zero or less, the loop in tics() wouldn't move forward.
      frequency_ = std::max(1, static_cast<int>(wParam));
      return redraw(true);
    case TBM_SETSEL:
      selectionStart_ = LOWORD(static_cast<DWORD>(lParam));
      selectionEnd_ = HIWORD(static_cast<DWORD>(lParam));
      return redraw(wParam != 0);
    case TBM_SETSELSTART:
      selectionStart_ = value;
      return redraw(wParam != 0);
    case TBM_SETSELEND:
      selectionEnd_ = value;
      return redraw(wParam != 0);
    case TBM_CLEARSEL:
      selectionStart_ = selectionEnd_ = 0;
      return redraw(wParam != 0);
    case TBM_GETSELSTART:
      return selectionStart_;
    case TBM_GETSELEND:
      return selectionEnd_;
    case TBM_SETPAGESIZE:
      // A negative size brings back the fifth of the range.
      return std::exchange(page_, value);
    case TBM_GETPAGESIZE:
      return page_ < 0 ? std::max(1, (maximum_ - minimum_) / 5) : page_;
    case TBM_SETLINESIZE:
      return std::exchange(line_, value);
    case TBM_GETLINESIZE:
      return line_;
    case TBM_GETTHUMBRECT:
      *reinterpret_cast<RECT*>(lParam) = thumb();
      return 0;
    case TBM_GETCHANNELRECT: {
      // Always as if the bar were horizontal.
      const RECT area = channel();
      *reinterpret_cast<RECT*>(lParam) =
          vertical() ? RECT{area.top, area.left, area.bottom, area.right} : area;
      return 0;
    }
    case TBM_SETTHUMBLENGTH:
      thumbLength_ = std::max(5, static_cast<int>(wParam));
      return redraw(true);
    case TBM_GETTHUMBLENGTH:
      return thumbLength_;
    case TBM_SETTOOLTIPS:
      tips_ = HWND(wParam);
      return 0;
    case TBM_GETTOOLTIPS:
      return tips_.number();
    case TBM_SETTIPSIDE:
      return 0;
    case TBM_SETBUDDY: {
      const HWND before = std::exchange(buddies_[wParam ? 0 : 1], HWND(lParam));
      placeBuddies();
      return before.number();
    }
    case TBM_GETBUDDY:
      return buddies_[wParam ? 0 : 1].number();
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT Trackbar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE:
      if (has(TBS_TOOLTIPS)) {
        tips_ = CreateWindowEx(WS_EX_TOPMOST, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, 0,
                               0, 0, 0, window_, nullptr, nullptr, nullptr);
        TOOLINFO tool{};
        tool.cbSize = sizeof tool;
        // The bar shows, hides and places the tip itself, in screen coordinates.
        tool.uFlags = TTF_TRACK | TTF_ABSOLUTE;
        tool.hwnd = window_;
        char none[] = "";
        tool.lpszText = none;
        SendMessage(tips_, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
      }
      return 0;
    case WM_DESTROY:
      // This includes a tip window handed over with TBM_SETTOOLTIPS.
      if (IsWindow(tips_)) DestroyWindow(tips_);
      return 0;
    case WM_GETDLGCODE:
      // Without this, a dialog would use the arrow keys to move the focus.
      return DLGC_WANTARROWS;
    case WM_SIZE:
      placeBuddies();
      invalidate();
      return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE:
      invalidate();
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      press(pointOf(lParam));
      return 0;
    case WM_MOUSEMOVE:
      follow(pointOf(lParam));
      return 0;
    case WM_LBUTTONUP:
    // Another window can take the capture while the button is still down.
    case WM_CAPTURECHANGED:
      release();
      return 0;
    case WM_TIMER: {
      if (wParam != repeatTimer || held_ != Held::channel) break;
      // The same timer number, so this replaces the longer first wait.
      SetTimer(window_, repeatTimer, nextRepeat, nullptr);
      // The distance is measured in the direction of paging. With an 11-pixel thumb at 147 and the
      // mouse at 150, 3 <= 5 and the thumb waits. The timer keeps running, so paging goes on if
      // the mouse moves farther away.
      const int along = vertical() ? mouse_.y : mouse_.x;
      // The thumb stops below the mouse.
      if ((along - placeOf(position_)) * direction_ <= thumbWidth() / 2) return 0;
      const int page = page_ < 0 ? std::max(1, (maximum_ - minimum_) / 5) : page_;
      moveBy(direction_ < 0 ? TB_PAGEUP : TB_PAGEDOWN, 1LL * position_ + direction_ * page);
      return 0;
    }
    case WM_KEYDOWN:
      if (pressKey(static_cast<int>(wParam))) return 0;
      break;
    case WM_KEYUP:
      // This span of codes holds just the eight keys that pressKey takes.
      if (wParam >= VK_PRIOR && wParam <= VK_DOWN) tell(TB_ENDTRACK);
      return 0;
    default:
      return barMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerTrackbar() { registerControl<Trackbar>(TRACKBAR_CLASS); }

}  // namespace platform
