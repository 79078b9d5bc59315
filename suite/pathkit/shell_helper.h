// The user's own folders.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CShellHelper {
 public:
  // Those of the Windows user, also while the browser has put a profile's folders in their place.
  static CString GetSystemFavoritesFolder();
  static CString GetSystemCookiesFolder();
};
