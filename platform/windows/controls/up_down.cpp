// The class "msctls_updown32".
#include "platform/windows/controls/up_down.h"

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/front_procedure.h"
#include "platform/windows/controls/lists/list_box.h"

namespace platform {

namespace {

// Keeps a number within a range and lets two arrow buttons move it, usually next to a buddy window
// that shows it. Mouse, timer and arrow keys all end in step, which reads the buddy, asks the
// parent with UDN_DELTAPOS, then stores, writes and reports the new number. press starts the
// capture and the repeat timer, and release ends both. If the buddy is a list box, its selection
// takes the place of the text. Reports may destroy the control, so alive() is asked before going
// on.
constexpr UINT_PTR repeatTimer = 1;
constexpr UINT firstRepeat = 500;
constexpr UINT nextRepeat = 50;

// A window whose arrow keys move the number of an up-down control.
struct Buddy {
  HWND arrows;
};
using Buddies = FrontProcedures<Buddy>;

// Runs in front of the buddy's own procedure, buddy.usual. Up and down keys go to the control
// instead of the buddy, key releases included, for as long as the control exists. Everything else
// passes through.
LRESULT CALLBACK buddyProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto buddy = Buddies::instance().at(window, message);
  if (!buddy.usual) return DefWindowProc(window, message, wParam, lParam);
  const bool arrow =
      (message == WM_KEYDOWN || message == WM_KEYUP) && (wParam == VK_UP || wParam == VK_DOWN);
  if (arrow && IsWindow(buddy.data.arrows))
    return SendMessage(buddy.data.arrows, message, wParam, lParam);
  return CallWindowProc(buddy.usual, window, message, wParam, lParam);
}

class UpDown : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT numberMessage(UINT message, WPARAM wParam, LPARAM lParam);
  // more is the upper half, or the right one with UDS_HORZ.
  enum class Part { none, more, less };
  Part at(POINT point) const;
  RECT areaOf(Part part) const;
  bool isList() const;
  void setBuddy(HWND buddy);
  bool readBuddy();  // false: no number within the range
  void writeBuddy();
  int clamped(long long position) const;
  void step(Part part, long long steps);
  void press(Part part);
  void release();
  void paint(HDC context) override;

  HWND buddy_;
  // Larger than upper_, so until a range is set the upper arrow counts down.
  int lower_ = 100;
  int upper_ = 0;
  int position_ = 0;
  int base_ = 10;
  // Seconds held, and the step from then on. The last entry that fits wins, so the times have to
  // rise.
  std::vector<UDACCEL> accelerations_{{0, 1}, {2, 5}, {5, 20}};
  Part pressed_ = Part::none;
  // Whether the mouse is over the pressed button. Outside it the button is drawn raised and the
  // repeats pause.
  bool inside_ = false;
  DWORD since_ = 0;
  UINT repeats_ = 0;
};

// The pixel at middle belongs to the second half, since a RECT ends before its right and bottom. A
// height of 31 splits into 15 rows above and 16 below.
RECT UpDown::areaOf(Part part) const {
  RECT area = clientArea();
  if (has(UDS_HORZ)) {
    const int middle = (area.left + area.right) / 2;
    (part == Part::more ? area.left : area.right) = middle;
  } else {
    const int middle = (area.top + area.bottom) / 2;
    (part == Part::more ? area.bottom : area.top) = middle;
  }
  return area;
}

UpDown::Part UpDown::at(POINT point) const {
  for (const Part part : {Part::more, Part::less}) {
    const RECT area = areaOf(part);
    if (PtInRect(&area, point)) return part;
  }
  return Part::none;
}

bool UpDown::isList() const {
  char name[32]{};
  GetClassName(buddy_, name, sizeof name);
  return equalIgnoringCase(name, "LISTBOX");
}

