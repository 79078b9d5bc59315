/*
 * One dialog edits either the address book or the blocked senders; a TPersonListTexts supplies the
 * texts, the help topic and the CMail functions for the deletion warning. Buttons, keys and menu
 * of the list end up in the same handlers, because the list sends its requests back here as
 * messages. The handlers have a person entered and pass a callback that stores him through the
 * list. Changes thus go into the address list one by one while the dialog is open.
 */
#include "suite/postview/address/person_list_editor_dialog.h"

#include "suite/postprefs/mail.h"
#include "suite/postview/dialogs/repeated_question.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"

BEGIN_MESSAGE_MAP(CPersonListEditorDlg, CEDialog)
ON_BN_CLICKED(IDC_ADD, &CPersonListEditorDlg::OnAdd)
ON_BN_CLICKED(IDC_EDIT, &CPersonListEditorDlg::OnEdit)
ON_BN_CLICKED(IDC_DELETE, &CPersonListEditorDlg::OnDelete)
ON_BN_CLICKED(IDC_EDITOR_HELP, &CPersonListEditorDlg::OnHelp)
ON_UPDATE_COMMAND_UI(IDC_ADD, &CPersonListEditorDlg::OnUpdateAdd)
ON_UPDATE_COMMAND_UI(IDC_EDIT, &CPersonListEditorDlg::OnUpdateEdit)
ON_UPDATE_COMMAND_UI(IDC_DELETE, &CPersonListEditorDlg::OnUpdateDelete)
ON_MESSAGE(WM_KICKIDLE, &CPersonListEditorDlg::OnKickIdle)
ON_MESSAGE(WM_PERSONLIST_NEW_PERSON, &CPersonListEditorDlg::OnNewPerson)
ON_MESSAGE(WM_PERSONLIST_EDIT_PERSON, &CPersonListEditorDlg::OnEditPerson)
ON_MESSAGE(WM_PERSONLIST_QUERY_DELETE, &CPersonListEditorDlg::OnQueryDelete)
ON_MESSAGE(WM_PERSONLIST_DBLCLK, &CPersonListEditorDlg::OnListDoubleClick)
END_MESSAGE_MAP()

const TPersonListTexts CPersonListEditorDlg::addressBook = {IDS_ADDRESS_BOOK_EDITOR,
                                                            IDS_ADDRESSES,
                                                            IDS_ADD_ADDRESS,
                                                            IDS_EDIT_ADDRESS,
                                                            IDS_DELETE_PERSON,
                                                            6058,
                                                            &CMail::GetDontWarnABookEntryDeletion,
                                                            &CMail::SetDontWarnABookEntryDeletion};
// The values follow the order of the members in TPersonListTexts; several have the same type, so
// the compiler wouldn't notice a swap.
const TPersonListTexts CPersonListEditorDlg::blockedSenders = {
    IDS_BLOCKED_SENDERS_EDITOR,
    IDS_BLOCKED_SENDERS,
    IDS_ADD_BLOCKED_SENDER,
    IDS_EDIT_BLOCKED_SENDER,
    IDS_DELETE_BLOCKED_SENDER,
    6059,
    &CMail::GetDontWarnBSenderEntryDeletion,
    &CMail::SetDontWarnBSenderEntryDeletion};

CPersonListEditorDlg::CPersonListEditorDlg(const TPersonListTexts& texts, CPersonList& persons,
                                           CWnd* parent)
    : CEDialog(IDD_PERSON_LIST_EDITOR, parent), m_texts(texts), m_list(persons) {
  // Only a reference to the texts is kept, so they must outlive the dialog, as the two static ones
  // do.
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = texts.m_helpTopic;
}

BOOL CPersonListEditorDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const HICON icon = AfxGetApp()->LoadIcon(IDI_ADDRESS_BOOK);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  SetWindowText(CString(MAKEINTRESOURCE(m_texts.m_caption)));
  SetDlgItemText(IDC_PROMPT, CString(MAKEINTRESOURCE(m_texts.m_label)));
  // The list needs its window before Initialize() can add columns and rows.
  m_list.SubclassDlgItem(IDC_PERSON_LIST, this);
  m_list.Initialize(40, 60, FALSE);
  // Several rows may be selected for a deletion; editing still needs exactly one.
  m_list.ModifyStyle(LVS_SINGLESEL, 0);
  m_list.SelectFirst();
  m_list.SetFocus();
  // The focus was set here. TRUE would let Windows move it to the first control.
  return FALSE;
}

LRESULT CPersonListEditorDlg::OnKickIdle(WPARAM, LPARAM) {
  // MFC sends WM_KICKIDLE when a modal dialog is idle, and this call runs the OnUpdate handlers.
  // FALSE leaves buttons without such a handler as they are.
  UpdateDialogControls(this, FALSE);
  return 0;
}

void CPersonListEditorDlg::OnAdd() {
  askForPerson(
      m_texts.m_addCaption, CPerson(0, "", ""),
      [this](const CPerson& person) { return m_list.AddNewPerson(person); }, this);
  m_list.SetFocus();
}

void CPersonListEditorDlg::OnEdit() {
  const int row = m_list.GetSelectedRow();
  // Nothing is selected.
  if (row < 0) return;
  askForPerson(
      m_texts.m_editCaption, m_list.GetPerson(row),
      [this, row](const CPerson& person) { return m_list.EditPersonAt(row, person); }, this);
  m_list.SetFocus();
}

void CPersonListEditorDlg::OnDelete() {
  // Before it deletes anything the list sends WM_PERSONLIST_QUERY_DELETE, so OnQueryDelete() runs
  // within this call.
  m_list.OnDelete();
  m_list.SetFocus();
}

LRESULT CPersonListEditorDlg::OnQueryDelete(WPARAM, LPARAM) {
  // The result goes back to the list's SendMessage(); with 0 nothing is deleted.
  return confirmRepeated(this, getDeletionQuestion(m_list, m_texts.m_deleteQuestion),
                         m_texts.m_getDontWarn, m_texts.m_setDontWarn);
}

LRESULT CPersonListEditorDlg::OnListDoubleClick(WPARAM, LPARAM) {
  // A double click while no row or more than one is selected does nothing.
  if (m_list.CanEdit()) OnEdit();
  return 0;
}

bool askForPerson(UINT captionID, const CPerson& person, CStorePerson store, CWnd* parent) {
  return CEditPersonDlg(CString(MAKEINTRESOURCE(captionID)), person, std::move(store), parent)
             .DoModal() == IDOK;
}

CString getDeletionQuestion(const CPersonListCtrl& list, UINT single) {
  const UINT count = list.GetSelectedCount();
  // With three selected the text for several is taken and 3 put into it; with one, `single` is
  // used unchanged.
  CString question(MAKEINTRESOURCE(count > 1 ? IDS_DELETE_PERSONS : single));
  // Formats from a copy, because the string is both the pattern and the target.
  if (count > 1) question.Format(CString(question), count);
  return question;
}

void editAddressBook(CWnd* parent) {
  // The result isn't needed: the changes are already in the list when the dialog closes.
  CPersonListEditorDlg(CPersonListEditorDlg::addressBook, GetAddressBook(), parent).DoModal();
}
void editBlockedSenders(CWnd* parent) {
  CPersonListEditorDlg(CPersonListEditorDlg::blockedSenders, GetBlockedSenderList(), parent)
      .DoModal();
}
