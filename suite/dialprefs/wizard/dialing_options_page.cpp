/*
 * Edits how the location's line is dialed: tone, outside line, call waiting and area code.
 * OnInitDialog shows the values of the entry, the check boxes switch their code fields on and off,
 * and Next writes the options, the codes and the area code rules back to the location.
 */
#include "suite/dialprefs/wizard/dialing_options_page.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialing_rules.h"

using namespace dialprefs;

BEGIN_MESSAGE_MAP(CDialingOptionsPage, CLocationWizardPage)
ON_BN_CLICKED(IDC_OUTSIDE_LINE, &CDialingOptionsPage::UpdateControls)
ON_BN_CLICKED(IDC_CALL_WAITING, &CDialingOptionsPage::UpdateControls)
END_MESSAGE_MAP()

namespace {
constexpr char usualOutsideCode[] = "9,";
}

BOOL CDialingOptionsPage::OnInitDialog() {
  CLocationWizardPage::OnInitDialog();
  const CLineLocationEntry& entry = Location().m_entry;
  fillCallWaitingCodes(*static_cast<CComboBox*>(GetDlgItem(IDC_OPTIONS_WAITING_CODE)));
  Enable({IDC_ALWAYS_AREA_CODE, IDC_ALWAYS_AREA_CODE_NOTE}, WindowsNT() || IsWin98());
  CheckDlgButton(IDC_TOUCH_TONE, (entry.m_dwOptions & CLocation::optionTone) != 0);
  CheckDlgButton(IDC_ALWAYS_AREA_CODE, (entry.m_dwOptions & CLocation::optionAlwaysAreaCode) != 0);
  CheckDlgButton(IDC_OUTSIDE_LINE, !entry.m_strOutsideAccess.IsEmpty());
  // The usual code is only a proposal. It is stored if the box is checked on Next.
  SetDlgItemText(IDC_OUTSIDE_CODE, entry.m_strOutsideAccess.IsEmpty()
                                       ? usualOutsideCode
                                       : entry.m_strOutsideAccess.GetString());
  CheckDlgButton(IDC_CALL_WAITING, !entry.m_strCancelCallWaiting.IsEmpty());
  SetDlgItemText(IDC_OPTIONS_WAITING_CODE, entry.m_strCancelCallWaiting);
  UpdateControls();
  return TRUE;
}

void CDialingOptionsPage::UpdateControls() {
  Enable({IDC_OUTSIDE_CODE}, IsChecked(IDC_OUTSIDE_LINE));
  Enable({IDC_OPTIONS_WAITING_CODE}, IsChecked(IDC_CALL_WAITING));
}

BOOL CDialingOptionsPage::OnWizardNext() {
  CLineLocationEntry& entry = Location().m_entry;
  CLocation::Rules rules;
  // The options are built anew, so a cleared box also clears its bit.
  entry.m_dwOptions = IsChecked(IDC_TOUCH_TONE) ? DWORD{CLocation::optionTone} : 0;
  if (IsChecked(IDC_ALWAYS_AREA_CODE)) {
    entry.m_dwOptions |= CLocation::optionAlwaysAreaCode;
    CAreaCodeRule rule = alwaysDialRule(entry.m_strAreaCode);
    // Rules are used on Windows NT only; elsewhere the option bit alone carries the choice.
    if (WindowsNT()) rules.Add(rule);
  }
  // A code may still stand in the disabled field, so the box decides, not the text.
  const CString outside = IsChecked(IDC_OUTSIDE_LINE) ? GetText(IDC_OUTSIDE_CODE) : CString();
  entry.m_strOutsideAccess = entry.m_strLongDistanceAccess = outside;
  Location().SetDisableCallWaitingPrefix(
      IsChecked(IDC_CALL_WAITING) ? GetText(IDC_OPTIONS_WAITING_CODE) : CString());
  Location().m_bDialAsLongDistance = IsChecked(IDC_LONG_DISTANCE);
  if (Location().m_bDialAsLongDistance && WindowsNT()) {
    // Dialing as long distance takes the place of the rule above, so at most one rule is handed
    // over.
    rules.RemoveAll();
    CAreaCodeRule rule = longDistanceRule(entry.m_strAreaCode);
    rules.Add(rule);
  }
  Location().SetAreaCodeRules(rules);
  return TRUE;
}
