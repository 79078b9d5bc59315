// What the mailbox window's menu and buttons do, and when they can.
#include "suite/basekit/basekit.h"
#include "suite/basekit/pauses.h"
#include "suite/basekit/tips.h"
#include "suite/browser/component.h"
#include "suite/connclient/sign_on.h"
#include "suite/postview/address/person_list_editor_dialog.h"
#include "suite/postview/filters/filter_editor_dialog.h"
#include "suite/postview/mailbox/mailbox_frame.h"
#include "suite/postview/message/save_message.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/resource.h"
#include "suite/postview/transfer/communication_status_dialog.h"
#include "suite/postview/transfer/compact_progress_dialog.h"
#include "suite/postview/transfer/server_messages_dialog.h"
#include "suite/postview/widgets/app_message_box.h"

// The command entries tie a number to its handler, whether it comes from a menu, a button or a
// key, and the update entries decide whether that command is available. Two numbers may share a
// handler, as Read and Open do. The connection message has no fixed number: the map refers to the
// variable m_uConnectStatus, which the constructor fills. The six messages for finished bulk work
// meet in OnOperationDone.
BEGIN_MESSAGE_MAP(CMailboxFrame, CMDI3WaySplitWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_SETFOCUS()
ON_WM_GETMINMAXINFO()
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CMailboxFrame::OnIdleUpdateCmdUI)
ON_MESSAGE(WM_POINTED_AT_LINK, &CMailboxFrame::OnPointedAtLink)
ON_REGISTERED_MESSAGE(CMailboxFrame::m_uConnectStatus, &CMailboxFrame::OnConnectStatus)
ON_MESSAGE(WM_MBX_FOLDER_SELECTED, &CMailboxFrame::OnFolderSelected)
ON_MESSAGE(WM_MBX_FOLDER_COUNTS, &CMailboxFrame::OnFolderCounts)
ON_MESSAGE(WM_MBX_MESSAGE_SELECTED, &CMailboxFrame::OnMessageSelected)
ON_MESSAGE(WM_MBX_NO_MESSAGE_SELECTED, &CMailboxFrame::OnNoMessageSelected)
ON_MESSAGE(WM_MBX_OPEN_SELECTED, &CMailboxFrame::OnOpenSelected)
ON_MESSAGE(WM_MBX_LIST_FILLED, &CMailboxFrame::OnListFilled)
ON_MESSAGE(WM_MAIL_COMMUNICATION_STATE_CHANGED, &CMailboxFrame::OnCommunicationState)
ON_MESSAGE(WM_MAIL_MOVE_MULTIPLE_DONE, &CMailboxFrame::OnOperationDone)
ON_MESSAGE(WM_MAIL_COPY_MULTIPLE_DONE, &CMailboxFrame::OnOperationDone)
ON_MESSAGE(WM_MAIL_MARK_MULTIPLE_DONE, &CMailboxFrame::OnOperationDone)
ON_MESSAGE(WM_MAIL_DELETE_MULTIPLE_DONE, &CMailboxFrame::OnOperationDone)
ON_MESSAGE(WM_MAIL_JUNK_MULTIPLE_DONE, &CMailboxFrame::OnOperationDone)
ON_MESSAGE(WM_MAIL_UNJUNK_MULTIPLE_DONE, &CMailboxFrame::OnOperationDone)

