#include "platform/mailstore/mime/mime_text.h"

#include <gmime/gmime.h>

#include "platform/kernel/ansi.h"
#include "platform/kernel/utf8.h"

namespace platform::mail {
namespace {

bool isUtf8(std::string_view text) {
  for (std::size_t position = 0; position < text.size();)
    if (nextUtf8(text, position) >= invalidUtf8) return false;
  return true;
}

// Senders who name one of these write Windows-1252 as often as not, or UTF-8.
bool saysLittle(const char* charset) {
  if (!charset || !*charset) return true;
  for (const char* vague : {"us-ascii", "ascii", "iso-8859-1", "latin1", "unknown-8bit",
                            "x-unknown", "unknown", "default", "8bit"}) {
    if (equalIgnoringCase(charset, vague)) return true;
  }
  return false;
}

// What belongs to no character of the set becomes "?".
std::string toUtf8By(iconv_t conversion, std::string_view text) {
  std::string result;
  char* from = const_cast<char*>(text.data());
  std::size_t left = text.size();
  while (left > 0) {
    char buffer[4096];
    char* to = buffer;
    std::size_t room = sizeof buffer;
    const std::size_t done = iconv(conversion, &from, &left, &to, &room);
    result.append(buffer, sizeof buffer - room);
    if (done == static_cast<std::size_t>(-1) && errno != E2BIG) {
      result += '?';
      ++from;
      --left;
      iconv(conversion, nullptr, nullptr, nullptr, nullptr);
    }
  }
  return result;
}

template <class Missing>
std::string toAnsi(std::string_view text, const char* charset, Missing missing) {
  std::string converted;
  if (saysLittle(charset) || equalIgnoringCase(charset, "utf-8")) {
    if (!isUtf8(text)) return std::string(text);
  } else if (equalIgnoringCase(charset, "windows-1252")) {
    return std::string(text);
  } else if (const iconv_t conversion = g_mime_iconv_open("UTF-8", charset);
             conversion != reinterpret_cast<iconv_t>(-1)) {
    converted = toUtf8By(conversion, text);
    g_mime_iconv_close(conversion);
    text = converted;
  } else if (!isUtf8(text)) {
    return std::string(text);
  }
  std::string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();) {
    const char32_t character = nextUtf8(text, position);
    const char ansi = fromUnicode(character);
    if (ansi != '?' || character == '?') {
      result += ansi;
    } else if (character != 0xFEFF) {
      result += missing(character);
    }
  }
  return result;
}

// Letters without the marks that the code page lacks. Other scripts have nothing like it.
std::string closestText(char32_t character) {
  const bool mayHaveSome = character < 0x250 || (character >= 0x1E00 && character < 0x2200);
  if (!mayHaveSome) return "?";
  char utf8[7] = "";
  g_unichar_to_utf8(character, utf8);
  char* const found = g_str_to_ascii(utf8, "C");
  std::string text = found;
  g_free(found);
  return text;
}

}  // namespace

void startMimeLibrary() { [[maybe_unused]] static const bool isStarted = (g_mime_init(), true); }

std::string plainTextToAnsi(std::string_view text, const char* charset) {
  return toAnsi(text, charset, closestText);
}

std::string htmlToAnsi(std::string_view html, const char* charset) {
  std::string result = toAnsi(html, charset, [](char32_t character) {
    return character < invalidUtf8 ? "&#" + std::to_string(character) + ";" : "?";
  });
  constexpr std::size_t beginning = 4096;  // browsers look no further
  const std::string lower = lowerCase(std::string_view(result).substr(0, beginning));
  const std::size_t tag = lower.find("<meta");
  const std::size_t name = tag == std::string::npos ? tag : lower.find("charset=", tag);
  if (name == std::string::npos) return result;
  const std::size_t begin = lower.find_first_not_of("\"' ", name + 8);
  if (begin == std::string::npos) return result;
  const std::size_t end = lower.find_first_of("\"'>;/ \r\n", begin);
  return end == std::string::npos ? result : result.replace(begin, end - begin, "windows-1252");
}

std::string escapedHtml(std::string_view text) {
  std::string result;
  for (const char character : text) {
    if (character == '<') {
      result += "&lt;";
    } else if (character == '&') {
      result += "&amp;";
    } else {
      result += character;
    }
  }
  return result;
}

}  // namespace platform::mail
