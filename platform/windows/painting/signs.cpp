/*
 * Cuts UTF-8 text into the pieces that are drawn as units and works out in which order they stand
 * on the screen. signsOf does the cutting and, where something in the text runs to the left, has
 * ICU give the signs their levels. visualOrder turns such levels into places from left to right.
 * The remaining functions answer questions about the text of a single sign.
 */
#include "platform/windows/painting/signs.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>

#include <numeric>

#include "platform/kernel/characters.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform::painting {
namespace {

UChar32 asIcu(char32_t code) { return static_cast<UChar32>(code); }

// Scripts whose letters change with their neighbours: Arabic and its like, those of India and its
// neighbours, Mongolian.
bool joinsNeighbours(char32_t code) {
  // Letters from the first bound up to the second are taken as joining without asking ICU. Later
  // ones must have a joining type or an Indic syllable category.
  constexpr char32_t firstArabic = 0x600, firstGeorgian = 0x10A0;
  if (code < firstArabic || !isLetter(code)) return false;
  return code < firstGeorgian ||
         u_getIntPropertyValue(asIcu(code), UCHAR_JOINING_TYPE) != U_JT_NON_JOINING ||
         u_getIntPropertyValue(asIcu(code), UCHAR_INDIC_SYLLABIC_CATEGORY) != U_INSC_OTHER;
}

// True for characters that can give a text levels other than 0, among them Arabic digits and the
// invisible controls that set a direction. Codes below the Hebrew block are dismissed without a
// lookup.
bool turnsText(char32_t code) {
  constexpr char32_t firstHebrew = 0x590;
  if (code < firstHebrew) return false;
  switch (u_charDirection(asIcu(code))) {
    case U_RIGHT_TO_LEFT:
    case U_RIGHT_TO_LEFT_ARABIC:
    case U_ARABIC_NUMBER:
    case U_RIGHT_TO_LEFT_EMBEDDING:
    case U_RIGHT_TO_LEFT_OVERRIDE:
    case U_RIGHT_TO_LEFT_ISOLATE:
      return true;
    default:
      return false;
  }
}

// ICU counts in UTF-16 units but signs count in bytes, so `unit` follows along: a Hebrew letter is
// two bytes and one unit, a code above 0xFFFF four bytes and two units. This works because the
// signs cover the text in order and without gaps. If ICU fails, the levels stay 0.
void setLevels(std::string_view text, std::vector<Sign>& signs, bool fromRight) {
  const std::u16string wide = toUtf16(text);
  const std::unique_ptr<UBiDi, void (*)(UBiDi*)> order(ubidi_open(), ubidi_close);
  UErrorCode error = U_ZERO_ERROR;
  const UBiDiLevel direction = fromRight ? UBiDiLevel{1} : UBiDiLevel{UBIDI_DEFAULT_LTR};
  ubidi_setPara(order.get(), wide.data(), static_cast<int32_t>(wide.size()), direction, nullptr,
                &error);
  const UBiDiLevel* const levels = ubidi_getLevels(order.get(), &error);
  if (U_FAILURE(error)) return;
  std::size_t unit = 0;
  for (Sign& sign : signs) {
    sign.level = levels[unit];
    for (std::size_t at = sign.begin; at < sign.end;) unit += nextCode(text, at) > 0xFFFF ? 2 : 1;
  }
}

}  // namespace

std::vector<Sign> signsOf(std::string_view text, bool fromRight) {
  constexpr std::size_t longestWord = 200;  // strangers write them without end
  std::vector<Sign> signs;
  signs.reserve(text.size());
  const auto isPlain = [&](std::size_t at) {
    return at >= text.size() || static_cast<unsigned char>(text[at]) < 0x80;
  };
  bool turns = fromRight, joined = false;
  for (std::size_t at = 0; at < text.size();) {
    // A plain byte stands alone if the next is plain too. Otherwise a combining mark may follow,
    // as in "e" with U+0301, and nextCharacter must find the end.
    if (isPlain(at) && isPlain(at + 1)) {
      signs.push_back({at, at + 1});
      ++at;
      joined = false;
      continue;
    }
    const std::size_t end = nextCharacter(text, at);
    std::size_t next = at;
    const char32_t code = nextCode(text, next);
    const bool joins = joinsNeighbours(code);
    // `joined` is true only after a sign was added, so back() exists here. A word that would pass
    // 200 bytes goes on in a new sign.
    if (joins && joined && end - signs.back().begin <= longestWord)
      signs.back().end = end;
    else
      signs.push_back({at, end});
    turns = turns || turnsText(code);
    joined = joins;
    at = end;
  }
  // Text that runs wholly to the right skips the costly step and keeps level 0.
  if (turns) setLevels(text, signs, fromRight);
  return signs;
}

// Place i of the result holds the number of the sign that stands there: levels 0, 1, 1, 0 give 0,
// 2, 1, 3.
std::vector<int> visualOrder(const std::vector<BYTE>& levels) {
  std::vector<int> order(levels.size());
  if (std::all_of(levels.begin(), levels.end(), [](BYTE level) { return level == 0; }))
    std::iota(order.begin(), order.end(), 0);
  else
    ubidi_reorderVisual(levels.data(), static_cast<int32_t>(levels.size()), order.data());
  return order;
}

bool isPicture(std::string_view sign) {
  // Needed first, because Unicode counts the ASCII digits, # and * among the emoji.
  if (isAscii(sign)) return false;
  for (std::size_t at = 0; at < sign.size();)
    if (u_hasBinaryProperty(asIcu(nextCode(sign, at)), UCHAR_EMOJI)) return true;
  return false;
}

// One visible code is enough to make the sign visible: a soft hyphen alone is unseen, a letter
// followed by one is not.
bool isUnseen(std::string_view sign) {
  if (isAscii(sign)) return false;
  for (std::size_t at = 0; at < sign.size();)
    if (!u_hasBinaryProperty(asIcu(nextCode(sign, at)), UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
      return false;
  return true;
}

// The result may be `sign` itself, so it must not outlive the text that `sign` points into.
std::string_view mirrored(std::string_view sign) {
  static constexpr std::pair<std::string_view, std::string_view> pairs[] = {
      {"(", ")"}, {"[", "]"}, {"{", "}"}, {"<", ">"}, {"«", "»"}, {"‹", "›"}};
  for (const auto& [left, right] : pairs) {
    if (sign == left) return right;
    if (sign == right) return left;
  }
  return sign;
}

}  // namespace platform::painting
