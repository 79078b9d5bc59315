// The wizard's second step: what the rule does with a message.
#include "suite/postcore/persons/typed_address.h"
#include "suite/postview/address/person_dialogs.h"
#include "suite/postview/dialogs/select_folder_dialog.h"
#include "suite/postview/filters/filter_rule_wizard.h"
#include "suite/postview/filters/rule_words.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

// Ties a button to the action it stands for. Loading, clicking and storing walk the same table, so
// an action without a row here can neither be shown nor stored.
struct TActionButton {
  int m_nButton;
  EFilterAction m_eAction;
  BOOL m_bStopIsChoice;  // else no other rule could do more
};
// Copy, forward and reply leave the stop box to the person; move, delete and no action force it
// on.
constexpr TActionButton actionButtons[] = {
    {IDC_MOVE_MESSAGE, filterMove, FALSE},     {IDC_COPY_MESSAGE, filterCopy, TRUE},
    {IDC_DELETE_MESSAGE, filterDelete, FALSE}, {IDC_FORWARD_MESSAGE, filterForward, TRUE},
    {IDC_REPLY_MESSAGE, filterReply, TRUE},    {IDC_NO_ACTION, filterDoNothing, FALSE},
};

}  // namespace

// The first range takes in the ids from IDC_MOVE_MESSAGE to IDC_REPLY_MESSAGE, so the handler
// depends on how the resource ids are numbered.
BEGIN_MESSAGE_MAP(CFilterRuleWizardActionPage, CFilterRuleWizardPage)
ON_CONTROL_RANGE(BN_CLICKED, IDC_MOVE_MESSAGE, IDC_REPLY_MESSAGE,
                 &CFilterRuleWizardActionPage::OnActionClicked)
ON_CONTROL_RANGE(BN_CLICKED, IDC_NO_ACTION, IDC_NO_ACTION,
                 &CFilterRuleWizardActionPage::OnActionClicked)
ON_COMMAND(IDC_CHOOSE_MOVE_FOLDER, &CFilterRuleWizardActionPage::OnChooseMoveFolder)
ON_COMMAND(IDC_CHOOSE_COPY_FOLDER, &CFilterRuleWizardActionPage::OnChooseCopyFolder)
ON_COMMAND(IDC_CHOOSE_ADDRESSES, &CFilterRuleWizardActionPage::OnChooseAddresses)
ON_COMMAND(IDC_CHOOSE_REPLY_FILE, &CFilterRuleWizardActionPage::OnChooseReplyFile)
END_MESSAGE_MAP()

CFilterRuleWizardActionPage::CFilterRuleWizardActionPage(CFilterRule& rule)
    : CFilterRuleWizardPage(IDD_FILTER_ACTION, rule) {}

BOOL CFilterRuleWizardActionPage::OnInitDialog() {
  CFilterRuleWizardPage::OnInitDialog();
  // The file of rules holds no longer texts.
  for (const int field : {IDC_FORWARD_ADDRESSES, IDC_REPLY_FILE})
    SendDlgItemMessage(field, EM_LIMITTEXT, 128);
  const CFilterAction action = m_rule.GetAction();
  // An action that matches no row is shown as IDC_NO_ACTION.
  int chosen = IDC_NO_ACTION;
  for (const TActionButton& each : actionButtons)
    if (each.m_eAction == action.GetAction()) chosen = each.m_nButton;
  for (const TActionButton& each : actionButtons)
    CheckDlgButton(each.m_nButton, each.m_nButton == chosen ? BST_CHECKED : BST_UNCHECKED);
  // A target folder that yields no name is not taken over, so the member keeps the value it had
  // and the page shows that instead.
  if (!GetFolderName(action.GetTargetFolderID()).IsEmpty()) {
    if (chosen == IDC_MOVE_MESSAGE) m_dwMoveFolder = action.GetTargetFolderID();
    if (chosen == IDC_COPY_MESSAGE) m_dwCopyFolder = action.GetTargetFolderID();
  }
  if (chosen == IDC_FORWARD_MESSAGE) SetDlgItemText(IDC_FORWARD_ADDRESSES, action.GetText());
  if (chosen == IDC_REPLY_MESSAGE) SetDlgItemText(IDC_REPLY_FILE, action.GetText());
  // The stored value goes in first, because UpdateStopBox may override it: a move rule stored with
  // the flag off still appears with the box checked.
  CheckDlgButton(IDC_STOP_PROCESSING, m_rule.StopIfActionTaken() ? BST_CHECKED : BST_UNCHECKED);
  ShowFolders();
  UpdateStopBox();
  return TRUE;
}

