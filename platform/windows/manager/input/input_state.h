// Focus, activation, capture, keys, cursor and caret of a thread. Threads whose windows share a
// tree or an owner share one state. Guarded by windowLock(); no message is sent while it is held.
#pragma once

#include <memory>

#include "platform/messages/window.h"

namespace platform {

struct Caret {
  HWND window;
  SIZE size{};
  POINT position{};
  int hidden = 1;
  HWND shownIn;  // the top-level window that shows it now
  bool takesWords = false;
};

struct Click {
  HWND window;
  UINT message = 0;
  DWORD time = 0;
  POINT place{};
};

struct MouseTracking {
  HWND window;
  bool leave = false;
  bool hover = false;
  bool nonClient = false;
  DWORD hoverTime = 0;
  POINT hoverPlace{};
};

struct InputState {
  HWND focus;
  HWND active;
  HWND capture;
  BYTE keys[256]{};
  DWORD typed = 0;  // what the key that was taken last types: bytes, the lowest first
  int typedKey = 0;
  int menuKey = 0;  // Alt or F10 went down, and no other key or button since
  Caret caret;
  HCURSOR cursor;
  int cursorLevel = 0;
  Click lastClick;
  MouseTracking tracking;
};

std::shared_ptr<InputState> inputStateOf(DWORD thread);
std::shared_ptr<InputState> inputState();  // of the calling thread
void joinInput(DWORD thread, DWORD other);
void forgetInput(DWORD thread);  // it has ended

// The window that the person works with, in whatever program.
HWND foregroundWindow();
HWND ownForegroundWindow();  // null when it is in another program

// Makes a top-level window active; `reason` is WA_ACTIVE or WA_CLICKACTIVE. Another thread's
// window is activated by its thread, soon.
bool activateWindow(HWND window, int reason);
// The person writes in another one. He turns to this one when he likes.
bool disturbs(HWND window);
void activateRestored(HWND window);  // gets the focus, too, if it was active while minimised
void activateNext(HWND instead);     // after `instead` was hidden, disabled or destroyed
HWND moveFocus(HWND window);
// Before `field` loses the keyboard: words that an input method helps to write end there, also when
// somebody else takes it.
void finishWord(HWND field);
int changeMenuKey(int key);          // gives the one before
void releaseCaptureOf(HWND window);  // a window that goes or was disabled
HWND captureWindow();                // of any thread of this program
HWND keyboardTarget();               // whose thread gets the next key

// Keys of this program that RegisterHotKey took. True: a window was told.
bool takeHotKey(int virtualKey);

// Another program has taken the foreground from this window.
bool handleForegroundMessage(HWND window, UINT message);
void programLeftForeground();
// A window that nobody sees has the keyboard only for its menu.
void endMenuOf(HWND owner);

void refreshCaret();  // after its window moved, was hidden or lost the focus
// Input methods may help to write where the caret is. They are off elsewhere: a password would be
// shown and kept, and keys wouldn't reach a button.
void takeWords(bool takes);
void refreshCursor();

// Sends what TrackMouseEvent was asked for when the pointer comes to a window or rests there.
void followMouse(HWND window, bool client, POINT screen);
void startHoverTimer(HWND window, UINT milliseconds);

}  // namespace platform
