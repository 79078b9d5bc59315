/*
 * Runs the window in which a message is written, from loading to saving, sending and closing. It
 * tells two stored copies apart: the working copy, which the timer replaces, and the saved copy,
 * which the person opened or chose to keep. Timer, save command, sending and closing all store
 * through one method, which writes the new message before the old ones go. A busy flag keeps these
 * from running into each other, and a permission to close lasts until the person goes on working.
 */
#include "suite/postview/message/mail_write_frame.h"

#include <algorithm>
#include <optional>

#include "suite/basekit/basekit.h"
#include "suite/basekit/text.h"
#include "suite/basekit/tips.h"
#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/mailbox/message_order.h"
#include "suite/postview/message/mail_write_doc.h"
#include "suite/postview/message/mail_write_view.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/save_message.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/print/print_queue.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/picture_ids.h"

IMPLEMENT_DYNCREATE(CMailWriteFrame, CMailMessageFrame)

BEGIN_MESSAGE_MAP(CMailWriteFrame, CMailMessageFrame)
ON_WM_DESTROY()
ON_WM_TIMER()
ON_MESSAGE(WM_HEADER_LAYOUT, &CMailWriteFrame::OnHeaderLayout)
ON_MESSAGE(WM_SUBJECT_CHANGED, &CMailWriteFrame::OnSubjectChanged)
ON_MESSAGE(WM_ATTACHMENT_ADDED, &CMailWriteFrame::OnAttachmentAdded)
ON_MESSAGE(WM_ATTACHMENT_REMOVED, &CMailWriteFrame::OnAttachmentRemoved)
ON_MESSAGE(WM_FILES_DROPPED, &CMailWriteFrame::OnFileDropped)
ON_COMMAND(ID_MESSAGE_SEND, &CMailWriteFrame::OnSend)
ON_COMMAND(ID_CHECK_SPELLING, &CMailWriteFrame::OnCheckSpelling)
ON_COMMAND(ID_SHOW_ADDRESS_BOOK, &CMailWriteFrame::OnShowAddressBook)
ON_UPDATE_COMMAND_UI(ID_SHOW_ADDRESS_BOOK, &CMailWriteFrame::OnUpdateShowAddressBook)
ON_COMMAND(ID_ATTACH_FILE, &CMailWriteFrame::OnAttachFile)
ON_COMMAND(ID_FILE_SAVE, &CMailWriteFrame::OnSave)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE, &CMailWriteFrame::OnUpdateAlways)
ON_COMMAND(ID_FILE_SAVE_AS, &CMailWriteFrame::OnSaveAs)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE_AS, &CMailWriteFrame::OnUpdateAlways)
ON_COMMAND(ID_FILE_PRINT, &CMailWriteFrame::OnPrint)
ON_UPDATE_COMMAND_UI(ID_FILE_PRINT, &CMailWriteFrame::OnUpdateAlways)
ON_COMMAND(ID_EDIT_CUT, &CMailWriteFrame::OnCut)
ON_UPDATE_COMMAND_UI(ID_EDIT_CUT, &CMailWriteFrame::OnUpdateCut)
ON_COMMAND(ID_EDIT_COPY, &CMailWriteFrame::OnCopy)
ON_UPDATE_COMMAND_UI(ID_EDIT_COPY, &CMailWriteFrame::OnUpdateCopy)
ON_COMMAND(ID_EDIT_PASTE, &CMailWriteFrame::OnPaste)
ON_UPDATE_COMMAND_UI(ID_EDIT_PASTE, &CMailWriteFrame::OnUpdatePaste)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CMailWriteFrame::OnSelectAll)
ON_UPDATE_COMMAND_UI(ID_EDIT_SELECT_ALL, &CMailWriteFrame::OnUpdateSelectAll)
ON_COMMAND(ID_EDIT_FIND, &CMailWriteFrame::OnFind)
ON_UPDATE_COMMAND_UI(ID_EDIT_FIND, &CMailWriteFrame::OnUpdateFind)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR saveTimer = 670;
constexpr DWORD saveInterval = 120'000, writingPause = 3000,
                longestWriting = 15'000;  // milliseconds
constexpr UINT_PTR closeTimer = 671;
constexpr char section[] = "postview", showAddresses[] = "MailWrite_ShowAddresses",
               disableSentLater[] = "MailWrite_DisableSendOfflineMsg";

