// Text between programs, which have it in bytes, and the host's toolkit.
#pragma once

#include <QString>
#include <string>
#include <string_view>

#include "platform/kernel/unicode.h"

namespace platform {

inline QString hostText(std::string_view text) { return QString::fromStdU16String(toUtf16(text)); }
inline std::string programText(const QString& text) { return text.toStdString(); }

}  // namespace platform
