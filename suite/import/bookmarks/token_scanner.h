// Walks a text from one to the next of some tokens.
#pragma once

#include <span>
#include <string_view>

class CTokenScanner {
 public:
  using Tokens = std::span<const std::string_view>;

  explicit CTokenScanner(std::string_view text) : m_text(text) {}

  // Passes the token that comes first; of several at one place the first of the list. Empty: there
  // is none, and this is the text's end.
  std::string_view FindNext(Tokens tokens) {
    for (; m_nPosition < m_text.size(); ++m_nPosition)
      for (const std::string_view token : tokens)
        if (m_text.substr(m_nPosition).starts_with(token)) {
          m_nPosition += token.size();
          return token;
        }
    return {};
  }
  // The text up to there, without blanks at its end; then the token is the next one.
  std::string_view ReadUpTo(Tokens tokens) {
    constexpr std::size_t longest = 2000;
    const std::size_t begin = m_nPosition;
    const std::string_view token = FindNext(tokens);
    if (token.empty()) return {};
    m_nPosition -= token.size();
    const std::string_view read = m_text.substr(begin, std::min(m_nPosition - begin, longest));
    return read.substr(0, read.find_last_not_of(" \t\v\f") + 1);
  }
  // Whether the next of the tokens is this one; only then it is passed.
  bool Pass(std::string_view wanted, Tokens tokens) {
    const std::size_t before = m_nPosition;
    if (FindNext(tokens) == wanted) return true;
    m_nPosition = before;
    return false;
  }

 private:
  const std::string_view m_text;
  std::size_t m_nPosition = 0;
};
