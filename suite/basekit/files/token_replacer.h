// Replaces tokens in many texts at once.
#pragma once

#include <vector>

#include "platform/classlib/classlib.h"

// The tokens of a map as they were when it was made, in the map's order.
class EXPORTED CTokenReplacer {
 public:
  explicit CTokenReplacer(const CMapStringToString& tokens);
  // For values that a reader takes backslashes out of again.
  void DoubleBackslashes();
  // An inserted value isn't searched again for its own token.
  void Replace(CString& text) const;

 private:
  struct Token {
    CString name;
    CString value;
  };
  std::vector<Token> m_tokens;
};
