#include "suite/sitedrop/dialogs/login_dialog.h"

#include "suite/basekit/tips.h"
#include "suite/sitedrop/resource.h"

CFtpLogin::CFtpLogin(const CString& siteName, const CString& user, const CString& password,
                     CWnd* owner)
    : CEDialog(IDD_LOGIN, owner), m_strSite(siteName), m_strUser(user), m_strPassword(password) {}

BOOL CFtpLogin::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_CHECK_LOGIN)), m_strSite.GetString());
  SetDlgItemText(IDC_LOGIN_TEXT, text);
  SetDlgItemText(IDC_LOGIN_USER, m_strUser);
  SetDlgItemText(IDC_LOGIN_PASSWORD, m_strPassword);
  return TRUE;
}

void CFtpLogin::OnOK() {
  GetDlgItemText(IDC_LOGIN_USER, m_strUser);
  GetDlgItemText(IDC_LOGIN_PASSWORD, m_strPassword);
  CEDialog::OnOK();
}

BEGIN_MESSAGE_MAP(CCreateWebspaceDlg, CEDialog)
ON_BN_CLICKED(IDC_OTHER_LOGIN, &CCreateWebspaceDlg::OnLoginInformation)
END_MESSAGE_MAP()

CCreateWebspaceDlg::CCreateWebspaceDlg(CWnd* owner) : CEDialog(IDD_CREATE_WEBSPACE, owner) {}

BOOL CCreateWebspaceDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetDlgItemText(IDC_CREATE_TEXT, CString(MAKEINTRESOURCE(IDS_SIGN_UP_WEBSPACE)));
  basekit::showTips(m_hWnd, "QuorvantaWebspace");
  return TRUE;
}

void CCreateWebspaceDlg::OnDestroy() {
  basekit::endTips(m_hWnd);
  CEDialog::OnDestroy();
}
