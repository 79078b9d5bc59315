// Who has the keyboard, the mouse and the foreground, and what the keys, the cursor and the
// caret do. Threads whose windows share a tree share one input state; all others have their own.
#pragma once

#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

// Focus, activation, capture.
HWND SetFocus(HWND window);  // gives the window that had the focus
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
BOOL SetForegroundWindow(HWND window);  // also a window of another program
HWND GetForegroundWindow();
HWND SetCapture(HWND window);
HWND GetCapture();
BOOL ReleaseCapture();
BOOL FlashWindow(HWND window, BOOL invert);

// Keyboard. GetKeyState answers for the last message that the thread took, GetAsyncKeyState
// for this moment.
SHORT GetKeyState(int key);
SHORT GetAsyncKeyState(int key);
BOOL GetKeyboardState(BYTE* states);

// Mouse.
BOOL GetCursorPos(POINT* position);
BOOL SetCursorPos(int x, int y);
UINT GetDoubleClickTime();

struct TRACKMOUSEEVENT {
  DWORD cbSize;
  DWORD dwFlags;
  HWND hwndTrack;
  DWORD dwHoverTime;
};
inline constexpr DWORD TME_HOVER = 1;
inline constexpr DWORD TME_LEAVE = 2;
inline constexpr DWORD TME_NONCLIENT = 0x10;
inline constexpr DWORD TME_QUERY = 0x40000000;
inline constexpr DWORD TME_CANCEL = 0x80000000;
inline constexpr DWORD HOVER_DEFAULT = 0xFFFFFFFF;
BOOL TrackMouseEvent(TRACKMOUSEEVENT* request);

// Cursor shapes. The null cursor hides the pointer.
HCURSOR SetCursor(HCURSOR cursor);
int ShowCursor(BOOL show);

// The caret: one for each input state, drawn by the manager over the window's own painting.
BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL DestroyCaret();
BOOL ShowCaret(HWND window);
BOOL SetCaretPos(int x, int y);

inline constexpr UINT MOD_ALT = 1;
inline constexpr UINT MOD_CONTROL = 2;
inline constexpr UINT MOD_SHIFT = 4;

enum VirtualKey : int {  // letters and digits are their upper-case characters
  VK_LBUTTON = 0x01,
  VK_RBUTTON = 0x02,
  VK_CANCEL = 0x03,
  VK_MBUTTON = 0x04,
  VK_BACK = 0x08,
  VK_TAB = 0x09,
  VK_CLEAR = 0x0C,
  VK_RETURN = 0x0D,
  VK_SHIFT = 0x10,
  VK_CONTROL = 0x11,
  VK_MENU = 0x12,
  VK_PAUSE = 0x13,
  VK_CAPITAL = 0x14,
  VK_ESCAPE = 0x1B,
  VK_SPACE = 0x20,
  VK_PRIOR = 0x21,
  VK_NEXT = 0x22,
  VK_END = 0x23,
  VK_HOME = 0x24,
  VK_LEFT = 0x25,
  VK_UP = 0x26,
  VK_RIGHT = 0x27,
  VK_DOWN = 0x28,
  VK_SELECT = 0x29,
  VK_PRINT = 0x2A,
  VK_EXECUTE = 0x2B,
  VK_SNAPSHOT = 0x2C,
  VK_INSERT = 0x2D,
  VK_DELETE = 0x2E,
  VK_HELP = 0x2F,
  VK_LWIN = 0x5B,
  VK_RWIN = 0x5C,
  VK_APPS = 0x5D,
  VK_NUMPAD0 = 0x60,
  VK_NUMPAD1,
  VK_NUMPAD2,
  VK_NUMPAD3,
  VK_NUMPAD4,
  VK_NUMPAD5,
  VK_NUMPAD6,
  VK_NUMPAD7,
  VK_NUMPAD8,
  VK_NUMPAD9,
  VK_MULTIPLY,
  VK_ADD,
  VK_SEPARATOR,
  VK_SUBTRACT,
  VK_DECIMAL,
  VK_DIVIDE,
  VK_F1 = 0x70,
  VK_F2,
  VK_F3,
  VK_F4,
  VK_F5,
  VK_F6,
  VK_F7,
  VK_F8,
  VK_F9,
  VK_F10,
  VK_F11,
  VK_F12,
  VK_NUMLOCK = 0x90,
  VK_SCROLL = 0x91,
  VK_LSHIFT = 0xA0,
  VK_RSHIFT,
  VK_LCONTROL,
  VK_RCONTROL,
  VK_LMENU,
  VK_RMENU,
  VK_OEM_1 = 0xBA,
  VK_OEM_PLUS,
  VK_OEM_COMMA,
  VK_OEM_MINUS,
  VK_OEM_PERIOD,
  VK_OEM_2,
  VK_OEM_3,
  VK_OEM_4 = 0xDB,
  VK_OEM_5,
  VK_OEM_6,
  VK_OEM_7,
};
