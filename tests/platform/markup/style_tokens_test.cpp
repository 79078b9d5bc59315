/*
 * Reads each style into tokens, writes them out again and compares the joined text with what is
 * expected.
 */
#include "platform/markup/style_tokens.h"

#include <gtest/gtest.h>

// What isn't a text or an address goes, with all that it takes along in a browser.
TEST(StyleTokens, AreThoseThatBrowsersSee) {
  // A letter's escape is resolved, so \75rl(a) turns into url('a'), but \40 stays as it is, since
  // a bare @ would turn the word after it into a rule. In strings < becomes \3c, so no text can
  // end the style element.
  const std::pair<std::string, std::string> styles[] = {
      {"a:hover{COLOR:#0F0}", "a:hover{COLOR:#0F0}"},
      {"margin : -1.5e3PX +.5% 0", "margin : -1.5e3PX +.5% 0"},
      {"a/* } */b /* c", "a b "},
      {"<!-- a --> b", "  a   b"},
      {"\"a\\\"b\" 'c\"d' 'e\\\nf' 'g\\66 h'", "'a\\22 b' 'c\\22 d' 'ef' 'gfh'"},
      {"'a\nb'", " b''"},
      {"'a\fb'", " b''"},
      {"url( a.gif ) URL('b c') url(d\\)e)", "url('a.gif') url('b c') url('d)e')"},
      {"url(x\"y) } b { url(x\"y)", " } b { "},
      {"url('a' b) c", "url('a' b) c"},
      {"\\75rl(a) \\40 media @\\6d edia", "url('a') \\40 media @media"},
      {"'</style>' \\3c a", "'\\3c /style\\3e ' \\3c a"}};
  for (const auto& [style, expected] : styles) {
    std::string result;
    for (const auto& token : platform::markup::readStyle(style)) result += written(token);
    EXPECT_EQ(result, expected) << style;
  }
}
