// What can be done to the messages that are selected in the list.
#include "suite/basekit/basekit.h"
#include "suite/postcore/text/safe_file_name.h"
#include "suite/postview/address/offer_to_address_book.h"
#include "suite/postview/attach/message_use.h"
#include "suite/postview/dialogs/repeated_question.h"
#include "suite/postview/dialogs/select_folder_dialog.h"
#include "suite/postview/mailbox/message_list_view.h"
#include "suite/postview/message/mail_write_frame.h"
#include "suite/postview/message/message_source_dialog.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/print/print_queue.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

static bool ask(CWnd* owner, UINT question) {
  return AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// --- Reading and writing ---

// While the person is asked, the list may change and another message be selected.
std::vector<DWORD> CMessageListView::GetSelectedIDs() const {
  std::vector<DWORD> ids;
  for (const int row : m_list.GetSelectedRows())
    ids.push_back(m_list.GetMessage(row).m_dwMessageID);
  return ids;
}

// Turns IDs back into records. A message that has left the list is passed over, so the result may
// be shorter than `ids` or empty. The pointers are to the list's own records and hold only until
// it drops them.
std::vector<const CMessageInfo*> CMessageListView::GetMessages(
    const std::vector<DWORD>& ids) const {
  std::vector<const CMessageInfo*> messages;
  for (const DWORD id : ids)
    if (const CMessageInfo* const message = m_list.GetRecord(id)) messages.push_back(message);
  return messages;
}

void CMessageListView::OpenSelected() {
  const std::vector<DWORD> selected = GetSelectedIDs();
  if (selected.size() > 1 && !ask(this, IDS_OPEN_SEVERAL)) return;
  for (const DWORD id : selected) {
    // Looked up anew for each ID, as rows may have moved since the question. A message that has
    // gone is passed over; one that fails to open ends the loop.
    const int row = m_list.FindMessage(id);
    if (row >= 0 && !OpenMessage(m_list.GetMessage(row))) return;
  }
}

bool CMessageListView::OpenMessage(const CMessageInfo& message) {
  const DWORD folder = GetFolderID(), id = message.m_dwMessageID;
  // Nothing is opened, yet this counts as success, so that OpenSelected goes on to the next
  // message.
  if (message.m_eType == messageReadyToSend) return true;
  if (message.m_eType == messageDraft) {
    // An entry in any one of the three lists is enough for a draft to count as addressed.
    const BOOL isAddressed =
        !message.m_lstTo.IsEmpty() || !message.m_lstCc.IsEmpty() || !message.m_lstBcc.IsEmpty();
    return GetMailFrameMgr().OpenComposeFrame(folder, id, FALSE, !isAddressed);
  }
  // Read while `message`, a reference to a record of the list, is sure to stand. The mark changes
  // only after the window has opened, so a failure leaves the message unread.
  const bool isUnread = message.m_bUnread;
  if (!GetMailFrameMgr().OpenReadFrame(message)) return false;
  if (isUnread) GetMessageMgr().MarkMessage(folder, id, FALSE);
  return true;
}

// Opens one answer for each selected message and stops at the first that can't be opened: if the
// second of five fails, one window stays open and the last three aren't tried.
void CMessageListView::ReplyTo(BOOL toAll) {
  const std::vector<DWORD> selected = GetSelectedIDs();
  if (selected.size() > 1 && !ask(this, IDS_REPLY_SEVERAL)) return;
  const DWORD folder = GetFolderID();
  for (const DWORD id : selected)
    if (!GetMailFrameMgr().OpenAnswer(folder, id, toAll ? answerToAll : answerToSender)) return;
}

void CMessageListView::Forward() {
  // Several messages go into one new message as attachments, whereas a single one is forwarded as
  // an answer of its own.
  if (GetSelectedCount() > 1) return ForwardSeveral();
  if (const CMessageInfo* const message = GetOnlySelectedMessage())
    GetMailFrameMgr().OpenAnswer(GetFolderID(), message->m_dwMessageID, answerForward);
}

// "Subject.EML", "Subject 1.EML" … in the file's own folder; the file itself when that fails.
static CString nameAfterSubject(const CString& file, const CString& subject) {
  constexpr int longest = 100;
  const CString clean = makeSafeFileName(cutToSize(subject, longest));
  // For the file C:\T\a.tmp and the subject Hello this is C:\T\Hello; if nothing is left of the
  // subject, C:\T\a. The ending is added below, with a number as long as the name is taken.
  const CString name = clean.IsEmpty() ? file.Left(file.ReverseFind('.'))
                                       : file.Left(file.ReverseFind('\\') + 1) + clean;
  CString target = name + ".EML";
  for (int number = 1; FileExists(target); ++number) target.Format("%s %d.EML", name, number);
  return MoveFile(file, target) ? target : file;
}

// As attachments of one new message.
void CMessageListView::ForwardSeveral() {
  const std::vector<DWORD> messages = GetSelectedIDs();
  const DWORD folder = GetFolderID();
  // Made before any message is fetched, so that no files are left over when the window can't be
  // opened.
  CMailWriteFrame* const frame = GetMailFrameMgr().NewMessage("", "", "", "", "");
  if (!frame) return;
  for (const DWORD message : messages) {
    CMessageInfo* found = nullptr;
    CString file;
    if (!GetMessageMgr().GetRawMessageInfo(folder, message, found, file)) continue;
    // The record was made for this call and is owned here. A message whose source can't be had was
    // skipped above, and the others are still attached.
    const std::unique_ptr<CMessageInfo> info(found);
    frame->AttachTempFile(nameAfterSubject(file, info->m_strSubject));
  }
}

void CMessageListView::PrintSelected() {
  const std::vector<DWORD> selected = GetSelectedIDs();
  if (selected.size() > 1 && !ask(this, IDS_PRINT_SEVERAL)) return;
  // Fetched by ID after the question, so messages that went away meanwhile aren't printed.
  for (const CMessageInfo* const message : GetMessages(selected))
    if (message->m_eType != messageReadyToSend)
      QueuePrintJob(GetFolderID(), message->m_dwMessageID);
}

void CMessageListView::ViewSource() {
  const CMessageInfo* const message = GetOnlySelectedMessage();
  if (!message) return;
  const DWORD id = message->m_dwMessageID;
  // Stands outside the inner block because it has to last until the dialog is closed, while the
  // wait cursor must be gone before the dialog opens.
  CMessageUse use;
  CString file;
  {
    const CWaitCursor wait;
    if (!use.Open(GetFolderID(), id)) return;
    file = GetMessageMgr().GetCompleteMessageSourceFile(GetFolderID(), id);
  }
  CViewMessageSourceDlg(file, this).DoModal();
}

// Takes the senders of received messages only, and copies them, so that the address book's
// questions don't depend on records of the list.
void CMessageListView::AddSenders() {
  std::vector<TAddress> senders;
  for (const CMessageInfo* const message : GetSelectedMessages())
    if (message->m_eType == messageReceived && message->m_pFrom)
      senders.push_back(*message->m_pFrom);
  offerToAddressBook(std::move(senders));
}

// --- Marks, moving and deleting ---

static CMessageIDs idsOf(const std::vector<const CMessageInfo*>& messages) {
  CMessageIDs ids;
  for (const CMessageInfo* const message : messages) ids.AddTail(message->m_dwMessageID);
  return ids;
}

void CMessageListView::Mark(BOOL unread) {
  auto messages = GetSelectedMessages();
  // Messages that are in the wanted state already drop out: with three selected and one of them
  // read, Mark(FALSE) hands on two IDs.
  std::erase_if(messages, [unread](const auto* message) { return message->m_bUnread == unread; });
  if (m_pHandler) m_pHandler->OnMarkMessages(GetFolderID(), idsOf(messages), unread);
}

// Returns the messages to go on with. For each one open in a window, Yes closes the window and
// keeps the message, No leaves the message out and its window open. Any other answer, or a window
// that won't close, gives an empty list, which the callers take as giving up; windows closed
// before that stay closed. Of A, B and C with only B open, No gives A and C.
CMessageIDs CMessageListView::CloseOpenMessages(const std::vector<const CMessageInfo*>& messages,
                                                UINT question) {
  if (!GetMailFrameMgr().HasFrames()) return idsOf(messages);
  const DWORD folder = GetFolderID();
  CMessageIDs kept;
  // The list may change while the person is asked.
  std::vector<std::pair<DWORD, CString>> all;
  for (const CMessageInfo* const message : messages)
    all.emplace_back(message->m_dwMessageID, message->m_strSubject);
  for (const auto& [id, subject] : all) {
    if (GetMailFrameMgr().IsMessageOpen(folder, id)) {
      CString text;
      text.Format(LoadResourceString(question), subject);
      const int answer = AppMessageBox(this, text, MB_YESNOCANCEL | MB_ICONQUESTION);
      if (answer == IDNO) continue;
      if (answer != IDYES || !GetMailFrameMgr().CloseMessageFrame(folder, id)) return CMessageIDs();
    }
    kept.AddTail(id);
  }
  return kept;
}

void CMessageListView::DeleteSelected() {
  if (GetSelectedCount() == 0 || GetSelected().m_nReadyToSend > 0 || !m_pHandler) return;
  // Noted before the questions, so that what is deleted is what was selected when the command
  // came, whatever is selected by the time of the answer.
  const std::vector<DWORD> selected = GetSelectedIDs();
  if (GetMessageMgr().MessageDeletionWillBePermanent(GetFolderID()) &&
      !ask(this, IDS_DELETE_FOR_GOOD)) {
    return;
  }
  const CMessageIDs messages = CloseOpenMessages(GetMessages(selected), IDS_CLOSE_AND_DELETE);
  if (messages.IsEmpty()) return;
  // Comes before the handler is told, while the rows that are to go still stand in the list.
  SelectNext();
  m_pHandler->OnDeleteMessages(GetFolderID(), messages);
}

// MoveTo and CopyTo set m_bCopying before they make their dialog, so that the folders are judged
// by the rule for what is being done.
BOOL CMessageListView::CanSelectFolder(DWORD folder) {
  return m_bCopying ? GetMessageMgr().CanCopyMessagesIntoFolder(GetFolderID(), folder)
                    : GetMessageMgr().CanMoveMessagesIntoFolder(GetFolderID(), folder);
}

void CMessageListView::MoveTo() {
  m_bCopying = FALSE;
  const std::vector<DWORD> selected = GetSelectedIDs();
  CSelectFolderDlg dialog(LoadResourceString(IDS_MOVE_CAPTION), LoadResourceString(IDS_MOVE_PROMPT),
                          GetFolderID(), this, this);
  // Tested from left to right: without a selection or a handler the dialog doesn't appear. Windows
  // are closed only after a folder was chosen, so cancelling here changes nothing.
  if (GetSelectedCount() == 0 || !m_pHandler || dialog.DoModal() != IDOK) return;
  const CMessageIDs messages = CloseOpenMessages(GetMessages(selected), IDS_CLOSE_AND_MOVE);
  if (!messages.IsEmpty()) {
    SelectNext();
    m_pHandler->OnMoveMessages(GetFolderID(), messages, dialog.GetSelectedFolderID());
  }
  m_list.SetFocus();
}

void CMessageListView::CopyTo() {
  m_bCopying = TRUE;
  const std::vector<DWORD> selected = GetSelectedIDs();
  CSelectFolderDlg dialog(LoadResourceString(IDS_COPY_CAPTION), LoadResourceString(IDS_COPY_PROMPT),
                          GetFolderID(), this, this);
  if (GetSelectedCount() == 0 || !m_pHandler || dialog.DoModal() != IDOK) return;
  // The originals stay where they are, so open windows needn't close and the selection needn't
  // move on.
  m_pHandler->OnCopyMessages(GetFolderID(), idsOf(GetMessages(selected)),
                             dialog.GetSelectedFolderID());
  m_list.SetFocus();
}

// --- Junk ---

void CMessageListView::Junk() {
  const std::vector<DWORD> selected = GetSelectedIDs();
  if (GetSelectedCount() == 0 || !m_pHandler || !confirmJunk(this, IDS_JUNK_SELECTED)) return;
  auto messages = GetMessages(selected);
  // A message without a sender doesn't count as the person's own.
  const auto isOwn = [](const CMessageInfo* message) {
    return message->m_pFrom && GetMailProfile().IsOwnAddress(message->m_pFrom->m_strAddress);
  };
  if (std::ranges::any_of(messages, isOwn)) {
    const int answer = AppMessageBox(this, IDS_JUNK_OWN, MB_YESNOCANCEL | MB_ICONQUESTION);
    if (answer != IDYES && answer != IDNO) return;
    // The pointers from before the question may no longer stand, so they are fetched again by ID.
    // With three selected and one from an own address, Yes goes on with three and No with two.
    messages = GetMessages(selected);
    if (answer == IDNO) std::erase_if(messages, isOwn);
  }
  const CMessageIDs junk = CloseOpenMessages(messages, IDS_CLOSE_AND_JUNK);
  if (!junk.IsEmpty()) {
    SelectNext();
    m_pHandler->OnJunkMessages(GetFolderID(), junk);
  }
  m_list.SetFocus();
}

void CMessageListView::Unjunk() {
  const std::vector<DWORD> selected = GetSelectedIDs();
  if (GetSelectedCount() == 0 || !m_pHandler || !confirmJunk(this, IDS_UNJUNK_SELECTED)) return;
  const CMessageIDs messages = CloseOpenMessages(GetMessages(selected), IDS_CLOSE_AND_UNJUNK);
  if (!messages.IsEmpty()) {
    SelectNext();
    // The target is the inbox, whichever folder the messages lay in before.
    m_pHandler->OnUnjunkMessages(GetFolderID(), GetMailFolderTree().GetInboxFolderID(), messages);
  }
  m_list.SetFocus();
}
