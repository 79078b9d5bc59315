/*
 * Reduces the styles of a page to what may hold within its quotation. A sheet or a style attribute
 * is read into tokens, and the result is written anew from those that the lists here allow.
 * LimitAttribute needs CDeclarations alone; LimitSheet goes through CRules, which lets CSelector
 * put selectors below the quotation's class and CDeclarations limit what stands in the brackets.
 * They all read through CTokens, a window into a vector that has to outlive it. An empty result
 * means that nothing is left, and the selector, rule or sheet around it is then dropped.
 */
#include "suite/postcore/text/quoted_style.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "platform/kernel/letters.h"
#include "platform/markup/names.h"
#include "platform/markup/style_tokens.h"

namespace {

using platform::markup::isOneOf;
using platform::markup::StyleToken;
using Kind = StyleToken::Kind;

// Some tokens of a sheet, one after the other.
class CTokens {
 public:
  // Keeps a reference to the tokens and two places, so a copy is cheap and moves on without moving
  // the original.
  CTokens(const std::vector<StyleToken>& all, std::size_t begin, std::size_t end)
      : m_all(all), m_place(begin), m_end(end) {}

  bool IsAtEnd() const { return m_place >= m_end; }
  // At the end this is m_none, whose kind is broken and whose text is empty, so callers may ask
  // for a kind or a sign without asking for the end first. The place may go beyond m_end, which is
  // why IsAtEnd doesn't ask for equality.
  const StyleToken& Get() const { return IsAtEnd() ? m_none : m_all[m_place]; }
  const StyleToken& Take() {
    const StyleToken& token = Get();
    ++m_place;
    return token;
  }
  void SkipBlanks() {
    while (!IsAtEnd() && Get().kind == Kind::blank) ++m_place;
  }
  // What stands in the brackets that begin here; the place is behind them then.
  CTokens TakeBlock() {
    // To be called only at a token that opens, as partner is the place of its closing bracket.
    // With "(" at 4 and ")" at 6 the content is token 5, and the place becomes 7. A partner beyond
    // the window is cut to m_end, so that the content can't reach outside of it.
    const std::size_t end = std::min(Get().partner, m_end);
    const CTokens content(m_all, m_place + 1, end);
    m_place = end + 1;
    return content;
  }
  // Up to one of these signs outside of brackets, which is taken, too.
  CTokens TakeTo(std::string_view signs, char* found = nullptr) {
    // Inner brackets are passed as one: in "a: f(x;y); b" the second semicolon ends the piece. The
    // sign is passed over, but "{" stays where it is when the caller asks for found, since
    // TakeBlock has to begin there. found is 0 when the window ended first.
    const std::size_t begin = m_place;
    while (!IsAtEnd() && !IsOneOf(signs)) Get().opens() ? void(TakeBlock()) : void(++m_place);
    if (found) *found = IsAtEnd() ? '\0' : Get().text[0];
    const std::size_t end = std::min(m_place, m_end);
    m_place = end + (found && *found == '{' ? 0 : 1);
    return {m_all, begin, end};
  }
  // Whether its brackets are closed.
  bool IsWhole() const {
    // Equal counts wouldn't do: in "a) (b" the depth falls to -1 at the first bracket, the loop
    // stops, and the answer is no. A bracket whose partner lies beyond the window is refused at
    // once.
    int depth = 0;
    for (std::size_t i = m_place; i < m_end && depth >= 0; ++i) {
      if (m_all[i].opens() && m_all[i].partner >= m_end) return false;
      depth += m_all[i].opens() ? 1 : m_all[i].is(')') || m_all[i].is(']') ? -1 : 0;
    }
    return depth == 0;
  }

 private:
  bool IsOneOf(std::string_view signs) const {
    return Get().kind == Kind::sign && signs.find(Get().text[0]) != std::string_view::npos;
  }

