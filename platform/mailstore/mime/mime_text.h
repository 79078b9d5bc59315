// Text of mails, in whatever character set it came, as Windows-1252.
#pragma once

#include <string>
#include <string_view>

namespace platform::mail {

// Before anything else of the library, any number of times and on any thread.
void startMimeLibrary();

// `charset` is what the sender says; when it is missing or wrong, the text itself decides. Letters
// that the code page lacks come as Latin ones: "Privet".
std::string plainTextToAnsi(std::string_view text, const char* charset);
std::string letterToAnsi(char32_t letter);
// A plain text as a piece of a page: such letters come as character references.
std::string plainTextToHtml(std::string_view text, const char* charset);
// The same for a page, which names the new character set then where it named the old one.
std::string htmlToAnsi(std::string_view html, const char* charset);

}  // namespace platform::mail
