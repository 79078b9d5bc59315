// The tokens of a style sheet or a style attribute, as the CSS standard sees them. Their texts are
// what was meant: written out anew, they mean the same to every reader.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform::markup {

struct StyleToken {
  enum class Kind {
    name,      // color
    function,  // rgb(
    rule,      // @media
    hash,      // #FF0000
    text,      // "Times New Roman"
    address,   // url(a.gif)
    number,    // 12px, 50%, 1.5
    sign,      // any other single character
    blank,     // or a comment
    broken     // a text or an address that isn't one
  };
  Kind kind = Kind::sign;
  std::string text;  // without the "(", "@", "#", quotes or the unit
  std::string unit;  // of a number, "%" too
  // Where it stands in the source.
  std::size_t begin = 0;
  std::size_t end = 0;
  // Of an opening bracket or a function: the number of the token that closes it, or of the one
  // behind the last.
  std::size_t partner = 0;

  bool is(char character) const { return kind == Kind::sign && text[0] == character; }
  bool isName(std::string_view lower) const;
  bool opens() const;
};

std::vector<StyleToken> readStyle(std::string_view text);

// For a sheet as for an attribute: there is no "<" in it, whatever a token says.
std::string written(const StyleToken& token);

}  // namespace platform::markup
