#include "platform/markup/tokens.h"

#include <algorithm>
#include <utility>

#include "platform/kernel/letters.h"
#include "platform/markup/names.h"

namespace platform::markup {
namespace {

constexpr std::string_view blanks = " \t\r\n\f";

bool isLetter(char character) { return lowerCase(character) >= 'a' && lowerCase(character) <= 'z'; }

// Their contents are text, whatever stands there.
constexpr std::string_view rawElements[] = {"iframe", "noembed",  "noframes", "script",
                                            "style",  "textarea", "title",    "xmp"};

// These end a drawing that they stand in.
constexpr std::string_view neverDrawn[] = {
    "b",    "big",    "blockquote", "body", "br",   "center", "code", "dd",  "div",  "dl", "dt",
    "em",   "embed",  "h1",         "h2",   "h3",   "h4",     "h5",   "h6",  "head", "hr", "i",
    "img",  "li",     "menu",       "meta", "nobr", "ol",     "p",    "pre", "ruby", "s",  "small",
    "span", "strike", "strong",     "sub",  "sup",  "table",  "tt",   "u",   "ul",   "var"};

// What they hold is an ordinary part of the page.
constexpr std::string_view framesInDrawings[] = {
    "foreignobject", "desc", "title", "mi", "mo", "mn", "ms", "mtext", "annotation-xml"};

}  // namespace

bool TokenReader::next() {
  if (place_ >= html_.size()) return false;
  token_.name.clear();
  token_.attributes.clear();
  if (!rawElement_.empty() && takeRawText()) return true;
  if (html_[place_] == '<' && (takeComment() || takeTag())) return true;
  take(Token::Kind::text, std::min(html_.find('<', place_ + 1), html_.size()));
  return true;
}

void TokenReader::take(Token::Kind kind, std::size_t end) {
  token_.kind = kind;
  token_.text = html_.substr(place_, end - place_);
  place_ = end;
}

bool TokenReader::takeUpTo(std::string_view mark, std::size_t from) {
  if (endless_.contains(mark)) return false;
  const std::size_t found = html_.find(mark, from);
  if (found == std::string_view::npos) return endless_.emplace(mark), false;
  take(Token::Kind::other, found + mark.size());
  return true;
}

bool TokenReader::takeComment() {
  const std::string_view rest = html_.substr(place_);
  const char next = rest.size() > 1 ? rest[1] : '\0';
  if (rest.starts_with("<!-->")) return take(Token::Kind::other, place_ + 5), true;
  if (rest.starts_with("<!--->")) return take(Token::Kind::other, place_ + 6), true;
  if (rest.starts_with("<!--")) {
    const std::size_t begin = place_;
    if (!takeUpTo("-->", place_ + 4)) return takeUpTo("--!>", place_ + 4) || takeCutOff();
    const std::size_t other = token_.text.find("--!>", 4);
    if (other == std::string_view::npos) return true;
    place_ = begin;
    return take(Token::Kind::other, begin + other + 4), true;
  }
  if (rest.starts_with("<![CDATA[") && isForeign()) {
    if (!takeUpTo("]]>", place_)) return false;
    token_.kind = Token::Kind::rawText;
    token_.text = token_.text.substr(9, token_.text.size() - 12);
    return true;
  }
  const bool isEndOfNothing = next == '/' && rest.size() > 2 && !isLetter(rest[2]);
  return (next == '!' || next == '?' || isEndOfNothing) && takeUpTo(">", place_);
}

bool TokenReader::takeCutOff() {
  if (!takeUpTo(">", place_)) take(Token::Kind::other, html_.size());
  return true;
}

bool TokenReader::takeTag() {
  const std::size_t name = place_ + (html_.substr(place_, 2) == "</" ? 2 : 1);
  if (name >= html_.size() || !isLetter(html_[name])) return false;
  if (endless_.contains("tag")) return takeCutOff();
  std::size_t place = std::min(html_.find_first_of(" \t\r\n\f/>", name), html_.size());
  token_.name = lowerCase(html_.substr(name, place - name));
  while ((place = html_.find_first_not_of(" \t\r\n\f/", place)) < html_.size() &&
         html_[place] != '>')
    readAttribute(place);
  if (place >= html_.size()) {
    endless_.emplace("tag");
    token_.name.clear();
    token_.attributes.clear();
    return takeCutOff();
  }
  const bool ends = name == place_ + 2;
  take(ends ? Token::Kind::end : Token::Kind::start, place + 1);
  ends ? leave() : enter();
  return true;
}

void TokenReader::readAttribute(std::size_t& place) {
  const auto find = [&](std::size_t found) { return std::min(found, html_.size()); };
  const std::size_t begin = place;
  place = find(html_.find_first_of(" \t\r\n\f/>=", place + 1));
  TokenAttribute attribute{lowerCase(html_.substr(begin, place - begin)), {}};
  const std::size_t sign = find(html_.find_first_not_of(blanks, place));
  if (sign < html_.size() && html_[sign] == '=') {
    place = find(html_.find_first_not_of(blanks, sign + 1));
    const char quote = place < html_.size() ? html_[place] : '\0';
    const bool isQuoted = quote == '"' || quote == '\'';
    const std::size_t value = place + isQuoted;
    place = find(isQuoted ? html_.find(quote, value) : html_.find_first_of(" \t\r\n\f>", value));
    attribute.value = html_.substr(value, place - value);
    place = find(place + isQuoted);
  }
  token_.attributes.push_back(std::move(attribute));
}

// ---- What is read in another way ----------------------------------------------------------------

bool TokenReader::isForeign() const {
  return !drawings_.empty() && !isOneOf(framesInDrawings, drawings_.back());
}

void TokenReader::enter() {
  constexpr std::size_t deepest = 100;
  const bool isClosed = token_.text.ends_with("/>");
  if (isForeign() && isOneOf(neverDrawn, token_.name))
    while (isForeign()) drawings_.pop_back();
  const bool isDrawing = token_.name == "svg" || token_.name == "math";
  if (isForeign() || isDrawing) {
    if (!isClosed && drawings_.size() < deepest) drawings_.push_back(token_.name);
  } else if (isOneOf(rawElements, token_.name)) {
    rawElement_ = token_.name;
  }
}

void TokenReader::leave() {
  const auto open = std::ranges::find(drawings_.rbegin(), drawings_.rend(), token_.name);
  if (open != drawings_.rend()) drawings_.erase(open.base() - 1, drawings_.end());
}

bool TokenReader::takeRawText() {
  const std::string element = std::exchange(rawElement_, {});
  if (endless_.contains(element)) return false;
  const std::size_t end = findEndOf(element);
  if (end == std::string_view::npos) return endless_.insert(element), false;
  if (end == place_) return false;
  const bool hasReferences = element == "title" || element == "textarea";
  take(hasReferences ? Token::Kind::text : Token::Kind::rawText, end);
  token_.name = element;
  return true;
}

std::size_t TokenReader::findEndOf(const std::string& element) const {
  for (std::size_t place = place_; (place = html_.find("</", place)) != std::string_view::npos;
       ++place) {
    const std::size_t end = place + 2 + element.size();
    if (end < html_.size() &&
        std::string_view(" \t\r\n\f/>").find(html_[end]) != std::string::npos &&
        equalIgnoringCase(html_.substr(place + 2, element.size()), element))
      return place;
  }
  return std::string_view::npos;
}

}  // namespace platform::markup
