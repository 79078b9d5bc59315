/*
 * Builds or changes one filter rule in three wizard steps: conditions, action and name. The pages
 * work on a rule held by reference; each fills its controls from it and writes them back when it
 * is left, so the last page can describe what the earlier ones stored. OnWizardNext and
 * OnWizardFinish test the input and keep the person on the page if something is missing.
 */
#include "suite/postview/filters/filter_rule_wizard.h"

#include "suite/mfcplus/whole_lines.h"
#include "suite/postview/filters/rule_words.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

CFilterRuleWizard::CFilterRuleWizard(const CFilterRule* rule, CWnd* parent)
    : CPropertySheet(IDS_FILTER_WIZARD, parent) {
  // Works on a copy, so cancelling leaves the given rule untouched. A null rule means a new one,
  // which begins with no action and no folder.
  if (rule)
    m_rule = *rule;
  else
    m_rule.SetAction(CFilterAction(filterDoNothing, 0xFFFFFFFF, ""));
  SetWizardMode();
  AddPage(&m_conditionPage);
  AddPage(&m_actionPage);
  AddPage(&m_addPage);
}

// --- Every page ---

BOOL CFilterRuleWizardPage::OnInitDialog() {
  CPropertyPage::OnInitDialog();
  m_tips.Create(this);
  m_tips.SetMaxTipWidth(300);
  m_tips.SetMargin(CRect(1, 1, 1, 1));
  for (CWnd* control = GetWindow(GW_CHILD); control; control = control->GetWindow(GW_HWNDNEXT)) {
    // The tip for a control is the string resource with the same id as the control. Controls
    // without such a string get no tip.
    const CString tip = LoadResourceString(static_cast<UINT>(control->GetDlgCtrlID()));
    if (!tip.IsEmpty()) m_tips.AddTool(control, tip);
  }
  return TRUE;
}

BOOL CFilterRuleWizardPage::PreTranslateMessage(MSG* message) {
  // The tip window learns of mouse movements only through this relay. Messages can arrive before
  // OnInitDialog has created it, hence the test.
  if (m_tips.m_hWnd) m_tips.RelayEvent(message);
  return CPropertyPage::PreTranslateMessage(message);
}

void CFilterRuleWizardPage::ShowWizardButtons(DWORD buttons) {
  GetParentSheet()->SetWizardButtons(buttons);
}

CString CFilterRuleWizardPage::GetTrimmedText(int control) const {
  CString text;
  GetDlgItemText(control, text);
  text.TrimLeft();
  text.TrimRight();
  return text;
}

// Takes the focus to the field at fault once the message box is closed. Its -1 is the value with
// which OnWizardNext tells the sheet to stay.
LRESULT CFilterRuleWizardPage::Refuse(UINT textID, int control) {
  AppMessageBox(this, textID, MB_OK | MB_ICONEXCLAMATION);
  GetDlgItem(control)->SetFocus();
  return -1;
}

// --- Conditions ---

namespace {

// Being zero, it lets the code test m_nText directly for whether a row has a text field.
constexpr int noText = 0;

// Joins a check box and its text field to the field and comparison of a condition. Both
// ShowCondition and StoreConditions use the table, so a rule is read and written by the same
// mapping.
struct TConditionRow {
  int m_nBox;
  int m_nText;
  EFilterField m_eField;
  EFilterComparison m_eComparison;
};
// Conditions are stored in this order, whatever their order was before. The first row serves two
// comparisons, with the radio buttons telling which.
constexpr TConditionRow conditionRows[] = {
    {IDC_IF_KNOWN_SENDER, noText, filterSender, filterIsInAddressBook},
    {IDC_IF_FROM, IDC_FROM_TEXT, filterSender, filterContains},
    {IDC_IF_NOT_FROM, IDC_NOT_FROM_TEXT, filterSender, filterDoesNotContain},
    {IDC_IF_TO, IDC_TO_TEXT, filterRecipients, filterContains},
    {IDC_IF_NOT_TO, IDC_NOT_TO_TEXT, filterRecipients, filterDoesNotContain},
    {IDC_IF_SUBJECT, IDC_SUBJECT_TEXT, filterSubject, filterContains},
    {IDC_IF_BODY, IDC_BODY_TEXT, filterBody, filterContains},
    {IDC_IF_HEADERS, IDC_HEADERS_TEXT, filterHeaders, filterContains},
};
// The file of rules holds no longer texts.
constexpr UINT longestText = 128;

}  // namespace

