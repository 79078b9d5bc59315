#include "suite/dialprefs/properties/area_code_rules_dialog.h"

#include "suite/dialprefs/focus.h"
#include "suite/dialprefs/prompts/rule_dialogs.h"
#include "suite/dialprefs/resource.h"

BEGIN_MESSAGE_MAP(CAreaCodeRulesDlg, CEDialog)
ON_BN_CLICKED(IDC_NEW_PREFIX, &CAreaCodeRulesDlg::OnNewPrefix)
ON_BN_CLICKED(IDC_REMOVE_PREFIX, &CAreaCodeRulesDlg::OnRemovePrefix)
ON_BN_CLICKED(IDC_NEW_AREA_CODE, &CAreaCodeRulesDlg::OnNewAreaCode)
ON_BN_CLICKED(IDC_REMOVE_AREA_CODE, &CAreaCodeRulesDlg::OnRemoveAreaCode)
ON_LBN_SELCHANGE(IDC_DIALED_WITH_ONE, &CAreaCodeRulesDlg::UpdateButtons)
ON_LBN_SELCHANGE(IDC_DIALED_WITHOUT_ONE, &CAreaCodeRulesDlg::UpdateButtons)
END_MESSAGE_MAP()

CAreaCodeRulesDlg::CAreaCodeRulesDlg(CLocation* location, CWnd* parent)
    : CEDialog(IDD_AREA_CODE_RULES, parent), m_pLocation(location) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_AREA_CODE_RULES;
}

BOOL CAreaCodeRulesDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  if (!m_pLocation) {
    EndDialog(IDCANCEL);
    return FALSE;
  }
  CheckDlgButton(IDC_ALWAYS_AREA_CODE,
                 (m_pLocation->m_entry.m_dwOptions & CLocation::optionAlwaysAreaCode) != 0);
  Fill(IDC_DIALED_WITH_ONE, m_pLocation->m_entry.m_arTollPrefixes);
  Fill(IDC_DIALED_WITHOUT_ONE, m_pLocation->m_entry.m_arNoPrefixAreaCodes);
  UpdateButtons();
  EnableToolTips();
  return TRUE;
}

void CAreaCodeRulesDlg::Fill(int listId, const CDWordArray& numbers) {
  for (const DWORD number : numbers) {
    const std::string text = std::to_string(number);
    if (GetList(listId).FindStringExact(-1, text.c_str()) < 0)
      GetList(listId).AddString(text.c_str());
  }
}

void CAreaCodeRulesDlg::UpdateButtons() {
  GetDlgItem(IDC_REMOVE_PREFIX)->EnableWindow(GetList(IDC_DIALED_WITH_ONE).GetCurSel() >= 0);
  GetDlgItem(IDC_REMOVE_AREA_CODE)->EnableWindow(GetList(IDC_DIALED_WITHOUT_ONE).GetCurSel() >= 0);
  leaveDisabledControl(*this);
}

void CAreaCodeRulesDlg::Add(int listId, const CString& text) {
  GetList(listId).SetCurSel(GetList(listId).AddString(text));
  UpdateButtons();
}

void CAreaCodeRulesDlg::RemoveSelected(int listId) {
  CListBox& list = GetList(listId);
  const int selected = list.GetCurSel();
  if (selected < 0) return;
  list.DeleteString(static_cast<UINT>(selected));
  list.SetCurSel(std::min(selected, list.GetCount() - 1));
  UpdateButtons();
}

void CAreaCodeRulesDlg::OnNewPrefix() {
  CNewPrefixDlg dialog(m_pLocation->m_entry.m_strAreaCode, this);
  if (dialog.DoModal() == IDOK) Add(IDC_DIALED_WITH_ONE, dialog.GetPrefix());
}

void CAreaCodeRulesDlg::OnNewAreaCode() {
  CNewAreaCodeDlg dialog(this);
  if (dialog.DoModal() == IDOK) Add(IDC_DIALED_WITHOUT_ONE, dialog.GetAreaCode());
}

void CAreaCodeRulesDlg::OnRemovePrefix() { RemoveSelected(IDC_DIALED_WITH_ONE); }
void CAreaCodeRulesDlg::OnRemoveAreaCode() { RemoveSelected(IDC_DIALED_WITHOUT_ONE); }

void CAreaCodeRulesDlg::Take(int listId, CDWordArray& numbers) {
  numbers.RemoveAll();
  for (int index = 0; index < GetList(listId).GetCount(); ++index) {
    CString text;
    GetList(listId).GetText(index, text);
    numbers.Add(static_cast<DWORD>(std::strtol(text, nullptr, 10)));
  }
}

void CAreaCodeRulesDlg::OnOK() {
  DWORD& options = m_pLocation->m_entry.m_dwOptions;
  options &= ~DWORD{CLocation::optionAlwaysAreaCode};
  if (IsDlgButtonChecked(IDC_ALWAYS_AREA_CODE)) options |= CLocation::optionAlwaysAreaCode;
  Take(IDC_DIALED_WITH_ONE, m_pLocation->m_entry.m_arTollPrefixes);
  Take(IDC_DIALED_WITHOUT_ONE, m_pLocation->m_entry.m_arNoPrefixAreaCodes);
  CEDialog::OnOK();
}
