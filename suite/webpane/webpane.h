// What other components and programs call in the browser by name. Its module is the one that
// FindModuleNameForComponentGUID(browserComponent) names; browserComponent is in
// suite/webprefs/component_ids.h. A caller keeps the module loaded for the call only:
//
//   const BoundLibrary browser(FindModuleNameForComponentGUID(browserComponent));
//   decltype(CreateNewBrowser)* create;
//   if (browser.find("CreateNewBrowser", create)) create(nullptr, "http://example.org/", FALSE);
//
// Those that open windows work only in the suite's shell, on the thread of its main window.
#pragma once

#include "platform/com/com.h"

extern "C" {

// Opens a window of its own for an address. Null: the home page; "-nohome": an empty window, which
// a page that asked for it then fills. `control`, if given, gets the window's IWebBrowser2 without
// a reference for the caller. `plain` opens it without asking whether memory, disk space and the
// profile allow it; callers outside the browser pass FALSE. FALSE: there is no window.
BOOL CreateNewBrowser(IDispatch** control, const char* address, BOOL plain);

// Shows an address in an open browser window, or in a new one. FALSE for mail addresses and for
// script, which the caller must not run in the page that is open.
BOOL NavigateTo(const char* address);

// Whether web addresses open in the suite's shell, which must be the calling program.
BOOL IsQuorvantaDefaultBrowser();
// Makes the shell the system's browser. Null: the calling program is the shell. Always 1.
BOOL SetDefaultBrowser(const char* program);

}  // extern "C"
