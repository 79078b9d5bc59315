#include "platform/mailstore/mime/mime_text.h"

#include <gmime/gmime.h>

#include <algorithm>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"

namespace platform::mail {
namespace {

enum class Utf8 { no, ascii, withMistakes, yes };

// Some wrong bytes don't matter: mails are cut anywhere, and servers add lines in their own set.
Utf8 looksLikeUtf8(std::string_view text) {
  std::size_t letters = 0, mistakes = 0;
  for (std::size_t position = 0; position < text.size();) {
    const char32_t letter = nextUtf8(text, position);
    mistakes += letter >= invalidUtf8;
    letters += letter >= 0x80 && letter < invalidUtf8;
  }
  if (mistakes == 0) return letters == 0 ? Utf8::ascii : Utf8::yes;
  return letters > mistakes ? Utf8::withMistakes : Utf8::no;
}

// Senders name the small set and write in the one that Windows made of it.
const char* actualCharset(const char* charset) {
  static constexpr std::pair<const char*, const char*> grown[] = {
      {"gb2312", "gb18030"},
      {"gbk", "gb18030"},
      {"shift_jis", "cp932"},
      {"x-sjis", "cp932"},
      {"windows-31j", "cp932"},
      {"iso-2022-jp", "euc-jp-ms"},
      {"iso-2022-jp-ms", "euc-jp-ms"},
      {"cp50220", "euc-jp-ms"},
      {"cp50221", "euc-jp-ms"},
      {"euc-jp", "euc-jp-ms"},
      {"ks_c_5601-1987", "cp949"},
      {"euc-kr", "cp949"},
      {"iso-8859-9", "windows-1254"},
      {"tis-620", "cp874"},
      {"x-mac-cyrillic", "mac-cyrillic"},
      {"unicode-1-1-utf-7", "utf-7"}};
  for (const auto& [small, large] : grown)
    if (equalIgnoringCase(charset, small)) return large;
  return charset;
}

// The Japanese set of seven bits, whose signs for other letters stand before them, in the one of
// eight bits: the library knows only some of the letters that senders write in the former.
std::string withoutShifts(std::string_view text) {
  constexpr char escape = '\x1B', halfWidthFollows = '\x8E', rareFollows = '\x8F';
  enum class Letters { ascii, halfWidth, usual, rare } letters = Letters::ascii;
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const std::string_view rest = text.substr(i);
    if (rest[0] == escape && rest.size() > 2) {
      const bool isRare = rest.starts_with("\x1B$(D");
      letters = isRare                      ? Letters::rare
                : rest[1] == '$'            ? Letters::usual
                : rest.substr(1, 2) == "(I" ? Letters::halfWidth
                                            : Letters::ascii;
      i += isRare ? 3 : 2;
    } else if (letters == Letters::ascii || rest[0] <= ' ') {
      if (rest[0] == '\n') letters = Letters::ascii;
      result += rest[0];
    } else if (letters == Letters::halfWidth) {
      (result += halfWidthFollows) += static_cast<char>(rest[0] | 0x80);
    } else {
      if (letters == Letters::rare) result += rareFollows;
      for (const char byte : rest.substr(0, 2)) result += static_cast<char>(byte | 0x80);
      ++i;
    }
  }
  return result;
}

// What belongs to no character of the set becomes "?".
std::string convertedBy(iconv_t conversion, std::string_view text) {
  std::string result;
  char* from = const_cast<char*>(text.data());
  std::size_t left = text.size();
  const auto convert = [&](char** source, std::size_t* size) {
    char buffer[4096];
    char* to = buffer;
    std::size_t room = sizeof buffer;
    const std::size_t done = iconv(conversion, source, size, &to, &room);
    result.append(buffer, sizeof buffer - room);
    return done != static_cast<std::size_t>(-1) || errno == E2BIG;
  };
  // The last letter is held back in sets where marks may follow it.
  const auto finish = [&] { convert(nullptr, nullptr); };
  while (left > 0) {
    if (convert(&from, &left)) continue;
    finish();
    result += '?';
    ++from;
    --left;
  }
  finish();
  return result;
}

std::string asUtf8(std::string_view text, const char* charset) {
  const bool isAnsi = charset && equalIgnoringCase(charset, "windows-1252");
  const bool isKnown = !isAnsi && !saysLittle(charset) && !equalIgnoringCase(charset, "utf-8");
  if (isKnown) {
    startMimeLibrary();
    const iconv_t conversion = g_mime_iconv_open("UTF-8", actualCharset(charset));
    if (conversion != reinterpret_cast<iconv_t>(-1)) {
      const bool hasShifts = text.find('\x1B') != std::string_view::npos &&
                             equalIgnoringCase(actualCharset(charset), "euc-jp-ms");
      std::string converted = convertedBy(conversion, hasShifts ? withoutShifts(text) : text);
      g_mime_iconv_close(conversion);
      return converted;
    }
  }
  switch (looksLikeUtf8(text)) {
    case Utf8::no:
      return fromWindows1252(text);
    case Utf8::withMistakes:
      return cleanUtf8(text);
    default:
      return std::string(text);
  }
}

// Without what nobody sees: a zero would end the text for most who read it.
std::string readable(std::string text) {
  constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
  if (text.starts_with(byteOrderMark)) text.erase(0, byteOrderMark.size());
  std::erase(text, '\0');
  return text;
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

bool saysLittle(const char* charset) {
  if (!charset || !*charset) return true;
  for (const char* vague : {"us-ascii", "ascii", "iso-8859-1", "latin1", "unknown-8bit",
                            "x-unknown", "unknown", "default", "8bit"}) {
    if (equalIgnoringCase(charset, vague)) return true;
  }
  return false;
}

std::string plainTextFrom(std::string_view text, const char* charset) {
  return readable(asUtf8(text, charset));
}

std::string plainTextToHtml(std::string_view text, const char* charset) {
  // In many sets the signs of HTML are parts of other letters.
  return escapedHtml(plainTextFrom(text, charset));
}

std::string htmlFrom(std::string_view html, const char* charset) {
  const std::string own(charsetIn(html));
  // A page whose text can be searched for this name isn't in UTF-16, whatever it says.
  const auto isUtf8 = [&] { return looksLikeUtf8(html) >= Utf8::withMistakes; };
  const bool knowsBetter =
      saysLittle(charset) && !own.empty() && !lowerCase(own).starts_with("utf-16") && !isUtf8();
  std::string result = readable(asUtf8(html, knowsBetter ? own.c_str() : charset));
  const std::string_view name = charsetIn(result);
  if (name.empty()) return result;
  return result.replace(static_cast<std::size_t>(name.data() - result.data()), name.size(),
                        "utf-8");
}

}  // namespace platform::mail
