// The class "SysAnimate32".
#include "platform/windows/controls/animation.h"

#include <fstream>
#include <iterator>

#include "platform/kernel/files/files.h"
#include "platform/kernel/modules/resources.h"
#include "platform/windows/controls/avi_clip.h"
#include "platform/windows/controls/common_control.h"

namespace platform {

namespace {

constexpr UINT_PTR frameTimer = 1;

// A module's resource comes before a file of the same name. A numeric name is no pointer to text,
// so it must not reach hostPath. A file that can't be read gives no bytes, which AviClip::open
// refuses.
std::vector<BYTE> filmOf(HINSTANCE module, LPCSTR name) {
  const auto resource = loadResourceFile(module, "AVI", name);
  if (!resource.empty()) return {resource.begin(), resource.end()};
  if (IS_INTRESOURCE(name)) return {};
  std::ifstream file(hostPath(name), std::ios::binary);
  return file ? std::vector<BYTE>{std::istreambuf_iterator<char>(file), {}} : std::vector<BYTE>{};
}

// The timer drives the film: play sets range and rounds and starts it, WM_TIMER calls next, which
// moves frame_ and invalidates, and paint shows the picture of frame_.
class Animation : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  bool open(HINSTANCE module, LPCSTR name);
  bool play(int times, int from, int to);
  void stop();
  void next();
  void tellOwner(UINT code) const {
    SendMessage(receiver(), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), code), window_.number());
  }
  void paint(HDC context) override;

  AviClip clip_;
  COLORREF transparent_ = CLR_NONE;
  int frame_ = 0;
  int from_ = 0;
  int to_ = 0;
  int left_ = 0;  // rounds to play; -1: endless
  bool playing_ = false;
};

