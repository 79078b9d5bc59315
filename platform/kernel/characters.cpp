#include "platform/kernel/characters.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "platform/kernel/unicode.h"

namespace platform {
namespace {

int kindOf(char32_t code) {
  return u_getIntPropertyValue(static_cast<UChar32>(code), UCHAR_GRAPHEME_CLUSTER_BREAK);
}
bool isPicture(char32_t code) {
  return u_hasBinaryProperty(static_cast<UChar32>(code), UCHAR_EXTENDED_PICTOGRAPHIC);
}

enum class Joint { none, certain, flags, pictures };

// How two neighbours hold together, as the Unicode standard has it (annex 29).
Joint jointOf(char32_t before, char32_t after) {
  constexpr char32_t firstMark = 0x300;
  if (before < firstMark && after < firstMark)
    return before == '\r' && after == '\n' ? Joint::certain : Joint::none;
  const int first = kindOf(before), second = kindOf(after);
  const auto isBreak = [](int kind) {
    return kind == U_GCB_CONTROL || kind == U_GCB_CR || kind == U_GCB_LF;
  };
  if (isBreak(first) || isBreak(second)) return Joint::none;
  const bool hangul =
      (first == U_GCB_L &&
       (second == U_GCB_L || second == U_GCB_V || second == U_GCB_LV || second == U_GCB_LVT)) ||
      ((first == U_GCB_LV || first == U_GCB_V) && (second == U_GCB_V || second == U_GCB_T)) ||
      ((first == U_GCB_LVT || first == U_GCB_T) && second == U_GCB_T);
  if (hangul || second == U_GCB_EXTEND || second == U_GCB_ZWJ || second == U_GCB_SPACING_MARK ||
      first == U_GCB_PREPEND)
    return Joint::certain;
  if (first == U_GCB_ZWJ && isPicture(after)) return Joint::pictures;
  if (first == U_GCB_REGIONAL_INDICATOR && second == U_GCB_REGIONAL_INDICATOR) return Joint::flags;
  return Joint::none;
}

std::size_t previousCode(std::string_view text, std::size_t position) {
  for (std::size_t size = 2; size <= std::min<std::size_t>(4, position); ++size) {
    std::size_t end = position - size;
    if (nextUtf8(text, end) < invalidUtf8 && end == position) return position - size;
  }
  return position - 1;
}

char32_t codeAt(std::string_view text, std::size_t position) { return nextCode(text, position); }

// Where the code that holds this byte begins.
std::size_t codeStart(std::string_view text, std::size_t position) {
  for (std::size_t back = 1; back <= std::min<std::size_t>(3, position); ++back) {
    std::size_t end = position - back;
    if (nextUtf8(text, end) < invalidUtf8 && end > position) return position - back;
  }
  return position;
}

// Thai and its neighbours write their words without blanks: only a dictionary knows where they end.
bool needsDictionary(char32_t code) {
  constexpr char32_t first = 0xE00;
  return code >= first && u_getIntPropertyValue(static_cast<UChar32>(code), UCHAR_LINE_BREAK) ==
                              U_LB_COMPLEX_CONTEXT;
}

std::vector<std::size_t> wordEndsIn(std::string_view words) {
  UErrorCode error = U_ZERO_ERROR;
  std::vector<std::size_t> ends;
  const std::unique_ptr<UText, UText* (*)(UText*)> text(
      utext_openUTF8(nullptr, words.data(), static_cast<std::int64_t>(words.size()), &error),
      utext_close);
  const std::unique_ptr<UBreakIterator, void (*)(UBreakIterator*)> breaks(
      ubrk_open(UBRK_LINE, "th", nullptr, 0, &error), ubrk_close);
  ubrk_setUText(breaks.get(), text.get(), &error);
  if (U_FAILURE(error)) return ends;
  for (std::int32_t end; (end = ubrk_next(breaks.get())) != UBRK_DONE;)
    ends.push_back(static_cast<std::size_t>(end));
  return ends;
}

bool endsWordOfDictionary(std::string_view text, std::size_t position) {
  constexpr std::size_t longestPhrase = 1000;  // in bytes, to each side: people write blanks there
  std::size_t begin = position, end = position;
  while (begin > 0) {
    const std::size_t before = previousCode(text, begin);
    if (!needsDictionary(codeAt(text, before))) break;
    if (position - before > longestPhrase) return false;
    begin = before;
  }
  for (std::size_t next = end; end < text.size(); end = next) {
    if (!needsDictionary(nextCode(text, next))) break;
    if (next - position > longestPhrase) return false;
  }
  // One place after the other is asked for.
  thread_local std::string known;
  thread_local std::vector<std::size_t> ends;
  const std::string_view phrase = text.substr(begin, end - begin);
  if (phrase != known) {
    ends = wordEndsIn(phrase);
    known = phrase;
  }
  return std::ranges::binary_search(ends, position - begin);
}

}  // namespace

std::size_t nextCharacter(std::string_view text, std::size_t position) {
  if (position >= text.size()) return text.size();
  const char32_t first = nextCode(text, position);
  char32_t before = first;
  bool endsFlag = false;
  while (position < text.size()) {
    std::size_t end = position;
    const char32_t after = nextCode(text, end);
    const Joint joint = jointOf(before, after);
    if (joint == Joint::none || (joint == Joint::pictures && !isPicture(first)) ||
        (joint == Joint::flags && endsFlag))
      break;
    endsFlag = joint == Joint::flags;
    before = after;
    position = end;
  }
  return position;
}

std::size_t characterStart(std::string_view text, std::size_t position) {
  if (position >= text.size()) return text.size();
  // Back to a place that separates characters for certain, then on from there.
  std::size_t start = codeStart(text, position);
  while (start > 0) {
    const std::size_t before = previousCode(text, start);
    if (jointOf(codeAt(text, before), codeAt(text, start)) == Joint::none) break;
    start = before;
  }
  for (std::size_t next = nextCharacter(text, start); next <= position;
       next = nextCharacter(text, next))
    start = next;
  return start;
}

std::size_t previousCharacter(std::string_view text, std::size_t position) {
  position = std::min(position, text.size());
  return position == 0 ? 0 : characterStart(text, position - 1);
}

bool breaksWithoutBlank(std::string_view text, std::size_t position) {
  const auto isAsciiAt = [&](std::size_t at) { return static_cast<signed char>(text[at]) >= 0; };
  if (position == 0 || position >= text.size()) return false;
  if (isAsciiAt(position - 1) && isAsciiAt(position)) return false;
  if (characterStart(text, position) != position) return false;
  if (needsDictionary(codeAt(text, position)) &&
      needsDictionary(codeAt(text, previousCode(text, position))))
    return endsWordOfDictionary(text, position);
  const auto kindAt = [&](std::size_t at) {
    return u_getIntPropertyValue(static_cast<UChar32>(codeAt(text, at)), UCHAR_LINE_BREAK);
  };
  const auto standsAlone = [](int kind) {
    return kind == U_LB_IDEOGRAPHIC || kind == U_LB_CONDITIONAL_JAPANESE_STARTER ||
           kind == U_LB_H2 || kind == U_LB_H3 || kind == U_LB_E_BASE;
  };
  const auto isLetterKind = [](int kind) {
    return kind == U_LB_ALPHABETIC || kind == U_LB_NUMERIC || kind == U_LB_HEBREW_LETTER;
  };
  const auto closes = [](int kind) {
    return kind == U_LB_CLOSE_PUNCTUATION || kind == U_LB_CLOSE_PARENTHESIS ||
           kind == U_LB_EXCLAMATION || kind == U_LB_INFIX_NUMERIC || kind == U_LB_NONSTARTER;
  };
  const int before = kindAt(previousCharacter(text, position)), after = kindAt(position);
  const auto mayStand = [&](int kind) { return standsAlone(kind) || isLetterKind(kind); };
  return (standsAlone(before) || standsAlone(after) || (closes(before) && mayStand(after))) &&
         (mayStand(before) || closes(before)) &&
         (mayStand(after) || after == U_LB_OPEN_PUNCTUATION);
}

std::string_view cutToSize(std::string_view text, std::size_t size) {
  if (text.size() <= size) return text;
  const std::size_t end = characterStart(text, size);
  // A character that is longer than all the room would leave nothing: its beginning must do.
  return text.substr(0, end > 0 ? end : codeStart(text, size));
}

std::size_t copyToBuffer(std::string_view text, char* buffer, std::size_t size) {
  if (!buffer || size == 0) return 0;
  const std::string_view part = cutToSize(text, size - 1);
  std::copy(part.begin(), part.end(), buffer);
  buffer[part.size()] = '\0';
  return part.size();
}

std::string TypedBytes::add(char byte) {
  const auto code = static_cast<unsigned char>(byte);
  const bool continues = (code & 0xC0) == 0x80;
  std::string whole;
  // What was begun and doesn't go on was no UTF-8.
  if (!continues || waiting_.empty()) whole = cleanUtf8(std::exchange(waiting_, {}));
  waiting_ += byte;
  const auto first = static_cast<unsigned char>(waiting_[0]);
  const std::size_t size = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC2 ? 2 : 1;
  if (waiting_.size() >= size) whole += cleanUtf8(std::exchange(waiting_, {}));
  return whole;
}

}  // namespace platform
