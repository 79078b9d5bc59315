#include "suite/dialprefs/prompts/rule_dialogs.h"

#include "suite/dialprefs/bold_text.h"
#include "suite/dialprefs/resource.h"

CNewAreaCodeDlg::CNewAreaCodeDlg(CWnd* parent) : CEDialog(IDD_NEW_AREA_CODE, parent) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_NEW_AREA_CODE;
}

BOOL CNewAreaCodeDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  EnableToolTips();
  return TRUE;
}

void CNewAreaCodeDlg::OnOK() {
  GetDlgItemText(IDC_AREA_CODE, m_strAreaCode);
  CEDialog::OnOK();
}

CNewPrefixDlg::CNewPrefixDlg(const CString& areaCode, CWnd* parent)
    : CEDialog(IDD_NEW_PREFIX, parent), m_strAreaCode(areaCode) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_NEW_PREFIX;
}

BOOL CNewPrefixDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetDlgItemText(IDC_AREA_CODE, m_strAreaCode);
  makeBold(*this, m_boldFont, {IDC_AREA_CODE});
  EnableToolTips();
  return TRUE;
}

void CNewPrefixDlg::OnOK() {
  GetDlgItemText(IDC_EXCHANGE, m_strPrefix);
  CEDialog::OnOK();
}
