#include "platform/windows/manager/input/input_state.h"

#include "platform/kernel/files/shared_memory.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/queue.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/host/tray_menu.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

std::map<DWORD, std::shared_ptr<InputState>>& states() {
  static std::map<DWORD, std::shared_ptr<InputState>>& all =
      *new std::map<DWORD, std::shared_ptr<InputState>>;
  return all;
}

// One number that all programs of the desktop see.
std::atomic<std::uint32_t>& foregroundCell() {
  static std::atomic<std::uint32_t> alone{0};
  static std::atomic<std::uint32_t>* const cell = [] {
    std::error_code ignored;
    std::filesystem::create_directories(sessionFile("run"), ignored);
    void* const memory = mapShared(sessionFile("run/foreground"), sizeof alone);
    return memory ? static_cast<std::atomic<std::uint32_t>*>(memory) : &alone;
  }();
  return *cell;
}

UINT deactivateMessage() {
  static const UINT number = RegisterWindowMessage("Quorvanta window left foreground");
  return number;
}

void tellInactive(HWND window, HWND next) {
  if (!IsWindow(window)) return;
  SendMessage(window, WM_NCACTIVATE, FALSE, static_cast<LPARAM>(next.number()));
  SendMessage(window, WM_ACTIVATE, MAKEWPARAM(WA_INACTIVE, IsIconic(window)),
              static_cast<LPARAM>(next.number()));
}

// On the thread of the window that another thread's window has replaced. It still has the focus
// when it is told, so that it can note where.
void loseForeground(HWND window, HWND next) {
  const auto state = inputState();
  {
    std::lock_guard guard(windowLock());
    if (state->active != window || ownForegroundWindow() == window) return;
    state->active = nullptr;
  }
  finishWord(GetFocus());
  // An open menu closes. What the person drags stays in hand, whoever else comes forward meanwhile.
  if (GetCapture() && isKeyDownNow(VK_LBUTTON))
    EndMenu();
  else
    SendMessage(window, WM_CANCELMODE, 0, 0);
  tellInactive(window, next);
  HWND focus;
  {
    std::lock_guard guard(windowLock());
    if (state->active) return;  // it has come back meanwhile
    focus = std::exchange(state->focus, HWND());
  }
  if (focus) SendMessage(focus, WM_KILLFOCUS, 0, 0);
  refreshCaret();
}

bool canBeActive(const Window& window) {
  return !window.parent && (window.style & WS_VISIBLE) &&
         !(window.style & (WS_DISABLED | WS_MINIMIZE)) &&
         !(window.exStyle & (WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW));
}

bool holdsFocus(HWND window) {
  const HWND focus = GetFocus();
  return focus && GetAncestor(focus, GA_ROOT) == window;
}

// Its owners stand back behind it, until one of them is active itself.
void noteAsPopup(const WindowPointer& window) {
  for (Window* each = window.get(); each; each = each->owner.get())
    each->lastActivePopup = window->handle;
}

}  // namespace

std::shared_ptr<InputState> inputStateOf(DWORD thread) {
  std::lock_guard guard(windowLock());
  auto& state = states()[thread];
  if (!state) state = std::make_shared<InputState>();
  return state;
}
std::shared_ptr<InputState> inputState() { return inputStateOf(GetCurrentThreadId()); }

void joinInput(DWORD thread, DWORD other) {
  std::lock_guard guard(windowLock());
  const auto from = inputStateOf(thread);
  const auto to = inputStateOf(other);
  if (from == to) return;
  if (!to->active) to->active = from->active;
  if (!to->focus) to->focus = from->focus;
  for (auto& entry : states())
    if (entry.second == from) entry.second = to;
}
void forgetInput(DWORD thread) {
  std::lock_guard guard(windowLock());
  states().erase(thread);
}

HWND foregroundWindow() {
  const HWND window(foregroundCell().load());
  return window && IsWindow(window) ? window : HWND();
}
HWND ownForegroundWindow() {
  const HWND window(foregroundCell().load());
  return window && findWindow(window) ? window : HWND();
}

bool activateWindow(HWND window, int reason) {
  // Programs come to the front for their icon's menu. The host reads it while the person may be
  // anywhere, and shows it itself.
  if (TrayMenuRequest::current()) return true;
  const WindowPointer record = findWindow(window);
  if (!record) {
    // A window of another program is asked to do it itself.
    return window && activateForeign(window);
  }
  const DWORD thread = threadOf(window);
  if (inputStateOf(thread) != inputState())
    return postCall(thread, [window, reason] { activateWindow(window, reason); });

  const bool isTurnedTo = reason == WA_CLICKACTIVE || isForPerson(window);
  if (isTurnedTo && !dialogState(window)) heldWindowLeft(window, reason == WA_CLICKACTIVE);

  const auto state = inputState();
  CBTACTIVATESTRUCT question{reason == WA_CLICKACTIVE, GetActiveWindow()};
  if (question.hWndActive != window &&
      callHooks(WH_CBT, HCBT_ACTIVATE, static_cast<WPARAM>(window.number()),
                reinterpret_cast<LPARAM>(&question)))
    return false;
  HWND old, before;
  {
    std::lock_guard guard(windowLock());
    if (record->parent || record->destroyed) return false;
    noteAsPopup(record);
    old = state->active;
    before = foregroundWindow();
    if (old == window && before == window) {
      activateView(window);
      return true;
    }
    state->active = window;
    foregroundCell() = window.number();
  }
  const bool fromOutside = !before || !findWindow(before);
  if (old && old != window) tellInactive(old, window);
  if (before && before != old && before != window) {
    if (fromOutside)
      PostMessage(before, deactivateMessage(), 0, 0);
    else
      postCall(threadOf(before), [before, window] { loseForeground(before, window); });
  }
  if (!IsWindow(window) || GetActiveWindow() != window) return false;
  if (fromOutside) SendMessage(window, WM_ACTIVATEAPP, TRUE, 0);
  SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  activateView(window);
  SendMessage(window, WM_NCACTIVATE, TRUE, static_cast<LPARAM>(old.number()));
  SendMessage(window, WM_ACTIVATE, MAKEWPARAM(reason, IsIconic(window)),
              static_cast<LPARAM>(old.number()));
  if (GetActiveWindow() != window || !IsWindow(window) || IsIconic(window)) return true;
  if (!holdsFocus(window)) moveFocus(window);
  return true;
}

