// Texts in a form that every mail server passes on unchanged: in ASCII, and in short lines.
#pragma once

#include <string>
#include <string_view>

namespace platform::mail {

enum class TextEncoding { none, quotedPrintable, base64 };

// The plainest one that will do. Line ends are "\n" here and below.
TextEncoding encodingFor(std::string_view text);
std::string quotedPrintable(std::string_view text);

// For a header: the text itself, or encoded words of the length that is allowed.
std::string headerWords(std::string_view text);

}  // namespace platform::mail
