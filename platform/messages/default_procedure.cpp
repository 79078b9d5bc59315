// What a window does with messages that its own procedure leaves alone, as far as no screen is
// needed.
#include "platform/kernel/characters.h"
#include "platform/kernel/system.h"
#include "platform/messages/geometry.h"
#include "platform/messages/programs.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

namespace platform {
namespace {

// A null text is kept as an empty one, and the number 5 as "#5". The string is built before the
// lock is taken, which keeps the locked part short.
void keepText(const WindowPointer& window, LPCSTR text) {
  // A resource's number may stand in place of a text.
  std::string value = !text ? ""
                      : IS_INTRESOURCE(text)
                          ? "#" + std::to_string(reinterpret_cast<std::uintptr_t>(text))
                          : text;
  std::lock_guard guard(windowLock());
  window->text = std::move(value);
}

// WM_NCCREATE uses keepText alone, because the window isn't published at that point and has no old
// text to replace.
void changeText(const WindowPointer& window, LPCSTR text) {
  keepText(window, text);
  if (windowSystem()) windowSystem()->textChanged(window);
  if (!window->parent && !window->messageOnly) publishWindow(*window, false);
}

LRESULT copyText(const WindowPointer& window, WPARAM size, LPARAM buffer) {
  std::lock_guard guard(windowLock());
  return static_cast<LRESULT>(copyToBuffer(window->text, reinterpret_cast<char*>(buffer), size));
}

void keepLimits(const WindowPointer& window, WINDOWPOS& position) {
  // With SWP_NOSIZE, cx and cy carry no meaning. A change of state brings its own size, which the
  // limits for dragging must not cut.
  if ((position.flags & (SWP_NOSIZE | SWP_STATECHANGED)) || !hasLimits(window->style)) return;
  const MINMAXINFO limits = askLimits(window);
  const POINT& smallest = limits.ptMinTrackSize;
  // Written into the sender's own structure, which is how the corrected size gets back to it. As
  // in place, the minimum wins over a smaller maximum.
  position.cx = std::max(std::min(position.cx, limits.ptMaxTrackSize.x), smallest.x);
  position.cy = std::max(std::min(position.cy, limits.ptMaxTrackSize.y), smallest.y);
}

// Turns one WM_WINDOWPOSCHANGED into WM_MOVE and WM_SIZE. A procedure that handles that message
// itself and doesn't pass it on gets neither of them from here.
void tellPlace(const WindowPointer& window, const WINDOWPOS& position) {
  RECT client;
  POINT origin;
  DWORD style;
  {
    std::lock_guard guard(windowLock());
    client = window->client;
    origin = parentOrigin(*window);
    style = window->style;
  }
  if (!(position.flags & SWP_NOCLIENTMOVE))
    SendMessage(window->handle, WM_MOVE, 0,
                MAKELPARAM(client.left - origin.x, client.top - origin.y));
  // Minimizing is tested first, so a window with both styles is reported as minimized.
  const int kind = style & WS_MINIMIZE   ? SIZE_MINIMIZED
                   : style & WS_MAXIMIZE ? SIZE_MAXIMIZED
                                         : SIZE_RESTORED;
  // A change of state is told even if the client size stayed the same, since the kind in wParam is
  // news by itself.
  if (!(position.flags & SWP_NOCLIENTSIZE) || (position.flags & SWP_STATECHANGED))
    SendMessage(window->handle, WM_SIZE, static_cast<WPARAM>(kind), packSize(client));
}

void obeySystemCommand(HWND window, WPARAM command) {
  // The low four bits aren't part of the command: 0xF063 is treated as 0xF060, which is SC_CLOSE.
  switch (command & 0xFFF0) {
    case SC_CLOSE:
      // Sent rather than destroying at once, so the window's own procedure can ask the user or
      // decline.
      SendMessage(window, WM_CLOSE, 0, 0);
      break;
    case SC_MINIMIZE:
      ShowWindow(window, SW_MINIMIZE);
      break;
    case SC_MAXIMIZE:
      ShowWindow(window, SW_MAXIMIZE);
      break;
    case SC_RESTORE:
      ShowWindow(window, SW_RESTORE);
      break;
    default:
      break;
  }
}

LRESULT handle(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_NCCREATE:
      // The answer 1 lets creation go on; CreateWindowEx gives up on 0.
      keepText(window, reinterpret_cast<CREATESTRUCT*>(lParam)->lpszName);
      return 1;
    case WM_SETTEXT:
      changeText(window, reinterpret_cast<LPCSTR>(lParam));
      return 1;
    case WM_GETTEXT:
      return copyText(window, wParam, lParam);
    case WM_GETTEXTLENGTH:
      return static_cast<LRESULT>(window->text.size());
    case WM_CLOSE:
      DestroyWindow(window->handle);
      return 0;
    case WM_WINDOWPOSCHANGING:
      keepLimits(window, *reinterpret_cast<WINDOWPOS*>(lParam));
      return 0;
    case WM_WINDOWPOSCHANGED:
      tellPlace(window, *reinterpret_cast<WINDOWPOS*>(lParam));
      return 0;
    case WM_SYSCOMMAND:
      obeySystemCommand(window->handle, wParam);
      return 0;
    case WM_NCHITTEST:
      return HTCLIENT;
    case WM_NOTIFYFORMAT:
      return NFR_ANSI;
    case WM_QUERYOPEN:
    // Agreement is the default, so only a procedure that objects has to handle these questions.
    case WM_QUERYENDSESSION:
      return 1;
    default:
      return 0;
  }
}

}  // namespace
}  // namespace platform

using namespace platform;

LRESULT DefWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
  const WindowPointer window = findWindow(handle);
  if (!window) return 0;
  // Marks the answer as a default one, so that a 0 from here can be told from a deliberate 0.
  markDefault(handle, message);
  LRESULT result = 0;
  // The window system comes first. If it returns true, it has dealt with the message and its
  // result stands.
  if (windowSystem() && windowSystem()->defaultProcedure(window, message, wParam, lParam, result))
    return result;
  // Qualified because the parameter named handle hides the function.
  return platform::handle(window, message, wParam, lParam);
}

LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  return procedure ? procedure(window, message, wParam, lParam)
                   : DefWindowProc(window, message, wParam, lParam);
}
