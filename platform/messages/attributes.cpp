// Numbers, texts and properties of windows.
#include <utility>

#include "platform/kernel/system.h"
#include "platform/messages/classes.h"
#include "platform/messages/geometry.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

using namespace platform;

namespace {

// Calls procedures, so it is used without windowLock() held.
LRESULT send(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam) {
  return callWindow(window, {window->handle, message, wParam, lParam}).value;
}

// Styles are data: a changed bit shows nothing and hides nothing by itself.
DWORD changeStyle(const WindowPointer& window, int index, DWORD value) {
  // One function serves both styles; the index picks the field and also goes along as wParam of
  // the two messages.
  DWORD Window::*const field = index == GWL_STYLE ? &Window::style : &Window::exStyle;
  STYLESTRUCT styles{(*window).*field, value};
  const auto data = reinterpret_cast<LPARAM>(&styles);
  const auto kind = static_cast<WPARAM>(index);
  // The procedure gets a pointer to `styles` and may change styleNew; whatever stands there
  // afterwards is what gets stored.
  send(window, WM_STYLECHANGING, kind, data);
  DWORD oldStyle;
  DWORD oldExStyle;
  {
    // Both styles are read again, as the procedure may have changed them during the message.
    // styleChanged() gets the two old values, whichever one is new.
    std::lock_guard guard(windowLock());
    oldStyle = window->style;
    oldExStyle = window->exStyle;
    (*window).*field = styles.styleNew;
  }
  if (windowSystem()) windowSystem()->styleChanged(window, oldStyle, oldExStyle);
  send(window, WM_STYLECHANGED, kind, data);
  return styles.styleOld;
}

LONG_PTR setOwner(Window& window, HWND owner) {
  const LONG_PTR before = describe(window).owner.number();
  // A window that findWindow() knows is kept as a pointer, another one as a bare handle, so at
  // most one of the two fields is set. A null owner clears both.
  window.owner = findWindow(owner);
  window.foreignOwner = window.owner ? HWND() : owner;
  return before;
}

// The field behind a negative index, read and, with `value`, written. With windowLock() held.
std::optional<LONG_PTR> windowField(Window& window, int index, const LONG_PTR* value) {
  switch (index) {
    case GWL_STYLE:
      // Goes through LONG so that the sign is kept: a style of 0x80000000 reads as -2147483648.
      // Styles are not written here, because that takes messages; windowValue() sends such writes
      // to changeStyle().
      return static_cast<LONG>(window.style);
    case GWL_EXSTYLE:
      return static_cast<LONG>(window.exStyle);
    case GWL_ID: {
      const auto before = static_cast<LONG>(window.id);
      if (value) window.id = static_cast<DWORD>(*value);
      return before;
    }
    case GWL_USERDATA:
      return value ? std::exchange(window.userData, *value) : window.userData;
    case GWL_HINSTANCE: {
      const LONG_PTR before = window.instance.number();
      if (value) window.instance = HINSTANCE(*value);
      return before;
    }
    case GWL_HWNDPARENT:
      if (value && !window.parent) return setOwner(window, HWND(*value));
      return (window.parent ? window.parent->handle : describe(window).owner).number();
    case GWL_WNDPROC: {
      const auto before = reinterpret_cast<LONG_PTR>(window.procedure);
      if (value) window.procedure = reinterpret_cast<WNDPROC>(*value);
      return before;
    }
    default:
      // Empty rather than 0, since 0 can be the true value of a field.
      return {};
  }
}

LONG_PTR invalidIndex() {
  SetLastError(ERROR_INVALID_INDEX);
  return 0;
}

// Number is LONG or LONG_PTR: how much an extra value takes.
template <class Number>
LONG_PTR windowValue(HWND handle, int index, const LONG_PTR* value) {
  const WindowPointer window = findWindow(handle);
  if (!window) {
    const auto facts = factsOf(handle);  // of another program, for reading
    // An unknown handle gives plain 0. A window of another program can't be written, which is
    // reported as an invalid index.
    if (!facts || value) return facts ? invalidIndex() : 0;
    if (index == GWL_STYLE) return static_cast<LONG>(facts->style);
    if (index == GWL_EXSTYLE) return static_cast<LONG>(facts->exStyle);
    return index == GWL_ID ? facts->id : invalidIndex();
  }
  // A procedure's address doesn't fit where LONG is shorter than a pointer, so there only the
  // LongPtr functions reach it.
  if (sizeof(Number) < sizeof(LONG_PTR) && index == GWL_WNDPROC) return invalidIndex();
  if (value && (index == GWL_STYLE || index == GWL_EXSTYLE)) {
    DWORD before = 0;
    // Done before the lock below is taken: changeStyle() calls the window's procedure and takes
    // the lock itself. The lambda fills `before`, which is returned as the old style.
    runOnOwner(window, [&] { before = changeStyle(window, index, static_cast<DWORD>(*value)); });
    return static_cast<LONG>(before);
  }
  std::lock_guard guard(windowLock());
  if (index < 0) {
    const auto field = windowField(*window, index, value);
    return field ? *field : invalidIndex();
  }
  Number before = 0;
  // Also the check for a write: where the old value can't be read, nothing is written. The size of
  // Number decides how many bytes from the index on are meant.
  if (!readExtra(window->extra, index, &before, sizeof before)) return invalidIndex();
  if (value) {
    const auto number = static_cast<Number>(*value);
    writeExtra(window->extra, index, &number, sizeof number);
  }
  return before;
}

}  // namespace