  static inline const StyleToken m_none{Kind::broken, {}, {}, 0, 0, 0};
  const std::vector<StyleToken>& m_all;
  std::size_t m_place;
  std::size_t m_end;
};

// ---- Declarations ------------------------------------------------------------------------------

// How an element looks. Nothing that puts it elsewhere, draws outside of it or makes text of its
// own.
constexpr std::string_view lookOfText[] = {
    "clear", "color", "direction", "display", "empty-cells", "float", "font", "font-family",
    "font-size", "font-stretch", "font-style", "font-variant", "font-weight", "hyphens",
    "line-height", "list-style-position", "list-style-type", "object-fit", "opacity", "overflow",
    "overflow-wrap", "overflow-x", "overflow-y", "table-layout", "caption-side", "clip-path",
    "box-sizing", "text-align", "text-decoration", "text-decoration-color", "text-decoration-line",
    "text-decoration-style", "text-overflow", "text-transform", "unicode-bidi", "vertical-align",
    "visibility", "white-space", "word-break", "word-wrap",
    // Of boxes beside each other.
    "align-content", "align-items", "align-self", "flex", "flex-basis", "flex-direction",
    "flex-grow", "flex-shrink", "flex-wrap", "gap", "justify-content",
    // Which some mail programs need for the look that others show anyway.
    "mso-line-height-rule", "mso-padding-alt", "mso-table-lspace", "mso-table-rspace",
    "-ms-text-size-adjust", "-webkit-text-size-adjust", "text-size-adjust"};
// Among the known properties mayCall allows calculations for these alone. Their results aren't
// known here, and that of a margin could be less than zero, past the check in LimitValue.
constexpr std::string_view sizes[] = {"height",     "max-height", "max-width",
                                      "min-height", "min-width",  "width"};
// These may hold a picture, by address or as a gradient. In other properties either one drops the
// declaration.
constexpr std::string_view backgrounds[] = {
    "background",          "background-color",      "background-image",
    "background-position", "background-position-x", "background-position-y",
    "background-repeat",   "background-size",       "list-style",
    "list-style-image"};
// These move only what is inside.
constexpr std::string_view mayBeNegative[] = {
    "background", "background-position", "background-position-x", "background-position-y",
    "clip-path",  "text-indent",         "letter-spacing",        "word-spacing"};
// LimitValue looks up each name in the value, and one that isn't listed, as "contents", drops the
// declaration.
constexpr std::string_view displays[] = {
    "block", "flow-root", "flex", "inherit", "initial", "inline", "inline-block", "inline-flex",
    "inline-table", "list-item", "none", "table", "table-caption", "table-cell", "table-column",
    "table-column-group", "table-footer-group", "table-header-group", "table-row",
    "table-row-group",
    // Behind "!".
    "important"};
constexpr std::string_view colors[] = {"hsl", "hsla", "rgb", "rgba"};
constexpr std::string_view calculations[] = {"calc", "clamp", "max", "min"};
constexpr std::string_view gradients[] = {"linear-gradient", "radial-gradient",
                                          "repeating-linear-gradient", "repeating-radial-gradient"};

// The prefixes cover names such as "border-top-color"; border-image is excepted, as it can be
// drawn outside of the border. mayBeNegative has to be asked, too, since text-indent,
// letter-spacing and word-spacing stand only there.
bool isKnown(const std::string& property) {
  const bool isOfBorder = property.starts_with("border") && !property.starts_with("border-image");
  return isOfBorder || property.starts_with("padding") || property.starts_with("margin") ||
         isOneOf(lookOfText, property) || isOneOf(sizes, property) ||
         isOneOf(backgrounds, property) || isOneOf(mayBeNegative, property);
}

// A function that is in none of the lists, as var or attr, is refused for every property.
bool mayCall(const std::string& property, const std::string& function) {
  return isOneOf(colors, function) || (property == "clip-path" && function == "inset") ||
         (isOneOf(sizes, property) && isOneOf(calculations, function)) ||
         (isOneOf(backgrounds, property) && isOneOf(gradients, function));
}

// Limits what stands in a style attribute or in the brackets of a rule. It keeps only a reference
// to the callback, which has to outlive it.
class CDeclarations {
 public:
  explicit CDeclarations(const CQuotedStyle::CChange& address) : m_address(address) {}