// A handle that is no window clears the buddy. With an alignment style the buddy gives up some
// width and the control moves into the gap. A buddy from 10 to 110 with 17-pixel arrows on the
// right then ends at 93, and the arrows take 93 to 110.
void UpDown::setBuddy(HWND buddy) {
  buddy_ = IsWindow(buddy) ? buddy : HWND();
  if (!buddy_) return;
  if (has(UDS_ARROWKEYS))
    Buddies::instance().put(buddy_, buddyProcedure,
                            [this](Buddy& known) { known.arrows = window_; });
  if (!(style() & (UDS_ALIGNLEFT | UDS_ALIGNRIGHT))) return;
  // The arrows take their width from the buddy.
  RECT area;
  GetWindowRect(buddy_, &area);
  MapWindowPoints(nullptr, GetParent(window_), &area);
  RECT own;
  GetWindowRect(window_, &own);
  const int usual = GetSystemMetrics(SM_CXVSCROLL);
  const int width = has(UDS_HORZ) ? std::max(widthOf(own), usual) : usual;
  const bool right = has(UDS_ALIGNRIGHT);
  const int buddyLeft = right ? area.left : area.left + width;
  MoveWindow(buddy_, buddyLeft, area.top, widthOf(area) - width, heightOf(area), TRUE);
  SetWindowPos(window_, nullptr, right ? area.right - width : area.left, area.top, width,
               heightOf(area), SWP_NOZORDER | SWP_NOACTIVATE);
}

// The range may run backwards, so its ends are sorted first; std::clamp needs the lower one first.
int UpDown::clamped(long long position) const {
  const auto [low, high] = std::minmax(lower_, upper_);
  return static_cast<int>(std::clamp<long long>(position, low, high));
}

// Takes over what the user has typed. Without UDS_SETBUDDYINT or a living buddy, position_ already
// counts and the answer is true. On false, position_ keeps its last value.
bool UpDown::readBuddy() {
  if (!has(UDS_SETBUDDYINT) || !IsWindow(buddy_)) return true;
  if (isList()) {
    position_ = static_cast<int>(SendMessage(buddy_, LB_GETCURSEL, 0, 0));
    return true;
  }
  // One more for the closing zero, which the resize cuts off again.
  std::string text(static_cast<std::size_t>(SendMessage(buddy_, WM_GETTEXTLENGTH, 0, 0)) + 1, '\0');
  text.resize(static_cast<std::size_t>(
      SendMessage(buddy_, WM_GETTEXT, text.size(), reinterpret_cast<LPARAM>(text.data()))));
  // Takes out the separators that writeBuddy puts in.
  std::erase(text, ',');
  const std::size_t first = text.find_first_not_of(' ');
  if (first == std::string::npos) return false;
  char* end = nullptr;
  const long long value = std::strtoll(text.c_str() + first, &end, base_);
  // Fails for text after the number, as in "12a", and for numbers outside the range. strtoll stops
  // at its own limits for longer ones, so they fail as well.
  if (end != text.data() + text.size() || clamped(value) != value) return false;
  position_ = static_cast<int>(value);
  return true;
}

void UpDown::writeBuddy() {
  if (!has(UDS_SETBUDDYINT) || !IsWindow(buddy_)) return;
  if (isList()) {
    SendMessage(buddy_, LB_SETCURSEL, static_cast<WPARAM>(position_), 0);
    return;
  }
  std::string text;
  if (base_ == 16) {
    char digits[16];
    // At least four digits: 255 becomes 0x00FF. strtoll accepts the prefix in base 16, so
    // readBuddy can read it back.
    std::snprintf(digits, sizeof digits, "0x%04X", static_cast<unsigned>(position_));
    text = digits;
  } else {
    text = std::to_string(position_);
    // Goes from right to left: 1234567 gets its first comma at 4 and the next at 1. The other
    // bound for negative numbers keeps a comma from following the minus, so -123456 becomes
    // -123,456.
    if (!has(UDS_NOTHOUSANDS))
      for (int i = static_cast<int>(text.size()) - 3; i > (position_ < 0 ? 1 : 0); i -= 3)
        text.insert(static_cast<std::size_t>(i), ",");
  }
  // Setting an equal text again would make an edit control report a change that isn't one.
  if (windowText(buddy_) != text) SetWindowText(buddy_, text.c_str());
}

