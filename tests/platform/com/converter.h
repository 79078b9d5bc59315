// A class in a library, called directly.
#pragma once

#include "platform/com/com.h"

struct IConverter : IUnknown {
  static constexpr IID interfaceId = platform::guid("{22483140-A858-11D1-91E0-00A024D1D4D6}");
  virtual HRESULT GetName(LPSTR name, DWORD size) = 0;
};
inline constexpr CLSID CLSID_NSBookmark = platform::guid("{4EF95361-97C1-11D1-91E0-00A024D1D4D6}");
