// All windows of this program: their handles, their order, and the plain facts that any thread
// and any program may ask for.
#pragma once

#include <optional>

#include "platform/messages/window.h"

namespace platform {

inline constexpr HWND desktopWindow{0x10010};

// Facts of a window of any program.
struct WindowFacts {
  DWORD style = 0;
  DWORD exStyle = 0;
  RECT window{};
  RECT client{};
  HWND parent;
  HWND owner;
  HWND lastActivePopup;
  LONG id = 0;
  DWORD thread = 0;
  DWORD process = 0;
  bool visible = false;  // with all its parents
};
// Sets the last error when there is no such window.
std::optional<WindowFacts> factsOf(HWND window);
WindowFacts describe(const Window& window);  // with windowLock() held

bool isVisible(const Window& window);  // with windowLock() held
HWND newWindowHandle();
void addWindow(const WindowPointer& window);
void removeWindow(const WindowPointer& window);
std::vector<WindowPointer> messageOnlyWindows();
// The list that holds the window: its parent's children, or the top-level windows.
std::vector<WindowPointer>& siblingsOf(const Window& window);  // with windowLock() held
// Children and their children, topmost first.
std::vector<WindowPointer> descendants(const WindowPointer& window);

// What messages are sent with in one place: the record, or null and the last error.
WindowPointer needWindow(HWND handle);
bool isOwnThread(const WindowPointer& window);
void destroyWindowsOfThread(const ThreadQueue& queue);

}  // namespace platform
