#include "platform/markup/style_tokens.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform::markup {
namespace {

using Kind = StyleToken::Kind;

bool isBlank(char character) {
  return std::string_view(" \t\r\n\f").find(character) != std::string_view::npos;
}
bool isDigit(char character) { return character >= '0' && character <= '9'; }
bool isLetter(char character) { return lowerCase(character) >= 'a' && lowerCase(character) <= 'z'; }
bool isHexadecimal(char character) {
  return isDigit(character) || (lowerCase(character) >= 'a' && lowerCase(character) <= 'f');
}
bool isNameStart(char character) {
  return isLetter(character) || character == '_' || (character & 0x80) != 0;
}
bool isNameCharacter(char character) {
  return isNameStart(character) || isDigit(character) || character == '-';
}
bool endsLine(char character) {
  return character == '\n' || character == '\r' || character == '\f';
}

class StyleReader {
 public:
  explicit StyleReader(std::string_view text) : text_(text) {}

  std::vector<StyleToken> read() {
    while (place_ < text_.size()) {
      StyleToken token;
      token.begin = place_;
      readToken(token);
      token.end = place_;
      tokens_.push_back(std::move(token));
    }
    findPartners();
    return std::move(tokens_);
  }

 private:
  char at(std::size_t ahead = 0) const {
    return place_ + ahead < text_.size() ? text_[place_ + ahead] : '\0';
  }
  bool isEscape(std::size_t ahead) const {
    return at(ahead) == '\\' && place_ + ahead + 1 < text_.size() && !endsLine(at(ahead + 1));
  }
  bool beginsName(std::size_t ahead = 0) const {
    if (at(ahead) == '-') return at(ahead + 1) == '-' || beginsName(ahead + 1);
    return isNameStart(at(ahead)) || isEscape(ahead);
  }
  bool beginsNumber() const {
    const std::size_t first = at() == '+' || at() == '-' ? 1 : 0;
    return isDigit(at(first)) || (at(first) == '.' && isDigit(at(first + 1)));
  }

  void readToken(StyleToken& token);
  bool skipBlanks();
  void readEscape(std::string& result);
  std::string readName();
  void readNumber(StyleToken& token);
  void readText(StyleToken& token);
  void readAddress(StyleToken& token);
  void readNameOrFunction(StyleToken& token);
  void findPartners();

