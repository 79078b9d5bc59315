// An account on a mail server, as a transfer needs it.
#pragma once

#include "platform/classlib/classlib.h"

struct TMailAccount {
  CString m_strEmailAddress;  // names the account's list of downloaded messages
  CString m_strServer;
  LONG m_nPort = 110;
  CString m_strAccount;
  CString m_strPassword;
};