void UpDown::step(Part part, long long steps) {
  readBuddy();
  // more always heads for upper_. With 0 to 10 that is +1; with a lower_ of 100 and an upper_ of 0
  // it is -1.
  const int direction = (part == Part::more) == (upper_ >= lower_) ? 1 : -1;
  NMUPDOWN told{};
  told.iPos = position_;
  told.iDelta = static_cast<int>(direction * steps);
  // A nonzero answer forbids the step. iDelta is read again afterwards, so a handler can change
  // its size.
  if (notify(UDN_DELTAPOS, told) != 0 || !alive()) return;
  long long next = 1LL * position_ + told.iDelta;
  const auto [low, high] = std::minmax(lower_, upper_);
  // Wrapping goes to the other end and drops the rest: on 0 to 10, 9 + 5 gives 0. Without UDS_WRAP
  // the clamp makes it 10.
  if (has(UDS_WRAP) && next > high)
    next = low;
  else if (has(UDS_WRAP) && next < low)
    next = high;
  next = clamped(next);
  if (next == position_) return;
  position_ = static_cast<int>(next);
  writeBuddy();
  if (alive())
    SendMessage(receiver(), has(UDS_HORZ) ? WM_HSCROLL : WM_VSCROLL,
                MAKEWPARAM(SB_THUMBPOSITION, position_), window_.number());
}

// Moving the focus to the buddy runs other windows' code, hence the check after it. The first step
// comes at once, but last here, because its messages may end the press or destroy the control.
void UpDown::press(Part part) {
  if (part == Part::none) return;
  if (IsWindow(buddy_) && GetFocus() != buddy_) SetFocus(buddy_);
  if (!alive()) return;
  pressed_ = part;
  inside_ = true;
  repeats_ = 0;
  SetCapture(window_);
  SetTimer(window_, repeatTimer, firstRepeat, nullptr);
  invalidate();
  step(part, accelerations_.empty() ? 1 : accelerations_[0].nInc);
}

// Clears pressed_ before giving up the capture, because the WM_CAPTURECHANGED that follows leads
// back here and must find nothing to end.
void UpDown::release() {
  if (std::exchange(pressed_, Part::none) == Part::none) return;
  KillTimer(window_, repeatTimer);
  if (GetCapture() == window_) ReleaseCapture();
  invalidate();
  SendMessage(receiver(), has(UDS_HORZ) ? WM_HSCROLL : WM_VSCROLL,
              MAKEWPARAM(SB_ENDSCROLL, position_), window_.number());
  if (alive()) notify(NM_RELEASEDCAPTURE);
}

void UpDown::paint(HDC context) {
  // A range of a single number leaves nothing to choose, so the arrows look disabled.
  const bool enabled = IsWindowEnabled(window_) && lower_ != upper_;
  for (const Part part : {Part::more, Part::less}) {
    RECT area = areaOf(part);
    const UINT arrow = has(UDS_HORZ) ? (part == Part::more ? DFCS_SCROLLRIGHT : DFCS_SCROLLLEFT)
                                     : (part == Part::more ? DFCS_SCROLLUP : DFCS_SCROLLDOWN);
    DrawFrameControl(
        context, &area, DFC_SCROLL,
        arrow | (enabled ? 0u : DFCS_INACTIVE) | (pressed_ == part && inside_ ? DFCS_PUSHED : 0u));
  }
}

