/*
 * Keeps one picture of the pointer and the keys for all threads and turns reports of the mouse and
 * keyboard into input events for the window that should get them. Mouse events go to the window
 * that has captured the mouse or else to the one under the pointer, keys to the keyboard's target.
 * The state is noted before the event is made, since the event carries the held buttons with it: a
 * caller of mouseInput has to note a button first, as endDragFrom does.
 */
#include "platform/windows/manager/host/hardware.h"

#include <QCursor>
#include <QGuiApplication>

#include "platform/kernel/system.h"
#include "platform/messages/queue.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/input/keyboard.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/window_manager.h"
#include "platform/windows/painting/host_text.h"

namespace platform {

namespace {

// The pointer and the keys as they are now, for all threads.
std::atomic<LONG> pointerX{-1}, pointerY{-1};
std::atomic<bool> keysDown[256];

// A window without a shape counts as its whole rectangle. A shape is measured from the window's
// top left corner, and a place in a hole of it isn't the window's.
bool isUnder(const Window& window, POINT screen) {
  if (!(window.style & WS_VISIBLE) || !contains(window.window, screen)) return false;
  const auto& shape = screenPart(window).shape;
  return !shape ||
         shape->contains(QPoint(screen.x - window.window.left, screen.y - window.window.top));
}

// The window whose thread has to find out what lies under the pointer: the top-level window, or
// a child that belongs to another thread.
HWND ownerOfPlace(const Window& top, POINT screen) {
  // Goes down through the first child in each list that is visible, enabled and under the point,
  // but moves the owner only where the thread changes. With a top window of thread A, a child of B
  // and a grandchild of B, the child is the answer. Callers hold the window lock.
  const Window* owner = &top;
  const Window* deepest = &top;
  for (bool deeper = true; deeper;) {
    deeper = false;
    if (!contains(deepest->client, screen)) break;
    for (const WindowPointer& child : deepest->children) {
      if ((child->style & WS_DISABLED) || !isUnder(*child, screen)) continue;
      if (child->queue != owner->queue) owner = child.get();
      deepest = child.get();
      deeper = true;
      break;
    }
  }
  return owner->handle;
}

// If neither the view nor another window has the point, an existing view still gets the event.
// windowUnder takes the same lock again, so it has to be one that a thread can take twice.
HWND mouseTarget(HWND view, POINT screen) {
  std::lock_guard guard(windowLock());
  if (const HWND capture = captureWindow()) return capture;
  const WindowPointer top = findWindow(view);
  if (top && isUnder(*top, screen)) return ownerOfPlace(*top, screen);
  const HWND other = windowUnder(screen);
  return other || !top ? other : view;
}

}  // namespace

HWND windowUnder(POINT screen) {
  std::lock_guard guard(windowLock());
  for (const WindowPointer& window : topLevelWindows())
    if (isUnder(*window, screen)) return ownerOfPlace(*window, screen);
  return nullptr;
}

POINT pointerPosition() { return {pointerX, pointerY}; }
void setPointerPosition(POINT position) {
  pointerX = position.x;
  pointerY = position.y;
}
bool isKeyDownNow(int key) { return key >= 0 && key < 256 && keysDown[key]; }
void noteKey(int key, bool down) {
  if (key >= 0 && key < 256) keysDown[key] = down;
}
DWORD mouseKeyState() {
  return (keysDown[VK_LBUTTON] ? MK_LBUTTON : 0) | (keysDown[VK_RBUTTON] ? MK_RBUTTON : 0) |
         (keysDown[VK_MBUTTON] ? MK_MBUTTON : 0) | (keysDown[VK_SHIFT] ? MK_SHIFT : 0) |
         (keysDown[VK_CONTROL] ? MK_CONTROL : 0);
}

void mouseInput(HWND view, UINT message, POINT screen, int wheel) {
  setPointerPosition(screen);
  if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN) {
    noteOtherDeed();
    heldWindowNoted();
  }
  InputEvent event;
  event.kind = message == WM_MOUSEWHEEL ? InputEvent::Kind::wheel : InputEvent::Kind::mouse;
  event.topLevel = mouseTarget(view, screen);
  event.message = message;
  event.screen = screen;
  // Cut to 16 bits so that the sign doesn't spread upwards: -120 becomes 65416, which a signed
  // word reads as -120 again.
  event.wParam = static_cast<WPARAM>(static_cast<WORD>(wheel));
  event.keyState = mouseKeyState();
  event.time = GetTickCount();
  if (!event.topLevel) return;

  // A thread that the pointer leaves has to know it.
  static std::atomic<DWORD> lastThread{0};
  // The exchange gives the thread of the last event that had a target. If that was another one, it
  // hears of the new position by a call, since the event itself goes elsewhere.
  const DWORD thread = threadOf(event.topLevel);
  const DWORD before = lastThread.exchange(thread);
  if (before && before != thread) postCall(before, [screen] { followMouse({}, false, screen); });
  queueInput(event);
}

void endDragFrom(HWND window) {
  noteKey(VK_LBUTTON, false);
  const QPoint pointer = QCursor::pos();
  mouseInput(window, WM_LBUTTONUP, {pointer.x(), pointer.y()}, 0);
}