  const std::string_view text_;
  std::size_t place_ = 0;
  std::vector<StyleToken> tokens_;
};

void StyleReader::readToken(StyleToken& token) {
  const char character = at();
  if (skipBlanks()) {
    token.kind = Kind::blank;
  } else if (character == '"' || character == '\'') {
    readText(token);
  } else if (beginsNumber()) {
    readNumber(token);
  } else if (character == '#' && (isNameCharacter(at(1)) || isEscape(1))) {
    ++place_;
    token.kind = Kind::hash;
    token.text = readName();
  } else if (character == '@' && [&] { return ++place_, beginsName() || (--place_, false); }()) {
    token.kind = Kind::rule;
    token.text = readName();
  } else if (text_.substr(place_, 4) == "<!--" || text_.substr(place_, 3) == "-->") {
    place_ += character == '<' ? 4 : 3;  // around whole sheets, for browsers that knew none
    token.kind = Kind::blank;
  } else if (beginsName()) {
    readNameOrFunction(token);
  } else {
    token.text = character;
    ++place_;
  }
}

bool StyleReader::skipBlanks() {
  const std::size_t begin = place_;
  for (;;) {
    while (place_ < text_.size() && isBlank(at())) ++place_;
    if (text_.substr(place_, 2) != "/*") return place_ > begin;
    const std::size_t end = text_.find("*/", place_ + 2);
    place_ = end == std::string_view::npos ? text_.size() : end + 2;
  }
}

void StyleReader::readEscape(std::string& result) {
  ++place_;
  if (!isHexadecimal(at())) return void(result += text_[place_++]);
  constexpr std::size_t longest = 6;
  std::size_t size = 0;
  while (size < longest && isHexadecimal(at(size))) ++size;
  unsigned code = 0;
  std::from_chars(&text_[place_], &text_[place_] + size, code, 16);
  constexpr char32_t unknown = 0xFFFD;
  const bool isKnown = code > 0 && code < 0x110000 && (code < 0xD800 || code > 0xDFFF);
  appendCode(result, isKnown ? code : unknown);
  place_ += size;
  if (text_.substr(place_, 2) == "\r\n")
    place_ += 2;
  else if (isBlank(at()))
    ++place_;
}

std::string StyleReader::readName() {
  std::string name;
  while (place_ < text_.size()) {
    if (isEscape(0))
      readEscape(name);
    else if (isNameCharacter(at()))
      name += text_[place_++];
    else
      break;
  }
  return name;
}

void StyleReader::readNumber(StyleToken& token) {
  const std::size_t begin = place_;
  const auto skipDigits = [this] {
    while (isDigit(at())) ++place_;
  };
  if (!isDigit(at()) && at() != '.') ++place_;
  skipDigits();
  if (at() == '.' && isDigit(at(1))) ++place_;
  skipDigits();
  const std::size_t sign = at(1) == '+' || at(1) == '-' ? 2 : 1;
  if (lowerCase(at()) == 'e' && isDigit(at(sign))) {
    place_ += sign;
    skipDigits();
  }
  token.kind = Kind::number;
  token.text = text_.substr(begin, place_ - begin);
  if (at() == '%')
    token.unit = text_[place_++];
  else if (beginsName())
    token.unit = readName();
}

void StyleReader::readText(StyleToken& token) {
  const char quote = text_[place_++];
  token.kind = Kind::text;
  for (; place_ < text_.size() && at() != quote;) {
    if (endsLine(at())) return void(token.kind = Kind::broken);
    if (at() != '\\') {
      token.text += text_[place_++];
    } else if (isEscape(0)) {
      readEscape(token.text);
    } else {  // the line goes on
      place_ += text_.substr(place_, 3) == "\\\r\n" ? 3 : 2;
    }
  }
  place_ = std::min(place_ + 1, text_.size());
}

// Behind "url(", without quotes: all that stands there belongs to it, whatever it means elsewhere.
void StyleReader::readAddress(StyleToken& token) {
  token.kind = Kind::address;
  const auto skip = [this] {
    while (place_ < text_.size() && isBlank(at())) ++place_;
  };
  for (skip(); place_ < text_.size() && at() != ')';) {
    const char character = at();
    if (isEscape(0)) {
      readEscape(token.text);
    } else if (isBlank(character)) {
      skip();
      if (place_ < text_.size() && at() != ')') token.kind = Kind::broken;
    } else {
      if (character == '"' || character == '\'' || character == '(' || character == '\\')
        token.kind = Kind::broken;
      token.text += character;
      ++place_;
    }
  }
  place_ = std::min(place_ + 1, text_.size());
}

void StyleReader::readNameOrFunction(StyleToken& token) {
  token.kind = Kind::name;
  token.text = readName();
  if (at() != '(') return;
  ++place_;
  token.kind = Kind::function;
  if (!equalIgnoringCase(token.text, "url")) return;
  const std::size_t begin = place_;
  while (isBlank(at())) ++place_;
  if (at() != '"' && at() != '\'') {
    token.text.clear();
    return readAddress(token);
  }
  // url("a.gif")
  StyleToken quoted;
  readText(quoted);
  while (isBlank(at())) ++place_;
  if (quoted.kind == Kind::text && at() == ')') {
    ++place_;
    token.kind = Kind::address;
    token.text = quoted.text;
  } else {
    place_ = begin;
  }
}

void StyleReader::findPartners() {
  std::vector<std::size_t> open;
  for (std::size_t i = 0; i < tokens_.size(); ++i) {
    tokens_[i].partner = tokens_.size();
    if (tokens_[i].opens()) {
      open.push_back(i);
      continue;
    }
    if (open.empty() || tokens_[i].kind != Kind::sign) continue;
    const StyleToken& last = tokens_[open.back()];
    if (!tokens_[i].is(last.is('{') ? '}' : last.is('[') ? ']' : ')')) continue;
    tokens_[open.back()].partner = i;
    open.pop_back();
  }
}

// As a number, with the blank that ends it.
void appendEscaped(std::string& result, unsigned char character) {
  char code[8];
  const auto end = std::to_chars(code, code + sizeof code, character, 16).ptr;
  result.append("\\").append(code, end).append(" ");
}

std::string writtenName(std::string_view name) {
  std::string result;
  for (std::size_t i = 0; i < name.size(); ++i) {
    const bool isFirst = i == 0 || (i == 1 && name[0] == '-');
    const bool isPlain = isNameCharacter(name[i]) && !(isFirst && isDigit(name[i]));
    if (isPlain && !(name == "-"))
      result += name[i];
    else
      appendEscaped(result, static_cast<unsigned char>(name[i]));
  }
  return result;
}

std::string writtenText(std::string_view text) {
  std::string result = "'";
  for (const char character : text) {
    if (static_cast<unsigned char>(character) < ' ' ||
        std::string_view("\"'\\<>&\x7F").find(character) != std::string_view::npos)
      appendEscaped(result, static_cast<unsigned char>(character));
    else
      result += character;
  }
  return result + "'";
}

}  // namespace

bool StyleToken::isName(std::string_view lower) const {
  return kind == Kind::name && equalIgnoringCase(text, lower);
}

bool StyleToken::opens() const { return kind == Kind::function || is('(') || is('[') || is('{'); }

std::vector<StyleToken> readStyle(std::string_view text) { return StyleReader(text).read(); }

std::string written(const StyleToken& token) {
  switch (token.kind) {
    case Kind::name:
      return writtenName(token.text);
    case Kind::function:
      return writtenName(token.text) + "(";
    case Kind::rule:
      return "@" + writtenName(token.text);
    case Kind::hash: {
      std::string digits = "#";  // "#000" begins with a digit, which no other name may
      for (const char character : token.text)
        isNameCharacter(character) ? void(digits += character)
                                   : appendEscaped(digits, static_cast<unsigned char>(character));
      return digits;
    }
    case Kind::text:
      return writtenText(token.text);
    case Kind::address:
      return "url(" + writtenText(token.text) + ")";
    case Kind::number:
      return token.text + (token.unit == "%" ? "%" : writtenName(token.unit));
    case Kind::sign:
      return token.text == "<" ? "\\3C " : token.text;
    case Kind::blank:
      return " ";
    case Kind::broken:
      return "";
  }
  return "";
}

}  // namespace platform::markup
