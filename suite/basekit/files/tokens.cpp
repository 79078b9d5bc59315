#include "suite/basekit/files/tokens.h"

#include "platform/kernel/errors.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/token_replacer.h"
#include "suite/basekit/report.h"

CTokenReplacer::CTokenReplacer(const CMapStringToString& tokens) {
  for (POSITION position = tokens.GetStartPosition(); position;) {
    Token token;
    tokens.GetNextAssoc(position, token.name, token.value);
    if (!token.name.IsEmpty()) m_tokens.push_back(std::move(token));
  }
}

void CTokenReplacer::DoubleBackslashes() {
  for (Token& token : m_tokens) token.value.Replace("\\", "\\\\");
}

void CTokenReplacer::Replace(CString& text) const {
  for (const auto& [name, value] : m_tokens) {
    for (int found = text.Find(name); found >= 0;
         found = text.Find(name, found + value.GetLength())) {
      text = text.Left(found) + value + text.Mid(found + name.GetLength());
    }
  }
}

CTokenFile::CTokenFile(const CString& file) : m_strFile(file) {}

CTokenFile::CTokenFile(const CString& file, const CMapStringToString& tokens)
    : m_strFile(file), m_tokens(tokens) {}

LONG CTokenFile::SetFile(const CString& file) {
  if (file.IsEmpty()) return ERROR_INVALID_PARAMETER;
  m_strFile = file;
  return ERROR_SUCCESS;
}

LONG CTokenFile::SetTokens(const CMapStringToString& tokens) {
  m_tokens = tokens;
  return ERROR_SUCCESS;
}

LONG CTokenFile::Rewrite() {
  if (m_strFile.IsEmpty()) return ERROR_SUCCESS;
  CStdioFile file;
  CFileException error;
  // Asks for writing too, so that a protected file is refused before anything is done.
  if (!file.Open(m_strFile, CFile::modeReadWrite | CFile::typeText, &error)) return error.m_cause;
  try {
    if (file.GetLength() == 0) return ERROR_INVALID_DATA;
    CStringArray lines;
    CString line;
    CTokenReplacer tokens(m_tokens);
    while (file.ReadString(line)) {
      if (lines.GetSize() == 0 && line.Find("REGEDIT4") >= 0) tokens.DoubleBackslashes();
      tokens.Replace(line);
      lines.Add(line);
    }
    file.Close();
    rewriteTextFile(m_strFile, lines);
  } catch (CException* exception) {
    return reportAndDelete(exception);
  }
  return ERROR_SUCCESS;
}

LONG ReplaceTokens(CMapStringToString* tokens, CString& text) {
  if (!tokens) return ERROR_INVALID_PARAMETER;
  CTokenReplacer(*tokens).Replace(text);
  return ERROR_SUCCESS;
}

LONG ReplaceTokensInFile(const CString& file, CMapStringToString& tokens) {
  return CTokenFile(file, tokens).Rewrite();
}