// The disk takes some 30 KB beside the letter itself, and gets no more than 3 KB a second of both.
DWORD restAfterSaving(DWORD sizeInKB) {
  constexpr DWORD overhead = 30, mostInSecond = 3;
  // The division comes first and drops the remainder. A letter of 60 KB gives (30 + 60) / 3 = 30
  // seconds, an empty one 10; from 330 KB on the result stays at the cap of 120 seconds.
  return std::min((overhead + sizeInKB) / mostInSecond * 1000, saveInterval);
}

}  // namespace

// ---- The window --------------------------------------------------------------------------------

BOOL CMailWriteFrame::OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) {
  const auto& document = static_cast<CMailWriteDoc&>(*context->m_pCurrentDoc);
  THeaderLayout layout;
  layout.m_bDate = FALSE;
  layout.m_bCompose = TRUE;
  layout.m_bAddressBookAllowed = TRUE;
  // Without a stored value the address book is shown.
  layout.m_bAddressBookShown = CProfileReg().GetProfileInt(section, showAddresses, 1) == 1;
  m_pHeader->Configure(layout);
  m_dwFolderID = document.GetFolderID();
  m_dwMessageID = document.GetMessageID();
  // The base call has to come before LoadMessage, which uses the view without checking that there
  // is one.
  if (!CMailMessageFrame::OnCreateClient(description, context)) return FALSE;
  m_attachments.SetReadOnly(FALSE);
  // FALSE makes the creation of the window fail, for instance when the message can't be held.
  if (!LoadMessage()) return FALSE;
  StartSaveTimer();
  basekit::showTips(m_hWnd, "WriteMail");
  return TRUE;
}

BOOL CMailWriteFrame::CreateToolBar(LPCREATESTRUCT) {
  return CreateTools(
      {{ID_MESSAGE_SEND, IDS_TOOL_SEND},
       {ID_CHECK_SPELLING, IDS_TOOL_SPELLING},
       {ID_SHOW_ADDRESS_BOOK, IDS_TOOL_ADDRESS_BOOK},
       {ID_ATTACH_FILE, IDS_TOOL_ATTACH},
       {ID_FILE_PRINT, IDS_TOOL_PRINT}},
      {GetWriteButtonsBitmapID(), GetWriteButtonsHotBitmapID(), GetWriteButtonsDisabledBitmapID()},
      {GetWriteSmallButtonsBitmapID(), GetWriteSmallButtonsHotBitmapID(),
       GetWriteSmallButtonsDisabledBitmapID()});
}

BOOL CMailWriteFrame::PreTranslateMessage(MSG* message) {
  // The keys are loaded at the first message that comes through here.
  if (!m_hKeys) m_hKeys = LoadAccelerators(getMailModule(), MAKEINTRESOURCE(IDR_WRITE_MENU));
  const BOOL isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
  // Any key message, also the release of a key, moves the next automatic save. This comes before
  // the accelerators, since a translated key returns early.
  if (isKey) SaveAtPause();
  // A key or a left click shows that the person goes on, so an earlier permission to close is
  // withdrawn.
  if (isKey || message->message == WM_LBUTTONDOWN) GoOn();
  if (isKey && m_hKeys && TranslateAccelerator(m_hWnd, m_hKeys, message)) return TRUE;
  return CMailMessageFrame::PreTranslateMessage(message);
}

CMailWriteView* CMailWriteFrame::GetWriteView() const {
  return dynamic_cast<CMailWriteView*>(m_pView);
}
CMailWriteDoc* CMailWriteFrame::GetWriteDoc() const {
  const CMailWriteView* const view = GetWriteView();
  // Null if there is no view or it is of another class; callers have to check.
  return view ? static_cast<CMailWriteDoc*>(view->GetDocument()) : nullptr;
}

void CMailWriteFrame::OnDestroy() {
  KillTimer(saveTimer);
  // After the answer "No" the working copy goes here and not when the question is answered,
  // because GoOn may still withdraw that answer. A saved copy is spared by DeleteCopy.
  if (m_bThrownAway) DeleteCopy();
  GetMailFrameMgr().RemoveFrame(this);
  // The saved copy stays in the store after the window is gone, so its hold has to be given back.
  if (m_dwSavedMessageID != none)
    GetMessageMgr().ReleaseMessage(m_dwSavedFolderID, m_dwSavedMessageID);
  basekit::endTips(m_hWnd);
  CProfileReg().WriteProfileInt(section, showAddresses, m_pHeader->IsAddressBookShown() ? 1 : 0);
  m_attachments.RemoveAll();
  m_use.Close();
  CMailMessageFrame::OnDestroy();
}

