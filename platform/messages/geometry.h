// Places, order and visibility of this program's windows. All of it runs on the thread that
// owns the window.
#pragma once

#include "platform/messages/window.h"

namespace platform {

// Flags of WM_WINDOWPOSCHANGED: the client area kept its size or its place; the window was
// minimised, maximised or restored.
inline constexpr UINT SWP_NOCLIENTSIZE = 0x0800;
inline constexpr UINT SWP_NOCLIENTMOVE = 0x1000;
inline constexpr UINT SWP_STATECHANGED = 0x8000;

// What SetWindowPos does, with everything that handlers may change on the way.
bool placeWindow(const WindowPointer& window, WINDOWPOS position);
// ShowWindow. True: it was visible before.
bool showWindow(const WindowPointer& window, int command);

// Minimises (WS_MINIMIZE), maximises (WS_MAXIMIZE) or restores (0) a window; `flags` are further
// SWP_* such as SWP_SHOWWINDOW.
void changeState(const WindowPointer& window, DWORD state, UINT flags);

// Where child coordinates of the window's parent begin on the screen. With windowLock() held.
POINT parentOrigin(const Window& window);
RECT shifted(const RECT& area, POINT by);
// Asks the window for its limits, WM_GETMINMAXINFO.
MINMAXINFO askLimits(const WindowPointer& window);
bool hasLimits(DWORD style);  // windows that a user can size
// Asks the window for its client area, WM_NCCALCSIZE, in screen coordinates. With `position` the
// window has moved or changed its size.
RECT askClientArea(const WindowPointer& window, const RECT& area, const RECT& oldWindow,
                   const RECT& oldClient, WINDOWPOS* position);
// Puts the window into its list: `after` is a sibling or one of the HWND_ places.
void insertIntoOrder(const WindowPointer& window, HWND after);  // with windowLock() held
// Also through windows in between, as a message over a dialog. With windowLock() held.
bool isOwnedBy(const Window& window, const WindowPointer& owner);
LPARAM packSize(const RECT& area);

}  // namespace platform
