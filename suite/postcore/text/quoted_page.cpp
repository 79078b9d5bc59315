/*
 * Turns a page into a quotation that can stand between other pieces of HTML in a letter. quotePage
 * reads the page into a tree, and CQuotation builds a second tree from it: a div with a class name
 * numbered past those found in the page, filled with copies of the listed elements and attributes.
 * CQuotedStyle rewrites the sheets for that class and calls back here for the addresses and
 * anchors it meets. writeFrame then puts the div into a frame and writes it until it reads back
 * unchanged. When that fails, or the page can't be read, its text is quoted without the sheets.
 */
#include "suite/postcore/text/quoted_page.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/markup/names.h"
#include "platform/markup/style_tokens.h"
#include "platform/markup/tree.h"
#include "suite/postcore/text/quoted_style.h"
#include "suite/postcore/text/text_conversion.h"

namespace {

using platform::markup::isOneOf;
using platform::markup::Node;

// ---- What stays --------------------------------------------------------------------------------

// Of other elements only what they hold stays: forms, buttons, frames and whatever comes into use.
constexpr std::string_view elements[] = {
    "a",    "abbr", "acronym",  "address",    "area",       "article", "aside",  "b",
    "bdi",  "bdo",  "big",      "br",         "blockquote", "caption", "center", "cite",
    "code", "col",  "colgroup", "dd",         "del",        "dfn",     "dir",    "div",
    "dl",   "dt",   "em",       "figcaption", "figure",     "font",    "footer", "h1",
    "h2",   "h3",   "h4",       "h5",         "h6",         "header",  "hr",     "i",
    "img",  "ins",  "kbd",      "li",         "main",       "map",     "mark",   "menu",
    "nav",  "nobr", "ol",       "p",          "pre",        "q",       "rp",     "rt",
    "ruby", "s",    "samp",     "section",    "small",      "span",    "strike", "strong",
    "sub",  "sup",  "table",    "tbody",      "td",         "tfoot",   "th",     "thead",
    "time", "tr",   "tt",       "u",          "ul",         "var",     "wbr"};

// What they hold is no text that anybody reads.
constexpr std::string_view unread[] = {"head",   "iframe", "noembed",  "noframes",
                                       "script", "style",  "template", "title"};

// LimitAttribute passes their values unchanged, and TakeAttributes keeps them even when empty, as
// alt="" and a bare nowrap mean something without a value.
constexpr std::string_view attributes[] = {
    "align",   "alt",   "bgcolor", "border", "bordercolor", "cellpadding", "cellspacing",
    "char",    "cite",  "clear",   "color",  "colspan",     "coords",      "dir",
    "face",    "frame", "height",  "hspace", "lang",        "noshade",     "nowrap",
    "rowspan", "rules", "shape",   "size",   "span",        "start",       "summary",
    "title",   "type",  "valign",  "value",  "vspace",      "width"};

// ---- Addresses ---------------------------------------------------------------------------------

std::string schemeOf(std::string_view address) {
  // A colon counts only before the first slash, question mark or hash sign: "HTTP:x" gives "http",
  // while "a/b:c" gives nothing and so counts as relative.
  const std::size_t end = address.find_first_of(":/?#");
  return end != std::string_view::npos && address[end] == ':'
             ? platform::lowerCase(address.substr(0, end))
             : std::string();
}

// Browsers read over them.
std::string withoutControls(std::string_view address) {
  // Controls go from the middle, too: a scheme with a tab in it would look unknown here and still
  // work in the browser. Of blanks alone nothing is left, as npos + 1 is 0.
  std::string result(address);
  std::erase_if(result, [](unsigned char character) { return character < ' '; });
  result.erase(0, result.find_first_not_of(' '));
  return result.substr(0, result.find_last_not_of(' ') + 1);
}

// Where the addresses of a page begin that say only the rest.
class CAddressBase {
 public:
  CAddressBase() = default;
  explicit CAddressBase(const std::string& address) {
    const std::string scheme = schemeOf(address);
    // Without "//" find gives npos, and host wraps round to 1. The next line refuses that, as it
    // wants 7 for http and 8 for https; the three strings then stay empty, and Complete changes
    // nothing.
    const std::size_t host = address.find("//") + 2;
    if ((scheme != "http" && scheme != "https") || host != scheme.size() + 3) return;
    // The query goes first, as rfind below would take a slash in it for the end of the folder.
    const std::string place = address.substr(0, address.find_first_of("?#"));
    // A base that is a host alone has no slash here: path is then the length of place, the root is
    // all of it, and the folder gets the missing slash.
    const std::size_t path = std::min(place.find('/', host), place.size());
    m_strScheme = scheme + ":";
    m_strRoot = place.substr(0, path);
    m_strFolder = path == place.size() ? m_strRoot + "/" : place.substr(0, place.rfind('/') + 1);
  }
  std::string Complete(const std::string& address) const {
    if (m_strRoot.empty() || address.empty() || address[0] == '#' || !schemeOf(address).empty())
      return address;
    // Has to be asked before the single slash, which would match as well. With a base in the
    // folder /b/, "d.png" becomes /b/d.png behind the host and "/d.png" stays /d.png there; ".."
    // is not resolved.
    if (address.starts_with("//")) return m_strScheme + address;
    return (address[0] == '/' ? m_strRoot : m_strFolder) + address;
  }