LRESULT CMailWriteFrame::OnHeaderLayout(WPARAM, LPARAM height) {
  // A height that is already in use needs no new layout.
  if (m_nHeaderHeight == height) return 0;
  m_nHeaderHeight = static_cast<int>(height);
  LayOut();
  return 0;
}

// ---- The message -------------------------------------------------------------------------------

bool CMailWriteFrame::LoadMessage() {
  const CWaitCursor wait;
  CMailWriteView& view = *GetWriteView();
  const BOOL writesHTML = GetMailProfile().GetWriteMessgeFormat() == 0;
  // Where no page can be shown, a new message is plain text.
  if (m_dwMessageID == none)
    return view.SetBody(writesHTML, CString(), CString()) ||
           view.SetBody(FALSE, CString(), CString());
  CMessageMgr& messages = GetMessageMgr();
  // The message is held before anything is read. If that is refused, the person is told and the
  // window doesn't open.
  if (!messages.HoldMessage(m_dwFolderID, m_dwMessageID)) {
    AppMessageBox(AfxGetMainWnd(), IDS_LOCKED_TEXT, MB_OK | MB_ICONINFORMATION);
    return false;
  }
  // A temporary draft isn't entered as the saved copy. That is what lets DeleteCopy remove it when
  // the window closes without its having been saved or sent.
  if (!GetWriteDoc()->IsTemporary()) {
    m_dwSavedFolderID = m_dwFolderID;
    m_dwSavedMessageID = m_dwMessageID;
  }
  CMessageInfo* info = nullptr;
  if (!messages.GetMessageInfo(m_dwFolderID, m_dwMessageID, info)) return false;
  // GetMessageInfo hands over a bare pointer; from here on it is deleted on each way out.
  const std::unique_ptr<CMessageInfo> header(info);
  if (!m_use.Open(m_dwFolderID, m_dwMessageID)) return false;
  const bool isHTML = messages.GetMessageBodyType(m_dwFolderID, m_dwMessageID) == bodyIsHTML;
  const CString body =
      messages.GetMessageBody(m_dwFolderID, m_dwMessageID, isHTML ? bodyAsHTML : bodyAsText);
  const CString& file = m_use.GetFile();
  constexpr BOOL anyWidth = FALSE;
  // The view also gets the folder of the message's file: C:\a\b.txt gives C:\a. If the page can't
  // be shown, a temporary draft is turned into plain text, but a saved message fails to open, so
  // that saving can't cost it its formatting.
  if (!view.SetBody(isHTML, body, file.Left(file.ReverseFind('\\'))) &&
      !(GetWriteDoc()->IsTemporary() && view.SetBody(FALSE, HTMLToText(body, anyWidth), CString())))
    return false;
  m_strAnswerHeaders = messages.GetAnswerHeaders(m_dwFolderID, m_dwMessageID);
  m_pHeader->SetMessageInfo(header.get());
  CAttachmentList attachments;
  messages.GetAttachmentsInMessage(m_dwFolderID, m_dwMessageID, attachments);
  m_attachments.AddAttachments(attachments);
  ShowAttachments(m_attachments.GetCount() > 0);
  // Comes last, since filling the header and the attachments is not a change made by the person.
  SetChanged(FALSE);
  return true;
}

void CMailWriteFrame::ActivateFrame(int command) {
  // Has to be asked before the base call, which shows the window.
  const BOOL isFirst = !IsWindowVisible();
  CMailMessageFrame::ActivateFrame(command);
  const CMailWriteDoc* const document = GetWriteDoc();
  if (!isFirst || !document) return;
  ShowTitle();
  // Posted, so that the focus is set after the activation has run its course.
  PostMessage(document->FocusesHeader() ? WM_FOCUS_HEADER : WM_FOCUS_BODY);
}

void CMailWriteFrame::ShowTitle() {
  const CString name(MAKEINTRESOURCE(IDS_WRITE_TITLE)), subject = m_pHeader->GetSubject();
  if (CMailWriteDoc* const document = GetWriteDoc())
    document->SetTitle(subject.IsEmpty() ? name : subject + " - " + name);
}

LRESULT CMailWriteFrame::OnSubjectChanged(WPARAM, LPARAM) {
  ShowTitle();
  return 0;
}

