/*
 * Plays a clip in a window that is steered by messages. handle() sends commands to obey() and
 * questions to answer(), and both first call catchUp(), which notices a clip that has come to its
 * end. Each change of mode goes through setMode(), which may tell the parent; the parent may then
 * destroy the window, and clip_ is null afterwards. So code that goes on after such a call must
 * check clip_ again.
 */
#include "platform/media/mci_window.h"

#include <utility>

#include "platform/kernel/files/files.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/painting/gdi.h"

namespace platform::media {

namespace {

constexpr UINT_PTR frameTimer = 1;

}  // namespace

LPCSTR MciWindow::windowClass() {
  static constexpr char name[] = "MCIWndClass";
  static std::once_flag registered;
  // The class is registered at the first request, and just once even when several threads ask
  // together.
  std::call_once(registered, [] { registerControl<MciWindow>(name); });
  return name;
}

// A window's number is its device's, too.
HWND MciWindow::ofDevice(MCIDEVICEID device) {
  const HWND window(device);
  return ControlTable<MciWindow>::instance().find(window) ? window : HWND();
}

LRESULT MciWindow::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE:
      // With -1 the creation fails, so MCIWndCreate gives null for a file that can't be opened.
      return open(*reinterpret_cast<const CREATESTRUCT*>(lParam)) ? 0 : -1;
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT&) { paint(context); });
    case WM_ERASEBKGND:
      return TRUE;
    case WM_TIMER:
      // Comes before catchUp(), which may leave play mode: the last picture would otherwise not be
      // asked for.
      if (mode_ == MCI_MODE_PLAY) InvalidateRect(window_, nullptr, FALSE);
      catchUp();
      return 0;
    case WM_CLOSE:
      DestroyWindow(window_);
      return 0;
    case WM_DESTROY:
      clip_.reset();
      return 0;
    default:
      break;
  }
  // Before WM_CREATE has opened the clip and after WM_DESTROY there is nothing to command or ask.
  if (!clip_) return DefWindowProc(window_, message, wParam, lParam);
  if (message >= MCIWNDM_GETDEVICEID && message < MCIWNDM_NOTIFYMODE)
    return answer(message, lParam);
  if (message >= MCI_OPEN && message <= MCI_RESUME) return obey(message, lParam);
  return DefWindowProc(window_, message, wParam, lParam);
}

bool MciWindow::open(const CREATESTRUCT& creation) {
  clip_ = Clip::open(hostPath(creation.lpszName));
  if (!clip_) return false;
  tellsMode_ = creation.style & MCIWNDF_NOTIFYMODE;
  // The window is created with no size and takes that of the film here.
  zoom(100);
  return true;
}

// --- Commands ---

LRESULT MciWindow::obey(UINT command, LPARAM lParam) {
  catchUp();
  if (!clip_) return 0;  // the parent has closed it
  switch (command) {
    case MCI_PLAY:
    case MCI_RESUME:
      run();
      return 0;
    case MCI_PAUSE:
      if (mode_ == MCI_MODE_PLAY) halt(MCI_MODE_PAUSE);
      return 0;
    case MCI_STOP:
      halt(MCI_MODE_STOP);
      return 0;
    case MCI_SEEK:
      seek(static_cast<LONG>(lParam));
      return 0;
    default:
      return MCIERR_UNRECOGNIZED_COMMAND;
  }
}

void MciWindow::run() {
  if (mode_ == MCI_MODE_PLAY) return;
  // A clip that stands at its end starts over.
  if (clip_->position() == clip_->length()) clip_->seek(0);
  clip_->start();
  SetTimer(window_, frameTimer, clip_->nextChange(), nullptr);
  setMode(MCI_MODE_PLAY);
}

// The clip and the timer are stopped before setMode(), since clip_ may be gone when that returns.
void MciWindow::halt(LRESULT mode) {
  clip_->stop();
  KillTimer(window_, frameTimer);
  setMode(mode);
}