bool disturbs(HWND window) {
  const HWND inUse = foregroundWindow();
  return inUse && inUse != window && IsWindowVisible(inUse) && IsWindowEnabled(inUse) &&
         !isForPerson(window) && interruptsWriting();
}

void activateRestored(HWND window) {
  if (GetActiveWindow() == window && !holdsFocus(window)) {
    std::lock_guard guard(windowLock());
    inputState()->active = nullptr;
  }
  activateWindow(window, WA_ACTIVE);
}

void activateNext(HWND instead) {
  HWND next;
  {
    std::lock_guard guard(windowLock());
    const WindowPointer gone = findWindow(instead);
    if (gone && gone->owner && canBeActive(*gone->owner)) next = gone->owner->handle;
    const DWORD thread = GetCurrentThreadId();
    for (const bool own : {true, false}) {
      if (next) break;
      for (const WindowPointer& window : topLevelWindows()) {
        if (window->handle == instead || !canBeActive(*window)) continue;
        if (own && threadOf(window->handle) != thread) continue;
        next = window->handle;
        break;
      }
    }
    if (!next) {
      const auto state = inputState();
      if (state->active == instead) state->active = nullptr;
      if (foregroundCell() == instead.number()) foregroundCell() = 0;
    }
  }
  if (next) {
    activateWindow(next, WA_ACTIVE);
  } else {
    tellInactive(instead, nullptr);
    moveFocus(nullptr);
  }
}

HWND moveFocus(HWND window) {
  const auto state = inputState();
  if (window) {
    if (inputStateOf(threadOf(window)) != state) {
      SetLastError(ERROR_ACCESS_DENIED);
      return nullptr;
    }
    const HWND root = GetAncestor(window, GA_ROOT);
    if (GetActiveWindow() != root || ownForegroundWindow() != root) {
      const HWND before = GetFocus();
      if (disturbs(root)) {
        if (const auto dialog = dialogState(root)) dialog->focus = window;
        return before;
      }
      activateWindow(root, WA_ACTIVE);
      if (!IsWindow(window)) return before;
    }
  }
  HWND old = GetFocus();
  if (old != window && callHooks(WH_CBT, HCBT_SETFOCUS, static_cast<WPARAM>(window.number()),
                                 static_cast<LPARAM>(old.number())))
    return nullptr;
  if (old != window) finishWord(old);
  {
    std::lock_guard guard(windowLock());
    old = state->focus;
    if (old == window) return old;
    state->focus = window;
  }
  if (old && IsWindow(old)) SendMessage(old, WM_KILLFOCUS, static_cast<WPARAM>(window.number()), 0);
  if (window && GetFocus() == window)
    SendMessage(window, WM_SETFOCUS, static_cast<WPARAM>(old.number()), 0);
  refreshCaret();
  return old;
}

void finishWord(HWND field) {
  if (!field) return;
  finishComposition();
  for (const InputEvent& letter : ThreadQueue::current()->takeLetters())
    SendMessage(field, letter.message, letter.wParam, letter.lParam);
}

int changeMenuKey(int key) {
  std::lock_guard guard(windowLock());
  return std::exchange(inputState()->menuKey, key);
}

HWND captureWindow() {
  std::lock_guard guard(windowLock());
  for (const auto& [thread, state] : states())
    if (state->capture && findWindow(state->capture)) return state->capture;
  return nullptr;
}

void releaseCaptureOf(HWND window) {
  const auto state = inputStateOf(threadOf(window));
  {
    std::lock_guard guard(windowLock());
    if (!state->capture || (state->capture != window && !IsChild(window, state->capture))) return;
    window = std::exchange(state->capture, HWND());
  }
  if (IsWindow(window)) SendMessage(window, WM_CAPTURECHANGED, 0, 0);
}

HWND keyboardTarget() {
  std::lock_guard guard(windowLock());
  HWND foreground = ownForegroundWindow();
  // The person may type before the program knows that it is active.
  if (!foreground) foreground = hostsActiveView();
  if (!foreground || !findWindow(foreground)) return nullptr;
  const auto state = inputStateOf(threadOf(foreground));
  return state->focus && findWindow(state->focus) ? state->focus : foreground;
}

bool handleForegroundMessage(HWND window, UINT message) {
  if (message < 0xC000 || message != deactivateMessage()) return false;
  loseForeground(window, nullptr);
  SendMessage(window, WM_ACTIVATEAPP, FALSE, 0);
  compareActivation();  // the host may not follow the other program
  return true;
}

void programLeftForeground() {
  const HWND window = ownForegroundWindow();
  std::uint32_t known = window.number();
  // Another program may have taken it just now.
  if (!window || !foregroundCell().compare_exchange_strong(known, 0)) return;
  postCall(threadOf(window), [window] {
    loseForeground(window, nullptr);
    if (IsWindow(window)) SendMessage(window, WM_ACTIVATEAPP, FALSE, 0);
  });
}

void endMenuOf(HWND owner) {
  if (ownForegroundWindow() == owner && !IsWindowVisible(owner)) programLeftForeground();
}

}  // namespace platform
