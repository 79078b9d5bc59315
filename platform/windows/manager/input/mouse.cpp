/*
 * Turns queued mouse, wheel and key events into messages for the thread that reads them. Mouse
 * events go to the window with the capture, or else to the one that a hit test finds; if that
 * belongs to another thread, the event is queued again with that window as its new start. A result
 * of false means that the reader gets no message from this event. Keys, clicks and tracking live
 * in the thread's InputState and are touched under windowLock(), which is released before any
 * window is asked something. translateKeyEvent stores what a key types, and postCharacters later
 * uses it up.
 */
#include "platform/windows/manager/input/mouse.h"

#include "platform/kernel/processes/threads.h"
#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/input/keyboard.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {

// One number for all hover timers: setting it again for a window replaces the timer that runs
// there.
constexpr UINT_PTR hoverTimer = 0x7FFF0001;

bool isPress(UINT message) {
  return message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN;
}

// Each coordinate keeps its low 16 bits, so (-5, 10) becomes 0x000AFFFB. The reader has to take
// the halves as signed.
LPARAM place(POINT point) { return MAKELPARAM(point.x, point.y); }

// The caller holds windowLock(). Shift and Ctrl are brought up to date as well, so they agree with
// this event even if the thread saw no key message for them.
void noteMouseKeys(InputState& state, const InputEvent& event) {
  constexpr std::pair<DWORD, int> keys[] = {{MK_LBUTTON, VK_LBUTTON},
                                            {MK_RBUTTON, VK_RBUTTON},
                                            {MK_MBUTTON, VK_MBUTTON},
                                            {MK_SHIFT, VK_SHIFT},
                                            {MK_CONTROL, VK_CONTROL}};
  for (const auto& [flag, key] : keys) {
    BYTE& entry = state.keys[key];
    const bool down = event.keyState & flag;
    // Only a change is written, so moving with a button held doesn't toggle it. An entry goes from
    // 0 to 0x81 when pressed, to 0x01 when released, and to 0x80 at the next press.
    if (down != ((entry & 0x80) != 0))
      entry = static_cast<BYTE>(down ? 0x80 | (~entry & 1) : entry & 1);
  }
}