// The old film is gone even if the new one can't be opened; the control then shows only its
// ground.
bool Animation::open(HINSTANCE module, LPCSTR name) {
  stop();
  clip_ = AviClip();
  frame_ = 0;
  invalidate(nullptr, true);
  if (!name) return true;  // closes
  if (!module) module = HINSTANCE(GetWindowLong(window_, GWL_HINSTANCE));
  if (!clip_.open(filmOf(module, name))) return false;
  // The colour of the first picture's upper left corner is the ground.
  const std::vector<BYTE>& first = clip_.frame(0);
  // Rows are stored lowest first, so the upper left pixel begins the last row. A picture 10 wide
  // and 4 high has 4 rows of 32 bytes, 128 in all, and corner is 96.
  const std::size_t corner = first.size() / static_cast<std::size_t>(clip_.height()) *
                             static_cast<std::size_t>(clip_.height() - 1);
  transparent_ = RGB(first[corner + 2], first[corner + 1], first[corner]);
  if (!has(ACS_CENTER))
    SetWindowPos(window_, nullptr, 0, 0, clip_.width(), clip_.height(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  if (has(ACS_AUTOPLAY)) play(-1, 0, -1);
  return true;
}

bool Animation::play(int times, int from, int to) {
  if (!clip_.isOpen()) return false;
  const int last = clip_.count() - 1;
  from_ = std::clamp(from, 0, last);
  // A negative or too large end means the last frame, an end before from_ means from_. With 12
  // frames, 3 to -1 plays 3 to 11, and 5 to 2 shows 5 alone.
  to_ = to < 0 || to > last ? last : std::max(to, from_);
  left_ = times;
  frame_ = from_;
  invalidate(nullptr, true);
  // With no rounds or only one frame this is a seek: the frame is shown and a running play ends.
  const bool moves = times != 0 && to_ > from_;
  if (!moves) {
    stop();
    return true;
  }
  // A play during another only changes range and rounds; the owner gets no second ACN_START.
  if (!playing_) {
    playing_ = true;
    tellOwner(ACN_START);
  }
  // The owner may have destroyed the window while it handled ACN_START.
  if (alive()) SetTimer(window_, frameTimer, clip_.period(), nullptr);
  return true;
}

void Animation::stop() {
  if (!playing_) return;
  // Cleared before the owner is told, so a stop sent from its handler returns at once.
  playing_ = false;
  KillTimer(window_, frameTimer);
  tellOwner(ACN_STOP);
}

void Animation::next() {
  // A round ends at to_. With left_ at 2 the first end leaves 1 and goes back to from_, the second
  // leaves 0 and stops on the last frame. -1 is not counted down.
  if (frame_ < to_) {
    ++frame_;
  } else if (left_ > 0 && --left_ == 0) {
    return stop();
  } else {
    frame_ = from_;
  }
  invalidate();
}

void Animation::paint(HDC context) {
  const RECT all = clientArea();
  const HBRUSH ground(
      SendMessage(receiver(), WM_CTLCOLORSTATIC, context.number(), window_.number()));
  if (!clip_.isOpen()) {
    FillRect(context, &all, ground ? ground : GetSysColorBrush(COLOR_3DFACE));
    return;
  }
  BITMAPINFO info{};
  info.bmiHeader.biSize = sizeof info.bmiHeader;
  info.bmiHeader.biWidth = clip_.width();
  // A positive height means lowest row first, the order in which AviClip::frame delivers.
  info.bmiHeader.biHeight = clip_.height();
  info.bmiHeader.biPlanes = 1;
  info.bmiHeader.biBitCount = 24;
  const std::vector<BYTE>& picture = clip_.frame(frame_);
  // Put together aside, so that nothing flickers.
  const HDC aside = CreateCompatibleDC(context);
  const HDC film = CreateCompatibleDC(context);
  // Made from context, because a new memory context holds a monochrome bitmap and would pass that
  // format on.
  const HBITMAP whole =
      CreateCompatibleBitmap(context, std::max<int>(1, all.right), std::max<int>(1, all.bottom));
  const HBITMAP frame = CreateCompatibleBitmap(context, clip_.width(), clip_.height());
  const HGDIOBJ oldWhole = SelectObject(aside, whole), oldFrame = SelectObject(film, frame);
  FillRect(aside, &all, ground ? ground : GetSysColorBrush(COLOR_3DFACE));
  SetDIBitsToDevice(film, 0, 0, static_cast<DWORD>(clip_.width()),
                    static_cast<DWORD>(clip_.height()), 0, 0, 0, static_cast<UINT>(clip_.height()),
                    picture.data(), &info, DIB_RGB_COLORS);
  // A film larger than the control is cut evenly on both sides: 140 wide in 100 gives -20.
  const int x = has(ACS_CENTER) ? (widthOf(all) - clip_.width()) / 2 : 0;
  const int y = has(ACS_CENTER) ? (heightOf(all) - clip_.height()) / 2 : 0;
  if (has(ACS_TRANSPARENT))
    TransparentBlt(aside, x, y, clip_.width(), clip_.height(), film, 0, 0, clip_.width(),
                   clip_.height(), transparent_);
  else
    BitBlt(aside, x, y, clip_.width(), clip_.height(), film, 0, 0, SRCCOPY);
  BitBlt(context, 0, 0, all.right, all.bottom, aside, 0, 0, SRCCOPY);
  // A bitmap can't be deleted while it is selected into a context.
  SelectObject(aside, oldWhole);
  SelectObject(film, oldFrame);
  DeleteDC(aside);
  DeleteDC(film);
  DeleteObject(whole);
  DeleteObject(frame);
}

LRESULT Animation::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE: {
      // The window's name may name its film.
      const std::string name = windowText(window_);
      // "#12" means resource 12, a lone "#" is a plain name. The result is ignored, so the window
      // is created even without a film.
      if (name.size() > 1 && name[0] == '#')
        open(nullptr, MAKEINTRESOURCE(std::atoi(name.c_str() + 1)));
      else if (!name.empty())
        open(nullptr, name.c_str());
      return 0;
    }
    case WM_CLOSE:
      open(nullptr, nullptr);
      return 0;
    case WM_DESTROY:
      KillTimer(window_, frameTimer);
      return 0;
    case WM_NCHITTEST:
      return HTTRANSPARENT;
    case WM_TIMER:
      // A WM_TIMER already in the queue can still arrive after KillTimer.
      if (wParam == frameTimer && playing_) next();
      return 0;
    case ACM_OPEN:
      return open(HINSTANCE(wParam), reinterpret_cast<LPCSTR>(lParam));
    case ACM_PLAY:
      // The high word is read as signed, so 0xFFFF becomes -1, the last frame.
      return play(static_cast<int>(wParam), LOWORD(static_cast<DWORD>(lParam)),
                  static_cast<SHORT>(HIWORD(static_cast<DWORD>(lParam))));
    case ACM_STOP:
      stop();
      return TRUE;
    default:
      break;
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerAnimation() { registerControl<Animation>(ANIMATE_CLASS); }

}  // namespace platform
