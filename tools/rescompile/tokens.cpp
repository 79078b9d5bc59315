#include "tools/rescompile/tokens.h"

#include "platform/kernel/letters.h"
#include "tools/rescompile/symbols.h"

namespace rescompile {

Token Tokens::take() {
  Token token = peek();
  if (!atEnd()) ++at_;
  return token;
}

void Tokens::fail(const std::string& what) const {
  const std::string found = atEnd() ? "the end of the file" : "\"" + peek().raw + "\"";
  throw SourceError(peek().place, what + ", not " + found);
}

bool Tokens::isWord(std::string_view word, std::size_t ahead) const {
  const Token& token = peek(ahead);
  return token.kind == Token::Kind::word && platform::equalIgnoringCase(token.text, word);
}

bool Tokens::isMark(std::string_view mark, std::size_t ahead) const {
  return peek(ahead).kind == Token::Kind::mark && peek(ahead).text == mark;
}

bool Tokens::takeWord(std::string_view word) {
  const bool found = isWord(word);
  at_ += found;
  return found;
}

bool Tokens::takeMark(std::string_view mark) {
  const bool found = isMark(mark);
  at_ += found;
  return found;
}

void Tokens::expectMark(std::string_view mark) {
  if (!takeMark(mark)) fail("here belongs \"" + std::string(mark) + "\"");
}

void Tokens::expectBegin() {
  if (!takeBegin()) fail("here belongs BEGIN");
}

bool Tokens::takeEnd() {
  if (atEnd()) fail("here belongs END");
  return takeWord("END") || takeMark("}");
}

std::string Tokens::text() {
  if (!isText()) fail("here belongs a text in quotes");
  std::string result;
  while (isText()) result += take().text;
  return result;
}

std::string Tokens::fileName() {
  if (isText()) return take().text;
  if (atEnd()) fail("here belongs a file name");
  std::string name = take().raw;
  while (!atEnd() && !peek().afterBlank) name += take().raw;
  return name;
}

bool Tokens::startsExpression() const {
  const Token& token = peek();
  return token.kind == Token::Kind::number || isMark("(") || isMark("-") || isMark("~") ||
         (token.kind == Token::Kind::word && findSymbol(token.text));
}

std::uint32_t Tokens::expression() { return binary(0); }

std::uint32_t Tokens::binary(int level) {
  struct Operator {
    int level;
    std::string_view mark;
    std::uint32_t (*apply)(std::uint32_t, std::uint32_t);
  };
  static constexpr Operator operators[] = {
      {0, "||", [](auto a, auto b) -> std::uint32_t { return a || b; }},
      {1, "&&", [](auto a, auto b) -> std::uint32_t { return a && b; }},
      {2, "|", [](auto a, auto b) { return a | b; }},
      {3, "&", [](auto a, auto b) { return a & b; }},
      {4, "==", [](auto a, auto b) -> std::uint32_t { return a == b; }},
      {4, "!=", [](auto a, auto b) -> std::uint32_t { return a != b; }},
      {5, "<", [](auto a, auto b) -> std::uint32_t { return a < b; }},
      {5, ">", [](auto a, auto b) -> std::uint32_t { return a > b; }},
      {5, "<=", [](auto a, auto b) -> std::uint32_t { return a <= b; }},
      {5, ">=", [](auto a, auto b) -> std::uint32_t { return a >= b; }},
      {6, "<<", [](auto a, auto b) { return b < 32 ? a << b : 0; }},
      {6, ">>", [](auto a, auto b) { return b < 32 ? a >> b : 0; }},
      {7, "+", [](auto a, auto b) { return a + b; }},
      {7, "-", [](auto a, auto b) { return a - b; }},
      {8, "*", [](auto a, auto b) { return a * b; }}};
  constexpr int last = 8;
  if (level > last) return unary();
  std::uint32_t value = binary(level + 1);
  for (;;) {
    const Operator* found = nullptr;
    for (const Operator& candidate : operators)
      if (candidate.level == level && isMark(candidate.mark)) found = &candidate;
    if (!found) return value;
    take();
    value = found->apply(value, binary(level + 1));
  }
}

std::uint32_t Tokens::unary() {
  if (takeMark("-")) return 0u - unary();
  if (takeMark("~")) return ~unary();
  if (takeMark("!")) return !unary();
  if (takeMark("(")) {
    const std::uint32_t value = expression();
    expectMark(")");
    return value;
  }
  if (peek().kind == Token::Kind::number) return take().number;
  if (peek().kind != Token::Kind::word) fail("here belongs a number");
  const auto known = findSymbol(peek().text);
  if (!known) throw SourceError(peek().place, "nobody defined " + peek().text);
  take();
  return *known;
}

std::uint32_t Tokens::styles(std::uint32_t start) {
  std::uint32_t value = start;
  do {
    if (takeWord("NOT"))
      value &= ~binary(3);
    else
      value |= binary(3);
  } while (takeMark("|"));
  return value;
}

}  // namespace rescompile
