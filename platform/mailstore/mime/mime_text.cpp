#include "platform/mailstore/mime/mime_text.h"

#include <gmime/gmime.h>

#include <algorithm>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"
#include "platform/mailstore/mime/charsets.h"

namespace platform::mail {
namespace {

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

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

constexpr char japanese[] = "euc-jp-ms";

// Who names the set of seven bits often writes in one of eight.
std::string fromJapanese(std::string_view text) {
  const CharsetConversion named(japanese);
  if (text.find('\x1B') != std::string_view::npos) return named.toUtf8(withoutShifts(text));
  const auto mistakesIn = [&](const std::string& converted) {
    return std::ranges::count(converted, '?') - std::ranges::count(text, '?');
  };
  std::string result = named.toUtf8(text);
  if (mistakesIn(result) == 0) return result;
  if (isUtf8(text)) return std::string(text);
  std::string other = CharsetConversion("cp932").toUtf8(text);
  return mistakesIn(other) < mistakesIn(result) ? other : result;
}

// Many say that their letters have two bytes, and write such of one. The line ends and tags of the
// former have zeros.
std::string wideSetOf(std::string_view text, const std::string& named) {
  if (text.starts_with("\xFE\xFF")) return "utf-16be";
  if (text.starts_with("\xFF\xFE")) return "utf-16le";
  std::size_t zeros[2] = {};  // in the first and in the second bytes
  for (std::size_t i = 0; i < text.size(); ++i) zeros[i % 2] += text[i] == '\0';
  if (zeros[0] + zeros[1] == 0)
    return text.find_first_of("\n<") == std::string_view::npos ? named : std::string();
  return zeros[0] > zeros[1] ? "utf-16be" : "utf-16le";
}

// The set that a text is in by its name; empty when the name says nothing of it.
std::string setOf(std::string_view text, const char* charset) {
  if (text.starts_with(byteOrderMark)) return "utf-8";
  if (!charset) return {};
  const std::string set = charsetNamed(charset);
  if (set.starts_with("utf-16")) return wideSetOf(text, set);
  // Senders who name the small set write the large one as often as not, or UTF-8.
  const bool saysLittle =
      set == "windows-1252" && std::string_view(charset).find("1252") == std::string_view::npos;
  return saysLittle ? std::string() : set;
}

std::string asUtf8(std::string_view text, const char* charset) {
  const std::string set = setOf(text, charset);
  const bool mayHaveShifts = set.empty() || set == "cp932";
  if (set == japanese || (mayHaveShifts && text.find("\x1B$") != std::string_view::npos))
    return fromJapanese(text);
  if (!set.empty() && set != "utf-8" && set != "windows-1252")
    return CharsetConversion(set).toUtf8(text);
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

bool saysLittle(const char* charset) { return setOf({}, charset).empty(); }

std::string plainTextFrom(std::string_view text, const char* charset) {
  return readable(asUtf8(text, charset));
}

std::string plainTextToHtml(std::string_view text, const char* charset) {
  // In many sets the signs of HTML are parts of other letters.
  return escapedHtml(plainTextFrom(text, charset));
}

std::string htmlFrom(std::string_view html, const char* charset) {
  const std::string own(charsetIn(html));
  const bool knowsBetter = setOf(html, charset).empty() && looksLikeUtf8(html) < Utf8::withMistakes;
  std::string result = readable(asUtf8(html, knowsBetter ? own.c_str() : charset));
  const std::string_view name = charsetIn(result);
  if (name.empty()) return result;
  return result.replace(static_cast<std::size_t>(name.data() - result.data()), name.size(),
                        "utf-8");
}

}  // namespace platform::mail
