/*
 * Shows the servers and ports of a mail profile and takes them back once they pass the checks.
 * Show fills the controls from a CMail, and Take writes the four server settings into one, while
 * the account name and address are only displayed. Restoring defaults goes through Show's controls
 * too, so its values are checked like typed ones.
 */
#include "suite/postprefs/account_info_page.h"

BEGIN_MESSAGE_MAP(CMailAccountInfoPage, CMailPage)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CMailAccountInfoPage::OnRestoreDefaults)
END_MESSAGE_MAP()

BOOL CMailAccountInfoPage::OnInitDialog() {
  CMailPage::OnInitDialog();
  LOGFONT font{};
  GetObject(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
  font.lfWeight = FW_BOLD;
  // A member, because SetFont doesn't copy the font: it must last as long as the controls use it.
  m_boldFont.CreateFontIndirect(&font);
  for (const int id : {IDC_ACCOUNT_NAME, IDC_EMAIL_ADDRESS}) GetDlgItem(id)->SetFont(&m_boldFont);
  return TRUE;
}

void CMailAccountInfoPage::Show(const CMail& mail) {
  SetDlgItemText(IDC_ACCOUNT_NAME, " " + mail.GetSTR(CProfile::PrimEmailID));
  SetDlgItemText(IDC_EMAIL_ADDRESS, " " + mail.GetSTR(CProfile::EmailAddress));
  SetDlgItemText(IDC_OUT_SERVER, mail.GetOutServer());
  SetDlgItemText(IDC_IN_SERVER, mail.GetInServer());
  SetDlgItemInt(IDC_OUT_PORT, mail.GetOutServerPort(), FALSE);
  SetDlgItemInt(IDC_IN_PORT, mail.GetInServerPort(), FALSE);
}

void CMailAccountInfoPage::OnRestoreDefaults() {
  // A separate copy takes the defaults, so the edited settings aren't changed here.
  CMail defaults;
  defaults.Load(GetEdited().GetName());
  defaults.SetDefaultMail();
  ShowInstead(defaults);
}

BOOL CMailAccountInfoPage::Take(CMail& mail) {
  const CString outServer = GetText(IDC_OUT_SERVER), inServer = GetText(IDC_IN_SERVER);
  // GetDlgItemInt gives 0 for an empty field or one that isn't a number, so the check for 0 below
  // covers these as well.
  const DWORD outPort = GetDlgItemInt(IDC_OUT_PORT, nullptr, FALSE);
  const DWORD inPort = GetDlgItemInt(IDC_IN_PORT, nullptr, FALSE);
  struct Check {
    bool missing;
    UINT text;
    int control;
  };
  // The first check that applies decides: with no incoming server and too large an outgoing port,
  // only the missing server is reported, and the focus goes there.
  for (const Check& check : {Check{!!outServer.IsEmpty(), IDS_NO_OUT_SERVER, IDC_OUT_SERVER},
                             Check{!!inServer.IsEmpty(), IDS_NO_IN_SERVER, IDC_IN_SERVER},
                             Check{outPort == 0, IDS_NO_OUT_PORT, IDC_OUT_PORT},
                             Check{inPort == 0, IDS_NO_IN_PORT, IDC_IN_PORT},
                             Check{outPort > largestPort, IDS_PORT_TOO_LARGE, IDC_OUT_PORT},
                             Check{inPort > largestPort, IDS_PORT_TOO_LARGE, IDC_IN_PORT}}) {
    if (!check.missing) continue;
    EMessageBox(check.text);
    GotoDlgCtrl(GetDlgItem(check.control));
    return FALSE;
  }
  // Reached only when all checks have passed, so a refused page leaves `mail` untouched.
  mail.SetOutServer(outServer);
  mail.SetInServer(inServer);
  mail.SetOutServerPort(outPort);
  mail.SetInServerPort(inPort);
  return TRUE;
}
