/*
 * Edits the filter rules in a modal dialog whose list works on copies. Buttons and the messages
 * posted by the list lead to the same handlers, which run the wizard or change the list. Closing
 * writes the copies into the caller's set and then has the mail engine save it. editFilters opens
 * that set and owns it while the dialog runs.
 */
#include "suite/postview/filters/filter_editor_dialog.h"

#include "platform/shell/help.h"
#include "suite/postview/dialogs/repeated_question.h"
#include "suite/postview/filters/filter_rule_wizard.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

BEGIN_MESSAGE_MAP(CFilterEditorDlg, CEDialog)
ON_COMMAND(IDC_CLOSE_EDITOR, &CFilterEditorDlg::OnCloseEditor)
ON_COMMAND(IDC_ADD, &CFilterEditorDlg::OnAdd)
ON_COMMAND(IDC_EDIT, &CFilterEditorDlg::OnEdit)
ON_COMMAND(IDC_DELETE, &CFilterEditorDlg::OnDelete)
ON_COMMAND(IDC_MOVE_UP, &CFilterEditorDlg::OnMoveUp)
ON_COMMAND(IDC_MOVE_DOWN, &CFilterEditorDlg::OnMoveDown)
ON_COMMAND(IDC_EDITOR_HELP, &CFilterEditorDlg::OnShowHelp)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_FILTER_LIST, &CFilterEditorDlg::OnSelectionChanged)
ON_MESSAGE(WM_FILTER_ADD_RULE, &CFilterEditorDlg::OnAddKey)
ON_MESSAGE(WM_FILTER_EDIT_RULE, &CFilterEditorDlg::OnEditKey)
ON_MESSAGE(WM_FILTER_DELETE_RULE, &CFilterEditorDlg::OnDeleteKey)
END_MESSAGE_MAP()

CFilterEditorDlg::CFilterEditorDlg(CFilterRules* rules, CWnd* parent)
    : CEDialog(IDD_FILTER_EDITOR, parent), m_rules(*rules) {
  m_strHelpFile = "MAILBOX.HLP";
}

BOOL CFilterEditorDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const HICON icon = AfxGetApp()->LoadIcon(IDI_FILTERS);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  // The control must be attached before Fill, which sends messages to its window.
  m_list.SubclassDlgItem(IDC_FILTER_LIST, this);
  m_list.Fill(m_rules);
  UpdateButtons();
  m_list.SetFocus();
  return FALSE;
}

void CFilterEditorDlg::UpdateButtons() {
  const CFilterRule* const rule = m_list.GetSelectedRule();
  const int row = m_list.GetSelectedRow();
  // With three rules, row 0 can only go down and row 2 only up; without a selection the row is -1
  // and all four buttons are off.
  const struct {
    int button;
    BOOL enabled;
  } states[] = {
      {IDC_EDIT, rule && rule->MayBeEdited()},
      {IDC_DELETE, rule && rule->MayBeDeleted()},
      {IDC_MOVE_UP, row > 0},
      {IDC_MOVE_DOWN, row >= 0 && row < m_list.GetItemCount() - 1},
  };
  const HWND focus = ::GetFocus();
  for (const auto& state : states) {
    CWnd* const button = GetDlgItem(state.button);
    // Focus leaves the button before it is disabled, since a disabled window that keeps the focus
    // would swallow the keyboard.
    if (!state.enabled && focus == button->m_hWnd) m_list.SetFocus();
    button->EnableWindow(state.enabled);
  }
}

void CFilterEditorDlg::OnSelectionChanged(NMHDR*, LRESULT* result) {
  UpdateButtons();
  *result = 0;
}

void CFilterEditorDlg::OnAdd() {
  CFilterRuleWizard wizard(nullptr, this);
  // The null rule makes the wizard start a new one; any end other than Finish drops it.
  if (wizard.DoModal() == ID_WIZFINISH) m_list.AddRule(wizard.GetRule());
}

void CFilterEditorDlg::OnEdit() {
  const CFilterRule* const rule = m_list.GetSelectedRule();
  // Also reached through a posted message, where a greyed Edit button is no protection, so the
  // rule is tested here too.
  if (!rule || !rule->MayBeEdited()) return;
  CFilterRuleWizard wizard(rule, this);
  if (wizard.DoModal() == ID_WIZFINISH) m_list.ReplaceSelectedRule(wizard.GetRule());
}

bool CFilterEditorDlg::ConfirmDeletion() {
  return confirmRepeated(this, CString(MAKEINTRESOURCE(IDS_DELETE_FILTER)),
                         &CMail::GetDontWarnFilterDeletion, &CMail::SetDontWarnFilterDeletion);
}

void CFilterEditorDlg::OnDelete() {
  const CFilterRule* const rule = m_list.GetSelectedRule();
  // The question comes last, so it is put only for a rule that can be deleted.
  if (rule && rule->MayBeDeleted() && ConfirmDeletion()) m_list.DeleteSelectedRule();
  UpdateButtons();
}

void CFilterEditorDlg::Move(int by) {
  m_list.MoveSelectedRule(by);
  UpdateButtons();
}

void CFilterEditorDlg::OnShowHelp() { ::WinHelp(m_hWnd, m_strHelpFile, HELP_CONTEXT, 131174); }

void CFilterEditorDlg::OnCloseEditor() {
  m_list.CommitRules(m_rules);
  if (GetMailEngine().SaveFilterRules(&m_rules)) return EndDialog(IDOK);
  // Yes gives up saving and closes. No leaves the dialog open with the list as it was, so closing
  // can be tried again.
  if (AppMessageBox(this, IDS_FILTERS_NOT_STORED, MB_YESNO | MB_ICONEXCLAMATION) == IDYES)
    EndDialog(IDCANCEL);
}

void editFilters(CWnd* parent) {
  CFilterRules* opened = nullptr;
  if (!GetMailEngine().OpenFilterRules(opened)) {
    AppMessageBox(parent, IDS_FILTERS_NOT_READ, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  // Takes ownership of the opened set, which has to outlive the dialog because the dialog holds
  // only a reference to it.
  const std::unique_ptr<CFilterRules> rules(opened);
  CFilterEditorDlg(opened, parent).DoModal();
}