LONG GetWindowLong(HWND window, int index) {
  return static_cast<LONG>(windowValue<LONG>(window, index, nullptr));
}
LONG SetWindowLong(HWND window, int index, LONG value) {
  // Widened with its sign, so -1 stays -1 in a LONG_PTR field.
  const LONG_PTR wide = value;
  return static_cast<LONG>(windowValue<LONG>(window, index, &wide));
}
LONG_PTR GetWindowLongPtr(HWND window, int index) {
  return windowValue<LONG_PTR>(window, index, nullptr);
}
LONG_PTR SetWindowLongPtr(HWND window, int index, LONG_PTR value) {
  return windowValue<LONG_PTR>(window, index, &value);
}

BOOL SetWindowText(HWND window, LPCSTR text) {
  // Compared with 0 because some controls answer a failure with a negative number, which would
  // count as true by itself.
  return SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text)) > 0;
}

// The text of another program's window is read from its record, so a hung one can't block.
int GetWindowText(HWND handle, LPSTR text, int size) {
  // The buffer is emptied right after this check, so it holds a proper text even when nothing is
  // found or answered.
  if (!text || size <= 0) return 0;
  *text = 0;
  if (findWindow(handle))
    return static_cast<int>(
        SendMessage(handle, WM_GETTEXT, static_cast<WPARAM>(size), reinterpret_cast<LPARAM>(text)));
  const auto foreign = askAboutWindow(handle);
  if (!foreign) {
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return 0;
  }
  // Copies at most size - 1 characters and the final zero: "Hello" with a size of 4 becomes "Hel",
  // and 3 is returned.
  lstrcpyn(text, foreign->text.c_str(), size);
  return lstrlen(text);
}

int GetWindowTextLength(HWND handle) {
  // The procedure is asked, so a control that keeps its own text can give the length of that.
  if (findWindow(handle)) return static_cast<int>(SendMessage(handle, WM_GETTEXTLENGTH, 0, 0));
  const auto foreign = askAboutWindow(handle);
  return foreign ? static_cast<int>(foreign->text.size()) : 0;
}

BOOL SetProp(HWND handle, LPCSTR name, HANDLE value) {
  // Names are compared without regard to case: what is set as "Icon" is found as "ICON".
  const std::string key = lowered(name);
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(handle);
  if (!window) return FALSE;
  window->properties[key] = value;
  return TRUE;
}

HANDLE GetProp(HWND handle, LPCSTR name) {
  const std::string key = lowered(name);
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(handle);
  if (!window) return {};
  const auto found = window->properties.find(key);
  return found == window->properties.end() ? HANDLE() : found->second;
}

