/*
 * Checks what quotePage makes of a mail's page when it is put into an answer between the words
 * above and below it. The helper quoted cuts the resulting letter into the style sheet in its head
 * and the block that stands for the body. Tables of input and expected output pin down how
 * selectors, declarations, attributes and addresses are rewritten, and what is dropped. A last
 * test feeds millions of characters of unclosed pieces and looks only at how the letter's body
 * begins.
 */
#include "suite/postcore/text/quoted_page.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

struct Parts {
  std::string sheets;
  std::string page;  // what stands for the body
};

// Goes from the first begin to the last end, so ends inside the piece don't cut it short: between
// "(" and ")" in "(a)(b)" it finds "a)(b". A missing mark gives an empty string. The end mark has
// to lie behind the begin mark, or the length wraps round.
std::string between(const std::string& text, const std::string& begin, const std::string& end) {
  const std::size_t from = text.find(begin), to = text.rfind(end);
  return from == std::string::npos || to == std::string::npos
             ? std::string()
             : text.substr(from + begin.size(), to - from - begin.size());
}

Parts quoted(const std::string& page) {
  const std::string letter(quotePage(CString(page), "<P>Above</P>", "<P>Below</P>").view());
  const std::string frame = between(letter, "<P>Above</P><div style=", "</div><P>Below</P></BODY>");
  // The first closing bracket ends the block's own tag, whose style is not compared. A letter
  // without a style element gives empty sheets too.
  return {between(letter, "<STYLE>\n", "</STYLE></HEAD>"), frame.substr(frame.find('>') + 1)};
}

}  // namespace

// A newsletter's own style is for the newsletter: an answer to it was black on black, or said the
// opposite of what was written.
TEST(QuotedPages, SayOnlyOfThemselvesHowTheyLook) {
  // Rules end up below the class of the block: html, body and :root become .quoted-1 itself, so
  // "html body.dark" turns into .quoted-1.dark, and #x becomes #quoted-1_x like the IDs in the
  // page. A comma or brace inside a quoted string splits nothing. A margin of -3px becomes 0px,
  // while the -5px of a background stays. Where no selector or no declaration remains, the whole
  // rule goes.
  const std::pair<const char*, const char*> sheets[] = {
      {"body, p { font-size: 0 }", ".quoted-1, .quoted-1 p { font-size: 0 }\n"},
      {"html body.dark > a:hover{color:red} html{color:red} :root p{color:red}",
       ".quoted-1.dark > a:hover { color: red }\n.quoted-1 { color: red }\n"
       ".quoted-1 p { color: red }\n"},
      {"@media only screen and (max-width:480px){td[title=\"a,b{\"], #x{width:100%!important}}",
       "@media only screen and (max-width:480px) {\n"
       ".quoted-1 td[title='a,b{'], .quoted-1 #quoted-1_x { width: 100%!important }\n}\n"},
      {"<!-- li:nth-child(2n + 1):not(.a){margin:0 auto -3px} -->",
       ".quoted-1 li:nth-child(2n + 1):not(.a) { margin: 0 auto 0px }\n"},
      {"p{background:#fff url(1-a.gif) -5px 0;width:calc(100% - 2px)}",
       ".quoted-1 p { background: #fff url('1-a.gif') -5px 0; width: calc(100% - 2px) }\n"},
      // What lies beside the page, and around it.
      {"body + p, body ~ *, html ~ p, :is(body *), p:not(body *), :has(p), *|p{color:red}", ""},
      {":read-only, p::before, :focus-within, ::selection, :nth-child(1 of body *){color:red}", ""},
      {"@import 'a.css'; @layer a{p{color:red}} @font-face{font-family:Arial;src:url(a)}"
       "@keyframes a{from{color:red}} @media{p{color:red}} @supports selector(p){p{color:red}}",
       ""},
      {"p{position:fixed;top:0;transform:none;content:'a';--a:1;color:var(--a);animation:a;"
       "border-image:url(a);display:run-in;box-shadow:0 0;color:expression(a);z-index:9}",
       ""},
      {"p{background:url(file:///C:/a.gif)} p{background:url(C:\\\\a.gif)} p{color:url(1-a.gif)}",
       ""},
      // What readers by hand took for something else.
      {".a{background:url(x\"y)} p{color:red} .b{background:url(x\"y)}",
       ".quoted-1 p { color: red }\n"},
      {"a{content:\"\f} p{color:red} \"}", ".quoted-1 p { color: red }\n"},
      {"p{color:red;} } div{color:red} {", ".quoted-1 p { color: red }\n"},
      {"p{color:red", ".quoted-1 p { color: red }\n"},
      {"p{font-family:'\\3c/style>'}", ".quoted-1 p { font-family: '\\3c /style\\3e ' }\n"}};
  for (const auto& [sheet, expected] : sheets) {
    const std::string page = "<!DOCTYPE html><style>" + std::string(sheet) + "</style>News";
    EXPECT_EQ(quoted(page).sheets, expected) << sheet;
  }
}

