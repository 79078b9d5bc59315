#include "suite/enrollwiz/pages/license_page.h"

IMPLEMENT_DYNCREATE(CLicensePage, CWizardPage)

BEGIN_MESSAGE_MAP(CReadOnlyText, CWnd)
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

UINT CReadOnlyText::OnGetDlgCode() {
  return static_cast<UINT>(Default()) & ~UINT{DLGC_WANTALLKEYS | DLGC_HASSETSEL};
}

BOOL CLicensePage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  m_text.SubclassDlgItem(IDC_LICENSE_TEXT, this);
  CString text;
  theApp.GetConfiguration().GetLicenseText(text, FALSE);
  m_text.SetWindowText(text);
  return TRUE;
}

// To be read, on white.
HBRUSH CLicensePage::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CWizardPage::OnCtlColor(dc, control, type);
  if (control->GetDlgCtrlID() != IDC_LICENSE_TEXT) return usual;
  dc->SetBkColor(GetSysColor(COLOR_WINDOW));
  return GetSysColorBrush(COLOR_WINDOW);
}