ON_COMMAND(ID_MAIL_WRITE, &CMailboxFrame::OnWrite)
ON_COMMAND(ID_MAIL_READ, &CMailboxFrame::OnRead)
ON_COMMAND(ID_FILE_OPEN, &CMailboxFrame::OnRead)
ON_COMMAND(ID_MAIL_REPLY, &CMailboxFrame::OnReply)
ON_COMMAND(ID_MAIL_REPLY_ALL, &CMailboxFrame::OnReplyAll)
ON_COMMAND(ID_MAIL_FORWARD, &CMailboxFrame::OnForward)
ON_COMMAND(ID_MAIL_DELETE, &CMailboxFrame::OnDelete)
ON_COMMAND(ID_MAIL_JUNK, &CMailboxFrame::OnJunk)
ON_COMMAND(ID_MAIL_UNJUNK, &CMailboxFrame::OnUnjunk)
ON_COMMAND(ID_MAIL_VIEW_SOURCE, &CMailboxFrame::OnViewSource)
ON_COMMAND(ID_FILE_SAVE_AS, &CMailboxFrame::SaveSelectedMessage)
ON_COMMAND(ID_FILE_PRINT, &CMailboxFrame::OnPrint)
ON_COMMAND(ID_EDIT_FIND, &CMailboxFrame::OnFind)
ON_COMMAND(ID_FIND_NEXT, &CMailboxFrame::OnFindNext)
ON_COMMAND(ID_NEW_FOLDER, &CMailboxFrame::OnNewFolder)
ON_COMMAND(ID_MOVE_FOLDER, &CMailboxFrame::OnMoveFolder)
ON_COMMAND(ID_DELETE_FOLDER, &CMailboxFrame::OnDeleteFolder)
ON_COMMAND(ID_EDIT_ADDRESS_BOOK, &CMailboxFrame::OnAddressBook)
ON_COMMAND(ID_EDIT_BLOCKED_SENDERS, &CMailboxFrame::OnBlockedSenders)
ON_COMMAND(ID_EDIT_FILTERS, &CMailboxFrame::OnFilters)
ON_COMMAND(ID_CHECK_MAIL, &CMailboxFrame::OnCheckMail)
ON_COMMAND(ID_SEND_MAIL, &CMailboxFrame::OnSendMail)
ON_COMMAND(ID_RECEIVE_MAIL, &CMailboxFrame::OnReceiveMail)
ON_COMMAND(ID_COMPACT_FOLDERS, &CMailboxFrame::CompactFolders)
ON_COMMAND(ID_SHOW_SERVER_MESSAGES, &CMailboxFrame::OnShowServerMessages)
ON_COMMAND(IDC_CANCEL_TRANSFER, &CMailboxFrame::OnCancelTransfer)
ON_COMMAND(IDC_TRANSFER_RESULTS, &CMailboxFrame::OnTransferResults)
ON_COMMAND(ID_EDIT_CUT, &CMailboxFrame::OnCut)
ON_COMMAND(ID_EDIT_COPY, &CMailboxFrame::OnCopy)
ON_COMMAND(ID_EDIT_PASTE, &CMailboxFrame::OnPaste)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CMailboxFrame::OnSelectAll)

ON_UPDATE_COMMAND_UI(ID_MAIL_READ, &CMailboxFrame::OnUpdateUnlocked)
ON_UPDATE_COMMAND_UI(ID_FILE_OPEN, &CMailboxFrame::OnUpdateUnlocked)
ON_UPDATE_COMMAND_UI(ID_MAIL_FORWARD, &CMailboxFrame::OnUpdateUnlocked)
ON_UPDATE_COMMAND_UI(ID_MAIL_DELETE, &CMailboxFrame::OnUpdateUnlocked)
ON_UPDATE_COMMAND_UI(ID_FILE_PRINT, &CMailboxFrame::OnUpdateUnlocked)
ON_UPDATE_COMMAND_UI(ID_MAIL_REPLY, &CMailboxFrame::OnUpdateOneUnlocked)
ON_UPDATE_COMMAND_UI(ID_MAIL_REPLY_ALL, &CMailboxFrame::OnUpdateOneUnlocked)
ON_UPDATE_COMMAND_UI(ID_MAIL_JUNK, &CMailboxFrame::OnUpdateJunk)
ON_UPDATE_COMMAND_UI(ID_MAIL_UNJUNK, &CMailboxFrame::OnUpdateUnjunk)
ON_UPDATE_COMMAND_UI(ID_MAIL_VIEW_SOURCE, &CMailboxFrame::OnUpdateViewSource)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE_AS, &CMailboxFrame::OnUpdateSaveAs)
ON_UPDATE_COMMAND_UI(ID_EDIT_FIND, &CMailboxFrame::OnUpdateFind)
ON_UPDATE_COMMAND_UI(ID_FIND_NEXT, &CMailboxFrame::OnUpdateFindNext)
ON_UPDATE_COMMAND_UI(ID_NEW_FOLDER, &CMailboxFrame::OnUpdateFolder)
ON_UPDATE_COMMAND_UI(ID_MOVE_FOLDER, &CMailboxFrame::OnUpdateFolder)
ON_UPDATE_COMMAND_UI(ID_DELETE_FOLDER, &CMailboxFrame::OnUpdateFolder)
ON_UPDATE_COMMAND_UI(ID_CHECK_MAIL, &CMailboxFrame::OnUpdateTransfer)
ON_UPDATE_COMMAND_UI(ID_SEND_MAIL, &CMailboxFrame::OnUpdateTransfer)
ON_UPDATE_COMMAND_UI(ID_RECEIVE_MAIL, &CMailboxFrame::OnUpdateTransfer)
ON_UPDATE_COMMAND_UI(ID_COMPACT_FOLDERS, &CMailboxFrame::OnUpdateCompact)
ON_UPDATE_COMMAND_UI(ID_EDIT_CUT, &CMailboxFrame::OnUpdateClipboard)
ON_UPDATE_COMMAND_UI(ID_EDIT_COPY, &CMailboxFrame::OnUpdateClipboard)
ON_UPDATE_COMMAND_UI(ID_EDIT_PASTE, &CMailboxFrame::OnUpdateClipboard)
ON_UPDATE_COMMAND_UI(ID_EDIT_SELECT_ALL, &CMailboxFrame::OnUpdateClipboard)
END_MESSAGE_MAP()

