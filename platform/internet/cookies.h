// The user's cookies (WININET). They lie in the folder that HKCU's "Shell Folders" names as
// Cookies, also for the pages in windows, and every program sees a change at once.
#pragma once

#include "platform/kernel/types.h"

// `name` may be null: then `data` is "NAME=VALUE; expires=…; path=…; domain=…; secure". Without a
// path the cookie belongs to the address's folder; without a date it lasts as long as the desktop.
// An expired one is removed; it must name the path that the cookie was written with.
BOOL InternetSetCookie(LPCSTR address, LPCSTR name, LPCSTR data);
// What a request to the address sends: "A=1; B=2". A null buffer asks for the size, which counts
// the closing zero. ERROR_NO_MORE_ITEMS: there is none. With a name, only that cookie.
BOOL InternetGetCookie(LPCSTR address, LPCSTR name, LPSTR data, DWORD* size);
