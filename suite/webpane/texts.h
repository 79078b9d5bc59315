// Texts from resources and from pages.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/com/com.h"

inline CString textOf(UINT stringId) {
  return CString(MAKEINTRESOURCE(static_cast<int>(stringId)));
}

// What an event of the WebBrowser control tells; empty when it isn't a text.
inline CString textOf(const VARIANT* value) {
  CComVariant text;
  if (!value || FAILED(text.ChangeType(VT_BSTR, value))) return CString();
  return CString(platform::bstrText(text.bstrVal));
}

// Letter case doesn't count.
inline bool startsWith(const CString& text, const CString& start) {
  return text.Left(start.GetLength()).CompareNoCase(start) == 0;
}