 private:
  std::string m_strScheme, m_strRoot, m_strFolder;
};

// ---- The quotation -----------------------------------------------------------------------------

constexpr std::string_view stem = "quoted-";

// Collects the first class of an element when it is the stem with one to six digits, as
// "quoted-12". The first is enough, since CQuotation writes its name there and TakeAttributes puts
// the page's classes behind it. Six digits fit into the int of nextName.
void findQuotations(const Node& node, std::set<std::string>& names) {
  constexpr std::size_t mostDigits = 6;
  const std::string classes = node.attribute("class"), name = classes.substr(0, classes.find(' '));
  const std::string_view number = std::string_view(name).substr(std::min(stem.size(), name.size()));
  if (name.starts_with(stem) && !number.empty() && number.size() <= mostDigits &&
      number.find_first_not_of("0123456789") == std::string_view::npos)
    names.insert(name);
  for (const Node& child : node.children) findQuotations(child, names);
}

// Those in the page: it may be an answer itself.
std::set<std::string> findQuotations(const Node& page) {
  std::set<std::string> names;
  findQuotations(page, names);
  return names;
}

// Looks for the highest number, as the set is in the order of text, where "quoted-10" comes before
// "quoted-9". Both together give "quoted-11", an empty set "quoted-1".
std::string nextName(const std::set<std::string>& names) {
  int last = 0;
  for (const std::string& name : names) {
    int number = 0;
    std::from_chars(name.data() + stem.size(), name.data() + name.size(), number);
    last = std::max(last, number);
  }
  return std::string(stem) + std::to_string(last + 1);
}

// Looks at direct children only. The pointer leads into node.children and holds until that vector
// changes; null when there is no such child.
template <class AnyNode>  // that may be changed, or not
AnyNode* findChild(AnyNode& node, std::string_view tag) {
  const auto found = std::ranges::find(node.children, tag, &Node::tag);
  return found == node.children.end() ? nullptr : &*found;
}

// The constructor does all the work, and the getters hand over the results. The callbacks given to
// m_style hold this, so an object has to stay where it was made. The members are built in the
// order of their declaration: m_strName needs m_others, and m_style needs both.
class CQuotation {
 public:
  explicit CQuotation(const platform::markup::Tree& tree)
      : m_others(findQuotations(tree.page)),
        m_strName(nextName(m_others)),
        m_style(
            m_strName, m_others, [this](std::string_view address) { return LimitPicture(address); },
            [this](std::string_view id) { return OwnAnchor(id); }),
        m_body{"div", {}, {{"class", m_strName}}, {}} {
    const Node& page = tree.page;
    // The base has to be known before the first sheet or element is taken, as LimitPicture and
    // LimitLink complete addresses with it.
    if (const Node* const head = findChild(page, "head"))
      if (const Node* const base = findChild(*head, "base"))
        m_base = CAddressBase(withoutControls(base->attribute("href")));
    TakeSheets(page);
    if (const Node* const body = findChild(page, "body")) {
      TakeLookOfBody(*body);
      for (const Node& child : body->children) Take(child, m_body);
    }
    // In old pages tables take the colour of the body, which would be that of the letter.
    const bool mayHaveColor = !m_strSheets.empty() || !m_body.attribute("style").empty();
    // Stands ahead of the page's sheets: a rule of the page for "table" weighs the same once it is
    // rewritten, and of two such rules the later one wins.
    if (tree.isOldFashioned && mayHaveColor)
      m_strSheets = "." + m_strName + " table { color: inherit }\n" + m_strSheets;
  }

  const std::string& GetSheets() const { return m_strSheets; }
  Node& GetBody() { return m_body; }