HANDLE RemoveProp(HWND handle, LPCSTR name) {
  const std::string key = lowered(name);
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(handle);
  if (!window) return {};
  // Finds and takes out in one step; the result is empty when there was no such property.
  const auto found = window->properties.extract(key);
  return found ? found.mapped() : HANDLE();
}

// The result tells whether the window was disabled before, not whether the call worked. A window
// of another program is changed by a command to it, and no answer counts as FALSE.
BOOL EnableWindow(HWND handle, BOOL enable) {
  const WindowPointer window = findWindow(handle);
  if (!window)
    return commandWindow(handle, {WindowCommand::enable, {}, 0, 0, 0, 0, enable != FALSE})
        .value_or(FALSE);
  bool wasDisabled = false;
  runOnOwner(window, [&] {
    wasDisabled = (window->style & WS_DISABLED) != 0;
    // Only a real change goes on. Disabling a window that is disabled already compares true with
    // false and ends here, so no message is sent.
    if (wasDisabled != (enable != FALSE)) return;
    // Sent while the window is still enabled, so that it can give up the mouse or a menu first.
    if (!enable) send(window, WM_CANCELMODE, 0, 0);
    {
      // The lock covers the style bit alone, as the calls after it may run other code that needs
      // it.
      std::lock_guard guard(windowLock());
      if (enable)
        window->style &= ~WS_DISABLED;
      else
        window->style |= WS_DISABLED;
    }
    if (windowSystem()) windowSystem()->enabledChanged(window);
    send(window, WM_ENABLE, enable != FALSE, 0);
  });
  return wasDisabled;
}

BOOL IsWindowEnabled(HWND window) {
  const auto facts = factsOf(window);
  return facts && !(facts->style & WS_DISABLED);
}

BOOL IsWindowVisible(HWND window) {
  const auto facts = factsOf(window);
  return facts && facts->visible;
}

// Windows of this program are looked up first, and only for others are the facts asked for.
BOOL IsWindow(HWND window) { return window && (findWindow(window) || factsOf(window)); }

DWORD GetWindowThreadProcessId(HWND window, DWORD* process) {
  const auto facts = factsOf(window);
  // For an unknown window `process` is left as it was.
  if (!facts) return 0;
  if (process) *process = facts->process;
  return facts->thread;
}

BOOL GetWindowRect(HWND window, RECT* rect) {
  const auto facts = factsOf(window);
  if (!facts || !rect) return FALSE;
  *rect = facts->window;
  return TRUE;
}

// The client area is known in screen coordinates and is moved to start at 0, 0: {110, 130, 310,
// 230} becomes {0, 0, 200, 100}.
BOOL GetClientRect(HWND window, RECT* rect) {
  const auto facts = factsOf(window);
  if (!facts || !rect) return FALSE;
  *rect = shifted(facts->client, {-facts->client.left, -facts->client.top});
  return TRUE;
}

// A null window stands for the screen. With client areas that start at (100, 50) and (30, 20) the
// points move by (70, 30), so (5, 5) becomes (75, 35). Both windows are checked before a point is
// changed.
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count) {
  POINT by{0, 0};
  if (from) {
    const auto facts = factsOf(from);
    if (!facts) return 0;
    by = {facts->client.left, facts->client.top};
  }
  if (to) {
    const auto facts = factsOf(to);
    if (!facts) return 0;
    by = {by.x - facts->client.left, by.y - facts->client.top};
  }
  for (UINT index = 0; index < count; ++index)
    points[index] = {points[index].x + by.x, points[index].y + by.y};
  // The shift, x in the low word and y in the high one. It is 0 for an unknown window but also for
  // two areas that start at the same place.
  return MAKELONG(by.x, by.y);
}

BOOL ClientToScreen(HWND window, POINT* point) {
  // Checked here because a 0 from MapWindowPoints() doesn't prove a failure: a client area at the
  // screen's corner gives it too.
  if (!IsWindow(window)) return FALSE;
  MapWindowPoints(window, {}, point, 1);
  return TRUE;
}

BOOL ScreenToClient(HWND window, POINT* point) {
  if (!IsWindow(window)) return FALSE;
  MapWindowPoints({}, window, point, 1);
  return TRUE;
}