// --- Messages ---

void CMailboxFrame::OnWrite() { GetMailFrameMgr().NewMessage("", "", "", "", ""); }

void CMailboxFrame::OnJunk() {
  basekit::showTips(m_hWnd, "JunkMail");
  m_pList->Junk();
}

void CMailboxFrame::SaveSelectedMessage() {
  // A null answer means there is no single message to save, and then nothing happens. The
  // document's own Save As command ends here too.
  if (const CMessageInfo* const message = m_pList->GetOnlySelectedMessage())
    saveMessageAs(message->m_dwFolderID, message->m_dwMessageID, this);
}

// The messages also when a folder was clicked last; the next key is for them.
void CMailboxFrame::OnSelectAll() {
  if (m_pPreviewPane->HasFocus()) return m_pPreviewPane->SelectAll();
  m_pList->SetFocus();
  m_pList->GetList().SelectAll();
}

// One message that is ready to be sent blocks the command for the whole selection: with three
// selected and one of them ready, the count passes but the second test fails.
void CMailboxFrame::OnUpdateUnlocked(CCmdUI* item) {
  const TSelectedMessages& selected = m_pList->GetSelected();
  item->Enable(selected.GetCount() > 0 && !selected.m_nReadyToSend);
}
void CMailboxFrame::OnUpdateOneUnlocked(CCmdUI* item) {
  const TSelectedMessages& selected = m_pList->GetSelected();
  item->Enable(selected.GetCount() == 1 && !selected.m_nReadyToSend);
}
void CMailboxFrame::OnUpdateJunk(CCmdUI* item) {
  const TSelectedMessages& selected = m_pList->GetSelected();
  // The whole selection must be received mail: five selected with four received is refused. The
  // test for more than zero is needed because an empty selection would pass the comparison as 0 ==
  // 0.
  item->Enable(selected.m_nReceived > 0 && selected.m_nReceived == selected.GetCount() &&
               GetMessageMgr().CanJunkMessagesInFolder(m_pList->GetFolderID()));
}
// Uses the folder test of OnUpdateJunk turned round, so Junk and Unjunk are not enabled together
// for the same folder.
void CMailboxFrame::OnUpdateUnjunk(CCmdUI* item) {
  item->Enable(m_pList->GetSelectedCount() > 0 &&
               !GetMessageMgr().CanJunkMessagesInFolder(m_pList->GetFolderID()));
}
void CMailboxFrame::OnUpdateViewSource(CCmdUI* item) {
  const TSelectedMessages& selected = m_pList->GetSelected();
  item->Enable(selected.GetCount() == 1 && selected.m_nReceived == 1);
}
// Public use by the document: CMailboxDoc::OnUpdateSaveAs hands its own menu item to this method,
// so both routes follow one rule.
void CMailboxFrame::OnUpdateSaveAs(CCmdUI* item) { item->Enable(m_pList->GetSelectedCount() == 1); }

void CMailboxFrame::OnUpdateFind(CCmdUI* item) {
  item->Enable(m_pList->GetItemCount() > 0 &&
               m_pList->GetFolderID() != GetMailFolderTree().GetOutboxFolderID());
}
// OnUpdateFind sets the state first and this can only take it away, so Find Next needs everything
// that Find needs and a search text besides. In the opposite order OnUpdateFind would overwrite
// the refusal.
void CMailboxFrame::OnUpdateFindNext(CCmdUI* item) {
  OnUpdateFind(item);
  if (!m_pList->GetList().HasSearchText()) item->Enable(FALSE);
}

