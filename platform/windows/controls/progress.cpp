// The class "msctls_progress32".
#include "platform/windows/controls/progress.h"

#include "platform/windows/controls/common_control.h"

namespace platform {

namespace {

// Keeps low_ <= position_ <= high_: setRange() sorts the bounds and pulls the position in, and
// moveTo() clamps what it is given. The drawing relies on this order.
class Progress : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  int moveTo(long long position);
  LRESULT setRange(int low, int high);
  int filled(int length) const;
  void paint(HDC context) override;

  int low_ = 0;
  int high_ = 100;
  int position_ = 0;
  int step_ = 10;
  COLORREF bar_ = CLR_DEFAULT;
  COLORREF ground_ = CLR_DEFAULT;
};

// An empty range gives 0 instead of a division by zero. The product is made in 64 bits, as it may
// not fit an int. A length of 200, the range 0 to 100 and position 25 give 50 pixels.
int Progress::filled(int length) const {
  return high_ == low_
             ? 0
             : static_cast<int>(1LL * length * (1LL * position_ - low_) / (1LL * high_ - low_));
}

// Takes 64 bits so that position plus step can't overflow before the clamp. The old position is
// returned because the messages answer with it.
int Progress::moveTo(long long position) {
  const int before = position_;
  position_ = static_cast<int>(std::clamp<long long>(position, low_, high_));
  if (position_ != before) {
    invalidate();
    UpdateWindow(window_);  // seen also while the program is busy
  }
  return before;
}

LRESULT Progress::setRange(int low, int high) {
  // The answer has room for 16 bits of either bound; PBM_GETRANGE gives them whole.
  const LRESULT before = MAKELPARAM(low_, high_);
  low_ = std::min(low, high);
  high_ = std::max(low, high);
  position_ = std::clamp(position_, low_, high_);
  invalidate();
  return before;
}

void Progress::paint(HDC context) {
  RECT area = clientArea();
  fillRect(context, area, ground_ == CLR_DEFAULT ? GetSysColor(COLOR_3DFACE) : ground_);
  // Leaves one pixel of ground around the bar.
  InflateRect(&area, -1, -1);
  const COLORREF color = bar_ == CLR_DEFAULT ? GetSysColor(COLOR_HIGHLIGHT) : bar_;
  const bool vertical = has(PBS_VERTICAL);
  const int length = vertical ? heightOf(area) : widthOf(area);
  const int done = filled(length);
  // A vertical bar grows upwards from the bottom edge.
  if (vertical)
    area.top = area.bottom - done;
  else
    area.right = area.left + done;
  fillRect(context, area, color);
}

LRESULT Progress::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  switch (message) {
    case WM_CREATE:
      // The sunken look belongs to the control, whatever its creator asks for.
      SetWindowLong(window_, GWL_EXSTYLE,
                    (GetWindowLong(window_, GWL_EXSTYLE) | static_cast<LONG>(WS_EX_STATICEDGE)) &
                        ~static_cast<LONG>(WS_EX_CLIENTEDGE));
      SetWindowLong(window_, GWL_STYLE,
                    GetWindowLong(window_, GWL_STYLE) & ~static_cast<LONG>(WS_BORDER));
      // A changed style alone doesn't move the frame; SWP_FRAMECHANGED has it worked out again.
      SetWindowPos(window_, nullptr, 0, 0, 0, 0,
                   SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
      return 0;
    case PBM_SETRANGE:
      return setRange(LOWORD(static_cast<DWORD>(lParam)), HIWORD(static_cast<DWORD>(lParam)));
    case PBM_SETRANGE32:
      return setRange(number, static_cast<int>(lParam));
    case PBM_GETRANGE:
      // The structure is optional. wParam chooses which bound is returned, with or without it.
      if (lParam) *reinterpret_cast<PBRANGE*>(lParam) = {low_, high_};
      return wParam ? low_ : high_;
    case PBM_SETPOS:
      return moveTo(number);
    case PBM_DELTAPOS:
      return moveTo(1LL * position_ + number);
    case PBM_SETSTEP:
      return std::exchange(step_, number);
    case PBM_STEPIT: {
      long long next = 1LL * position_ + step_;
      // Counts both ends, so 0 to 100 has 101 places. From 95 a step of 10 leads to 105, which
      // wraps to 105 % 101 = 4.
      const long long range = 1LL * high_ - low_ + 1;
      if (next > high_) next = low_ + (next - low_) % range;
      if (next < low_) next = high_ - (low_ - next) % range;
      return moveTo(next);
    }
    case PBM_GETPOS:
      return position_;
    case PBM_SETBARCOLOR:
    case PBM_SETBKCOLOR: {
      COLORREF& color = message == PBM_SETBARCOLOR ? bar_ : ground_;
      invalidate();
      // Answers with the colour as it was stored, which may be CLR_DEFAULT.
      return static_cast<LRESULT>(std::exchange(color, static_cast<COLORREF>(lParam)));
    }
    case WM_SIZE:
      invalidate();
      break;
    default:
      break;
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerProgress() { registerControl<Progress>(PROGRESS_CLASS); }

}  // namespace platform