  std::string Limit(CTokens tokens) const {
    std::string result;
    while (!tokens.IsAtEnd()) {
      // "COLOR : red; position: fixed; x" gives "color: red": position isn't known, x has no
      // colon, and after each the reading goes on behind the next semicolon.
      CTokens declaration = tokens.TakeTo(";");
      declaration.SkipBlanks();
      const StyleToken& name = declaration.Take();
      declaration.SkipBlanks();
      if (name.kind != Kind::name || !declaration.Take().is(':')) continue;
      const std::string property = platform::lowerCase(name.text);
      const auto value = isKnown(property) ? LimitValue(property, declaration) : std::nullopt;
      if (value) result += (result.empty() ? "" : "; ") + property + ": " + *value;
    }
    return result;
  }

 private:
  std::optional<std::string> LimitValue(const std::string& property, CTokens value) const {
    value.SkipBlanks();
    // An open bracket would swallow whatever is written behind this value.
    if (value.IsAtEnd() || !value.IsWhole()) return std::nullopt;
    std::string result;
    while (!value.IsAtEnd()) {
      // A copy, as its text may be changed before it is written. A token that may not stand here
      // drops the whole declaration, since the rest could mean something else without it. What a
      // function holds comes through this loop as well.
      StyleToken token = value.Take();
      switch (token.kind) {
        case Kind::name:
          if (property == "display" && !isOneOf(displays, platform::lowerCase(token.text)))
            return std::nullopt;
          break;
        case Kind::function:
          if (!mayCall(property, platform::lowerCase(token.text))) return std::nullopt;
          break;
        case Kind::address:
          // The callback may change the address; an empty answer means that it is refused.
          token.text = isOneOf(backgrounds, property) ? m_address(token.text) : std::string();
          if (token.text.empty()) return std::nullopt;
          break;
        case Kind::number:
          // Of "margin: 5px -20px" the second number becomes 0, as a margin below zero could pull
          // the element out of the quotation.
          if (token.text[0] == '-' && !isOneOf(mayBeNegative, property)) token.text = "0";
          break;
        case Kind::sign:
          // A curly bracket or "<" isn't among these, as it could end the rule or the sheet into
          // which the value is written.
          if (std::string_view(",/()!+-*").find(token.text[0]) == std::string_view::npos)
            return std::nullopt;
          break;
        case Kind::rule:
        case Kind::broken:
          return std::nullopt;
        default:
          break;
      }
      result += platform::markup::written(token);
    }
    return result.substr(0, result.find_last_not_of(' ') + 1);
  }

  const CQuotedStyle::CChange& m_address;
};

// ---- Selectors ---------------------------------------------------------------------------------

constexpr std::string_view states[] = {"active",     "first-child",  "first-of-type", "focus",
                                       "hover",      "last-child",   "last-of-type",  "link",
                                       "only-child", "only-of-type", "visited"};
constexpr std::string_view positions[] = {"nth-child", "nth-last-child", "nth-last-of-type",
                                          "nth-of-type"};

// What a selector says of one element, and how that lies to the one before it.
struct TElement {
  std::string m_strTag;   // in lower case
  std::string m_strRest;  // classes and the like
  // A blank for anywhere below, otherwise ">", "+" or "~". The first element of a selector has the
  // blank.
  char m_chRelation = ' ';
};

// Rewrites one selector, already split off at the commas, so that it matches within the quotation.
// The name, the set and the callback are references and have to outlive it.
class CSelector {
 public:
  CSelector(const std::string& name, const std::set<std::string>& others,
            const CQuotedStyle::CChange& anchor)
      : m_strName(name), m_others(others), m_anchor(anchor) {}

