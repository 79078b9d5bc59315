// Windows and messages: classes, windows, their geometry and order, thread queues, messages
// within and between programs, timers, hooks and broadcasts. All of it works without a screen
// and without Qt.
//
// Implemented in platform/windows/manager and declared there:
//   input.h    focus, activation, foreground, capture, keyboard, mouse, cursor, caret
//   paint.h    device contexts of windows, invalid areas, window regions, scroll bars
//   system.h   GetSystemMetrics, SystemParametersInfo, monitors, notification area
//   dialogs.h  dialogs, message boxes, control texts; menus.h, clipboard.h
// Everything declared below is implemented here.
#pragma once

#include <functional>

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/objects.h"
#include "platform/kernel/rectangles.h"
#include "platform/kernel/types.h"
#include "platform/messages/constants.h"

using WNDPROC = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
using TIMERPROC = void (*)(HWND window, UINT message, UINT_PTR id, DWORD time);
using WNDENUMPROC = BOOL (*)(HWND window, LPARAM parameter);
using SENDASYNCPROC = void (*)(HWND window, UINT message, ULONG_PTR data, LRESULT result);
using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);

struct MSG {
  HWND hwnd;
  UINT message;
  WPARAM wParam;
  LPARAM lParam;
  DWORD time;
  POINT pt;
};

struct WNDCLASS {
  UINT style;
  WNDPROC lpfnWndProc;
  int cbClsExtra;
  int cbWndExtra;
  HINSTANCE hInstance;
  HICON hIcon;
  HCURSOR hCursor;
  HBRUSH hbrBackground;
  LPCSTR lpszMenuName;
  LPCSTR lpszClassName;
};
struct WNDCLASSEX {
  UINT cbSize;
  UINT style;
  WNDPROC lpfnWndProc;
  int cbClsExtra;
  int cbWndExtra;
  HINSTANCE hInstance;
  HICON hIcon;
  HCURSOR hCursor;
  HBRUSH hbrBackground;
  LPCSTR lpszMenuName;
  LPCSTR lpszClassName;
  HICON hIconSm;
};

struct CREATESTRUCT {
  LPVOID lpCreateParams;
  HINSTANCE hInstance;
  HMENU hMenu;
  HWND hwndParent;
  int cy;
  int cx;
  int y;
  int x;
  LONG style;
  LPCSTR lpszName;
  LPCSTR lpszClass;
  DWORD dwExStyle;
};
using LPCREATESTRUCT = CREATESTRUCT*;
struct WINDOWPOS {
  HWND hwnd;
  HWND hwndInsertAfter;
  int x;
  int y;
  int cx;
  int cy;
  UINT flags;
};
struct NCCALCSIZE_PARAMS {
  RECT rgrc[3];
  WINDOWPOS* lppos;
};
struct STYLESTRUCT {
  DWORD styleOld;
  DWORD styleNew;
};
struct MINMAXINFO {
  POINT ptReserved;
  POINT ptMaxSize;
  POINT ptMaxPosition;
  POINT ptMinTrackSize;
  POINT ptMaxTrackSize;
};
struct WINDOWPLACEMENT {
  UINT length;
  UINT flags;
  UINT showCmd;
  POINT ptMinPosition;
  POINT ptMaxPosition;
  RECT rcNormalPosition;
};
inline constexpr UINT WPF_RESTORETOMAXIMIZED = 0x0002;
struct NMHDR {
  HWND hwndFrom;
  UINT_PTR idFrom;
  UINT code;
};

// What hooks get
struct CBT_CREATEWND {
  CREATESTRUCT* lpcs;
  HWND hwndInsertAfter;
};
struct CBTACTIVATESTRUCT {
  BOOL fMouse;
  HWND hWndActive;
};
struct MOUSEHOOKSTRUCT {
  POINT pt;
  HWND hwnd;
  UINT wHitTestCode;
  ULONG_PTR dwExtraInfo;
};

// Classes. A name may be an atom in MAKEINTRESOURCE form; names match without case.
ATOM RegisterClass(const WNDCLASS* windowClass);
ATOM RegisterClassEx(const WNDCLASSEX* windowClass);
BOOL GetClassInfo(HINSTANCE instance, LPCSTR name, WNDCLASS* windowClass);
BOOL GetClassInfoEx(HINSTANCE instance, LPCSTR name, WNDCLASSEX* windowClass);
int GetClassName(HWND window, LPSTR name, int size);
DWORD GetClassLong(HWND window, int index);

// Windows
HWND CreateWindowEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y,
                    int width, int height, HWND parent, HMENU menuOrId, HINSTANCE instance,
                    LPVOID parameter);
inline HWND CreateWindow(LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width,
                         int height, HWND parent, HMENU menuOrId, HINSTANCE instance,
                         LPVOID parameter) {
  return CreateWindowEx(0, className, text, style, x, y, width, height, parent, menuOrId, instance,
                        parameter);
}
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Indexes from 0 are the class's extra bytes. A procedure needs the ...Ptr form.
LONG GetWindowLong(HWND window, int index);
LONG SetWindowLong(HWND window, int index, LONG value);
LONG_PTR GetWindowLongPtr(HWND window, int index);
LONG_PTR SetWindowLongPtr(HWND window, int index, LONG_PTR value);
BOOL SetWindowText(HWND window, LPCSTR text);
int GetWindowText(HWND window, LPSTR text, int size);
int GetWindowTextLength(HWND window);
BOOL SetProp(HWND window, LPCSTR name, HANDLE value);
HANDLE GetProp(HWND window, LPCSTR name);
HANDLE RemoveProp(HWND window, LPCSTR name);
BOOL EnableWindow(HWND window, BOOL enable);  // TRUE when it was disabled before
BOOL IsWindowEnabled(HWND window);
BOOL IsWindowVisible(HWND window);
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);