LRESULT UpDown::numberMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  switch (message) {
    case UDM_SETRANGE:
      // The upper end is in the low word, and both are signed 16-bit numbers.
      upper_ = static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam)));
      lower_ = static_cast<SHORT>(HIWORD(static_cast<DWORD>(lParam)));
      invalidate();
      return 0;
    case UDM_GETRANGE:
      return MAKELPARAM(upper_, lower_);
    case UDM_SETRANGE32:
      lower_ = number;
      upper_ = static_cast<int>(lParam);
      invalidate();
      return 0;
    case UDM_GETRANGE32:
      if (wParam) *reinterpret_cast<int*>(wParam) = lower_;
      if (lParam) *reinterpret_cast<int*>(lParam) = upper_;
      return 0;
    case UDM_SETPOS:
    case UDM_SETPOS32: {
      const int wanted = message == UDM_SETPOS
                             ? static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam)))
                             : static_cast<int>(lParam);
      const int before = std::exchange(position_, clamped(wanted));
      writeBuddy();
      return before;
    }
    case UDM_GETPOS: {
      const bool valid = readBuddy();
      // The high word is 1 when the buddy holds no valid number; the low word is then the last
      // valid one.
      return MAKELPARAM(position_, valid ? 0 : 1);
    }
    case UDM_GETPOS32: {
      const bool valid = readBuddy();
      if (lParam) *reinterpret_cast<BOOL*>(lParam) = !valid;
      return position_;
    }
    case UDM_SETBUDDY: {
      const HWND before = buddy_;
      setBuddy(HWND(wParam));
      return before.number();
    }
    case UDM_GETBUDDY:
      return buddy_.number();
    case UDM_SETACCEL: {
      const auto* const first = reinterpret_cast<const UDACCEL*>(lParam);
      if (!wParam || !first) return FALSE;
      accelerations_.assign(first, first + wParam);
      return TRUE;
    }
    case UDM_GETACCEL:
      for (std::size_t i = 0; lParam && i < wParam && i < accelerations_.size(); ++i)
        reinterpret_cast<UDACCEL*>(lParam)[i] = accelerations_[i];
      // Answers the full count, even if fewer entries fit, so a call with no room tells how much
      // is needed.
      return static_cast<LRESULT>(accelerations_.size());
    case UDM_SETBASE: {
      if (number != 10 && number != 16) return 0;
      const int before = std::exchange(base_, number);
      writeBuddy();
      return before;
    }
    case UDM_GETBASE:
      return base_;
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT UpDown::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE:
      // The window just before this one among its siblings, often the one created last before it.
      if (has(UDS_AUTOBUDDY)) setBuddy(GetWindow(window_, GW_HWNDPREV));
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      press(at(pointOf(lParam)));
      return 0;
    case WM_MOUSEMOVE:
      if (pressed_ != Part::none && inside_ != (at(pointOf(lParam)) == pressed_)) {
        inside_ = !inside_;
        invalidate();
      }
      return 0;
    case WM_LBUTTONUP:
    case WM_CAPTURECHANGED:
      release();
      return 0;
    case WM_TIMER: {
      if (wParam != repeatTimer || pressed_ == Part::none) break;
      SetTimer(window_, repeatTimer, nextRepeat, nullptr);
      ++repeats_;
      // The longer the button is held, the larger the steps.
      UINT steps = 1;
      // Counts from the first repeat, 50 ms each: 40 repeats make 2 seconds and reach the step of
      // 5, 100 make 5 seconds and reach 20.
      for (const UDACCEL& each : accelerations_)
        if (repeats_ * nextRepeat >= each.nSec * 1000) steps = each.nInc;
      if (inside_) step(pressed_, steps);
      return 0;
    }
    case WM_KEYDOWN:
      if (wParam != VK_UP && wParam != VK_DOWN) break;
      // Also reached by keys that buddyProcedure passes on. Keys step by 1, without acceleration.
      step(wParam == VK_UP ? Part::more : Part::less, 1);
      return 0;
    case WM_KEYUP:
      return 0;
    case WM_ENABLE:
      // A control disabled during a press must give back the capture and stop its timer.
      release();
      invalidate();
      return 0;
    default:
      return numberMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerUpDown() { registerControl<UpDown>(UPDOWN_CLASS); }

}  // namespace platform

HWND CreateUpDownControl(DWORD style, int x, int y, int width, int height, HWND parent, int id,
                         HINSTANCE instance, HWND buddy, int upper, int lower, int position) {
  const HWND control = CreateWindowEx(0, UPDOWN_CLASS, "", style, x, y, width, height, parent,
                                      HMENU(id), instance, nullptr);
  if (!control) return nullptr;
  // The order matters: the buddy comes first so that it shows the number, and the range comes
  // before the position, which would otherwise be clamped to the initial 100 to 0.
  SendMessage(control, UDM_SETBUDDY, buddy.number(), 0);
  SendMessage(control, UDM_SETRANGE32, static_cast<WPARAM>(lower), upper);
  SendMessage(control, UDM_SETPOS32, 0, position);
  return control;
}