bool CMailWriteFrame::IsChanged() const {
  const CMailWriteView* const view = GetWriteView();
  // Attachments, header and body each keep their own mark, and one of them is enough. SetChanged
  // sets or clears all three together.
  return m_bAttachmentsChanged || m_pHeader->IsChanged() || (view && view->IsChanged());
}

void CMailWriteFrame::SetChanged(BOOL changed) {
  m_bAttachmentsChanged = changed;
  m_pHeader->SetChanged(changed);
  if (CMailWriteView* const view = GetWriteView()) view->SetChanged(changed);
}

// ---- Attachments -------------------------------------------------------------------------------

void CMailWriteFrame::AddAttachment(const CString& path) {
  m_attachments.AddFile(path);
  // The handler is called directly, so that a file added by code also marks the message as changed
  // and shows the list.
  OnAttachmentAdded(0, 0);
}

void CMailWriteFrame::AttachTempFile(const CString& path) {
  AddTempFileToDelete(path);
  AddAttachment(path);
}

LRESULT CMailWriteFrame::OnAttachmentAdded(WPARAM, LPARAM) {
  m_bAttachmentsChanged = TRUE;
  ShowAttachments(TRUE);
  return 0;
}
LRESULT CMailWriteFrame::OnAttachmentRemoved(WPARAM, LPARAM) {
  m_bAttachmentsChanged = TRUE;
  // The list disappears with its last attachment.
  ShowAttachments(m_attachments.GetCount() > 0);
  return 0;
}
LRESULT CMailWriteFrame::OnFileDropped(WPARAM, LPARAM given) {
  const CString path(reinterpret_cast<const char*>(given));
  // The result tells the sender of the message whether the file was taken.
  if (!canBeAttached(path)) return FALSE;
  AddAttachment(path);
  return TRUE;
}
void CMailWriteFrame::OnAttachFile() { m_attachments.AddFiles(); }

// ---- Storing -----------------------------------------------------------------------------------

bool CMailWriteFrame::CollectHeader(CMessageInfo& header, BOOL resolve) {
  if (resolve) {
    // Stops at the first row that can't be resolved, so on false the header may be partly filled.
    // Without `resolve` the rows are taken as they stand and the result is always true, which is
    // why SaveIn can ignore it.
    if (!m_pHeader->ResolveTo(header.m_lstTo) || !m_pHeader->ResolveCc(header.m_lstCc) ||
        !m_pHeader->ResolveBcc(header.m_lstBcc))
      return false;
  } else {
    m_pHeader->GetTo(header.m_lstTo);
    m_pHeader->GetCc(header.m_lstCc);
    m_pHeader->GetBcc(header.m_lstBcc);
  }
  header.m_strSubject = m_pHeader->GetSubject();
  header.m_strAnswerHeaders = m_strAnswerHeaders;
  auto from = std::make_unique<TAddress>();
  m_pHeader->GetFromAccount(from->m_strDisplayName, from->m_strAddress);
  const CMail& settings = GetMailProfile();
  // Name and address fall back on the settings separately: an account with an address but no name
  // keeps its address and gets the general name.
  if (from->m_strDisplayName.IsEmpty()) from->m_strDisplayName = settings.GetSendName();
  if (from->m_strAddress.IsEmpty()) from->m_strAddress = settings.GetSTR(CProfile::EmailAddress);
  // The header holds a bare pointer and takes over the address from here.
  header.m_pFrom = from.release();
  return true;
}

BOOL CMailWriteFrame::Shows(DWORD folder, DWORD message) const {
  // The window stands for both copies, so the number of either one finds it.
  return CMailMessageFrame::Shows(folder, message) || IsSaved(folder, message);
}

void CMailWriteFrame::DeleteCopy() {
  // A saved copy is never deleted here. With working copy 12 and saved copy 7, message 12 goes and
  // 7 becomes the working copy too; a second call then finds nothing to do. Without a saved copy
  // both numbers end up as none.
  if (m_dwMessageID == none || IsSaved(m_dwFolderID, m_dwMessageID)) return;
  // Better two copies than none
  static_cast<void>(GetMessageMgr().PermanentlyDeleteMessage(m_dwFolderID, m_dwMessageID));
  m_dwFolderID = m_dwSavedFolderID;
  m_dwMessageID = m_dwSavedMessageID;
}