// Family and order
HWND GetParent(HWND window);  // a child's parent, else the owner
HWND SetParent(HWND window, HWND parent);
HWND GetAncestor(HWND window, UINT which);
HWND GetWindow(HWND window, UINT relation);
inline HWND GetNextWindow(HWND window, UINT relation) { return GetWindow(window, relation); }
HWND GetTopWindow(HWND window);
HWND GetDesktopWindow();
HWND GetLastActivePopup(HWND window);
BOOL IsChild(HWND parent, HWND window);
BOOL BringWindowToTop(HWND window);
BOOL EnumWindows(WNDENUMPROC procedure, LPARAM parameter);  // of all programs
BOOL EnumChildWindows(HWND parent, WNDENUMPROC procedure, LPARAM parameter);
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC procedure, LPARAM parameter);
HWND FindWindow(LPCSTR className, LPCSTR text);  // of all programs
HWND FindWindowEx(HWND parent, HWND after, LPCSTR className, LPCSTR text);
HWND GetDlgItem(HWND parent, int id);
int GetDlgCtrlID(HWND window);

// Place and size
BOOL GetWindowRect(HWND window, RECT* rect);
BOOL GetClientRect(HWND window, RECT* rect);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);
inline int MapWindowPoints(HWND from, HWND to, RECT* rect, UINT = 2) {
  return MapWindowPoints(from, to, reinterpret_cast<POINT*>(rect), 2);
}
HWND WindowFromPoint(POINT point);
HWND ChildWindowFromPoint(HWND parent, POINT point);
HWND ChildWindowFromPointEx(HWND parent, POINT point, UINT flags);
inline constexpr UINT CWP_ALL = 0x0000;
inline constexpr UINT CWP_SKIPINVISIBLE = 0x0001;
inline constexpr UINT CWP_SKIPDISABLED = 0x0002;
inline constexpr UINT CWP_SKIPTRANSPARENT = 0x0004;
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
HDWP BeginDeferWindowPos(int count);
HDWP DeferWindowPos(HDWP list, HWND window, HWND after, int x, int y, int width, int height,
                    UINT flags);
BOOL EndDeferWindowPos(HDWP list);
BOOL ShowWindow(HWND window, int command);  // TRUE when it was visible before
BOOL ShowOwnedPopups(HWND owner, BOOL show);
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement);
UINT ArrangeIconicWindows(HWND parent);

// Messages. GetMessage answers 0 for WM_QUIT and -1 for a window that isn't there.
BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last);
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
LRESULT DispatchMessage(const MSG* message);
BOOL TranslateMessage(const MSG* message);
BOOL WaitMessage();
BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT SendMessageTimeout(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags,
                           UINT milliseconds, DWORD_PTR* result);
BOOL SendNotifyMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL SendMessageCallback(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                         SENDASYNCPROC callback, ULONG_PTR data);
BOOL ReplyMessage(LRESULT result);
BOOL InSendMessage();
DWORD GetMessagePos();
DWORD GetQueueStatus(UINT flags);
// Returns while the queue holds anything that `wake` asks for, also what was there before.
DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL waitAll,
                                DWORD milliseconds, DWORD wake);
DWORD MsgWaitForMultipleObjectsEx(DWORD count, const HANDLE* handles, DWORD milliseconds,
                                  DWORD wake, DWORD flags);
BOOL IsHungAppWindow(HWND window);

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, UINT_PTR id);

// The same number for the same name in all programs of the user.
UINT RegisterWindowMessage(LPCSTR name);
// Positive: done; 0: a program refused (BSF_QUERY); -1: failed.
LONG BroadcastSystemMessage(DWORD flags, DWORD* recipients, UINT message, WPARAM wParam,
                            LPARAM lParam);

// Hooks hold for one thread of this program.
HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE module, DWORD thread);
BOOL UnhookWindowsHookEx(HHOOK hook);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);
BOOL CallMsgFilter(MSG* message, int code);

namespace platform {

// Runs a function on a thread of this program as part of its message handling: when it asks
// for messages, and also while it waits in SendMessage or serveUntil. False when that thread
// has ended.
bool postCall(DWORD threadId, std::function<void()> call);
// Waits until `done` holds, serving sent messages and posted calls meanwhile. Whoever changes
// what `done` looks at wakes the thread afterwards. False after `milliseconds`.
bool serveUntil(const std::function<bool()>& done, DWORD milliseconds = INFINITE);
void wakeThread(DWORD threadId);

// Windows of this program take registered messages and those that carry no pointer from other
// programs. A program that expects a private number with plain values from them allows it.
void acceptFromPrograms(UINT message);

// For tests: all timers of this program believe that this much more time has passed.
void advanceTimers(DWORD milliseconds);

}  // namespace platform
