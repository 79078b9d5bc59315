#include "suite/pathkit/string_parser.h"

#include "suite/pathkit/string_convert.h"

namespace {

TEST(StringParser, FindsWhatACommandOpens) {
  constexpr struct {
    const char* command;
    int size;
    BOOL found;
    const char* opened;
  } cases[] = {
      {"[Open(\"http://Example.org/a(\"b\")\")][next]", 100, TRUE, "http://Example.org/a(\"b\")"},
      {"[open(\"http://example.org\")]", 5, TRUE, "http"},
      {"[open(\"no end", 100, TRUE, "no end"},
      {"[close(\"x\")]", 100, FALSE, ""},
      {nullptr, 100, FALSE, ""}};
  for (const auto& [command, size, found, opened] : cases) {
    char out[100] = "old";
    EXPECT_EQ(CStringParser::GetDDEOpenCommand(command, out, size), found);
    EXPECT_STREQ(out, opened);
  }
}

TEST(StringParser, TrimsOneCharacter) {
  CString text = "\"\"a\"\"";
  CStringParser::TrimLeft(text, '"');
  CStringParser::TrimRight(text, '"');
  EXPECT_STREQ(text, "\"a\"");
  CStringParser::TrimRight(text, 'a');
  EXPECT_STREQ(text, "\"a\"");
}

TEST(StringParser, ReplacesTokens) {
  char text[40] = "%d of %d, %D";
  EXPECT_EQ(CStringParser::ReplaceToken(text, "%d", "%d%d"), 2);
  EXPECT_STREQ(text, "%d%d of %d%d, %D");
  EXPECT_EQ(CStringParser::RemoveToken(text, "%d"), 4);
  EXPECT_STREQ(text, " of , %D");
  EXPECT_EQ(CStringParser::RemoveToken(text, ""), 0);
  CString longer = "aaa";
  EXPECT_EQ(CStringParser::ReplaceToken(longer, "aa", CString('b', 1000)), 1);
  EXPECT_EQ(longer.GetLength(), 1001);
}

TEST(StringConvert, GoesBetweenWideAndPlainText) {
  char* const plain = CStringConvert::ToMBS(u"Gr\u00FC\u00DFe \u20AC \u4E2D");
  EXPECT_STREQ(plain, "Grüße € 中");
  ::operator delete(plain);
  const BSTR wide = CStringConvert::ToBSTR("€ 5");
  EXPECT_EQ(std::u16string(wide, SysStringLen(wide)), u"\u20AC 5");
  SysFreeString(wide);
  EXPECT_EQ(CStringConvert::ToMBS(nullptr), nullptr);
  EXPECT_EQ(CStringConvert::ToBSTR(nullptr), nullptr);
}

}  // namespace
