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
BOOL AllowSetForegroundWindow(DWORD program);
HWND SetCapture(HWND window);
HWND GetCapture();
BOOL ReleaseCapture();
BOOL AttachThreadInput(DWORD thread, DWORD to, BOOL attach);
BOOL FlashWindow(HWND window, BOOL invert);

// Keyboard. GetKeyState answers for the last message that the thread took, GetAsyncKeyState
// for this moment.
SHORT GetKeyState(int key);
SHORT GetAsyncKeyState(int key);
BOOL GetKeyboardState(BYTE* states);
BOOL SetKeyboardState(const BYTE* states);
UINT MapVirtualKey(UINT code, UINT mapType);
SHORT VkKeyScan(CHAR character);
int GetKeyNameText(LONG lParam, LPSTR text, int size);
BOOL TranslateMessage(const MSG* message);
BOOL RegisterHotKey(HWND window, int id, UINT modifiers, UINT key);
BOOL UnregisterHotKey(HWND window, int id);

// Mouse.
BOOL GetCursorPos(POINT* position);
BOOL SetCursorPos(int x, int y);
BOOL ClipCursor(const RECT* area);
UINT GetDoubleClickTime();
BOOL SetDoubleClickTime(UINT milliseconds);
BOOL SwapMouseButton(BOOL swap);
BOOL DragDetect(HWND window, POINT start);

struct TRACKMOUSEEVENT {
  DWORD cbSize;
  DWORD dwFlags;
  HWND hwndTrack;
  DWORD dwHoverTime;
};
using LPTRACKMOUSEEVENT = TRACKMOUSEEVENT*;
inline constexpr DWORD TME_HOVER = 1;
inline constexpr DWORD TME_LEAVE = 2;
inline constexpr DWORD TME_NONCLIENT = 0x10;
inline constexpr DWORD TME_QUERY = 0x40000000;
inline constexpr DWORD TME_CANCEL = 0x80000000;
inline constexpr DWORD HOVER_DEFAULT = 0xFFFFFFFF;
BOOL TrackMouseEvent(TRACKMOUSEEVENT* request);

// Cursor shapes. The null cursor hides the pointer.
HCURSOR SetCursor(HCURSOR cursor);
HCURSOR GetCursor();
int ShowCursor(BOOL show);

// The caret: one for each input state, drawn by the manager over the window's own painting.
BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL DestroyCaret();
BOOL ShowCaret(HWND window);
BOOL HideCaret(HWND window);
BOOL SetCaretPos(int x, int y);
BOOL GetCaretPos(POINT* position);
UINT GetCaretBlinkTime();
BOOL SetCaretBlinkTime(UINT milliseconds);

inline constexpr UINT MOD_ALT = 1;
inline constexpr UINT MOD_CONTROL = 2;
inline constexpr UINT MOD_SHIFT = 4;
inline constexpr UINT MOD_WIN = 8;