// Seeking also ends playing. halt() comes last because it may tell the parent, who may close the
// window.
void MciWindow::seek(LONG place) {
  clip_->seek(place == MCIWND_START ? 0 : place == MCIWND_END ? clip_->length() : place);
  InvalidateRect(window_, nullptr, FALSE);
  halt(MCI_MODE_STOP);
}

// The parent may close the window when it hears this.
void MciWindow::setMode(LRESULT mode) {
  // The new mode is stored before the message goes out, so a parent that asks back at once gets it
  // and catchUp() does not halt a second time. An unchanged mode is not told.
  if (std::exchange(mode_, mode) == mode || !tellsMode_) return;
  SendMessage(GetParent(window_), MCIWNDM_NOTIFYMODE, window_.number(), mode);
}

void MciWindow::catchUp() {
  if (mode_ != MCI_MODE_PLAY) return;
  if (clip_->position() == clip_->length()) {
    halt(MCI_MODE_STOP);
  } else {
    // The same timer number replaces the running timer, so each interval fits the next change.
    SetTimer(window_, frameTimer, clip_->nextChange(), nullptr);
  }
}

// --- Questions ---

LRESULT MciWindow::answer(UINT question, LPARAM lParam) {
  // At the end of the clip this tells the parent first; only then is the place or mode given to
  // whoever asked.
  catchUp();
  if (!clip_) return 0;  // the parent has closed it
  switch (question) {
    case MCIWNDM_GETDEVICEID:
      return window_.number();
    case MCIWNDM_GETPOSITION:
      return clip_->position();
    case MCIWNDM_GETLENGTH:
    case MCIWNDM_GETEND:
      return clip_->length();
    case MCIWNDM_GETMODE:
      return mode_;
    case MCIWNDM_SETZOOM:
      zoom(static_cast<int>(lParam));
      return 0;
    case MCIWNDM_GET_SOURCE: {
      const Film* const film = clip_->film();
      *reinterpret_cast<RECT*>(lParam) = film ? RECT{0, 0, film->width(), film->height()} : RECT{};
      return 0;
    }
    default:
      return 0;  // MCIWNDM_GETSTART too
  }
}

// Whole numbers, rounded down: a film 321 wide at 50 percent gets 160. A sound gets no size at
// all.
void MciWindow::zoom(int percent) {
  const Film* const film = clip_->film();
  const int width = film ? film->width() * percent / 100 : 0;
  const int height = film ? film->height() * percent / 100 : 0;
  SetWindowPos(window_, nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void MciWindow::paint(HDC context) const {
  Film* const film = clip_ ? clip_->film() : nullptr;
  if (!film) return;
  const Picture& picture = film->frame(clip_->position());
  BITMAPINFO info{};
  info.bmiHeader.biSize = sizeof info.bmiHeader;
  info.bmiHeader.biWidth = picture.width;
  info.bmiHeader.biHeight = -picture.height;  // the upper row first
  info.bmiHeader.biPlanes = 1;
  info.bmiHeader.biBitCount = 32;
  RECT area;
  // The picture is stretched over the client area, so a zoomed window needs no other code here.
  GetClientRect(window_, &area);
  StretchDIBits(context, 0, 0, area.right, area.bottom, 0, 0, picture.width, picture.height,
                picture.pixels.data(), &info, DIB_RGB_COLORS, SRCCOPY);
}

}  // namespace platform::media

using namespace platform::media;

// The file travels as the window's name and the MCIWNDF bits as part of its style; open() reads
// both during WM_CREATE.
HWND MCIWndCreate(HWND parent, HINSTANCE module, DWORD style, LPCSTR file) {
  if (!file) return nullptr;
  const DWORD kind = parent ? WS_CHILD | WS_VISIBLE : WS_OVERLAPPEDWINDOW | WS_VISIBLE;
  return CreateWindowEx(0, MciWindow::windowClass(), file, style | kind, 0, 0, 0, 0, parent,
                        HMENU(), module, nullptr);
}
