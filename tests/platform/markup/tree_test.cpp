/*
 * Turns pages into trees and checks them in three ways. Trees are written out and read again,
 * which must change nothing. The pictures in a tree are compared with those found by going through
 * the tokens alone, so that both readers agree on what is a tag and what is text. Last come pages
 * so large or deep that reading them must be cut short.
 */
#include "platform/markup/tree.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "platform/markup/character_references.h"
#include "platform/markup/tokens.h"

using platform::markup::Node;
using platform::markup::Token;

namespace {

// Relies on the body being the last child of the page. A page without a tree gives "(nothing)",
// which no expected text equals.
std::string bodyOf(const std::string& html) {
  const auto tree = platform::markup::readTree(html);
  return tree ? written(tree->page.children.back()) : "(nothing)";
}

// Adds a node before its children, so the addresses come in the order of the page, as the tokens
// give them.
std::string picturesOf(const Node& node) {
  std::string result = node.tag == "img" ? node.attribute("src") + " " : "";
  for (const Node& child : node.children) result += picturesOf(child);
  return result;
}

std::string picturesInTokensOf(const std::string& html) {
  std::string result;
  platform::markup::TokenReader reader(html);
  while (reader.next()) {
    const Token& token = reader.token();
    if (token.kind != Token::Kind::start || token.name != "img") continue;
    // Finds the first src, the one that counts when a tag has two: <img src=f src=g> is f. Its
    // value still has its character references, so it is decoded before it can equal the tree's.
    const auto source =
        std::ranges::find(token.attributes, "src", &platform::markup::TokenAttribute::name);
    if (source != token.attributes.end()) result += platform::markup::decoded(source->value) + " ";
  }
  return result;
}

}  // namespace

TEST(Markup, IsWrittenSoThatItReadsBackAsTheSame) {
  const std::pair<const char*, const char*> pages[] = {
      {"a<br>b &lt;i> &amp;amp; \"c\"", "<body>a<br>b &lt;i&gt; &amp;amp; &quot;c&quot;</body>"},
      {"<p a=b=\">x<style>y</style>z", "<body><p a=\"b=&quot;\">xz</p></body>"},
      {"<P TITLE='\"<b>'>a<p>b</div>", "<body><p title=\"&quot;&lt;b&gt;\">a</p><p>b</p></body>"},
      {"<pre>\n\na</pre>", "<body><pre>\n\na</pre></body>"},
      {"<b>a<p>b</b>c", "<body><b>a</b><p><b>b</b>c</p></body>"},
      {"<table><td>a</table>", "<body><table><tbody><tr><td>a</td></tr></tbody></table></body>"},
      {"<svg><title>a</title><g><p>b", "<body><p>b</p></body>"},
      {"<body>a</body><p>b</p></html><body class=c>d", "<body class=\"c\">a<p>b</p>d</body>"},
      {"a<script>b</script><xmp><i></xmp><!-- c -->", "<body>a</body>"}};
  for (const auto& [html, expected] : pages) {
    EXPECT_EQ(bodyOf(html), expected) << html;
    // The expected text must come back unchanged, which shows that nothing is escaped twice or
    // lost on a second reading.
    EXPECT_EQ(bodyOf(expected), expected);
  }
}

// Else one of them would pass over what the other one shows.
TEST(Markup, HasTheSamePicturesForThoseWhoReadOnlyItsTags) {
  // In HTML a style holds text, but within svg it holds tags: of <svg><style><img
  // src=a></style></svg><style><img src=b></style> only a is a picture. The token reader must
  // therefore know where it is in the page, without a tree to tell it.
  const char* const pages[] = {
      "<img src=a><IMG alt='<img src=b>' SRC = \"c&amp;d\"><img/src=e/><img src=f src=g>",
      "<p a=b=\"><img src=a>\"><p \"=\"><img src=b>",
      "<!--><img src=a>--><!---><img src=b>--><!-- --!><img src=c><!-- > <img src=d> --><img "
      "src=e>",
      "<!a \"><img src=a>\"><?b <img src=b>></3 <img src=c>></><img src=d>",
      "<style><img src=a></styles></style ><img src=b><STYLE></sTyle/><img src=c>",
      "<script>'<img src=a>'</script><textarea><img src=b></textarea><title><img src=c></title>",
      "<iframe><img src=a></iframe><noframes><img src=b></noframes><xmp><img src=c></xmp>",
      "<svg><style><img src=a></style></svg><style><img src=b></style>",
      "<svg><style><!--</style><p><img src=a>--><img src=b>",
      "<svg><p><style><!--</style><img src=a>-->",
      "<svg><foreignObject><style><!--</style><img src=a>--></foreignObject></svg>",
      "<svg><desc><style><!--</style><img src=a>--></desc><style><!--</style>--><img src=b>",
      "<svg><![CDATA[ > <!-- ]]><p><img src=a> -->",
      "<![CDATA[ > <!-- ]]><p><img src=a> --><img src=b>",
      "<math><mi><style><!--</style><img src=a>--></mi></math>",
      "<svg/><style><img src=a></style><img src=b>",
      "<svg><g/><title><style><!--</style><img src=a>--></title>"};
  for (const std::string html : pages) {
    const auto tree = platform::markup::readTree(html);
    ASSERT_TRUE(tree);
    EXPECT_EQ(picturesInTokensOf(html), picturesOf(tree->page)) << html;
  }
}

// Each of these would take the library hours, or all memory.
TEST(Markup, ThatIsMadeToTakeHoursIsGivenUp) {
  std::string different;
  // No two of these tags have the same attribute, so the rule that keeps at most three equal
  // formatting elements drops none of them, and each new paragraph would have to open them all
  // again.
  for (int i = 0; i < 20'000; ++i) different += "<b a=" + std::to_string(i) + ">";
  for (const std::string piece : {"<div>", "<p></x>"}) {
    std::string html = different;
    while (html.size() < 3'000'000) html += piece;
    // The result is ignored: the test is that the call returns.
    platform::markup::readTree(html);
  }
  std::string deep;
  for (int i = 0; i < 2000; ++i) deep += "<div>";
  // Depth alone must not cost the text: it still has to stand between two tags, and bodyOf would
  // say "(nothing)" if there were no tree.
  EXPECT_THAT(bodyOf(deep + "The end"), testing::HasSubstr(">The end<"));
}
