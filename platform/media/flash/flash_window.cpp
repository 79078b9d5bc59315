/*
 * Loads a movie from disk, moves it forward by a window timer and paints it into the window.
 * load() builds a Stage over the parsed movie and starts play(); the timer's messages reach
 * step(), which advances the stage by the time that has passed and asks for a repaint. The stage
 * reports sounds back through hear(). While runs_ is true there is a stage: play() refuses to
 * start without one, and load() calls stop() before it drops the old one.
 */
#include "platform/media/flash/flash_window.h"

#include <fstream>
#include <iterator>

#include "platform/kernel/files/files.h"
#include "platform/kernel/kernel.h"
#include "platform/media/sound.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/painting/gdi.h"

namespace platform::flash {

namespace {

constexpr UINT_PTR frameTimer = 1;
constexpr std::streamsize largestFile = 64 << 20;
constexpr DWORD mostAtOnce = 5;  // frames, after the program was busy

// Opened at its end, so tellg gives the size. A file that can't be opened, is empty or is over the
// limit gives null, as does one that Movie::read refuses.
std::shared_ptr<const Movie> readMovie(const std::string& path) {
  std::ifstream file(hostPath(path), std::ios::binary | std::ios::ate);
  const std::streamsize size = file ? static_cast<std::streamsize>(file.tellg()) : 0;
  if (size <= 0 || size > largestFile) return nullptr;
  std::vector<BYTE> bytes(static_cast<std::size_t>(size));
  file.seekg(0);
  file.read(reinterpret_cast<char*>(bytes.data()), size);
  auto movie = Movie::read(bytes);
  return movie ? std::make_shared<const Movie>(std::move(*movie)) : nullptr;
}

}  // namespace

LPCSTR FlashWindow::windowClass() {
  // Static, so the returned pointer stays valid; call_once lets repeated calls register the class
  // a single time.
  static constexpr char name[] = "QuorvantaFlash";
  static std::once_flag registered;
  std::call_once(registered, [] { registerControl<FlashWindow>(name); });
  return name;
}

std::shared_ptr<FlashWindow> FlashWindow::of(HWND window) {
  return ControlTable<FlashWindow>::instance().find(window);
}

void FlashWindow::load(const std::string& path) {
  stop();
  path_ = path;
  constexpr std::string_view scheme = "file://";
  const bool hasScheme = lowerCase(path.substr(0, scheme.size())) == scheme;
  stage_.reset();
  movie_ = readMovie(hasScheme ? path.substr(scheme.size()) : path);
  if (movie_)
    stage_ = std::make_unique<Stage>(movie_,
                                     [this](int character, bool stops) { hear(character, stops); });
  InvalidateRect(window_, nullptr, FALSE);
  play();
}

int FlashWindow::length() const {
  return stage_ ? static_cast<int>(stage_->movie().frames.size()) : 0;
}

// --- Time ---

void FlashWindow::play() {
  if (!stage_) return;
  stage_->setPlaying(true);
  // A clock that already runs keeps its start and count; only the stage was told to play again.
  // isPlaying() wants both to agree.
  if (std::exchange(runs_, true)) return;
  started_ = GetTickCount();
  steps_ = 0;
  // The rate was clamped to 1 to 60 by Movie::read, so the interval lies between 1000 and 16 ms;
  // 12 frames a second give 83.
  SetTimer(window_, frameTimer, static_cast<UINT>(1000 / stage_->movie().rate), nullptr);
}

void FlashWindow::stop() {
  // KillTimer leaves timer messages that are already queued, and step() ignores those by this
  // flag.
  runs_ = false;
  KillTimer(window_, frameTimer);
  sounds_.clear();
}

void FlashWindow::goTo(int frame) {
  if (!stage_) return;
  stop();
  stage_->goTo(frame);
  InvalidateRect(window_, nullptr, FALSE);
}

void FlashWindow::step() {
  if (!runs_) return;
  // Unsigned subtraction stays right when the tick count wraps round to zero.
  const double passed = (GetTickCount() - started_) / 1000.0;
  const auto due = static_cast<DWORD>(passed * stage_->movie().rate);
  // Frames are counted from the start, so timer jitter doesn't add up. With 3 steps done and 24
  // due, 21 are missing: 5 are advanced, and setting steps_ to 24 drops the other 16.
  for (DWORD i = std::min(due - steps_, mostAtOnce); i > 0; --i) stage_->advance(loops);
  steps_ = due;
  InvalidateRect(window_, nullptr, FALSE);
}

void FlashWindow::hear(int character, bool stops) {
  // A sound that starts again replaces its earlier run instead of playing over it.
  sounds_.erase(character);
  const auto& characters = movie_->characters;
  const auto found = characters.find(character);
  if (stops || found == characters.end() || soundDevice() != SoundDevice::host) return;
  const auto* const data = std::get_if<SoundData>(&found->second);
  if (!data || data->file.empty() || !media::codecs()) return;
  if (auto sound = media::codecs()->openSound(data->file))
    sounds_[character] = media::codecs()->play(std::move(sound));
}

// --- Picture ---

void FlashWindow::setBackground(std::optional<QColor> color) {
  background_ = color;
  InvalidateRect(window_, nullptr, FALSE);
}

void FlashWindow::paint(HDC context) {
  RECT area;
  GetClientRect(window_, &area);
  if (IsRectEmpty(&area)) return;
  // RGB32 rows are whole 32-bit values without padding between them, which is how the bitmap
  // header below describes them.
  QImage picture(area.right, area.bottom, QImage::Format_RGB32);
  picture.fill(background_ ? *background_
               : stage_    ? stage_->movie().background
                           : QColor(Qt::white));
  // The block ends the painter before the picture's bits are read.
  if (stage_) {
    QPainter painter(&picture);
    stage_->draw(painter, picture.size());
  }
  BITMAPINFO info{};
  info.bmiHeader.biSize = sizeof info.bmiHeader;
  info.bmiHeader.biWidth = area.right;
  info.bmiHeader.biHeight = -area.bottom;  // the upper row first
  info.bmiHeader.biPlanes = 1;
  info.bmiHeader.biBitCount = 32;
  SetDIBitsToDevice(context, 0, 0, static_cast<DWORD>(area.right), static_cast<DWORD>(area.bottom),
                    0, 0, 0, static_cast<UINT>(area.bottom), picture.constBits(), &info,
                    DIB_RGB_COLORS);
}

LRESULT FlashWindow::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT&) { paint(context); });
    case WM_ERASEBKGND:
      // paint() covers the whole client area, so erasing first would only flicker.
      return TRUE;
    case WM_SIZE:
      InvalidateRect(window_, nullptr, FALSE);
      return 0;
    case WM_TIMER:
      step();
      return 0;
    case WM_DESTROY:
      stop();
      return 0;
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

}  // namespace platform::flash