// The new message is there before those that it replaces go.
bool CMailWriteFrame::Store(CMessageInfo& header, DWORD folder, BOOL byPerson) {
  CMailWriteView& view = *GetWriteView();
  CString text, html;
  if (!view.GetBody(text, html)) return false;
  CAttachmentList attachments;
  m_attachments.GetAttachments(attachments);
  DWORD id = none;
  if (!GetMessageMgr().CreateDraftInFolder(&header, text, html, attachments, folder, id,
                                           view.GetPictureFolder()))
    return false;
  // Must run while the members still name the old working copy; after the next two lines it would
  // delete the new message.
  DeleteCopy();
  m_dwFolderID = folder;
  m_dwMessageID = id;
  if (CMailWriteDoc* const document = GetWriteDoc()) document->Rebind(folder, id);
  // Whole kilobytes, rounded down for each attachment, so one of 1000 bytes counts as 0. That is
  // enough for an estimate of how long the disk should rest.
  DWORD size = static_cast<DWORD>(text.GetLength() + html.GetLength()) / 1024;
  for (POSITION position = attachments.GetHeadPosition(); position;)
    size += attachments.GetNext(position)->GetSize() / 1024;
  m_dwRest = restAfterSaving(size + view.GetPicturesSizeInKB(html));
  // An automatic save ends here and leaves the saved copy alone. With saved copy 7, working copy
  // 12 and new message 15, the timer removes 12 and keeps 7. If the person saves, both go and 15
  // is working and saved copy in one.
  if (!byPerson) return true;
  if (m_dwSavedMessageID != none)
    // Better two copies than none
    static_cast<void>(
        GetMessageMgr().PermanentlyDeleteMessage(m_dwSavedFolderID, m_dwSavedMessageID));
  m_dwSavedFolderID = folder;
  m_dwSavedMessageID = id;
  return true;
}

bool CMailWriteFrame::Save(BOOL byPerson) {
  const BOOL replacesSaved = byPerson && m_dwSavedMessageID != none;
  // The person's save stays in the folder of the saved copy. The timer always writes to Drafts,
  // even if the message was opened from another folder.
  return SaveIn(replacesSaved ? m_dwSavedFolderID : GetMailFolderTree().GetDraftsFolderID(),
                byPerson);
}

