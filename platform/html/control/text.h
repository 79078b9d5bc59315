// Texts and addresses between the documents' interfaces, the engine and the host's files.
#pragma once

#include <QString>
#include <string>
#include <string_view>

#include "platform/com/automation.h"
#include "platform/kernel/unicode.h"

namespace platform::html {

// Length counts UTF-16 units, so a zero inside the text doesn't end it.
inline QString textOf(const OLECHAR* text, UINT length) {
  return QString::fromUtf16(text, static_cast<qsizetype>(length));
}
// SysStringLen gives 0 for a null BSTR, which thus becomes an empty text.
inline QString textOf(BSTR text) { return textOf(text, SysStringLen(text)); }
// The caller owns the result. An empty text gives a BSTR of length 0, not null.
inline BSTR bstrOf(const QString& text) {
  return SysAllocStringLen(reinterpret_cast<LPCOLESTR>(text.utf16()),
                           static_cast<UINT>(text.size()));
}

inline QString textOf(std::string_view text) { return QString::fromStdU16String(toUtf16(text)); }
// A literal would fit string_view and QString equally well without this overload. Must not be
// null.
inline QString textOf(const char* text) { return textOf(std::string_view(text)); }
inline std::string textOf(const QString& text) {
  return fromUtf16(
      {reinterpret_cast<const char16_t*>(text.utf16()), static_cast<std::size_t>(text.size())});
}

}  // namespace platform::html