 private:
  // Goes through the whole page, as sheets may stand in the body, too. They are joined in the
  // order of the page, which decides between rules of equal weight.
  void TakeSheets(const Node& node) {
    std::string text;
    if (node.tag == "style")
      for (const Node& child : node.children) text += child.text;
    if (!text.empty()) m_strSheets += m_style.LimitSheet(text, node.attribute("media"));
    for (const Node& child : node.children) TakeSheets(child);
  }

  void TakeLookOfBody(const Node& body) {
    TakeAttributes(body, m_body);
    // Other elements have these as styles only.
    std::string style;
    const auto add = [&](const std::string& declaration) {
      style += (style.empty() ? "" : "; ") + declaration;
    };
    const std::string ground = GetColor(body.attribute("bgcolor")),
                      color = GetColor(body.attribute("text"));
    if (!ground.empty()) add("background-color: " + ground);
    if (!color.empty()) add("color: " + color);
    const std::string picture = LimitPicture(body.attribute("background"));
    if (!picture.empty()) {
      const platform::markup::StyleToken address{
          platform::markup::StyleToken::Kind::address, picture, {}, 0, 0, 0};
      add("background-image: " + platform::markup::written(address));
    }
    // Comes last, so that the body's own style wins over its old attributes.
    if (!m_body.attribute("style").empty()) add(m_body.attribute("style"));
    if (!style.empty()) m_body.set("style", style);
    std::erase_if(m_body.attributes, [](const auto& each) { return each.first == "bgcolor"; });
  }

  // Only letters, digits and "#" get through, so that a value can't bring a second declaration
  // along. "ffeedd" becomes "#ffeedd", "red" stays, and "red; x" becomes empty.
  static std::string GetColor(const std::string& value) {
    const bool isNumber =
        value.size() == 6 && value.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
    const bool isPlain = std::ranges::all_of(
        value, [](unsigned char character) { return std::isalnum(character) || character == '#'; });
    return isPlain ? (isNumber ? "#" : "") + value : std::string();
  }

  // Fills copy with its children before it goes into parent, so no reference into a growing vector
  // is held. An element that isn't listed gives its place to its children: a form with two p in a
  // div leaves two p in the div.
  void Take(const Node& node, Node& parent) {
    if (node.tag.empty()) return void(parent.children.push_back(node));
    if (isOneOf(unread, node.tag)) return;
    const bool isOldPre = node.tag == "xmp" || node.tag == "plaintext" || node.tag == "listing";
    if (!isOldPre && !isOneOf(elements, node.tag)) {
      for (const Node& child : node.children) Take(child, parent);
      return;
    }
    Node copy{isOldPre ? "pre" : node.tag, {}, {}, {}};
    TakeAttributes(node, copy);
    for (const Node& child : node.children) Take(child, copy);
    const bool showsNothing =
        copy.tag == "img" && copy.attribute("src").empty() && copy.attribute("alt").empty();
    if (!showsNothing) parent.children.push_back(std::move(copy));
  }

  // The body's class "x" makes "quoted-1 x" of the name in m_body; replacing it would take away
  // the class on which the sheets rely. A refused value comes back empty and isn't set, unless the
  // attribute is a plain one.
  void TakeAttributes(const Node& node, Node& copy) {
    for (const auto& [name, value] : node.attributes) {
      const std::string limited = LimitAttribute(node.tag, name, value);
      const bool isPlain = isOneOf(attributes, name);
      if (name == "class" && !copy.attribute(name).empty())
        copy.set(name, copy.attribute(name) + " " + limited);
      else if (isPlain || !limited.empty())
        copy.set(name, limited);
    }
  }

  // What matches no case comes back empty and is thereby dropped, as onclick or srcset.
  std::string LimitAttribute(const std::string& tag, const std::string& name,
                             const std::string& value) const {
    const bool isLink = tag == "a" || tag == "area";
    if (name == "style") return m_style.LimitAttribute(value);
    if (name == "class" || isOneOf(attributes, name)) return value;
    if (name == "id" || (name == "name" && (tag == "a" || tag == "map"))) return OwnAnchor(value);
    if (name == "href" && isLink) return LimitLink(value);
    if (name == "usemap" && tag == "img")
      return value.starts_with('#') ? "#" + OwnAnchor(value.substr(1)) : std::string();
    const bool showsPicture =
        (name == "src" && tag == "img") ||
        (name == "background" && (tag == "table" || tag == "td" || tag == "th" || tag == "tr"));
    return showsPicture ? LimitPicture(value) : std::string();
  }

