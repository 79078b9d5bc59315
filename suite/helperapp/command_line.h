// The jobs that the helper's command line names.
#pragma once

#include "platform/classlib/classlib.h"

// A job's word counts anywhere in an argument and in any letter case, so that it can also stand in
// an address of the protocol "qvahelper".
class CQvahelperCommandLineInfo : public CCommandLineInfo {
 public:
  void ParseParam(LPCSTR parameter, BOOL isFlag, BOOL isLast) override;

  BOOL m_bLaunchBrowser = FALSE;
  BOOL m_bCheckMail = FALSE;
  BOOL m_bSetup = FALSE;
  BOOL m_bSendAndReceive = FALSE;
  BOOL m_bUninstall = FALSE;
  CString m_strClient;  // whose mail is to be sent and received
};
