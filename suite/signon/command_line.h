// What the sign-on program's command line asks for.
#pragma once

#include "platform/classlib/classlib.h"

class CProfileMgrCommandLineInfo : public CCommandLineInfo {
 public:
  void ParseParam(LPCSTR parameter, BOOL isFlag, BOOL isLast) override;

  BOOL m_bAutoDial = FALSE;        // /A<profile or entry>: Windows wants to go on line
  BOOL m_bFromShell = FALSE;       // /B<its command line>: the shell waits for the sign-on
  BOOL m_bReconnect = FALSE;       // /R
  BOOL m_bSignOnNow = FALSE;       // /S<profile>
  BOOL m_bShowDialog = FALSE;      // /D: also while the shell runs, and always ask
  BOOL m_bMayStartManager = TRUE;  // /N: the connection manager comes by itself
  CString m_strArgument;           // what follows /A, /B or /S
  CString m_strOpenAfter;          // /U<document or address>
};

// Takes off the quotes around the text. One without its partner at the end goes too.
CString withoutQuotes(CString text);