// Serves four commands and tells them apart by their number. Cut and Paste need the focus in the
// preview, whereas Copy asks the preview wherever the focus is. Select All is also offered from
// the list and the tree, because OnSelectAll then selects the messages.
void CMailboxFrame::OnUpdateClipboard(CCmdUI* item) {
  const BOOL isPreview = m_pPreviewPane->HasFocus();
  switch (item->m_nID) {
    case ID_EDIT_CUT:
      return item->Enable(isPreview && m_pPreviewPane->CanCut());
    case ID_EDIT_COPY:
      return item->Enable(m_pPreviewPane->CanCopy());
    case ID_EDIT_PASTE:
      return item->Enable(isPreview && m_pPreviewPane->CanPaste());
    default:
      return item->Enable(isPreview ? m_pPreviewPane->CanSelectAll()
                                    : m_pList->HasFocus() || m_pTree->HasFocus());
  }
}

// --- Folders, lists of persons, rules ---

void CMailboxFrame::OnUpdateFolder(CCmdUI* item) {
  const CMailFolderTree& tree = GetMailFolderTree();
  const DWORD folder = m_pTree->GetSelectedFolderID();
  // The last branch stands for ID_DELETE_FOLDER, the one remaining number that the message map
  // sends here. Another command mapped to this method would need its own branch, or it would
  // follow the rule for deleting.
  item->Enable(item->m_nID == ID_NEW_FOLDER    ? tree.CanCreateNewChildFolder(folder)
               : item->m_nID == ID_MOVE_FOLDER ? tree.CanMoveFolder(folder)
                                               : tree.CanDeleteFolder(folder));
}

void CMailboxFrame::OnAddressBook() {
  basekit::showTips(m_hWnd, "AddressBook");
  editAddressBook(this);
}
void CMailboxFrame::OnBlockedSenders() { editBlockedSenders(this); }

void CMailboxFrame::OnFilters() {
  basekit::showTips(m_hWnd, "Filters");
  editFilters(this);
}

// --- Transfers ---

void CMailboxFrame::StartTransfer(ETransfer transfer) {
  CMailCommunicator& communicator = GetMailCommunicator();
  // The connection is not tested here; RequestTransfer does that before it calls. The case
  // noTransfer lets StartPendingTransfer call without first looking whether something waits.
  switch (transfer) {
    case sendAndReceive:
      return communicator.SendAndReceiveNow(TRUE);
    case sendOnly:
      return communicator.SendNow();
    case receiveOnly:
      return communicator.ReceiveNow(FALSE, TRUE);
    case noTransfer:
      return;
  }
}

// The shell answers with the message "OHConnectStatus".
void CMailboxFrame::PromptConnect(ETransfer transfer) {
  // Without a connection, signing on is tried first. If that returns true, the transfer is just
  // noted, and StartPendingTransfer starts it when the connection is reported. Otherwise the shell
  // is asked below.
  if (!GetMailCommunicator().IsConnectedToInternet() && SignOnAsNeeded()) {
    m_ePendingTransfer = transfer;
    return;
  }
  // The same text gives the same number in every program of the Windows session, so one
  // registration is enough for the life of this module.
  static const UINT request = RegisterWindowMessage(shell::message::connectRequest);
  if (!CProfileReg().GetProfileInt("postview", "MbxFrame_SkipConnMsg", 0)) {
    // This point is also reached with a connection, when RequestTransfer found offline mode on.
    // The question is then about signing on and not about connecting.
    const UINT question =
        GetMailCommunicator().IsConnectedToInternet() ? IDS_SIGN_ON_NOW : IDS_CONNECT_NOW;
    if (AppMessageBox(this, question, MB_YESNO | MB_ICONQUESTION) != IDYES) return;
  }
  // Must come before the request: SendMessage returns after the shell has handled it, and an
  // answer during that call would find no pending transfer. A refusal above leaves the earlier
  // value as it was.
  m_ePendingTransfer = transfer;
  // The window handle goes along as the first parameter, so that the receiver can tell which
  // window asked.
  if (CWnd* const main = AfxGetMainWnd()) main->SendMessage(request, m_hWnd.number());
}

