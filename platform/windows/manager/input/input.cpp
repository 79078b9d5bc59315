#include "platform/windows/manager/input/input.h"

#include <QCursor>

#include "platform/kernel/processes/threads.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

using namespace platform;

HWND SetFocus(HWND window) {
  if (window) {
    std::unique_lock guard(windowLock());
    const WindowPointer record = findWindow(window);
    if (!record) {
      SetLastError(ERROR_INVALID_WINDOW_HANDLE);
      return nullptr;
    }
    for (const Window* each = record.get(); each; each = each->parent.get())
      if (each->style & (WS_DISABLED | WS_MINIMIZE)) return nullptr;
  }
  return moveFocus(window);
}
HWND GetFocus() {
  std::lock_guard guard(windowLock());
  return inputState()->focus;
}

HWND SetActiveWindow(HWND window) {
  const HWND before = GetActiveWindow();
  if (threadOf(window) == 0 || inputStateOf(threadOf(window)) != inputState()) return nullptr;
  activateWindow(GetAncestor(window, GA_ROOT), WA_ACTIVE);
  return before;
}
HWND GetActiveWindow() {
  std::lock_guard guard(windowLock());
  return inputState()->active;
}
BOOL SetForegroundWindow(HWND window) {
  if (!IsWindow(window)) {
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return FALSE;
  }
  const HWND root = findWindow(window) ? GetAncestor(window, GA_ROOT) : window;
  return !disturbs(root) && activateWindow(root, WA_ACTIVE);
}
HWND GetForegroundWindow() { return foregroundWindow(); }

HWND SetCapture(HWND window) {
  const auto state = inputState();
  HWND old;
  {
    std::lock_guard guard(windowLock());
    if (window && inputStateOf(threadOf(window)) != state) return nullptr;
    old = std::exchange(state->capture, window);
  }
  if (old && old != window && IsWindow(old))
    SendMessage(old, WM_CAPTURECHANGED, 0, static_cast<LPARAM>(window.number()));
  return old;
}
HWND GetCapture() {
  std::lock_guard guard(windowLock());
  return inputState()->capture;
}
BOOL ReleaseCapture() {
  SetCapture(nullptr);
  return TRUE;
}

BOOL FlashWindow(HWND window, BOOL invert) {
  const WindowPointer record = findWindow(window);
  if (!record) return FALSE;
  const bool active = screenPart(*record).activeCaption;
  SendMessage(window, WM_NCACTIVATE, invert ? !active : GetForegroundWindow() == window, 0);
  return active;
}

BOOL GetCursorPos(POINT* position) {
  *position = pointerPosition();
  return TRUE;
}
BOOL SetCursorPos(int x, int y) {
  setPointerPosition({x, y});
  postToScreen([x, y] { QCursor::setPos(x, y); });
  return TRUE;
}

UINT GetDoubleClickTime() { return systemSettings().doubleClickTime; }

BOOL TrackMouseEvent(TRACKMOUSEEVENT* request) {
  if (!request || request->cbSize != sizeof *request) return FALSE;
  std::lock_guard guard(windowLock());
  MouseTracking& tracking = inputState()->tracking;
  if (request->dwFlags & TME_QUERY) {
    request->hwndTrack = tracking.window;
    request->dwHoverTime = tracking.hoverTime;
    request->dwFlags = (tracking.leave ? TME_LEAVE : 0) | (tracking.hover ? TME_HOVER : 0) |
                       (tracking.nonClient ? TME_NONCLIENT : 0);
    return TRUE;
  }
  if (request->dwFlags & TME_CANCEL) {
    if (tracking.window != request->hwndTrack) return TRUE;
    if (request->dwFlags & TME_LEAVE) tracking.leave = false;
    if (request->dwFlags & TME_HOVER) tracking.hover = false;
    return TRUE;
  }
  // Told at once when the pointer is elsewhere already.
  RECT area{};
  GetWindowRect(request->hwndTrack, &area);
  const POINT pointer = pointerPosition();
  if (!contains(area, pointer)) {
    if (request->dwFlags & TME_LEAVE) PostMessage(request->hwndTrack, WM_MOUSELEAVE, 0, 0);
    return TRUE;
  }
  tracking.window = request->hwndTrack;
  tracking.leave = request->dwFlags & TME_LEAVE;
  tracking.hover = request->dwFlags & TME_HOVER;
  tracking.nonClient = request->dwFlags & TME_NONCLIENT;
  tracking.hoverPlace = pointer;
  tracking.hoverTime = request->dwHoverTime == HOVER_DEFAULT || request->dwHoverTime == 0
                           ? systemSettings().hoverTime
                           : request->dwHoverTime;
  if (tracking.hover) startHoverTimer(request->hwndTrack, tracking.hoverTime);
  return TRUE;
}
