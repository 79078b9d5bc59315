#include "platform/mailstore/mime/mime_text.h"

#include <gmime/gmime.h>
#include <unicode/translit.h>
#include <unicode/uchar.h>

#include <memory>

#include "platform/kernel/ansi.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/utf8.h"

namespace platform::mail {
namespace {

enum class Utf8 { No, Ascii, Yes };

// Some wrong bytes don't matter: mails are cut anywhere, and servers add lines in their own set.
Utf8 looksLikeUtf8(std::string_view text) {
  std::size_t letters = 0, mistakes = 0;
  for (std::size_t position = 0; position < text.size();) {
    const char32_t letter = nextUtf8(text, position);
    mistakes += letter >= invalidUtf8;
    letters += letter >= 0x80 && letter < invalidUtf8;
  }
  if (letters == 0 && mistakes == 0) return Utf8::Ascii;
  return mistakes == 0 || letters > mistakes ? Utf8::Yes : Utf8::No;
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

// Senders name the small set and write in the one that Windows made of it.
const char* actualCharset(const char* charset) {
  static constexpr std::pair<const char*, const char*> grown[] = {
      {"gb2312", "gb18030"},       {"gbk", "gb18030"},  {"shift_jis", "cp932"},
      {"ks_c_5601-1987", "cp949"}, {"euc-kr", "cp949"}, {"iso-8859-9", "windows-1254"},
      {"tis-620", "cp874"}};
  for (const auto& [small, large] : grown)
    if (equalIgnoringCase(charset, small)) return large;
  return charset;
}

// What belongs to no character of the set becomes "?".
std::string convertedBy(iconv_t conversion, std::string_view text) {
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

// Bytes that are no UTF-8 are Windows-1252.
std::string withoutMistakes(std::string_view text) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t position = 0; position < text.size();) {
    const std::size_t begin = position;
    if (nextUtf8(text, position) >= invalidUtf8)
      result += toUtf8(std::string(1, text[begin]));
    else
      result += text.substr(begin, position - begin);
  }
  return result;
}

std::string asUtf8(std::string_view text, const char* charset) {
  const bool isAnsi = charset && equalIgnoringCase(charset, "windows-1252");
  const bool isKnown = !isAnsi && !saysLittle(charset) && !equalIgnoringCase(charset, "utf-8");
  if (isKnown) {
    const iconv_t conversion = g_mime_iconv_open("UTF-8", actualCharset(charset));
    if (conversion != reinterpret_cast<iconv_t>(-1)) {
      std::string converted = convertedBy(conversion, text);
      g_mime_iconv_close(conversion);
      return converted;
    }
  }
  if (looksLikeUtf8(text) == Utf8::No) return toUtf8(std::string(text));
  return withoutMistakes(text);
}

// Letters in Latin script take the place of others one by one, which takes the longer the more
// stand behind them.
constexpr std::size_t longestRun = 500;

// What the code page lacks is given to `missing` in runs, as UTF-8: how a letter is written
// otherwise may depend on its neighbours.
std::string toAnsi(std::string_view text, std::string (*missing)(std::string_view run)) {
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
    // A zero would end the text for most who read it.
    if (!isMissing && ansi) result += ansi;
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
    if (character != byteOrderMark) result += "&#" + std::to_string(character) + ";";
  }
  return result;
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

// The character set that a page names itself; empty when it names none.
std::string_view charsetIn(std::string_view html) {
  constexpr std::size_t beginning = 4096;  // browsers look no further
  const std::string lower = lowerCase(html.substr(0, beginning));
  const std::size_t tag = lower.find("<meta");
  const std::size_t name = tag == std::string::npos ? tag : lower.find("charset=", tag);
  if (name == std::string::npos) return {};
  const std::size_t begin = lower.find_first_not_of("\"' ", name + 8);
  if (begin == std::string::npos) return {};
  const std::size_t end = lower.find_first_of("\"'>;/ \r\n", begin);
  return end == std::string::npos ? std::string_view() : html.substr(begin, end - begin);
}

}  // namespace

void startMimeLibrary() { [[maybe_unused]] static const bool isStarted = (g_mime_init(), true); }

std::string plainTextToAnsi(std::string_view text, const char* charset) {
  return toAnsi(asUtf8(text, charset), latinText);
}

std::string letterToAnsi(char32_t letter) {
  std::string utf8;
  icu::UnicodeString(static_cast<UChar32>(letter)).toUTF8String(utf8);
  return plainTextToAnsi(utf8, "utf-8");
}

std::string plainTextToHtml(std::string_view text, const char* charset) {
  // In many sets the signs of HTML are parts of other letters.
  return toAnsi(escapedHtml(asUtf8(text, charset)), references);
}

std::string htmlToAnsi(std::string_view html, const char* charset) {
  const std::string own(charsetIn(html));
  // A page whose text can be searched for this name isn't in UTF-16, whatever it says.
  const bool knowsBetter = saysLittle(charset) && !own.empty() &&
                           !lowerCase(own).starts_with("utf-16") &&
                           looksLikeUtf8(html) != Utf8::Yes;
  std::string result = toAnsi(asUtf8(html, knowsBetter ? own.c_str() : charset), references);
  const std::string_view name = charsetIn(result);
  if (name.empty()) return result;
  return result.replace(static_cast<std::size_t>(name.data() - result.data()), name.size(),
                        "windows-1252");
}

}  // namespace platform::mail