BEGIN_MESSAGE_MAP(CFilterRuleWizardConditionPage, CFilterRuleWizardPage)
ON_CONTROL_RANGE(BN_CLICKED, IDC_IF_FROM, IDC_IF_NOT_TO,
                 &CFilterRuleWizardConditionPage::OnBoxClicked)
ON_CONTROL_RANGE(BN_CLICKED, IDC_IF_HEADERS, IDC_IF_HEADERS,
                 &CFilterRuleWizardConditionPage::OnBoxClicked)
END_MESSAGE_MAP()

CFilterRuleWizardConditionPage::CFilterRuleWizardConditionPage(CFilterRule& rule)
    : CFilterRuleWizardPage(IDD_FILTER_CONDITIONS, rule) {}

BOOL CFilterRuleWizardConditionPage::OnInitDialog() {
  CFilterRuleWizardPage::OnInitDialog();
  for (const TConditionRow& row : conditionRows)
    if (row.m_nText) SendDlgItemMessage(row.m_nText, EM_LIMITTEXT, longestText);
  ClearRows();
  for (POSITION position = m_rule.GetFirstConditionPosition(); position;) {
    if (ShowCondition(m_rule.GetNextCondition(position))) continue;
    // One condition without a row empties the page, including rows already filled, so that a part
    // is not shown as if it were the entire rule.
    ClearRows();  // made by something that knows more than this page
    break;
  }
  CheckRadioButton(IDC_ALL_CONDITIONS, IDC_ANY_CONDITION,
                   m_rule.AllConditionsMustBeTrue() ? IDC_ALL_CONDITIONS : IDC_ANY_CONDITION);
  UpdateRows();
  return TRUE;
}

// Returns false if no row fits the condition, which makes OnInitDialog clear the page.
bool CFilterRuleWizardConditionPage::ShowCondition(const CFilterCondition& condition) {
  const bool isAboutAddressBook = condition.GetComparison() == filterIsInAddressBook ||
                                  condition.GetComparison() == filterIsNotInAddressBook;
  // Both address book comparisons are looked up as filterIsInAddressBook, the one in the table.
  // For filterIsNotInAddressBook the first row is found and the second radio button is then
  // checked.
  const EFilterComparison comparison =
      isAboutAddressBook ? filterIsInAddressBook : condition.GetComparison();
  for (const TConditionRow& row : conditionRows) {
    if (row.m_eField != condition.GetField() || row.m_eComparison != comparison) continue;
    CheckDlgButton(row.m_nBox, BST_CHECKED);
    if (row.m_nText)
      SetDlgItemText(row.m_nText, condition.GetText());
    else if (condition.GetComparison() == filterIsNotInAddressBook)
      CheckRadioButton(IDC_IN_ADDRESS_BOOK, IDC_NOT_IN_ADDRESS_BOOK, IDC_NOT_IN_ADDRESS_BOOK);
    return true;
  }
  return false;
}

void CFilterRuleWizardConditionPage::ClearRows() {
  for (const TConditionRow& row : conditionRows) {
    CheckDlgButton(row.m_nBox, BST_UNCHECKED);
    if (row.m_nText) SetDlgItemText(row.m_nText, "");
  }
  CheckRadioButton(IDC_IN_ADDRESS_BOOK, IDC_NOT_IN_ADDRESS_BOOK, IDC_IN_ADDRESS_BOOK);
}

// Greyed fields keep their text, so checking a box again brings it back; StoreConditions skips
// rows that aren't checked.
void CFilterRuleWizardConditionPage::UpdateRows() {
  for (const TConditionRow& row : conditionRows)
    if (row.m_nText) Enable(row.m_nText, IsChecked(row.m_nBox));
  for (const int button : {IDC_IN_ADDRESS_BOOK, IDC_NOT_IN_ADDRESS_BOOK})
    Enable(button, IsChecked(IDC_IF_KNOWN_SENDER));
}

BOOL CFilterRuleWizardConditionPage::OnSetActive() {
  // The first step offers no Back.
  ShowWizardButtons(PSWIZB_NEXT);
  return CFilterRuleWizardPage::OnSetActive();
}

