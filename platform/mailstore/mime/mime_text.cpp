#include "platform/mailstore/mime/mime_text.h"

#include <gmime/gmime.h>
#include <unicode/translit.h>
#include <unicode/uchar.h>

#include <memory>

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

// Letters in Latin script take the place of others one by one, which takes the longer the more
// stand behind them.
constexpr std::size_t longestRun = 500;

// What the code page lacks is given to `missing` in runs, as UTF-8: how a letter is written
// otherwise may depend on its neighbours.
std::string toAnsi(std::string_view text, const char* charset,
                   std::string (*missing)(std::string_view run)) {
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
  for (std::size_t position = 0, done = 0; position < text.size();) {
    const std::size_t begin = position;
    const char32_t character = nextUtf8(text, position);
    const char ansi = fromUnicode(character);
    const bool isMissing = ansi == '?' && character != '?';
    if (isMissing && position < text.size() && position - done < longestRun) continue;
    const std::size_t end = isMissing ? position : begin;
    if (done < end) result += missing(text.substr(done, end - done));
    if (!isMissing) result += ansi;
    done = position;
  }
  return result;
}

// In Latin letters without the marks that the code page lacks.
std::string latinText(std::string_view run) {
  static const std::unique_ptr<const icu::Transliterator> latin = [] {
    UErrorCode error = U_ZERO_ERROR;
    return std::unique_ptr<const icu::Transliterator>(
        icu::Transliterator::createInstance("Any-Latin; Latin-ASCII", UTRANS_FORWARD, error));
  }();
  icu::UnicodeString text =
      icu::UnicodeString::fromUTF8({run.data(), static_cast<int32_t>(run.size())});
  if (latin) latin->transliterate(text);
  std::string result;
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    const UChar32 character = text.char32At(i);
    // Marks of direction and the like aren't seen.
    if (!u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
      result += fromUnicode(static_cast<char32_t>(character));
  }
  return result;
}

std::string references(std::string_view run) {
  std::string result;
  for (std::size_t position = 0; position < run.size();) {
    const char32_t character = nextUtf8(run, position);
    constexpr char32_t byteOrderMark = 0xFEFF;
    if (character >= invalidUtf8)
      result += '?';
    else if (character != byteOrderMark)
      result += "&#" + std::to_string(character) + ";";
  }
  return result;
}

}  // namespace

void startMimeLibrary() { [[maybe_unused]] static const bool isStarted = (g_mime_init(), true); }

std::string plainTextToAnsi(std::string_view text, const char* charset) {
  return toAnsi(text, charset, latinText);
}

std::string letterToAnsi(char32_t letter) {
  std::string utf8;
  icu::UnicodeString(static_cast<UChar32>(letter)).toUTF8String(utf8);
  return plainTextToAnsi(utf8, "utf-8");
}

std::string textWithReferences(std::string_view text, const char* charset) {
  return toAnsi(text, charset, references);
}

std::string htmlToAnsi(std::string_view html, const char* charset) {
  std::string result = textWithReferences(html, charset);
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
