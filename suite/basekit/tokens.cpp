/*
 * Puts values in the place of tokens, in a text or in a whole text file. Both ways end in
 * replaceTokens, which changes the text it is given. A file is read line by line into an array of
 * changed lines, closed, and then written again under its own name, so an error while reading
 * leaves it as it was.
 */
#include "suite/basekit/tokens.h"

#include "platform/kernel/errors.h"
#include "suite/basekit/files.h"
#include "suite/basekit/report.h"

namespace {

enum class Backslashes { asTheyAre, doubled };

void replaceTokens(const CMapStringToString& tokens, CString& text, Backslashes backslashes) {
  for (POSITION position = tokens.GetStartPosition(); position;) {
    CString token, value;
    tokens.GetNextAssoc(position, token, value);
    if (token.IsEmpty()) continue;
    if (backslashes == Backslashes::doubled) value.Replace("\\", "\\\\");
    // The search goes on behind the inserted value, so a value that holds its own token ends the
    // loop too: "[A]" with the value "x[A]" becomes "x[A]", and the next search starts at 4. A
    // token that comes later in the map is still replaced inside that value.
    for (int found = text.Find(token); found >= 0;
         found = text.Find(token, found + value.GetLength())) {
      text = text.Left(found) + value + text.Mid(found + token.GetLength());
    }
  }
}

}  // namespace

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
    auto backslashes = Backslashes::asTheyAre;
    while (file.ReadString(line)) {
      // The first line alone decides, as the array is empty only then. Such registry scripts read
      // a backslash as an escape, so a value C:\Temp has to go in as C:\\Temp.
      if (lines.GetSize() == 0 && line.Find("REGEDIT4") >= 0) backslashes = Backslashes::doubled;
      replaceTokens(m_tokens, line, backslashes);
      lines.Add(line);
    }
    file.Close();
    RewriteTextFile(m_strFile, lines);
  } catch (CException* exception) {
    return reportAndDelete(exception);
  }
  return ERROR_SUCCESS;
}

LONG ReplaceTokens(CMapStringToString* tokens, CString& text) {
  if (!tokens) return ERROR_INVALID_PARAMETER;
  replaceTokens(*tokens, text, Backslashes::asTheyAre);
  return ERROR_SUCCESS;
}

LONG ReplaceTokensInFile(const CString& file, CMapStringToString& tokens) {
  return CTokenFile(file, tokens).Rewrite();
}
