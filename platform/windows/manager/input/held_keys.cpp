#include "platform/windows/manager/input/held_keys.h"

#include <chrono>
#include <cstring>
#include <mutex>
#include <vector>

#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

using Clock = std::chrono::steady_clock;
constexpr std::chrono::milliseconds toSee{500}, pause{1000};

struct Key {
  int virtualKey;
  bool down;
  bool repeated;
  QString text;
};

struct HeldKeys {
  std::mutex lock;
  int windows = 0;       // that have opened by themselves
  HWND window, control;  // where the person wrote
  bool isShown = false;
  bool hasLeft = false;    // for another window
  Clock::time_point ends;  // a key that comes later is meant for the window that has opened
  bool returning = false;
  std::vector<Key> keys;

  bool isHolding() const { return returning || (windows && Clock::now() <= ends); }
  void goOn() { ends = std::max(ends, Clock::now() + pause); }

  static HeldKeys& instance() {
    static HeldKeys& one = *new HeldKeys;
    return one;
  }
};

UINT keyMessage() {
  static const UINT number = RegisterWindowMessage("Quorvanta key held back");
  return number;
}

void sendToOtherProgram(HWND window, const std::vector<Key>& keys) {
  for (const Key& key : keys) {
    const QByteArray text = key.text.toUtf8();
    LPARAM bytes = 0;
    std::memcpy(&bytes, text.data(), std::min<std::size_t>(text.size(), sizeof bytes));
    PostMessage(window, keyMessage(),
                static_cast<WPARAM>(key.virtualKey | key.down << 8 | key.repeated << 9), bytes);
  }
}

// All keys at once, also those that were typed in the meantime.
void typeHeldKeys() {
  HeldKeys& held = HeldKeys::instance();
  std::vector<Key> keys;
  {
    std::lock_guard guard(held.lock);
    held.returning = false;
    keys.swap(held.keys);
  }
  for (const Key& key : keys) keyInput(key.virtualKey, key.down, key.repeated, key.text);
}

}  // namespace

void beginHoldingKeys() {
  const HWND window = GetForegroundWindow();
  HWND control;
  if (const DWORD thread = threadOf(window)) {
    std::lock_guard guard(windowLock());
    control = inputStateOf(thread)->focus;
  }
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  if (held.windows++ == 0) {
    held.window = window;
    held.control = control;
    held.hasLeft = false;
  }
  held.isShown = false;
  held.ends = Clock::now() + toSee;
}

// He goes on where he wrote, unless he has turned to something else himself.
static bool returnTo(HWND window, HWND control) {
  const HWND now = GetForegroundWindow();
  const WindowPointer record = findWindow(window);
  if (!record || (now && !findWindow(now))) return false;
  bool isThere = false;
  runOnOwner(record, [&] {
    if (!IsWindowEnabled(window) || !IsWindowVisible(window)) return;
    SetForegroundWindow(window);
    if (IsWindow(control) && IsWindowEnabled(control) && GetFocus() != control) SetFocus(control);
    isThere = GetForegroundWindow() == window;
  });
  return isThere;
}

void endHoldingKeys() {
  HeldKeys& held = HeldKeys::instance();
  HWND window, control;
  bool hasLeft;
  {
    std::lock_guard guard(held.lock);
    if (--held.windows > 0) return;
    window = held.window;
    control = held.control;
    hasLeft = held.hasLeft;
    held.returning = true;
  }
  const bool isOther = IsWindow(window) && !findWindow(window);
  const bool returns = !hasLeft && !isOther && returnTo(window, control);
  if (!returns) {
    std::vector<Key> keys;
    {
      std::lock_guard guard(held.lock);
      keys.swap(held.keys);
    }
    if (isOther) sendToOtherProgram(window, keys);
  }
  postToScreen(typeHeldKeys);
}

void heldWindowLeft(HWND window, bool byClick) {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  if (window != held.window)
    held.hasLeft = true;
  else if (byClick)
    held.control = HWND();  // he has chosen himself where to go on
}

bool holdKey(int virtualKey, bool down, bool repeated, const QString& text) {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  if (!held.isHolding()) return false;
  held.keys.push_back({virtualKey, down, repeated, text});
  if (down) held.goOn();
  return true;
}

bool isWordHeld() {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  if (!held.isHolding()) return false;
  held.goOn();
  return true;
}

bool holdWord(const QString& text) {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  if (!held.returning && !held.windows) return false;
  held.keys.push_back({0, true, false, text});
  return true;
}

HWND heldWindow() {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  return held.isHolding() ? held.window : HWND();
}

void heldWindowShown() {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  if (held.windows && !std::exchange(held.isShown, true))
    held.ends = std::max(held.ends, Clock::now() + toSee);
}

void heldWindowNoted() {
  HeldKeys& held = HeldKeys::instance();
  std::lock_guard guard(held.lock);
  held.isShown = true;
  held.ends = {};
}

bool handleHeldKey(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message < 0xC000 || message != keyMessage()) return false;
  activateForOther(window);
  const char* const bytes = reinterpret_cast<const char*>(&lParam);
  const QString text = QString::fromUtf8(bytes, static_cast<int>(strnlen(bytes, sizeof lParam)));
  postToScreen([=] { keyInput(wParam & 0xFF, wParam >> 8 & 1, wParam >> 9 & 1, text); });
  return true;
}

}  // namespace platform