LRESULT CFilterRuleWizardConditionPage::OnWizardNext() {
  BOOL isAnyChecked = FALSE;
  for (const TConditionRow& row : conditionRows) {
    if (!IsChecked(row.m_nBox)) continue;
    isAnyChecked = TRUE;
    // Text of blanks alone counts as empty, since it is trimmed first, and the focus goes to that
    // row's field.
    if (row.m_nText && GetTrimmedText(row.m_nText).IsEmpty())
      return Refuse(IDS_EMPTY_CONDITION, row.m_nText);
  }
  if (isAnyChecked) return 0;
  // A rule without conditions is permitted, but only after a yes.
  return AppMessageBox(this, IDS_NO_CONDITIONS, MB_YESNO | MB_ICONQUESTION) == IDYES ? 0 : -1;
}

BOOL CFilterRuleWizardConditionPage::OnKillActive() {
  StoreConditions();
  return CFilterRuleWizardPage::OnKillActive();
}

void CFilterRuleWizardConditionPage::StoreConditions() {
  // The list is built anew each time, so going back and forth between pages doesn't add the same
  // conditions twice.
  m_rule.RemoveAllConditions();
  for (const TConditionRow& row : conditionRows) {
    if (!IsChecked(row.m_nBox)) continue;
    // Only the row without a text field heeds the radio buttons; a checked subject row stays
    // filterContains whichever of them is set.
    const EFilterComparison comparison = !row.m_nText && IsChecked(IDC_NOT_IN_ADDRESS_BOOK)
                                             ? filterIsNotInAddressBook
                                             : row.m_eComparison;
    m_rule.AddCondition({filterUserTest, row.m_eField, comparison,
                         row.m_nText ? GetTrimmedText(row.m_nText) : CString()});
  }
  m_rule.SetAllConditionsMustBeTrue(IsChecked(IDC_ALL_CONDITIONS));
}

// --- Name ---

CFilterRuleWizardAddPage::CFilterRuleWizardAddPage(CFilterRule& rule)
    : CFilterRuleWizardPage(IDD_FILTER_NAME, rule) {}

BOOL CFilterRuleWizardAddPage::OnInitDialog() {
  CFilterRuleWizardPage::OnInitDialog();
  SendDlgItemMessage(IDC_RULE_NAME, EM_LIMITTEXT, 64);
  SetDlgItemText(IDC_RULE_NAME, m_rule.GetRuleName());
  return TRUE;
}

BOOL CFilterRuleWizardAddPage::OnSetActive() {
  ShowWizardButtons(PSWIZB_BACK | PSWIZB_FINISH);
  auto& words = *static_cast<CListBox*>(GetDlgItem(IDC_RULE_WORDS));
  // Built again at each visit, because the person may have gone back and changed the conditions or
  // the action.
  words.ResetContent();
  for (const CString& line : buildRuleDescription(m_rule)) words.AddString(line);
  showWholeLines(words);
  // The button that led here is gone, and the page isn't seen yet.
  GetParentSheet()->PostMessage(WM_NEXTDLGCTL, GetDlgItem(IDC_RULE_NAME)->m_hWnd.number(), TRUE);
  return CFilterRuleWizardPage::OnSetActive();
}

// Trims the end only, so leading blanks stay in the name. A name of nothing but blanks becomes
// empty and is refused at Finish.
CString CFilterRuleWizardAddPage::GetName() const {
  CString name;
  GetDlgItemText(IDC_RULE_NAME, name);
  name.TrimRight();
  return name;
}

// Keeps the typed name when the person goes Back; an empty one is not refused here.
BOOL CFilterRuleWizardAddPage::OnKillActive() {
  m_rule.SetRuleName(GetName());
  return CFilterRuleWizardPage::OnKillActive();
}

BOOL CFilterRuleWizardAddPage::OnWizardFinish() {
  m_rule.SetRuleName(GetName());
  // Refuse returns -1, so the comparison with 0 is false and an empty name keeps the wizard open.
  // With a name, Refuse isn't called at all.
  return !m_rule.GetRuleName().IsEmpty() || Refuse(IDS_NO_RULE_NAME, IDC_RULE_NAME) == 0;
}