// Two presses of one button make a double click by their own time and place, however late
// their thread reads them.
bool isDoubleClick(InputState& state, HWND window, const InputEvent& event) {
  std::lock_guard guard(windowLock());
  Click& last = state.lastClick;
  // The times are unsigned, so their difference is right even when the clock has wrapped in
  // between.
  const bool twice = last.window == window && last.message == event.message &&
                     event.time - last.time <= GetDoubleClickTime() &&
                     std::abs(event.screen.x - last.place.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
                     std::abs(event.screen.y - last.place.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
  // A double click clears the record, so a third quick press counts as a single one and a fourth
  // makes the next double click.
  last = twice ? Click{} : Click{window, event.message, event.time, event.screen};
  return twice;
}

// Fills in a message with client coordinates. False if the window can't convert the point, for
// example because it has gone.
bool toClient(HWND window, const InputEvent& event, UINT number, MSG& message) {
  POINT point = event.screen;
  if (!ScreenToClient(window, &point)) return false;
  message.hwnd = window;
  message.message = number;
  message.wParam = event.keyState;
  message.lParam = place(point);
  return true;
}

// An event that came while a window had the capture belongs to the one under the pointer if the
// capture has gone since.
WindowPointer targetOf(const InputEvent& event) {
  const WindowPointer meant = findWindow(event.topLevel);
  if (meant && contains(meant->window, event.screen)) return meant;
  // If nothing lies under the pointer, the window meant at first is kept although the pointer is
  // outside it. translateMouse checks for that before its hit test.
  const WindowPointer under = findWindow(windowUnder(event.screen));
  return under ? under : meant;
}

// The event is a copy, so the caller's stays as it was. `window` may be a child: the search of the
// other thread then begins there.
void passOn(InputEvent event, HWND window) {
  event.topLevel = window;
  queueInput(event);
}

// The wheel turns what the person points at.
bool translateWheel(const InputEvent& event, MSG& message) {
  HWND target = GetCapture();
  if (!target) {
    const WindowPointer top = targetOf(event);
    const bool isOwn = top && threadOf(top->handle) == GetCurrentThreadId();
    // Hit testing sends messages, so only a window of this thread is searched. For another
    // thread's window the top one stands in, and its own thread looks for the exact target.
    const Hit hit = isOwn ? hitTest(top, event.screen) : Hit{top};
    if (!hit.window || !IsWindowEnabled(GetAncestor(hit.window->handle, GA_ROOT))) return false;
    target = hit.window->handle;
    if (threadOf(target) != GetCurrentThreadId()) {
      passOn(event, target);
      return false;
    }
  }
  message.hwnd = target;
  message.message = WM_MOUSEWHEEL;
  // The keys are in the low half and the turn in the high half: -120 without keys gives
  // 0xFF880000. The cast to DWORD keeps the sign from filling the upper bits of a 64-bit WPARAM.
  // The place stays in screen coordinates, unlike that of other client messages.
  message.wParam = static_cast<WPARAM>(static_cast<DWORD>(
      MAKELONG(static_cast<int>(event.keyState), static_cast<int>(event.wParam))));
  message.lParam = place(event.screen);
  return true;
}

void tellParents(HWND window, UINT number, POINT screen) {
  const WindowPointer record = findWindow(window);
  // Top-level windows and those with WS_EX_NOPARENTNOTIFY tell nobody. Otherwise just the direct
  // parent is told, in its own client coordinates.
  if (!record || !record->parent || (record->exStyle & WS_EX_NOPARENTNOTIFY)) return;
  const HWND parent = record->parent->handle;
  POINT point = screen;
  ScreenToClient(parent, &point);
  SendMessage(parent, WM_PARENTNOTIFY, MAKEWPARAM(static_cast<int>(number), 0), place(point));
}

// False when the click only activated the window. It is asked at every press: a frame learns so
// which of its panes the person works in.
bool activateByClick(HWND window, int code, UINT number) {
  const HWND root = GetAncestor(window, GA_ROOT);
  const auto answer =
      static_cast<int>(SendMessage(window, WM_MOUSEACTIVATE, static_cast<WPARAM>(root.number()),
                                   MAKELPARAM(code, static_cast<int>(number))));
  // Activating and passing on the click are independent: MA_NOACTIVATE passes it on without
  // activating, MA_ACTIVATEANDEAT does the reverse. An answer of 0 does both.
  if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT)
    activateWindow(root, WA_CLICKACTIVE);
  return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

void CALLBACK hoverDue(HWND window, UINT, UINT_PTR id, DWORD) {
  // The timer would fire again and again, but a request for hovering is answered once.
  KillTimer(window, id);
  const POINT pointer = pointerPosition();
  {
    std::lock_guard guard(windowLock());
    MouseTracking& tracking = inputState()->tracking;
    // The pointer may have gone to another window, or the request been dropped, after the timer
    // was set.
    if (!tracking.hover || tracking.window != window) return;
    tracking.hover = false;
  }
  POINT point = pointer;
  ScreenToClient(window, &point);
  PostMessage(window, WM_MOUSEHOVER, mouseKeyState(), place(point));
}

}  // namespace

void startHoverTimer(HWND window, UINT milliseconds) {
  SetTimer(window, hoverTimer, milliseconds, hoverDue);
}

void followMouse(HWND window, bool client, POINT screen) {
  HWND left;
  {
    std::lock_guard guard(windowLock());
    MouseTracking& tracking = inputState()->tracking;
    if (!tracking.window) return;
    // `client == tracking.nonClient` is true when the pointer is in the other area than the one
    // tracked. The whole request ends then, hovering included; a timer that still runs finds
    // `hover` false and does nothing.
    if (tracking.window != window || client == tracking.nonClient) {
      if (tracking.leave) left = tracking.window;
      tracking = {};
    } else if (tracking.hover && (std::abs(screen.x - tracking.hoverPlace.x) > 2 ||
                                  std::abs(screen.y - tracking.hoverPlace.y) > 2)) {
      // Moving by more than 2 pixels in either direction starts the wait anew from here. Smaller
      // moves count as resting.
      tracking.hoverPlace = screen;
      startHoverTimer(window, tracking.hoverTime);
    }
  }
  // `left` is still null unless a window asked to be told that the pointer left it.
  if (left) PostMessage(left, WM_MOUSELEAVE, 0, 0);
}

// Finds the innermost window at a point, and the part of it that was hit. The children are
// gathered under the lock but asked after it, since WM_NCHITTEST runs the windows' own code.
// Hidden and disabled children are passed over, so a click on a disabled one goes to what lies
// beneath it or to the parent.
Hit hitTest(const WindowPointer& top, POINT screen) {
  std::vector<WindowPointer> candidates;
  {
    std::lock_guard guard(windowLock());
    if (top->destroyed) return {};
    if (contains(top->client, screen) && !(top->style & WS_MINIMIZE))
      for (const WindowPointer& child : top->children) {
        const auto& shape = screenPart(*child).shape;
        const QPoint inside(screen.x - child->window.left, screen.y - child->window.top);
        if ((child->style & WS_VISIBLE) && !(child->style & WS_DISABLED) &&
            contains(child->window, screen) && (!shape || shape->contains(inside)))
          candidates.push_back(child);
      }
  }
  for (const WindowPointer& child : candidates) {
    // A child of another queue isn't asked here. The caller sees the different queue and passes
    // the event on, and that thread does its own hit test.
    if (child->queue != top->queue) return {child, HTCLIENT};
    if (const Hit hit = hitTest(child, screen); hit.window) return hit;
  }
  const auto code = static_cast<int>(SendMessage(top->handle, WM_NCHITTEST, 0, place(screen)));
  // An empty result lets the search go on with the next sibling, and then with the parent itself.
  if (code == HTTRANSPARENT) return {};
  return {top, code};
}

bool translateMouse(const InputEvent& event, MSG& message) {
  if (event.kind == InputEvent::Kind::wheel) return translateWheel(event, message);
  const auto state = inputState();
  const bool press = isPress(event.message);
  HWND capture;
  {
    std::lock_guard guard(windowLock());
    noteMouseKeys(*state, event);
    if (press) state->menuKey = 0;
    capture = state->capture;
  }
  // With the capture there is no hit test, no activation and no WM_SETCURSOR: the window gets each
  // event as a client message, also from outside its area.
  if (capture && IsWindow(capture)) {
    followMouse(capture, true, event.screen);
    // isDoubleClick also records the press, so it must run before the class style is looked at.
    // Adding 2 turns a press into its double click: WM_LBUTTONDOWN 0x201 becomes WM_LBUTTONDBLCLK
    // 0x203.
    const bool twice = press && isDoubleClick(*state, capture, event) &&
                       (GetClassLong(capture, GCL_STYLE) & CS_DBLCLKS);
    return toClient(capture, event, twice ? event.message + 2 : event.message, message);
  }

  const WindowPointer top = targetOf(event);
  if (!top) return false;
  if (threadOf(top->handle) != GetCurrentThreadId()) {
    passOn(event, top->handle);
    return false;
  }
  const HWND root = GetAncestor(top->handle, GA_ROOT);
  // The event itself is dropped, but the disabled window hears of it through WM_SETCURSOR with
  // HTERROR. A null window ends any tracking.
  if (!IsWindowEnabled(root)) {
    followMouse({}, false, event.screen);
    SendMessage(root, WM_SETCURSOR, static_cast<WPARAM>(root.number()),
                MAKELPARAM(HTERROR, static_cast<int>(event.message)));
    return false;
  }
  Hit hit;
  if (contains(top->window, event.screen)) hit = hitTest(top, event.screen);
  if (!hit.window) {
    followMouse({}, false, event.screen);
    return false;
  }
  const HWND window = hit.window->handle;
  if (hit.window->queue != top->queue) {
    passOn(event, window);
    return false;
  }
  const bool client = hit.code == HTCLIENT;
  followMouse(window, client, event.screen);
  if (press) {
    tellParents(window, event.message, event.screen);
    // The handlers of these messages may have destroyed the window, hence the second test.
    if (!activateByClick(window, hit.code, event.message) || !IsWindow(window)) return false;
  }
  SendMessage(window, WM_SETCURSOR, static_cast<WPARAM>(window.number()),
              MAKELPARAM(hit.code, static_cast<int>(event.message)));
  UINT number = event.message;
  // Outside the client area double clicks don't depend on CS_DBLCLKS.
  if (press && isDoubleClick(*state, window, event) &&
      (!client || (GetClassLong(window, GCL_STYLE) & CS_DBLCLKS)))
    number += 2;
  if (client) return toClient(window, event, number, message);
  message.hwnd = window;
  // Both groups of messages have the same order, so a shift is enough: 0x201 becomes
  // WM_NCLBUTTONDOWN, 0xA1. These carry the hit code and screen coordinates.
  message.message = number - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
  message.wParam = static_cast<WPARAM>(hit.code);
  message.lParam = place(event.screen);
  return true;
}

bool translateKeyEvent(const InputEvent& event, MSG& message) {
  const auto state = inputState();
  std::lock_guard guard(windowLock());
  message.hwnd = state->focus ? state->focus : state->active;
  // Without a window to receive it, the key is dropped before its state is noted.
  if (!message.hwnd) return false;
  message.message = event.message;
  message.lParam = event.lParam;
  if (event.kind == InputEvent::Kind::character) {
    message.wParam = event.wParam;
    return true;
  }
  const int key = static_cast<int>(event.wParam & 0xFF);
  const bool down = event.message == WM_KEYDOWN || event.message == WM_SYSKEYDOWN;
  BYTE& entry = state->keys[key];
  // Toggles at a fresh press only, not while the key repeats. For Caps Lock two presses give 0x81,
  // 0x01, 0x80, 0.
  if (down && !(entry & 0x80)) entry ^= 1;
  entry = static_cast<BYTE>(down ? entry | 0x80 : entry & 0x7F);
  if (down) {
    // A repeat of the menu key itself doesn't cancel it.
    if (key != state->menuKey) state->menuKey = 0;
    state->typedKey = key;
    state->typed = static_cast<DWORD>(event.wParam >> 32);
  }
  message.wParam = static_cast<WPARAM>(key);
  return true;
}

bool postCharacters(const MSG& message) {
  if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN)
    return message.message == WM_KEYUP || message.message == WM_SYSKEYUP;
  DWORD characters;
  {
    std::lock_guard guard(windowLock());
    const auto state = inputState();
    const int key = static_cast<int>(message.wParam & 0xFF);
    // The stored characters count only for the key taken last. A message for another key, or a
    // second call for the same one, falls back to the built-in layout, because typedKey is cleared
    // below.
    characters = state->typedKey == key ? state->typed : characterOf(key, state->keys);
    state->typedKey = 0;
  }
  // One message for each byte, the lowest first: 0x4241 posts 0x41 and then 0x42. A key that types
  // nothing posts none, yet the result is true, as for each key message.
  for (; characters; characters >>= 8)
    PostMessage(message.hwnd, message.message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR,
                characters & 0xFF, message.lParam);
  return true;
}

}  // namespace platform
