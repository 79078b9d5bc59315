// Texts and addresses between the documents' interfaces, the engine and the host's files.
#pragma once

#include <QString>
#include <string>
#include <string_view>

#include "platform/com/automation.h"
#include "platform/kernel/ansi.h"

namespace platform::html {

inline QString textOf(const OLECHAR* text, UINT length) {
  return QString::fromUtf16(text, static_cast<qsizetype>(length));
}
inline QString textOf(BSTR text) { return textOf(text, SysStringLen(text)); }
inline BSTR bstrOf(const QString& text) {
  return SysAllocStringLen(reinterpret_cast<LPCOLESTR>(text.utf16()),
                           static_cast<UINT>(text.size()));
}

inline QString fromAnsi(std::string_view text) {
  QString result;
  result.reserve(static_cast<qsizetype>(text.size()));
  for (const char character : text) result += QChar(toUnicode(character));
  return result;
}
inline std::string toAnsi(const QString& text) {
  std::string result;
  for (const char32_t character : text.toUcs4()) result += fromUnicode(character);
  return result;
}

}  // namespace platform::html
