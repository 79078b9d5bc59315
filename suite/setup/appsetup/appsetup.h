// Offers and installs the applications that come with the suite, as a step of the sign-up wizard.
#pragma once

#include "suite/profilestore/profile.h"

// What the wizard gives as `version`.
inline constexpr int applicationsVersion = 20;

// 0: handled, or a page of ours is shown and `goOn` is 0; 1003: there is nothing to offer. In
// normal mode the default selection is installed without a page; in launch mode the page can be
// closed.
extern "C" int WINAPI IAppsProc(HWND parent, CProfile* profile, int* goOn, int version,
                                BOOL normalMode, BOOL launchMode);
