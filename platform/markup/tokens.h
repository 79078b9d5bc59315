// The tags and texts of a page, one after the other, each where the HTML standard sees it. It is
// quick and takes pages of any kind as they come: for looking at mails by the thousand, and for
// changing single attributes. What has to understand how a page is built reads its tree.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace platform::markup {

struct TokenAttribute {
  std::string name;        // in lower case
  std::string_view value;  // as it stands there, without quotes
};

struct Token {
  enum class Kind { text, rawText, start, end, other };  // "other": comments and the like
  Kind kind = Kind::text;
  std::string name;       // of a tag or of what holds the raw text, in lower case
  std::string_view text;  // as it stands there. Raw text has no character references.
  std::vector<TokenAttribute> attributes;  // the first of a name counts
};

// A mail may be cut off. Of a tag, a comment or a sheet that never ends browsers hide all that
// comes behind it; here that is read on as well as it can be.
class TokenReader {
 public:
  explicit TokenReader(std::string_view html) : html_(html) {}
  bool next();  // FALSE at the end
  const Token& token() const { return token_; }

 private:
  void take(Token::Kind kind, std::size_t end);
  bool takeUpTo(std::string_view mark, std::size_t from);
  bool takeCutOff();
  bool takeComment();
  bool takeTag();
  void readAttribute(std::size_t& place);
  void enter();
  void leave();
  bool isForeign() const;
  bool takeRawText();
  std::size_t findEndOf(const std::string& element) const;

  const std::string_view html_;
  std::size_t place_ = 0;
  Token token_;
  std::string rawElement_;                      // whose content comes next
  std::vector<std::string> drawings_;           // <svg> or <math> and what is open in it
  std::set<std::string, std::less<>> endless_;  // what never ends from here on
};

}  // namespace platform::markup