BOOL CFilterRuleWizardActionPage::OnSetActive() {
  ShowWizardButtons(PSWIZB_BACK | PSWIZB_NEXT);
  const BOOL isActive = CFilterRuleWizardPage::OnSetActive();
  // The message comes up at each visit to the page for as long as the rule is marked ruleInvalid;
  // OnWizardNext ends that state.
  if (m_rule.GetState() == ruleInvalid)
    AppMessageBox(this, IDS_FOLDER_IS_GONE, MB_OK | MB_ICONEXCLAMATION);
  return isActive;
}

// Returns the id of the first checked button in table order, and IDC_NO_ACTION if none is checked.
int CFilterRuleWizardActionPage::GetChosenAction() const {
  for (const TActionButton& each : actionButtons)
    if (IsChecked(each.m_nButton)) return each.m_nButton;
  return IDC_NO_ACTION;
}

// The folders and texts between the buttons keep them from being one group.
void CFilterRuleWizardActionPage::OnActionClicked(UINT control) {
  // Unchecks the other buttons by hand. The choosers call this too, with the id of the button that
  // belongs to the folder or text just picked, so picking a folder to copy to also selects
  // copying.
  for (const TActionButton& each : actionButtons) {
    const BOOL isChosen = each.m_nButton == static_cast<int>(control);
    CheckDlgButton(each.m_nButton, isChosen ? BST_CHECKED : BST_UNCHECKED);
  }
  UpdateStopBox();
}

// Follows the checked button. Going from copy with a cleared box to delete checks and greys the
// box; going back to copy enables it again but leaves it checked, as the earlier state isn't kept.
void CFilterRuleWizardActionPage::UpdateStopBox() {
  for (const TActionButton& each : actionButtons) {
    if (!IsChecked(each.m_nButton)) continue;
    Enable(IDC_STOP_PROCESSING, each.m_bStopIsChoice);
    if (!each.m_bStopIsChoice) CheckDlgButton(IDC_STOP_PROCESSING, BST_CHECKED);
  }
}

// --- Choosing ---

void CFilterRuleWizardActionPage::ShowFolders() {
  SetDlgItemText(IDC_MOVE_FOLDER, GetFolderName(m_dwMoveFolder));
  SetDlgItemText(IDC_COPY_FOLDER, GetFolderName(m_dwCopyFolder));
}

// Called back by the folder dialog to decide whether OK is available. The root, the inbox and the
// outbox are refused as targets, and so is having no folder at all.
BOOL CFilterRuleWizardActionPage::CanSelectFolder(DWORD folder) {
  const CMailFolderTree& tree = GetMailFolderTree();
  return folder != noFolder && folder != tree.GetRootFolderID() &&
         folder != tree.GetInboxFolderID() && folder != tree.GetOutboxFolderID();
}

// The folder is passed by reference and must be one of the two members themselves: its address
// tells below which button to check, and a copy would count as the copy folder.
void CFilterRuleWizardActionPage::ChooseFolder(DWORD& folder) {
  CSelectFolderDlg dialog(LoadResourceString(IDS_SELECT_TARGET_FOLDER),
                          LoadResourceString(IDS_SELECT_TARGET_PROMPT), folder, this, this);
  // After a cancel neither the folder nor the chosen action changes.
  if (dialog.DoModal() != IDOK) return;
  folder = dialog.GetSelectedFolderID();
  ShowFolders();
  OnActionClicked(&folder == &m_dwMoveFolder ? IDC_MOVE_MESSAGE : IDC_COPY_MESSAGE);
}

void CFilterRuleWizardActionPage::OnChooseAddresses() {
  CPersonSelectDlg dialog(LoadResourceString(IDS_SELECT_FORWARD_ADDRESSES),
                          LoadResourceString(IDS_FORWARD_ADDRESSES), GetAddressBook(), this);
  if (dialog.DoModal() != IDOK) return;
  // Chosen persons are added behind what was typed. With C in the field and A and B chosen, the
  // text becomes \"C; A; B\"; with an empty field it is \"A; B\", without a leading separator.
  CString addresses = GetTrimmedText(IDC_FORWARD_ADDRESSES);
  CPerson person;
  for (BOOL isThere = dialog.GetFirstPerson(person); isThere;
       isThere = dialog.GetNextPerson(person))
    addresses += CString(addresses.IsEmpty() ? "" : "; ") + person.GetAddress();
  SetDlgItemText(IDC_FORWARD_ADDRESSES, addresses);
  OnActionClicked(IDC_FORWARD_MESSAGE);
}

