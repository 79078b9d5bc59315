/*
 * Checks the text routines on UTF-8 and on stray bytes of an older code page: changing case,
 * finding character boundaries, cutting to a size, breaking lines and converting to Windows-1252.
 * Each test stands alone and works on literals or on strings joined from them. Offsets and sizes
 * are counted in bytes, so a character of several bytes is what most easily goes wrong.
 */
#include "platform/kernel/letters.h"

#include <gtest/gtest.h>

#include "platform/kernel/characters.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"

namespace platform {
namespace {

TEST(Letters, CaseOfEveryScriptKeepsPlaces) {
  const struct {
    const char* upper;
    const char* lower;
  } cases[] = {{"STREET 12", "street 12"},
               {"ÄÉÑ ŻÓŁĆ", "äéñ żółć"},
               {"ΚΑΛΗΜΈΡΑ", "καλημέρα"},
               {"ПРИВЕТ", "привет"},
               {"請求書", "請求書"}};
  for (const auto& text : cases) {
    EXPECT_EQ(lowerCase(std::string_view(text.upper)), text.lower);
    EXPECT_EQ(upperCase(std::string_view(text.lower)), text.upper);
    EXPECT_TRUE(equalIgnoringCase(text.upper, text.lower)) << text.lower;
    // The texts are equal but for case, so the added "!" alone must put the left one first.
    EXPECT_LT(compareIgnoringCase(text.upper, std::string(text.lower) + "!"), 0);
  }
  // The other case of these takes another number of bytes.
  for (const char* text : {"İstanbul ı", "ȺB", "caf\xE9 X"})
    EXPECT_EQ(lowerCase(std::string_view(text)).size(), std::strlen(text)) << text;
  EXPECT_EQ(foldCase("ΟΔΟΣ"), foldCase("οδος")) << "the sigma at the end of a word";
  EXPECT_FALSE(equalIgnoringCase("caf\xE9", "caf\xC9")) << "no UTF-8: bytes stay what they are";
}

TEST(Letters, CharactersAreWhatAPersonCounts) {
  const std::string whole[] = {
      "e",  "é",  "e\u0301", "ż",    "字",  "👍🏽", "👩‍👩‍👧",
      "🇵🇱", "🇬🇷", "हि",      "\r\n", "\xE9"};
  std::string text;
  // Joined without separators, the characters have to be told apart by their neighbours: the two
  // flags, for one, form a run of four code points that must split into pairs.
  for (const std::string& character : whole) text += character;
  std::size_t at = 0;
  for (const std::string& character : whole) {
    const std::size_t next = nextCharacter(text, at);
    EXPECT_EQ(text.substr(at, next - at), character);
    EXPECT_EQ(previousCharacter(text, next), at) << character;
    for (std::size_t inside = at; inside < next; ++inside)
      EXPECT_EQ(characterStart(text, inside), at) << character << " at " << inside - at;
    at = next;
  }
  EXPECT_EQ(at, text.size());
}

TEST(Letters, SizesCutBetweenCharacters) {
  // "Za" takes two bytes and "ż" two more, so a limit of 3 drops the letter and 4 just holds it.
  EXPECT_EQ(cutToSize("Zażółć", 3), "Za");
  EXPECT_EQ(cutToSize("Zażółć", 4), "Zaż");
  // The thumb would fit by itself (3 + 4 = 7 bytes), but with its skin tone the character ends at
  // 11, so it goes as a whole.
  EXPECT_EQ(cutToSize("ok 👍🏽", 9), "ok ");
  EXPECT_EQ(cutToSize("short", 9), "short");
  // The first character alone is over the limit. Instead of nothing, the cut then keeps whole code
  // points: 4 bytes and a joiner of 3 make 7, and the next 4 would pass 8.
  EXPECT_EQ(cutToSize("👩‍👩‍👧", 8), "👩‍") << "better than nothing";
  char buffer[6];
  EXPECT_STREQ(lstrcpyn(buffer, "Привет", sizeof buffer), "Пр");
  EXPECT_STREQ(lstrcpyn(buffer, "caf\xE9 noir", sizeof buffer), "caf\xE9 ");
}

TEST(Letters, LinesBreakBetweenWordsThatHaveNoBlanks) {
  const std::pair<std::string, const char*> cases[] = {{"ฉันรักภาษาไทย", "ฉัน|รัก|ภาษา|ไทย"},
                                                       {"ราคา 20 บาท", "ราคา 20 บาท"},
                                                       {"請求書を送る。", "請|求|書|を|送|る。"},
                                                       {"Größe", "Größe"}};
  for (const auto& [text, broken] : cases) {
    std::string result;
    // Every byte offset is asked about, so a break offered inside a character would show as a
    // misplaced mark.
    for (std::size_t at = 0; at < text.size(); ++at)
      result += (breaksWithoutBlank(text, at) ? "|" : "") + text.substr(at, 1);
    EXPECT_EQ(result, broken);
  }
  std::string endless;
  while (endless.size() < 100'000) endless += "ภาษาไทย";
  // Breaks are tolerated only within 1000 bytes of either end of the run: one at 500 passes, one
  // at 5000 fails.
  for (std::size_t at = 0; at < endless.size(); ++at)
    EXPECT_FALSE(breaksWithoutBlank(endless, at) && at > 1000 && at + 1000 < endless.size()) << at;
}

TEST(Letters, OlderBytesAreReadAndNeverLost) {
  EXPECT_EQ(fromUtf16(toUtf16("na\xEFve \x80 5, Жук 😀")), "naïve € 5, Жук 😀");
  EXPECT_EQ(cleanUtf8("\x93quoted\x94 Жук"), "“quoted” Жук");
  EXPECT_EQ(toWindows1252("Ärger – 5 € Ж"), "\xC4rger \x96 5 \x80 ?");
  // A real question mark fits, so the answer can't come from looking for "?" in the converted
  // text.
  EXPECT_TRUE(fitsWindows1252("Ärger – 5 €?"));
  EXPECT_FALSE(fitsWindows1252("Zażółć"));
}

}  // namespace
}  // namespace platform