void CMailboxFrame::RequestTransfer(ETransfer transfer) {
  // Being connected is not enough: offline mode also leads to the prompt, and the transfer then
  // starts later through m_ePendingTransfer.
  if (!GetMailCommunicator().IsConnectedToInternet() || GetOfflineMode())
    return PromptConnect(transfer);
  // What is sent now leaves the Outbox, or is locked for a while.
  if (transfer != receiveOnly && m_pList->GetFolderID() == GetMailFolderTree().GetOutboxFolderID())
    m_pList->GetList().DeselectAll();
  StartTransfer(transfer);
}

void CMailboxFrame::OnCheckMail() { RequestTransfer(sendAndReceive); }
void CMailboxFrame::OnSendMail() { RequestTransfer(sendOnly); }
void CMailboxFrame::OnReceiveMail() { RequestTransfer(receiveOnly); }
void CMailboxFrame::OnCancelTransfer() { GetMailCommunicator().CancelCommunication(); }

void CMailboxFrame::OnTransferResults() {
  CCommunicationStatusDlg(GetMailCommunicator().GetLastCommunicationStatus(), this).DoModal();
}
void CMailboxFrame::OnShowServerMessages() { CShowMessagesOnServerDlg(this).DoModal(); }

void CMailboxFrame::OnUpdateTransfer(CCmdUI* item) {
  // Without a connection the person is asked for one.
  item->Enable(GetMailCommunicator().CanConnectAndSendAndReceiveNow());
}

// --- Compacting ---

void CMailboxFrame::OnUpdateCompact(CCmdUI* item) {
  item->Enable(GetMailEngine().CanCompactFolders());
}

void CMailboxFrame::CompactFolders() {
  // Runs from the menu and also from CheckCompactReminder while the window is being destroyed.
  CWnd* const owner = GetDialogOwner();
  CMailCommunicator& communicator = GetMailCommunicator();
  // Transfers are held off for the whole of the compacting. Once this has succeeded, every path
  // has to reach EnableCommunication at the end; an early return added in between would leave
  // transfers disabled.
  if (!communicator.DisableCommunication()) {
    AppMessageBox(owner, IDS_BUSY_FOR_COMPACTING, MB_OK | MB_ICONINFORMATION);
    return;
  }
  // Free means that no message windows are open, or that the person agrees to close them and they
  // can all be closed. The order matters: the windows are not asked to close before the answer is
  // Yes.
  const BOOL isFree =
      !GetMailFrameMgr().HasFrames() ||
      (AppMessageBox(owner, IDS_CLOSE_WINDOWS_TO_COMPACT, MB_YESNO | MB_ICONQUESTION) == IDYES &&
       GetMailFrameMgr().CanCloseAllFrames());
  if (isFree) {
    CCompactProgressDlg(owner).DoModal();
    // Setting the same folder again refills the list after the compacting. During destruction the
    // list is left alone.
    if (!m_bClosing) m_pList->SetFolder(m_pList->GetFolderID());
  }
  communicator.EnableCommunication();
}

// Every five days, when there is something to gain.
void CMailboxFrame::CheckCompactReminder() {
  const CTimeSpan pause(5, 0, 0, 0);
  CRegistry registry;
  // The date is kept for the machine under the name of the default profile. If the key cannot be
  // opened, there is no reminder and no date is written.
  if (!registry.Connect(CRegistry::keyLocalMachine) ||
      !registry.OpenKey("SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\" +
                        CProfileReg::GetDefaultProfileName())) {
    return;
  }
  CTime due(0);
  const BOOL isKnown = registry.GetValue("Compact", due);
  // The entry holds the day when the next reminder is due, while hasPassed is given a start and a
  // length. With a due date of the 15th, five days are taken off again and the start is the 10th.
  if (isKnown && !basekit::hasPassed(pause, due - pause)) return;
  // Without a stored date nothing is asked; the first run merely sets one. The folders are
  // examined before the question, so nobody is asked when none is fragmented.
  if (isKnown && CMailFolderTreeView::IsAnyFolderFragmented() &&
      AppMessageBox(GetDialogOwner(), IDS_COMPACT_REMINDER, MB_YESNO | MB_ICONQUESTION) == IDYES) {
    CompactFolders();
  }
  // Reached after Yes, after No and when nothing was fragmented, so the next look is five days
  // away in each case: a check on the 10th writes the 15th.
  registry.SetValue("Compact", CTime::GetCurrentTime() + pause);
}