void CFilterRuleWizardActionPage::OnChooseReplyFile() {
  CFileDialog dialog(TRUE, nullptr, nullptr, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST,
                     LoadResourceString(IDS_REPLY_FILE_FILTER), this);
  // The dialog structure holds only a pointer to the title, so the string needs a local that lives
  // until DoModal has returned.
  const CString title = LoadResourceString(IDS_SELECT_REPLY_FILE);
  dialog.m_ofn.lpstrTitle = title;
  if (dialog.DoModal() != IDOK) return;
  SetDlgItemText(IDC_REPLY_FILE, dialog.GetPathName());
  OnActionClicked(IDC_REPLY_MESSAGE);
}

// --- Leaving ---

LRESULT CFilterRuleWizardActionPage::OnWizardNext() {
  // Tests only what the chosen action needs; a missing folder for copying doesn't matter while
  // moving is chosen. Refuse returns -1, which keeps the wizard on this page.
  const int action = GetChosenAction();
  if (action == IDC_MOVE_MESSAGE && m_dwMoveFolder == noFolder)
    return Refuse(IDS_NO_MOVE_FOLDER, IDC_CHOOSE_MOVE_FOLDER);
  if (action == IDC_COPY_MESSAGE && m_dwCopyFolder == noFolder)
    return Refuse(IDS_NO_COPY_FOLDER, IDC_CHOOSE_COPY_FOLDER);
  if (action == IDC_FORWARD_MESSAGE && GetTrimmedText(IDC_FORWARD_ADDRESSES).IsEmpty())
    return Refuse(IDS_NO_FORWARD_ADDRESS, IDC_FORWARD_ADDRESSES);
  // Parsed only to test the syntax. The list is dropped, and StoreAction keeps the text as typed.
  std::vector<TAddress> addresses;
  if (action == IDC_FORWARD_MESSAGE &&
      !ParseTypedAddresses(GetTrimmedText(IDC_FORWARD_ADDRESSES), addresses))
    return Refuse(IDS_BAD_FORWARD_ADDRESS, IDC_FORWARD_ADDRESSES);
  if (action == IDC_REPLY_MESSAGE && GetTrimmedText(IDC_REPLY_FILE).IsEmpty())
    return Refuse(IDS_NO_REPLY_FILE, IDC_REPLY_FILE);
  // The chosen action has passed its tests, so a rule marked invalid is switched on again. Rules
  // that are on or off keep their state.
  if (m_rule.GetState() == ruleInvalid) m_rule.SetState(ruleOn);
  return 0;
}

// Runs for Back as well as Next, so the rule can hold an action that OnWizardNext hasn't accepted,
// such as a move to noFolder.
BOOL CFilterRuleWizardActionPage::OnKillActive() {
  StoreAction();
  return CFilterRuleWizardPage::OnKillActive();
}

void CFilterRuleWizardActionPage::StoreAction() {
  // Starts from an empty action so that nothing of an earlier choice lingers: a rule changed from
  // forward to copy gets m_dwCopyFolder and an empty text, even if addresses still stand in the
  // field.
  CFilterAction action(filterDoNothing, noFolder, "");
  const int chosen = GetChosenAction();
  for (const TActionButton& each : actionButtons)
    if (each.m_nButton == chosen) action.SetAction(each.m_eAction);
  if (chosen == IDC_MOVE_MESSAGE) action.SetTargetFolderID(m_dwMoveFolder);
  if (chosen == IDC_COPY_MESSAGE) action.SetTargetFolderID(m_dwCopyFolder);
  if (chosen == IDC_FORWARD_MESSAGE) action.SetText(GetTrimmedText(IDC_FORWARD_ADDRESSES));
  if (chosen == IDC_REPLY_MESSAGE) action.SetText(GetTrimmedText(IDC_REPLY_FILE));
  m_rule.SetAction(action);
  // Reads the box even when it is greyed, which is how the check forced by UpdateStopBox gets into
  // a move or delete rule.
  m_rule.SetStopIfActionTaken(IsChecked(IDC_STOP_PROCESSING));
}
