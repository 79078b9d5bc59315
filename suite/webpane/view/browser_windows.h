// Finding, opening and steering browser windows.
#pragma once

#include "platform/windows/framework/framework.h"

class CBrowserChildWnd;

// What a page elsewhere sends a browser frame to have something shown there.
inline constexpr UINT WM_NAVIGATE_REQUEST = 12025;  // lParam: a NavigateRequest
struct NavigateRequest {
  const char* address;
  DWORD flags;
  const char* target;
  const char* headers;  // not used
  const void* postData;
  DWORD postDataSize;  // 0: a zero-terminated text
};

// A window that a page fills.
inline constexpr char emptyWindow[] = "-nohome";

// The active browser window or the next one behind it; with a name only one whose page gave itself
// that name. Null: none.
CBrowserChildWnd* FindBrowserFrame(const char* pageName = nullptr);
void bringForward(CBrowserChildWnd& frame);

// Shows an address from outside in a window that is there, or else in a new one. False for script
// and while browsing is restricted.
bool NavigateBrowserWindow(const char* address);
// What a click in a side pane leads to.
void navigateFromPane(const CString& address, BOOL inNewWindow = FALSE);
// Null when none was opened. `plain`: without asking whether there is room for it.
class CBrowserView* openBrowserWindow(const char* address, BOOL plain);
