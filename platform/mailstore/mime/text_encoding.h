// Texts in a form that every mail server passes on unchanged: in ASCII, and in short lines.
#pragma once

#include <string>
#include <string_view>

namespace platform::mail {

enum class TextEncoding { none, quotedPrintable, base64 };

// The plainest one that will do. Line ends are "\n" here and below.
TextEncoding encodingFor(std::string_view text);
std::string quotedPrintable(std::string_view text);

// For a header: the text itself, or encoded words of the length that is allowed. They are as few as
// possible, since some programs show a blank between those of a name. `before`: the letters in
// front of them in their line.
std::string headerWords(std::string_view text, std::size_t before = 0);

}  // namespace platform::mail