  // Empty when it can't be limited.
  std::string Limit(CTokens tokens) const {
    std::vector<TElement> elements;
    tokens.SkipBlanks();
    // The relation is read behind one element and belongs to the next: "ul > li a" gives ul with a
    // blank, li with ">" and a with a blank.
    for (char relation = ' '; !tokens.IsAtEnd(); relation = TakeRelation(tokens)) {
      auto element = TakeElement(tokens);
      if (!element) return {};
      element->m_chRelation = relation;
      elements.push_back(std::move(*element));
      // Happens when a selector begins with a relation or has two of them in a row.
      if (elements.back().m_strTag.empty() && elements.back().m_strRest.empty()) return {};
    }
    return elements.empty() ? std::string() : Write(std::move(elements));
  }

 private:
  // Blanks at the end are none.
  static char TakeRelation(CTokens& tokens) {
    tokens.SkipBlanks();
    const StyleToken& token = tokens.Get();
    if (!token.is('>') && !token.is('+') && !token.is('~')) return ' ';
    tokens.Take();
    tokens.SkipBlanks();
    return token.text[0];
  }

  std::optional<TElement> TakeElement(CTokens& tokens) const {
    TElement element;
    if (tokens.Get().kind == Kind::name || tokens.Get().is('*'))
      element.m_strTag = platform::lowerCase(platform::markup::written(tokens.Take()));
    while (!tokens.IsAtEnd()) {
      const StyleToken& token = tokens.Get();
      if (token.kind == Kind::blank || token.is('>') || token.is('+') || token.is('~')) break;
      const auto part = TakePart(tokens);
      // Without the part the selector would match more than the page meant, so all of it is
      // refused.
      if (!part) return std::nullopt;
      element.m_strRest += *part;
    }
    // In a page it can be nothing else.
    if (element.m_strTag.empty() && element.m_strRest == ":root") element = {"html", {}};
    return element;
  }

  std::optional<std::string> TakePart(CTokens& tokens) const {
    if (tokens.Get().is('[')) return WriteCondition(tokens.TakeBlock());
    StyleToken token = tokens.Take();
    // Gets the same new id as the elements of the page. The token becomes a name because the sign
    // is written here.
    if (token.kind == Kind::hash) {
      token.kind = Kind::name;
      token.text = m_anchor(token.text);
      return "#" + platform::markup::written(token);
    }
    const bool isClass = token.is('.');
    if ((!isClass && !token.is(':')) || tokens.IsAtEnd()) return std::nullopt;
    if (tokens.Get().kind == Kind::function) return isClass ? std::nullopt : TakeFunction(tokens);
    // In "::before" a second colon stands here, which is no name, and ":before" isn't among the
    // states: both are refused, as they would make boxes of their own.
    const StyleToken& name = tokens.Take();
    if (name.kind != Kind::name) return std::nullopt;
    if (isClass) return "." + platform::markup::written(name);
    if (name.isName("root")) return ":root";
    const std::string state = platform::lowerCase(name.text);
    return isOneOf(states, state) ? std::optional(":" + state) : std::nullopt;
  }

  std::optional<std::string> TakeFunction(CTokens& tokens) const {
    const std::string name = platform::lowerCase(tokens.Get().text);
    CTokens content = tokens.TakeBlock();
    content.SkipBlanks();
    // One element without relations may stand in the brackets: TakeElement stops at a blank or a
    // relation, and anything left behind it refuses the whole. So do html and body, which the
    // quotation doesn't have: ":not(body)" would match everything in it. "(" in the rest means a
    // further function, which isn't let in.
    if (name == "not") {
      const auto element = TakeElement(content);
      content.SkipBlanks();
      const bool isPlain = element && content.IsAtEnd() && element->m_strTag != "html" &&
                           element->m_strTag != "body" &&
                           element->m_strRest.find("(") == std::string::npos;
      const std::string text = isPlain ? element->m_strTag + element->m_strRest : std::string();
      return text.empty() ? std::nullopt : std::optional(":not(" + text + ")");
    }
    if (!isOneOf(positions, name)) return std::nullopt;
    return WriteAll(content, "+-", ":" + name + "(", ")");
  }

