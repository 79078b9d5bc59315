// A site has refused the login.
#pragma once

#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

class CFtpLogin : public CEDialog {
 public:
  CFtpLogin(const CString& siteName, const CString& user, const CString& password, CWnd* owner);
  const CString& GetUser() const { return m_strUser; }
  const CString& GetPassword() const { return m_strPassword; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;

 private:
  const CString m_strSite;
  CString m_strUser;
  CString m_strPassword;
};

// The web space itself has refused it. IDOK: sign up; IDC_OTHER_LOGIN: try another login.
class CCreateWebspaceDlg : public CEDialog {
 public:
  explicit CCreateWebspaceDlg(CWnd* owner);

 protected:
  BOOL OnInitDialog() override;
  void OnDestroy() override;
  void OnLoginInformation() { EndDialog(IDC_OTHER_LOGIN); }
  DECLARE_MESSAGE_MAP()
};