void returnPress(const MSG& press) {
  InputEvent event;
  event.topLevel = mouseTarget({}, press.pt);
  const WindowPointer window = findWindow(event.topLevel);
  if (!window || !window->queue->isCurrent()) return;
  constexpr std::pair<UINT, UINT> doubles[] = {{WM_LBUTTONDBLCLK, WM_LBUTTONDOWN},
                                               {WM_RBUTTONDBLCLK, WM_RBUTTONDOWN}};
  event.message = press.message;
  for (const auto& [twice, once] : doubles)
    if (press.message == twice) event.message = once;
  event.screen = press.pt;
  event.keyState = mouseKeyState();
  event.time = press.time;
  {
    std::lock_guard guard(windowLock());
    inputState()->lastClick = {};  // the same press is no double click
  }
  window->queue->returnInput(event);
}

void releaseLostModifiers(Qt::KeyboardModifiers held, int ownKey) {
  constexpr std::pair<int, Qt::KeyboardModifier> modifiers[] = {
      {VK_SHIFT, Qt::ShiftModifier}, {VK_CONTROL, Qt::ControlModifier}, {VK_MENU, Qt::AltModifier}};
  for (const auto& [key, modifier] : modifiers) {
    if (key == ownKey || (held & modifier) || !isKeyDownNow(key)) continue;
    noteKey(key, false);
    std::lock_guard guard(windowLock());
    // Clears the bit for down and keeps the one for toggled: 0x81 becomes 0x01.
    if (const HWND target = keyboardTarget()) inputStateOf(threadOf(target))->keys[key] &= 0x7F;
  }
}

static std::size_t nextLetter(std::string_view text) {
  std::size_t end = 0;
  if (!text.empty()) nextCode(text, end);
  return end;
}

// One event for each byte, so a letter of two bytes makes two. Without the cast to BYTE, a byte
// above 127 could come out negative and fill the whole wParam.
static void queueLetters(InputEvent event, std::string_view letters) {
  event.kind = InputEvent::Kind::character;
  event.message = WM_CHAR;
  event.lParam = 1;
  for (const char byte : letters) {
    event.wParam = static_cast<BYTE>(byte);
    queueInput(event);
  }
}

void textInput(HWND field, const QString& text) {
  noteWriting(0);
  InputEvent event;
  event.topLevel = findWindow(field) ? field : keyboardTarget();
  event.time = GetTickCount();
  event.keyState = mouseKeyState();
  event.screen = pointerPosition();
  queueLetters(event, programText(text));
}

// Commands and keys that only go with others aren't written.
static bool isWritten(int virtualKey) {
  constexpr int others[] = {VK_SHIFT, VK_CONTROL, VK_MENU, VK_CAPITAL, VK_NUMLOCK, VK_ESCAPE};
  // Control with Alt is how AltGr appears, and that types letters such as @, so it doesn't count
  // as a command.
  const bool alt = isKeyDownNow(VK_MENU) && !isKeyDownNow(VK_CONTROL);
  return !alt && (virtualKey < VK_F1 || virtualKey > VK_F12) &&
         std::ranges::find(others, virtualKey) == std::end(others);
}

void keyInput(int virtualKey, bool down, bool repeated, const QString& text) {
  // Noted first, so that Alt already counts in its own press and no longer in its own release;
  // hence the extra case below for Alt going up.
  if (virtualKey) noteKey(virtualKey, down);
  if (holdKey(virtualKey, down, repeated, text)) return;
  if (down && virtualKey == VK_RETURN && !beginsLineInPage())
    noteOtherDeed();
  else if (down && isWritten(virtualKey))
    noteWriting(virtualKey);
  // Before a target is sought, so a hot key is looked for even when no window has the keyboard.
  // Repeats don't set it off again.
  if (down && !repeated && virtualKey && takeHotKey(virtualKey)) return;
  InputEvent event;
  event.kind = InputEvent::Kind::key;
  event.topLevel = keyboardTarget();
  if (!event.topLevel) return;
  event.time = GetTickCount();
  event.keyState = mouseKeyState();
  event.screen = pointerPosition();
  const bool alt = isKeyDownNow(VK_MENU) && !isKeyDownNow(VK_CONTROL);
  const bool system = (alt || virtualKey == VK_F10 || (virtualKey == VK_MENU && !down));
  const std::string typed = down ? programText(text) : std::string();
  // The first letter rides in the key event and the rest follow as WM_CHAR. Key 0x41 with "a",
  // which is 0x61, gives the wParam 0x0000006100000041. Without a key code, the whole text goes as
  // characters.
  const std::size_t withKey = virtualKey ? nextLetter(typed) : 0;
  if (virtualKey) {
    event.message = system ? (down ? WM_SYSKEYDOWN : WM_SYSKEYUP) : down ? WM_KEYDOWN : WM_KEYUP;
    event.wParam = keyWithCharacter(virtualKey, std::string_view(typed).substr(0, withKey));
    event.lParam = keyFlags(virtualKey, down, repeated, alt);
    queueInput(event);
  }
  queueLetters(event, std::string_view(typed).substr(withKey));
}

}  // namespace platform
