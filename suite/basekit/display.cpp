#include "suite/basekit/display.h"

#include <algorithm>

#include "platform/windows/manager/paint.h"
#include "suite/basekit/framework_handles.h"

namespace {

struct HiddenWindow {
  HWND window;
  RECT place;
};

// Only for the thread of the user interface.
std::vector<HiddenWindow>& hiddenWindows() {
  static std::vector<HiddenWindow> windows;
  return windows;
}

bool shrink(HWND window) {
  RECT place{};
  GetWindowRect(window, &place);
  if (place.right <= place.left || place.bottom <= place.top) return false;
  if (GetWindowLong(window, GWL_STYLE) & WS_CHILD) {
    MapWindowPoints(nullptr, GetParent(window), &place);
  }
  hiddenWindows().push_back({window, place});
  MoveWindow(window, 0, 0, 0, 0, TRUE);
  return true;
}

bool restore(HWND window) {
  auto& windows = hiddenWindows();
  const auto found = std::find_if(windows.begin(), windows.end(),
                                  [&](const auto& hidden) { return hidden.window == window; });
  if (found == windows.end()) return false;
  const RECT place = found->place;
  windows.erase(found);
  MoveWindow(window, place.left, place.top, place.right - place.left, place.bottom - place.top,
             TRUE);
  return true;
}

}  // namespace

DWORD DisplayableColors() {
  const HDC screen = GetDC(nullptr);
  const int planes = GetDeviceCaps(screen, PLANES);
  const int bits = GetDeviceCaps(screen, BITSPIXEL) * planes;
  const bool hasPalette = GetDeviceCaps(screen, RASTERCAPS) & RC_PALETTE;
  const auto paletteSize = static_cast<DWORD>(GetDeviceCaps(screen, SIZEPALETTE));
  ReleaseDC(nullptr, screen);
  if (hasPalette) return paletteSize;
  return bits < 32 ? DWORD{1} << bits : 0xFFFFFFFF;
}

BOOL OHShowWindow(CWnd* window, BOOL show) {
  const HWND handle = handleOf(window);
  return show ? restore(handle) : shrink(handle);
}
