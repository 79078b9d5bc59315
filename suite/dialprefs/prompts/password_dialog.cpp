#include "suite/dialprefs/prompts/password_dialog.h"

#include "suite/dialprefs/bold_text.h"
#include "suite/dialprefs/resource.h"
#include "suite/installdata/installdata.h"

BEGIN_MESSAGE_MAP(CPasswordDlg, CEDialog)
ON_EN_UPDATE(IDC_PASSWORD, &CPasswordDlg::OnPasswordChanged)
END_MESSAGE_MAP()

CPasswordDlg::CPasswordDlg(const CProfile& profile, const CString& prompt, CWnd* parent)
    : CEDialog(IDD_PASSWORD, parent), m_profile(profile), m_strPrompt(prompt) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_PASSWORD;
  GetApplicationTitle(m_strTitle, nullptr);
}

BOOL CPasswordDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  MessageBeep(MB_ICONWARNING);
  SetDlgItemText(IDC_PASSWORD_PROFILE, m_profile.GetName());
  makeBold(*this, m_boldFont, {IDC_PASSWORD_PROFILE});
  if (!m_strPrompt.IsEmpty()) SetDlgItemText(IDC_EXPLANATION, m_strPrompt);
  EnableToolTips();
  return TRUE;
}

void CPasswordDlg::OnPasswordChanged() {
  GetDlgItem(IDOK)->EnableWindow(GetDlgItem(IDC_PASSWORD)->GetWindowTextLength() > 0);
}

void CPasswordDlg::OnOK() {
  CString password;
  GetDlgItemText(IDC_PASSWORD, password);
  if (password == m_profile.GetSTR(CProfile::PW2, TRUE)) return EndDialog(IDOK);
  CString text, title;
  AfxFormatString1(text, IDS_WRONG_PASSWORD, m_profile.GetName());
  MessageBox(text, GetApplicationTitle(title, nullptr), MB_OK | MB_ICONEXCLAMATION);
  GotoDlgCtrl(GetDlgItem(IDC_PASSWORD));  // selects it all
}
