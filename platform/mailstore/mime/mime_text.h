// Text of mails, in whatever character set it came, as UTF-8.
#pragma once

#include <string>
#include <string_view>

namespace platform::mail {

// Before anything else of the library, any number of times and on any thread.
void startMimeLibrary();

// Senders who name such a character set write Windows-1252 as often as not, or UTF-8.
bool saysLittle(const char* charset);

// `charset` is what the sender says; when it is missing or wrong, the text itself decides. Bytes
// that belong to no character of UTF-8 are Windows-1252 then.
std::string plainTextFrom(std::string_view text, const char* charset);
// As a piece of a page.
std::string plainTextToHtml(std::string_view text, const char* charset);
// A page, which names the new character set then where it named the old one.
std::string htmlFrom(std::string_view html, const char* charset);

}  // namespace platform::mail
