// Asks for the password of a mail account that its server has refused.
#pragma once

#include "suite/skinframe/skinframe.h"

class CPasswordFailureDlg : public CEDialog {
 public:
  CPasswordFailureDlg(const CString& userName, const CString& serverName, CWnd* parent);
  CString GetPassword() const { return m_strPassword; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnPasswordChanged();
  DECLARE_MESSAGE_MAP()

 private:
  const CString m_strUserName;
  const CString m_strServerName;
  CString m_strPassword;
};

// For a transfer, which waits. False: the person doesn't know it, or nobody is asked now.
bool askForPassword(const CString& userName, const CString& serverName, CString& password);

bool isAskingForPassword();

// While it lives nobody is asked, and a question that stands there is taken back.
class CNoPasswordQuestions {
 public:
  CNoPasswordQuestions();
  ~CNoPasswordQuestions();
  CNoPasswordQuestions(const CNoPasswordQuestions&) = delete;
  CNoPasswordQuestions& operator=(const CNoPasswordQuestions&) = delete;
};