  // Nothing in the letter around the quotation may be meant.
  std::string OwnAnchor(std::string_view id) const {
    // Ids, links to them, maps and the "#" selectors of the sheets come through here and so still
    // match: "top" becomes "quoted-1_top". In an answer to that letter it is left alone, as
    // "quoted-1" is in m_others then, and prefixes don't pile up.
    const bool isOfOther = m_others.contains(std::string(id.substr(0, id.find('_'))));
    return id.empty() || isOfOther ? std::string(id) : m_strName + "_" + std::string(id);
  }

  std::string LimitLink(std::string_view value) const {
    constexpr std::string_view schemes[] = {"ftp", "http", "https", "mailto", "news", "tel"};
    // Completed first, since a relative address has no scheme: without a base it stays that way
    // and is refused below.
    const std::string address = m_base.Complete(withoutControls(value));
    if (address.starts_with('#')) return "#" + OwnAnchor(std::string_view(address).substr(1));
    return isOneOf(schemes, schemeOf(address)) ? address : std::string();
  }

  // Of the web, or one that came with the mail: its file has a number and lies beside the page.
  std::string LimitPicture(std::string_view value) const {
    std::string address = withoutControls(value);
    const std::size_t number = address.find_first_not_of("0123456789");
    const bool isOfMail = number > 0 && number < address.size() && address[number] == '-';
    // With the base in front, "12-photo.png" would lead to the web instead of the file beside the
    // page.
    if (!isOfMail) address = m_base.Complete(address);
    const std::string scheme = schemeOf(address);
    const bool isFile = scheme.empty() && address.find_first_of("\\/:") == std::string::npos;
    const bool isInside = platform::beginsIgnoringCase(address, "data:image/");
    return isFile || isInside || scheme == "http" || scheme == "https" || scheme == "cid"
               ? address
               : std::string();
  }

  const std::set<std::string> m_others;
  const std::string m_strName;
  CAddressBase m_base;
  const CQuotedStyle m_style;
  std::string m_strSheets;
  Node m_body;
};

// Clips what is drawn around its lines, up to the bar that marks an answer's quotation, and keeps
// beside nothing else. Only a wide page may go on to the right.
constexpr char frameStyle[] = "clear: both; display: flow-root; clip-path: inset(0 -9999px 0 -5px)";

// Elements may lie in each other in ways that no page can say. It is written when it reads back as
// what was written, so that no end tag can mean the frame.
std::optional<std::string> writeFrame(Node body, const std::string& beginning) {
  // Each turn reads the text back with the letter's own doctype and puts what the parser moved out
  // of the quotation at its end; the next turn shows whether it stays there. The first turn has
  // nothing to compare with, so two are the least. Without two equal texts in a row there is no
  // frame.
  constexpr int mostTries = 5;
  std::string last;
  for (int i = 0; i < mostTries; ++i) {
    Node frame{"div", {}, {{"style", frameStyle}}, {}};
    frame.children.push_back(std::move(body));
    const std::string text = platform::markup::written(frame);
    if (text == last) return text;
    last = text;
    auto read = platform::markup::readTree(beginning + "<body>" + text);
    Node* const page = read ? findChild(read->page, "body") : nullptr;
    // children[0] is the frame and its first child the quotation; begin() + 1 below relies on both
    // being there.
    if (!page || page->children.empty() || page->children[0].children.empty()) return std::nullopt;
    body = std::move(page->children[0].children[0]);
    // What has left it.
    for (Node* const place : {&page->children[0], page})
      std::move(place->children.begin() + 1, place->children.end(),
                std::back_inserter(body.children));
  }
  return std::nullopt;
}

std::string asText(const CString& page) {
  constexpr int anyWidth = 0;
  return "<DIV>" + std::string(PlainTextToHTMLBody(HTMLToText(page, anyWidth)).view()) + "</DIV>";
}

}  // namespace

// An old-fashioned page gets no doctype, so that the browser shows it in the mode for which it was
// written. Nothing here limits above and below.
CString quotePage(const CString& page, const CString& above, const CString& below) {
  const auto tree = platform::markup::readTree(platform::cleanUtf8(page.view()));
  const std::string beginning = tree && !tree->isOldFashioned ? "<!DOCTYPE html>" : "";
  std::string head =
      "<HTML><HEAD><META content=\"text/html; charset=utf-8\" http-equiv=Content-Type>";
  std::optional<std::string> frame;
  if (tree) {
    CQuotation quotation(*tree);
    frame = writeFrame(std::move(quotation.GetBody()), beginning);
    if (frame && !quotation.GetSheets().empty())
      head += "<STYLE>\n" + quotation.GetSheets() + "</STYLE>";
  }
  return CString(beginning + head + "</HEAD><BODY>") + above +
         CString(frame ? *frame : asText(page)) + below + "</BODY></HTML>";
}