  // "[class~='a']"
  static std::optional<std::string> WriteCondition(CTokens content) {
    return WriteAll(content, "=~|^$*", "[", "]");
  }

  static std::optional<std::string> WriteAll(CTokens content, std::string_view signs,
                                             std::string result, const char* end) {
    // The brackets around the result are those of the caller. Neither list of signs holds a
    // bracket and functions are refused, so no further one gets in.
    while (!content.IsAtEnd()) {
      const StyleToken& token = content.Take();
      const bool isSign =
          token.kind == Kind::sign && signs.find(token.text[0]) != std::string_view::npos;
      if (!isSign && token.kind != Kind::name && token.kind != Kind::text &&
          token.kind != Kind::number && token.kind != Kind::blank)
        return std::nullopt;
      result += platform::markup::written(token);
    }
    return result + end;
  }

  // The element around the quotation stands for the page's body.
  std::string Write(std::vector<TElement> elements) const {
    // "p" becomes ".quoted-1 p", "html > body.x p" becomes ".quoted-1.x p", and "html" alone
    // becomes ".quoted-1". Limit calls this with at least one element, on which elements[0]
    // relies.
    std::string result = "." + m_strName;
    const auto isPlainRoot = [](const TElement& element) {
      return element.m_strTag == "html" && element.m_strRest.empty();
    };
    const auto body = std::ranges::find(elements, "body", &TElement::m_strTag);
    if (body != elements.end()) {
      // In "html.x body" the rule depends on a class of html, which isn't kept; "div body" could
      // match nothing anyway.
      if (!std::all_of(elements.begin(), body, isPlainRoot)) return {};
      result += body->m_strRest;
      elements.erase(elements.begin(), body + 1);
    } else if (isPlainRoot(elements[0])) {
      elements.erase(elements.begin());
    } else if (IsOfOtherQuotation(elements[0])) {
      // The rules of an older quotation keep its name in place of the new one, so ".quoted-1 p"
      // stays as it is and selectors don't grow with each answer.
      result = elements[0].m_strRest;
      elements.erase(elements.begin());
    }
    // Beside the quotation lies what the person writes.
    if (!elements.empty() && elements[0].m_chRelation != ' ' && elements[0].m_chRelation != '>')
      return {};
    for (const TElement& element : elements) {
      // A second one behind the first, as in "body body p", has no counterpart in the quotation.
      if (element.m_strTag == "html" || element.m_strTag == "body") return {};
      result += element.m_chRelation == ' ' ? std::string(" ")
                                            : std::string(" ") + element.m_chRelation + " ";
      result += element.m_strTag + element.m_strRest;
    }
    return result;
  }

  // The page may be an answer itself.
  bool IsOfOtherQuotation(const TElement& element) const {
    // In ".quoted-1.x" the next sign is found at 9, and the 8 characters from 1 on are "quoted-1".
    // When there is none, the count is large enough to take all the rest.
    const std::string& rest = element.m_strRest;
    return element.m_strTag.empty() && rest.starts_with('.') &&
           m_others.contains(rest.substr(1, rest.find_first_of(".#[:", 1) - 1));
  }

  const std::string& m_strName;
  const std::set<std::string>& m_others;
  const CQuotedStyle::CChange& m_anchor;
};

// ---- Sheets ------------------------------------------------------------------------------------

// Of "@media" or "@supports"; empty when there is more in it than names and sizes.
std::string limitCondition(CTokens tokens) {
  // "screen and (max-width: 600px)" passes, while a function, an address or a sign such as "<"
  // gives nothing. An empty condition gives nothing, too, so a caller that wants to tell the two
  // apart has to look at the tokens.
  std::string result;
  tokens.SkipBlanks();
  if (!tokens.IsWhole()) return {};
  while (!tokens.IsAtEnd()) {
    const StyleToken& token = tokens.Take();
    const bool isSign = token.kind == Kind::sign &&
                        std::string_view("(),:/").find(token.text[0]) != std::string_view::npos;
    if (!isSign && token.kind != Kind::name && token.kind != Kind::number &&
        token.kind != Kind::blank)
      return {};
    result += platform::markup::written(token);
  }
  return result.substr(0, result.find_last_not_of(' ') + 1);
}

class CRules {
 public:
  CRules(const CSelector& selector, const CDeclarations& declarations)
      : m_selector(selector), m_declarations(declarations) {}

