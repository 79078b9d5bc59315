#include "suite/webpane/favorites/open_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

BEGIN_MESSAGE_MAP(COpenFavoritesDlg, CFavoritesDialog)
ON_BN_CLICKED(IDC_BROWSE, &COpenFavoritesDlg::OnBrowse)
END_MESSAGE_MAP()

COpenFavoritesDlg::COpenFavoritesDlg(CWnd* parent) : CFavoritesDialog(IDD_OPEN, parent) {}

BOOL COpenFavoritesDlg::OnInitDialog() {
  CFavoritesDialog::OnInitDialog();
  for (const CString& address : readAddresses(CProfileReg::GetDefaultProfileName(), typedAddresses))
    SendDlgItemMessage(IDC_ADDRESS, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(LPCSTR(address)));
  return TRUE;
}

void COpenFavoritesDlg::OnOK() {
  m_strURL = withoutScriptScheme(GetText(IDC_ADDRESS).Trim());
  if (m_strURL.IsEmpty())
    Report(IDS_ADDRESS_MISSING);
  else
    CFavoritesDialog::OnOK();
}

void COpenFavoritesDlg::OnBrowse() {
  CFileDialog dialog(TRUE, nullptr, nullptr, OFN_HIDEREADONLY, textOf(IDS_FILE_TYPES), this);
  if (dialog.DoModal() == IDOK) SetDlgItemText(IDC_ADDRESS, dialog.GetPathName());
  FlashCaption();
}
