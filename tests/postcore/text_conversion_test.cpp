/*
 * Checks the conversion of plain text to HTML and back, and the splitting of lists. Tables of
 * pairs go through the converters and are compared character by character, so they also fix
 * oddities of spacing and line ends. Two further tests feed in long runs of one short piece, where
 * work that grows with the square of the length would show as a test that hardly ends.
 */
#include "suite/postcore/text_conversion.h"

#include "tests/postcore/mailbox.h"

namespace {

struct Conversion {
  const char* from;
  const char* to;
};

TEST(TextToHTML, MakesLinesAndLinks) {
  const Conversion cases[] = {
      {"Hello", "<DIV> Hello</DIV><DIV>&nbsp;</DIV>"},
      {"a\r\n\r\nb\r\n", "<DIV> a</DIV><DIV>&nbsp;</DIV><DIV>b</DIV><DIV>&nbsp;</DIV>"},
      {"a   b", "<DIV> a&nbsp;&nbsp; b</DIV><DIV>&nbsp;</DIV>"},
      {"HTTP://x.org/a) b",
       "<DIV> <A href=\"HTTP://x.org/a\">HTTP://x.org/a</A>) b</DIV>"
       "<DIV>&nbsp;</DIV>"},
      {"http://x.org", "<DIV> http://x.org</DIV><DIV>&nbsp;</DIV>"},
      {"(www.x.org) awww.x.org",
       "<DIV> (<A href=\"http://www.x.org\">www.x.org</A>) awww.x.org"
       "</DIV><DIV>&nbsp;</DIV>"},
      {"<a@b.org> a.b@c.org",
       "<DIV> &lt;<A href=\"mailto:a@b.org\">a@b.org</A>> a.b@c.org</DIV>"
       "<DIV>&nbsp;</DIV>"},
      {"http://ann@x.org/ ",
       "<DIV> <A href=\"http://ann@x.org/\">http://ann@x.org/</A> </DIV>"
       "<DIV>&nbsp;</DIV>"},
      {"<script>x</script>", "<DIV> &lt;script>x&lt;/script></DIV><DIV>&nbsp;</DIV>"},
      {"<HTML>as it is</HTML>", "<HTML>as it is</HTML>"},
      {"", ""}};
  for (const auto& [from, to] : cases) EXPECT_STREQ(TextToHTMLBody(from), to);
}

TEST(HTMLToText, TakesMillionsOfTagsAsTheyCome) {
  // These pieces open something that is not closed, 150,000 times over for the comment sign. The
  // result isn't looked at; what counts is that the call returns soon.
  for (const char* piece : {"<!--", "<style", "&", "<", "<script>"}) {
    CString page;
    while (page.GetLength() < 600'000) page += piece;
    HTMLToText(page);
  }
}

// Whoever goes through the text anew for each of them is at it for minutes.
TEST(TextToHTML, TakesMillionsOfLinksAsTheyCome) {
  for (const char* piece : {"a@", "http://", "www.", "  ", "<", "a@b.c "}) {
    CString text;
    while (text.GetLength() < 600'000) text += piece;
    // No piece gets shorter by conversion, so a shorter result would mean that text was dropped.
    EXPECT_GE(TextToHTMLBody(text).GetLength(), 600'000) << piece;
  }
}

TEST(HTMLToText, KeepsWhatCanBeSaidInText) {
  // A break becomes two carriage returns and a line feed, while br with a slash gives nothing.
  // Unclosed tags and styles swallow the rest of the text.
  const Conversion cases[] = {{"a<br>b", "a\r\r\nb"},
                              {"x<P>y</p>z", "x\r\r\n\r\r\nyz"},
                              {"a<br/>b", "ab"},
                              {"&copy; 2001 &#169;!", "(C) 2001 !"},
                              {"&#1055;&#1088;&#1080;&#1074;&#1077;&#1090;", "Privet"},
                              {"a \r\n\t b &lt; c", "a b < c"},
                              {"a<STYLE>p {}</style><!-- <b> -->b<script>x</script>c", "abc"},
                              {"a<style>b<!--c", "ab"},
                              {"an end <without", "an end "}};
  for (const auto& [from, to] : cases) EXPECT_STREQ(HTMLToText(from), to);
  // Lines hold 69 characters. A word of 100 is cut into 69 and 31; where a space comes earlier, as
  // after 60 below, the break takes its place.
  EXPECT_EQ(HTMLToText(CString('x', 100)), CString('x', 69) + "\r\n" + CString('x', 31));
  EXPECT_EQ(HTMLToText(CString('x', 60) + " " + CString('y', 20)),
            CString('x', 60) + "\r\n" + CString('y', 20));
}

TEST(Lists, AreSplitAtAnySeparator) {
  CStringList items;
  // Spaces around an item are dropped, and the separator at the end makes no empty item.
  SplitList(" a@x.org; b@x.org ,c@x.org;", ";,", items);
  std::string all;
  while (!items.IsEmpty()) all += std::string(items.RemoveHead()) + "|";
  EXPECT_EQ(all, "a@x.org|b@x.org|c@x.org|");
}

}  // namespace