TEST(QuotedPages, AreWholeAndStayWhereTheyAre) {
  // The body's colours become a style of the block and its class joins quoted-1, but position:
  // fixed is dropped. IDs and names get the prefix quoted-1_ together with the links to them, so
  // these still meet.
  const std::pair<const char*, const char*> pages[] = {
      {"<body bgcolor=000000 text=white class=a style='margin:0;position:fixed'>News</body>",
       "<div class=\"quoted-1 a\" style=\"background-color: #000000; color: white; margin: 0\">News"
       "</div>"},
      // Lists add their words behind the end of a page, and pieces of a mail are pages of their
      // own.
      {"<html><body><p>One</p></body></html></div></td></table>Two<html><body text=red><pre>Three",
       "<div class=\"quoted-1\" style=\"color: red\"><p>One</p>Two<pre>Three</pre></div>"},
      // An answer to an answer.
      {"<div class='quoted-1 a'>News</div>",
       "<div class=\"quoted-2\"><div class=\"quoted-1 a\">News</div></div>"},
      // Written for one mail program only, and in the way of all others.
      {"<!--[if mso]><body class=x><![endif]--><body id=a>2 <3 <![if !mso]>News<![endif]>",
       "<div class=\"quoted-1\" id=\"quoted-1_a\">2 &lt;3 News</div>"},
      {"<a href=#a name=b>1</a><a href='java&#10;script:a'>2</a><a href=http://x.org "
       "target=a>3</a>",
       "<div class=\"quoted-1\"><a href=\"#quoted-1_a\" name=\"quoted-1_b\">1</a><a>2</a>"
       "<a href=\"http://x.org\">3</a></div>"},
      {"<base href=http://x.org/a/b><a href=c>1</a><img src=1-d.gif><img src=/e.gif>",
       "<div class=\"quoted-1\"><a href=\"http://x.org/a/c\">1</a><img src=\"1-d.gif\">"
       "<img src=\"http://x.org/e.gif\"></div>"},
      {"<img src=C:\\a.gif><img src=file:///a.gif><img src=cid:a onload=b name=body><form id=a>1"
       "<button popovertarget=a>2</button></form><textarea><style></textarea>",
       "<div class=\"quoted-1\"><img src=\"cid:a\">12&lt;style&gt;</div>"},
      {"<meta http-equiv=refresh content=0><script>a</script><iframe "
       "src=a></iframe><plaintext></div>",
       "<div class=\"quoted-1\"><pre>&lt;/div&gt;</pre></div>"}};
  for (const auto& [page, expected] : pages) EXPECT_EQ(quoted(page).page, expected) << page;
  // The page has a quoted-1 already, so the new block is quoted-2. The rule for .quoted-1 stays as
  // it is, because that block lies in the page; .quoted-7 doesn't, and is treated like any other
  // class. Unlike the pages of the sheets above this one has no doctype, and its sheet begins with
  // a rule that lets tables take over the colour around them.
  EXPECT_EQ(
      quoted("<style>.quoted-1 p, .quoted-7 p{color:red} p{color:blue}</style>"
             "<div class=quoted-1>News</div>")
          .sheets,
      ".quoted-2 table { color: inherit }\n.quoted-1 p, .quoted-2 .quoted-7 p { color: red }\n"
      ".quoted-2 p { color: blue }\n");
}

TEST(QuotedPages, TakeMillionsOfTagsAsTheyCome) {
  for (const char* const piece : {"<!--", "<a x=\"", "<style>@media{", "<style>a{b:c", "<body ",
                                  "<div>", "<style>a,", "<table><td>"}) {
    // A piece of five characters comes 400,000 times. No time is measured: work that grows with
    // the square of the length shows in a test that doesn't come to an end.
    std::string page;
    while (page.size() < 2'000'000) page += piece;
    const CString letter = quotePage(CString(page), "Above", "Below");
    EXPECT_GE(letter.Find("<BODY>Above<"), 0) << piece;
  }
}
