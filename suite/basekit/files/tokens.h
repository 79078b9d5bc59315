// Tokens: marker texts in scripts and configuration files that stand for folders and names known
// only on the user's computer. A map gives each token its value.
#pragma once

#include "platform/classlib/classlib.h"

// Rewrites one text file with its tokens replaced. In a registry script the values get doubled
// backslashes, so that the script reads back as they were.
class EXPORTED CTokenFile : public CObject {
 public:
  CTokenFile() = default;
  explicit CTokenFile(const CString& file);
  CTokenFile(const CString& file, const CMapStringToString& tokens);

  LONG SetFile(const CString& file);
  LONG SetTokens(const CMapStringToString& tokens);
  // 0 on success, also without a file name; else the cause of a failed open, 13 for an empty
  // file, or a system error. The file is complete or as it was.
  [[nodiscard]] LONG Rewrite();

 private:
  CString m_strFile;
  CMapStringToString m_tokens;
};

// Case counts, and an inserted value isn't searched again for its own token.
EXPORTED LONG ReplaceTokens(CMapStringToString* tokens, CString& text);
[[nodiscard]] EXPORTED LONG ReplaceTokensInFile(const CString& file, CMapStringToString& tokens);
