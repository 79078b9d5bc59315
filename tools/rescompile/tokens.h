// The row of tokens that the parsers take from, with the small things that all statements share.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "tools/rescompile/source.h"

namespace rescompile {

class Tokens {
 public:
  explicit Tokens(std::vector<Token> tokens) : tokens_(std::move(tokens)) {}

  const Token& peek(std::size_t ahead = 0) const {
    return tokens_[std::min(at_ + ahead, tokens_.size() - 1)];
  }
  Token take();
  bool atEnd() const { return peek().kind == Token::Kind::end; }
  [[noreturn]] void fail(const std::string& what) const;

  // Words match in any letter case.
  bool isWord(std::string_view word, std::size_t ahead = 0) const;
  bool isMark(std::string_view mark, std::size_t ahead = 0) const;
  bool takeWord(std::string_view word);
  bool takeMark(std::string_view mark);
  void expectMark(std::string_view mark);
  bool takeComma() { return takeMark(","); }
  // BEGIN and END, or braces.
  bool takeBegin() { return takeWord("BEGIN") || takeMark("{"); }
  void expectBegin();
  bool takeEnd();  // fails at the end of the file

  bool isText() const { return peek().kind == Token::Kind::text; }
  std::string text();
  // Texts, or words without quotes up to the next blank.
  std::string fileName();

  // Numbers, known names and the usual operators.
  std::uint32_t expression();
  int number() { return static_cast<int>(expression()); }
  bool startsExpression() const;
  // Styles joined by "|" on top of those that hold anyway; "NOT name" takes one away.
  std::uint32_t styles(std::uint32_t start);

 private:
  std::uint32_t binary(int level);
  std::uint32_t unary();

  std::vector<Token> tokens_;
  std::size_t at_ = 0;
};

}  // namespace rescompile
