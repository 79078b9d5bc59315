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
// Keeps them as character references.
std::string textWithReferences(std::string_view text, const char* charset);
// The same, and names the new character set in the document where it named the old one.
std::string htmlToAnsi(std::string_view html, const char* charset);

// The way to a document for a plain text that stands between HTML parts.
std::string escapedHtml(std::string_view text);

}  // namespace platform::mail