  std::string Limit(CTokens tokens, int depth = 0) const {
    std::string result;
    // Both methods take at least one token even when they drop what they read, so the loop comes
    // to its end.
    for (tokens.SkipBlanks(); !tokens.IsAtEnd(); tokens.SkipBlanks())
      result += tokens.Get().kind == Kind::rule ? TakeCondition(tokens, depth) : TakeRule(tokens);
    return result;
  }

 private:
  // The others hold for the whole letter, as "@font-face", or bring sheets that nobody has seen.
  std::string TakeCondition(CTokens& tokens, int depth) const {
    // Conditions at depth 0, 1 and 2 are kept, and a fourth within them is dropped, which also
    // bounds the recursion.
    constexpr int deepest = 3;
    const std::string name = platform::lowerCase(tokens.Take().text);
    char end = '\0';
    const CTokens head = tokens.TakeTo("{;", &end);
    if (end != '{') return {};
    // Taken before the name is judged. Otherwise what stands in the brackets of a refused
    // "@keyframes" would be read next as rules of the sheet itself.
    const CTokens content = tokens.TakeBlock();
    if ((name != "media" && name != "supports") || depth >= deepest) return {};
    const std::string condition = limitCondition(head);
    const std::string rules = condition.empty() ? std::string() : Limit(content, depth + 1);
    return rules.empty() ? rules : "@" + name + " " + condition + " {\n" + rules + "}\n";
  }

  std::string TakeRule(CTokens& tokens) const {
    char end = '\0';
    CTokens head = tokens.TakeTo("{", &end);
    if (end != '{') return {};
    // The brackets have to be passed in any case, and when no declaration is left the selectors
    // needn't be read.
    const std::string declarations = m_declarations.Limit(tokens.TakeBlock());
    std::string selectors;
    while (!declarations.empty() && !head.IsAtEnd()) {
      // A refused selector takes only itself away: "p, div body { color: red }" becomes ".quoted-1
      // p { color: red }".
      const std::string selector = m_selector.Limit(head.TakeTo(","));
      if (!selector.empty()) selectors += (selectors.empty() ? "" : ", ") + selector;
    }
    return selectors.empty() ? selectors : selectors + " { " + declarations + " }\n";
  }

  const CSelector& m_selector;
  const CDeclarations& m_declarations;
};

// Not for a temporary vector, as the window only refers to it.
CTokens allOf(const std::vector<StyleToken>& tokens) { return {tokens, 0, tokens.size()}; }

}  // namespace

// Needs neither the name nor selectors, as such a style holds for its own element.
std::string CQuotedStyle::LimitAttribute(std::string_view style) const {
  const std::vector<StyleToken> tokens = platform::markup::readStyle(style);
  return CDeclarations(m_address).Limit(allOf(tokens));
}

// The caller joins the sheets of several elements into one, so each has to carry its media along:
// "print" puts "@media print" around the rules.
std::string CQuotedStyle::LimitSheet(std::string_view sheet, std::string_view media) const {
  const std::vector<StyleToken> tokens = platform::markup::readStyle(sheet),
                                places = platform::markup::readStyle(media);
  // Empty without media as well as for refused media. Below, places tells them apart: the first
  // leaves the rules as they are, the second drops them.
  const std::string condition = limitCondition(allOf(places));
  // CRules refers to the two temporaries, which live until the end of this expression. Kept in a
  // variable, it would refer to objects that are gone.
  const std::string rules =
      CRules(CSelector(m_strName, m_others, m_anchor), CDeclarations(m_address))
          .Limit(allOf(tokens));
  if (places.empty() || rules.empty()) return rules;
  return condition.empty() ? condition : "@media " + condition + " {\n" + rules + "}\n";
}
