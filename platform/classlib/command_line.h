// What a program's command line says. The program feeds it one argument after the other; a
// derived class sees each first, without the "/" or "-" that marks a switch.
#pragma once

#include "platform/classlib/string.h"

class CCommandLineInfo {
 public:
  enum ShellCommand {
    FileNew,
    FileOpen,
    FilePrint,
    FilePrintTo,
    FileDDE,
    AppUnregister,
    FileNothing = -1
  };

  CCommandLineInfo() = default;
  virtual ~CCommandLineInfo() = default;
  virtual void ParseParam(LPCSTR parameter, BOOL isFlag, BOOL isLast);

  BOOL m_bShowSplash = TRUE;
  BOOL m_bRunEmbedded = FALSE;
  BOOL m_bRunAutomated = FALSE;
  ShellCommand m_nShellCommand = FileNew;
  CString m_strFileName;
  CString m_strPrinterName;
  CString m_strDriverName;
  CString m_strPortName;
};
