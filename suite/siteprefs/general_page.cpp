#include "suite/siteprefs/general_page.h"

#include "suite/basekit/basekit.h"

BEGIN_MESSAGE_MAP(CWebSpaceGeneralPage, CWebSpacePage)
ON_WM_DESTROY()
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CWebSpaceGeneralPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr TickBox<CFtp> boxes[] = {
    {IDC_AUTO_CONNECT, &CFtp::GetAutoConnect, &CFtp::SetAutoConnect},
    {IDC_RESTRICT, &CFtp::GetRestrictFTP, &CFtp::SetRestrictFTP},
};

// None may be emptied; asked for in this order.
struct Field : TextField<CFtp> {
  UINT missing;
};
constexpr Field fields[] = {
    {{IDC_ACCOUNT, &CFtp::GetAccount, &CFtp::SetAccount}, IDS_NO_ACCOUNT},
    {{IDC_PASSWORD, &CFtp::GetPassword, &CFtp::SetPassword}, IDS_NO_PASSWORD},
    {{IDC_SERVER, &CFtp::GetFTPServer, &CFtp::SetFTPServer}, IDS_NO_SERVER},
    {{IDC_WEB_PAGE, &CFtp::GetWebspaceURL, &CFtp::SetWebspaceURL}, IDS_NO_WEB_PAGE},
};

}  // namespace

BOOL CWebSpaceGeneralPage::OnInitDialog() {
  CWebSpacePage::OnInitDialog();
  basekit::showTips(m_hWnd, "WebspaceSettings");
  return TRUE;
}

void CWebSpaceGeneralPage::OnDestroy() {
  basekit::endTips(m_hWnd);
  CWebSpacePage::OnDestroy();
}

void CWebSpaceGeneralPage::Show(const CFtp& ftp) {
  for (const Field& field : fields) SetDlgItemText(field.id, (ftp.*field.get)());
  ShowValues(ftp, boxes);
  Enable({IDC_RESTRICT}, mayChangeRestriction(ftp.GetRestrictFTP() != 0));
}

void CWebSpaceGeneralPage::OnRestoreDefaults() {
  CFtp defaults;
  defaults.Load(GetEdited().GetName());
  defaults.SetFTPServer(defaults.GetSTR(CProfile::FtpServer));
  defaults.SetWebspaceURL(defaults.GetSTR(CProfile::Webspace));
  defaults.SetAccount(defaults.GetSTR(CProfile::FtpUserName));
  defaults.SetPassword(defaults.GetSTR(CProfile::PW4, TRUE));
  defaults.SetAutoConnect(TRUE);
  defaults.SetRestrictFTP(FALSE);
  ShowInstead(defaults);
}

// Blanks around a password are a part of it.
CString CWebSpaceGeneralPage::GetValue(int id) const {
  CString text;
  GetDlgItemText(id, text);
  return id == IDC_PASSWORD ? text : text.Trim();
}

BOOL CWebSpaceGeneralPage::Take(CFtp& ftp) {
  for (const Field& field : fields) {
    if (!GetValue(field.id).IsEmpty() || (ftp.*field.get)().IsEmpty()) continue;
    ShowWarning(field.missing, static_cast<UINT>(field.id));
    return FALSE;
  }
  for (const Field& field : fields) (ftp.*field.set)(GetValue(field.id));
  TakeValues(ftp, boxes);
  return TRUE;
}
