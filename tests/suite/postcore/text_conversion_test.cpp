/*
 * Checks the ways between plain text and HTML, and the splitting of lists. Tables of pairs go
 * through TextToHTMLBody and HTMLToText and are compared to the letter, line ends and spaces
 * included, so a row fixes the layout as well as the content. Two tests feed at least 600,000
 * characters made of one repeated piece, which ends in reasonable time only if the work grows
 * evenly with the length.
 */
#include "suite/postcore/text/text_conversion.h"

#include "tests/suite/postcore/mailbox.h"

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
      {"http://x.org/?id=5&region=de&copy=2 R&amp;B",
       "<DIV> <A href=\"http://x.org/?id=5&amp;region=de&amp;copy=2\">"
       "http://x.org/?id=5&amp;region=de&amp;copy=2</A> R&amp;amp;B</DIV><DIV>&nbsp;</DIV>"},
      {"<HTML>as it is</HTML>", "<HTML>as it is</HTML>"},
      {"", ""}};
  for (const auto& [from, to] : cases) EXPECT_STREQ(TextToHTMLBody(from), to);
  EXPECT_STREQ(PlainTextToHTMLBody("<HTML>"), "<DIV> &lt;HTML></DIV><DIV>&nbsp;</DIV>");
}

TEST(HTMLToText, TakesMillionsOfTagsAsTheyCome) {
  for (const char* piece : {"<!--", "<style", "&", "<", "<script>", "<a b=\"", "<ul><li>a",
                            "<blockquote type=cite>a", "<div style=display:none>", "&#9731;"}) {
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
    EXPECT_GE(TextToHTMLBody(text).GetLength(), 600'000) << piece;
  }
}

TEST(HTMLToText, GivesTheLinesThatAPersonSees) {
  // Cells are parted by a tab, rows by a line end and paragraphs by a blank line; a break just
  // before a paragraph's end adds none. Only a blockquote of type cite gets marks, and its blank
  // lines have a mark without a space.
  const Conversion cases[] = {
      {"a<br>b<br/>c<BR clear=all>d", "a\r\nb\r\nc\r\nd"},
      {"x<P>y</p>z", "x\r\n\r\ny\r\n\r\nz"},
      {"<div>First line</div><div>Second</div><div><br></div><div>&nbsp;</div><div>Last</div>",
       "First line\r\nSecond\r\n\r\n\r\nLast"},
      {"<p>One</p>\r\n<p style='margin:0'>Two<br>\r\n</p><h2>Three</h2>",
       "One\r\n\r\nTwo\r\n\r\nThree"},
      {"<table><tr><td>Pens</td>\n<td>3</td><td>4.50</td></tr><tr><td><div>Ink</div></td></tr>"
       "<tr><td>All<td><td>9.50</table>Sum",
       "Pens\t3\t4.50\r\nInk\r\nAll\t\t9.50\r\nSum"},
      {"<p>Prices</p><table><tr><td><p>Pens</p></td><td><p>3</p></td></tr>"
       "<tr><td><p>Ink</p><p>blue or red</p></td><td><p>4</p></td></tr></table><p>Bob</p>",
       "Prices\r\n\r\nPens\t3\r\nInk\r\n\r\nblue or red\t4\r\n\r\nBob"},
      {"Take<ul><li>bread<li><p>salt</p></ul>then<ol><li>cut<li>eat</ol>",
       "Take\r\n\r\n- bread\r\n\r\n- salt\r\n\r\nthen\r\n\r\n1. cut\r\n2. eat"},
      {"Yes<blockquote type=cite>Will you?<br><br>Bob</blockquote>Ann",
       "Yes\r\n\r\n> Will you?\r\n>\r\n> Bob\r\n\r\nAnn"},
      {"<blockquote>moved</blockquote>", "moved"},
      {"<ul><li>a</li><li></li></ul>b", "- a\r\n\r\nb"},
      {"<pre>a  b\r\n c</pre>", "a  b\r\n c"},
      {"a<hr>b", "a\r\n----------------------------------------\r\nb"}};
  for (const auto& [from, to] : cases) EXPECT_STREQ(HTMLToText(from), to) << from;
  // The mark counts as part of the width: 60 + 1 + 8 = 69 characters would fit on a line, as the
  // check after this one shows, but with "> " they are 71. So the line breaks at the space, and
  // its second half gets a mark of its own.
  const CString quoted = "<blockquote type=cite>" + CString('x', 60) + " yyyyyyyy</blockquote>";
  EXPECT_EQ(HTMLToText(quoted), "> " + CString('x', 60) + "\r\n> yyyyyyyy");
  // A word longer than a line is cut, 69 + 31 = 100. Width 0 cuts nothing.
  EXPECT_EQ(HTMLToText(CString('x', 100)), CString('x', 69) + "\r\n" + CString('x', 31));
  EXPECT_EQ(HTMLToText(CString('x', 100), 0), CString('x', 100));
}

TEST(HTMLToText, ReadsWhatPagesAreFullOf) {
  // What isn't a known entity, such as "&B;", stays as it is, and so does a "<" with a space
  // behind it. Only a style hides text: display:none in a title hides nothing. A style element
  // that is never closed doesn't swallow the rest, so "b" remains, while an open comment does.
  const Conversion cases[] = {
      {"&copy; 2001 &#33;&#x21; caf&eacute; &AMP; R&B; a&nbsp;&nbsp;b",
       "(C) 2001 !! café & R&B; a  b"},
      {"&#1055;&#1088;&#1080;&#1074;&#1077;&#1090;", "Привет"},
      {"a \r\n\t b &lt; c < d", "a b < c < d"},
      {"<title>No</title>a<STYLE>p {}</style><!-- <b> -->b<script>if (a<b) '>'</script>c", "abc"},
      {"<div style='display: none'>Preview<div>of</div></div><a title=\"a > b\">See</a>", "See"},
      {"a<style>b<!--c", "ab"},
      {"an end <without", "an end"},
      // In an answer as text nothing begins a line of its own, as if the person had written it.
      {"<blockquote type=cite>a&#13;b&#10;c&#8232;d\u2029e\u0085f<pre>\fg\vh</pre></blockquote>",
       "> a b c d e f\r\n>\r\n>  g h"},
      {"<div title='display:none'>a</div>", "a"}};
  for (const auto& [from, to] : cases) EXPECT_STREQ(HTMLToText(from), to) << from;
}

TEST(HTMLToText, GivesTheAddressesBehindLinks) {
  constexpr int anyWidth = 0;
  const Conversion cases[] = {
      {"<a href=\"http://x.org/a?b=1&amp;c=2\">Read on</a> and on",
       "Read on <http://x.org/a?b=1&c=2> and on"},
      {"<a href='http://www.x.org/'>www.x.org</a>", "www.x.org"},
      {"<a href=mailto:bob@x.org>Bob</a>, <a href=mailto:bob@x.org>bob@x.org</a>",
       "Bob <bob@x.org>, bob@x.org"},
      {"<a href=#end>Down</a><a href='http://x.org'><img src=a.gif></a>", "Down"}};
  for (const auto& [from, to] : cases) EXPECT_STREQ(HTMLToText(from, anyWidth, TRUE), to) << from;
  // In one piece, else no program would find them.
  const CString address = "http://x.org/" + CString('x', 100);
  // The address has 13 + 100 = 113 characters against a width of 70, and may not be cut as the
  // long word above was.
  EXPECT_GE(HTMLToText("<a href='" + address + "'>Read on</a> and on", 70, TRUE).Find(address), 0);
}

TEST(Lists, AreSplitAtAnySeparator) {
  CStringList items;
  SplitList(" a@x.org; b@x.org ,c@x.org;", ";,", items);
  std::string all;
  while (!items.IsEmpty()) all += std::string(items.RemoveHead()) + "|";
  // Spaces around the items go, and the separator at the end makes no empty fourth item.
  EXPECT_EQ(all, "a@x.org|b@x.org|c@x.org|");
}

}  // namespace
