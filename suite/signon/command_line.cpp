/*
 * Turns the program's switches into the fields that the application reads, and strips quotes from
 * their texts.
 */
#include "suite/signon/command_line.h"

void CProfileMgrCommandLineInfo::ParseParam(LPCSTR parameter, BOOL isFlag, BOOL) {
  if (!isFlag) return;
  // "/Shome" arrives as "Shome" and leaves "home". /A, /B and /S share m_strArgument, so the last
  // of them wins.
  const CString rest = CString(parameter).Mid(1);
  switch (std::toupper(static_cast<unsigned char>(*parameter))) {
    case 'A':
      m_bAutoDial = TRUE;
      m_strArgument = rest;
      break;
    case 'B':
      m_bFromShell = TRUE;
      m_strArgument = rest;
      break;
    case 'S':
      m_bSignOnNow = TRUE;
      m_strArgument = rest;
      break;
    case 'D':
      m_bShowDialog = TRUE;
      break;
    case 'N':
      m_bMayStartManager = FALSE;
      break;
    case 'R':
      m_bReconnect = TRUE;
      break;
    case 'U':
      m_strOpenAfter = rest;
      break;
    default:
      break;
  }
}

CString withoutQuotes(CString text) {
  if (text[0] == '"') text.Delete(0);
  const int quote = text.Find('"');
  // Only a first remaining quote that is also the last character goes: Home" becomes Home, while
  // a"b stays.
  if (quote >= 0 && quote == text.GetLength() - 1) text.Delete(quote);
  return text;
}