bool CMailWriteFrame::SaveIn(DWORD folder, BOOL byPerson) {
  // Also false while another save or a sending is under way, or while there is no mailbox to save
  // in.
  if (m_bBusy || !GetWriteView()) return false;
  // With nothing changed an automatic save succeeds without storing, so true doesn't prove that
  // the message has a number. The person's save stores in any case.
  if (!IsChanged() && !byPerson) return true;
  m_bBusy = TRUE;
  std::optional<CWaitCursor> wait;
  // An automatic save doesn't disturb the pointer.
  if (byPerson) wait.emplace();
  CMessageInfo header;
  // Store makes a new message, and the window goes on using it, so it has to be held from the
  // start.
  header.m_bHeld = TRUE;
  CollectHeader(header, FALSE);
  const bool wasChanged = IsChanged();
  SetChanged(FALSE);  // what is written from now on may be missing in what is stored
  const BOOL stored = Store(header, folder, byPerson);
  m_bBusy = FALSE;
  if (!stored) {
    // The marks were cleared before storing. Without setting them again the next automatic save
    // would find nothing to do and the text would stay unstored.
    if (wasChanged) SetChanged(TRUE);
    if (byPerson) AppMessageBox(this, IDS_NOT_STORED, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  // An automatic save clears the marks of change as well; this one remembers that the person
  // hasn't saved yet.
  m_bUnsavedByPerson = !byPerson;
  return true;
}

void CMailWriteFrame::StartSaveTimer() {
  m_dwSaved = GetTickCount();
  // Zero means that no key has been pressed since the last save or attempt.
  m_dwWritten = 0;
  SetTimer(saveTimer, saveInterval);
}

// Who never pauses finds it saved all the same.
void CMailWriteFrame::SaveAtPause() {
  // Unsigned subtraction stays right when the tick count wraps round to zero.
  const DWORD now = GetTickCount(), sinceSaved = now - m_dwSaved;
  // At least 1, because 0 stands for "not written yet".
  if (!m_dwWritten) m_dwWritten = std::max<DWORD>(now, 1);
  const DWORD rest = sinceSaved < m_dwRest ? m_dwRest - sinceSaved : 0;
  const DWORD left = longestWriting - std::min(now - m_dwWritten, longestWriting);
  // Setting the same timer again replaces it. Take a rest of 10 seconds: a first key 4 seconds
  // after the save leaves 6 of them, more than the pause of 3, so it waits 6. A key 13 seconds
  // after that first one finds the rest over and 2 seconds left of the longest writing, so it
  // waits 2.
  SetTimer(saveTimer, std::max(rest, std::min(writingPause, left)));
}

// Taking back m_bThrownAway as well keeps OnDestroy from deleting the working copy of a letter
// that is being written again.
void CMailWriteFrame::GoOn() { m_bMayClose = m_bThrownAway = FALSE; }

void CMailWriteFrame::OnTimer(UINT_PTR timer) {
  if (timer == saveTimer) {
    // No question is open any more that could end the program.
    if (const CWnd* const main = AfxGetMainWnd(); main && main->IsWindowEnabled()) GoOn();
    // A letter that may close or was sent needs no more copies. After a failure the rest becomes
    // the full interval, so that typing doesn't bring the next attempt forward.
    if (!m_bMayClose && !m_bSent && !Save(FALSE)) m_dwRest = saveInterval;
    StartSaveTimer();
  }
  if (timer == closeTimer) PostMessage(WM_CLOSE);
  CMailMessageFrame::OnTimer(timer);
}

void CMailWriteFrame::OnSaveAs() {
  // The file is made from the stored message, so what is in the window has to be stored first.
  if (Save(TRUE)) saveMessageAs(m_dwFolderID, m_dwMessageID, this);
}

void CMailWriteFrame::OnPrint() {
  // Printing saves as the timer does and so doesn't count as a save by the person. A new message
  // that was never changed has no number yet and isn't printed.
  if (Save(FALSE) && m_dwMessageID != none) QueuePrintJob(m_dwFolderID, m_dwMessageID);
}

// ---- Closing -----------------------------------------------------------------------------------

// Several may be open when the program ends.
CString CMailWriteFrame::DescribeLetter() const {
  constexpr int longest = 100;
  CMessageInfo header;
  m_pHeader->GetTo(header.m_lstTo);
  const CString subject = m_pHeader->GetSubject(), recipients = getRecipientsText(header);
  CString description;
  // Empty texts are left out. The first line that remains is set off from the question by a blank
  // line: with recipients but no subject, the recipients take that place.
  for (const auto& [format, text] :
       {std::pair{IDS_LETTER_SUBJECT, subject}, std::pair{IDS_LETTER_RECIPIENTS, recipients}}) {
    CString line;
    line.Format(CString(MAKEINTRESOURCE(format)), cutToSize(text, longest).GetString());
    if (!text.IsEmpty()) description += (description.IsEmpty() ? "\r\n\r\n" : "\r\n") + line;
  }
  return description;
}

bool CMailWriteFrame::MayClose() {
  // Once given, the permission holds until GoOn, so the question isn't asked again when several
  // steps of closing each call this.
  if (m_bMayClose || m_bSent) return true;
  if (m_bBusy) return false;
  if (IsUnsaved()) {
    // A message opened from another folder is saved back there, so the question speaks of changes
    // and not of Drafts.
    const BOOL isDraft =
        m_dwSavedMessageID == none || m_dwSavedFolderID == GetMailFolderTree().GetDraftsFolderID();
    const CString question(MAKEINTRESOURCE(isDraft ? IDS_SAVE_TO_DRAFTS : IDS_SAVE_CHANGES));
    // The person is to see which one it is.
    if (CWnd* const main = AfxGetMainWnd()) {
      if (main->IsIconic()) main->ShowWindow(SW_RESTORE);
      main->SetForegroundWindow();  // else some hosts leave it minimised
    }
    // -1 leaves the size of the window as it is.
    ActivateFrame(IsIconic() ? SW_RESTORE : -1);
    const int answer =
        AppMessageBox(this, question + DescribeLetter(), MB_YESNOCANCEL | MB_ICONQUESTION);
    if (answer == IDNO) {
      // Nothing is deleted yet. If the program doesn't end after all and the person writes on,
      // GoOn clears both flags and the working copy is still there.
      m_bMayClose = m_bThrownAway = TRUE;
      return true;
    }
    // Cancelling and a failed save both keep the window open.
    if (answer != IDYES || !Save(TRUE)) return false;
  }
  // After the person's save the working copy is the saved one and nothing happens. Otherwise this
  // removes a leftover copy, such as a temporary draft that was never edited.
  DeleteCopy();
  m_bMayClose = TRUE;
  return true;
}

BOOL CMailWriteFrame::CloseFrame() { return MayClose() && CMailMessageFrame::CloseFrame(); }

// Nobody has said that it is finished, so it doesn't stay in the Outbox.
bool CMailWriteFrame::KeepLetter() {
  if (m_bSent || m_bMayClose) return true;
  // Unlike MayClose this asks nothing. It stores in Drafts as the person's save, so a saved copy
  // in another folder is replaced.
  if (IsUnsaved() && !SaveIn(GetMailFolderTree().GetDraftsFolderID(), TRUE)) return false;
  DeleteCopy();
  m_bMayClose = TRUE;
  return true;
}

// What can't be saved stays in its window, as a message that isn't stored yet.
void CMailWriteFrame::LeaveProfile() {
  if (KeepLetter()) {
    // The permission is already settled, so the base is called without going through MayClose.
    CMailMessageFrame::CloseFrame();
    return;
  }
  m_use.OutliveStore();
  // In the next mailbox the old numbers would name other messages. With none, neither DeleteCopy
  // nor OnDestroy touches them.
  m_dwFolderID = m_dwMessageID = m_dwSavedFolderID = m_dwSavedMessageID = none;
  if (CMailWriteDoc* const document = GetWriteDoc()) document->Rebind(none, none);
  // Until EnterProfile this blocks saving and sending, and MayClose refuses as well, so the letter
  // can't get lost in between.
  m_bBusy = TRUE;  // until there is a mailbox to save it in
}

void CMailWriteFrame::EnterProfile() {
  m_bBusy = FALSE;
  // Without a mark of change the next automatic save would skip the letter, although the new
  // mailbox has no copy of it.
  SetChanged(TRUE);
}

// ---- Sending -----------------------------------------------------------------------------------

void CMailWriteFrame::OnSend() {
  // A WM_COMMAND from a control carries its window in lParam; from a menu or an accelerator it is
  // 0.
  const BOOL byClick = GetCurrentMessage()->message == WM_COMMAND && GetCurrentMessage()->lParam;
  CMessageInfo header;
  // The checks run from left to right and the first refusal ends the sending. Nothing has been
  // stored by then, and the recipients must be resolved before ConfirmSending looks at them.
  if (m_bBusy || m_bSent || !GetWriteView() || !CollectHeader(header, TRUE) ||
      !ConfirmSending(header) || !GetWriteView()->ConfirmPictures() || !ConfirmSpelling())
    return;
  m_bBusy = TRUE;
  BOOL stored = FALSE;
  {
    const CWaitCursor wait;
    if (GetMailCommunicator().IsConnectedToInternet()) GetWriteView()->TakeWebPictures();
    // Stored as the person's save, so the working copy and the saved draft both go once the letter
    // is in the Outbox.
    stored = Store(header, GetMailFolderTree().GetOutboxFolderID(), TRUE);
  }
  m_bBusy = FALSE;
  if (!stored) {
    AppMessageBox(this, IDS_NOT_STORED, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  // Must be set before StartSending, which may show a message box. The save timer goes on running
  // behind it and would otherwise put a copy in Drafts.
  m_bSent = TRUE;
  StartSending();
  // The second click of a double click would hit the window below.
  if (byClick)
    SetTimer(closeTimer, GetDoubleClickTime());
  else
    PostMessage(WM_CLOSE);
}

bool CMailWriteFrame::ConfirmSending(const CMessageInfo& header) {
  // One recipient in any of the three rows is enough.
  if (header.m_lstTo.IsEmpty() && header.m_lstCc.IsEmpty() && header.m_lstBcc.IsEmpty()) {
    AppMessageBox(this, IDS_NO_RECIPIENTS, MB_OK | MB_ICONEXCLAMATION);
    m_pHeader->FocusRow(TRUE);
    return false;
  }
  return !header.m_strSubject.IsEmpty() ||
         AppMessageBox(this, IDS_NO_SUBJECT, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

// Asked once; from then on as the settings say.
bool CMailWriteFrame::ConfirmSpelling() {
  CMail& settings = GetMailProfile();
  // Loaded afresh, so that the answer is judged by the current settings.
  settings.Load();
  BOOL checks = settings.GetSpellCheck();
  if (!settings.GetDontWarnSpellCheck()) {
    const int answer = AppMessageBox(this, IDS_ASK_SPELLING, MB_YESNO | MB_ICONQUESTION,
                                     IDS_ALWAYS_CHECK_SPELLING, settings.GetSpellCheck());
    settings.SetDontWarnSpellCheck(TRUE);
    // The result holds the button and the tick together. "No" with a tick skips the check for this
    // letter but turns it on for later ones; "Yes" without a tick does the reverse.
    settings.SetSpellCheck((answer & messageBoxChecked) != 0);
    settings.SaveAnswer();
    checks = (answer & ~messageBoxChecked) == IDYES;
  }
  // A check that wasn't completed leads to a question, and the letter goes on only after "Yes".
  return !checks || GetWriteView()->CheckSpelling(FALSE) ||
         AppMessageBox(this, IDS_SPELLING_NOT_COMPLETE, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void CMailWriteFrame::StartSending() {
  if (GetMailCommunicator().IsConnectedToInternet()) {
    GetMailCommunicator().SendWhenAvailable();
    return;
  }
  CProfileReg profile;
  // Offline the letter already waits in the Outbox, so nothing is left to do but tell the person,
  // unless that was switched off.
  if (profile.GetProfileInt(section, disableSentLater, 0)) return;
  const int answer =
      AppMessageBox(this, IDS_SENT_LATER, MB_OK | MB_ICONINFORMATION, IDS_DONT_SHOW_MESSAGE);
  if (answer & messageBoxChecked) profile.WriteProfileInt(section, disableSentLater, 1);
}

void CMailWriteFrame::OnCheckSpelling() {
  if (CMailWriteView* const view = GetWriteView()) view->CheckSpelling(TRUE);
}

// ---- Focus and clipboard: of the body, the attachments or the header ---------------------------

void CMailWriteFrame::FocusBody() {
  if (CMailWriteView* const view = GetWriteView()) view->FocusBody();
}

void CMailWriteFrame::OnShowAddressBook() {
  m_pHeader->ShowAddressBook(!m_pHeader->IsAddressBookShown());
  // Tested after the switch, so the tips come when the address book opens and not when it closes.
  if (m_pHeader->IsAddressBookShown()) basekit::showTips(m_hWnd, "WriteMailAddressBook");
}
void CMailWriteFrame::OnUpdateShowAddressBook(CCmdUI* item) {
  item->Enable();
  item->SetCheck(m_pHeader->IsAddressBookShown());
}

bool CMailWriteFrame::BodyHasFocus() const {
  const CMailWriteView* const view = GetWriteView();
  return view && view->HasFocus();
}

void CMailWriteFrame::OnUpdateCut(CCmdUI* item) {
  // Cut, copy and paste go to the body if it has the focus and otherwise to the header. Each
  // command chooses in the same way as its update handler, so both speak of the same target.
  item->Enable(BodyHasFocus() ? GetWriteView()->CanCut() : m_pHeader->CanCut());
}
void CMailWriteFrame::OnCut() { BodyHasFocus() ? GetWriteView()->Cut() : m_pHeader->Cut(); }
void CMailWriteFrame::OnUpdateCopy(CCmdUI* item) {
  item->Enable(BodyHasFocus() ? GetWriteView()->CanCopy() : m_pHeader->CanCopy());
}
void CMailWriteFrame::OnCopy() { BodyHasFocus() ? GetWriteView()->Copy() : m_pHeader->Copy(); }
void CMailWriteFrame::OnUpdatePaste(CCmdUI* item) {
  item->Enable(BodyHasFocus() ? GetWriteView()->CanPaste() : m_pHeader->CanPaste());
}
void CMailWriteFrame::OnPaste() { BodyHasFocus() ? GetWriteView()->Paste() : m_pHeader->Paste(); }
void CMailWriteFrame::OnUpdateSelectAll(CCmdUI* item) {
  // The attachments come in here as a third target; OnSelectAll asks in the same order.
  item->Enable(BodyHasFocus() || m_attachments.HasFocus() || m_pHeader->CanSelectAll());
}
void CMailWriteFrame::OnSelectAll() {
  if (BodyHasFocus()) return GetWriteView()->SelectAll();
  m_attachments.HasFocus() ? m_attachments.SelectAll() : m_pHeader->SelectAll();
}
void CMailWriteFrame::OnUpdateFind(CCmdUI* item) {
  // BodyHasFocus is true only if there is a view, so the second call needs no check.
  item->Enable(BodyHasFocus() && !GetWriteView()->IsEmpty());
}
// MFC asks the update handler before it routes a command, so the view exists here.
void CMailWriteFrame::OnFind() { GetWriteView()->Find(); }
