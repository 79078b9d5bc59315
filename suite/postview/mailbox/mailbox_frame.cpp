/*
 * Runs the mailbox window and joins its three panes. A chosen folder fills the list, a selected
 * message goes to the preview, and a timer may then mark it as read. The communicator reports
 * transfers by message, and a second timer refreshes progress that moves between messages. Bulk
 * work on messages runs in pieces in the background and ends with a message to OnOperationDone.
 * OnCreateClient sets the pane pointers that the handlers rely on, and closing goes through
 * CanClose before OnDestroy takes the window down.
 */
#include "suite/postview/mailbox/mailbox_frame.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/tips.h"
#include "suite/browser/component.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/transfer/progress_text.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/main_menu.h"
#include "suite/postview/widgets/picture_ids.h"

IMPLEMENT_DYNCREATE(CMailboxFrame, CMDI3WaySplitWnd)

UINT CMailboxFrame::m_uConnectStatus = 0;

namespace {

// The two numbers must differ, since OnTimer tells its timers apart by them and passes other
// numbers to the base class.
constexpr UINT_PTR markAsReadTimer = 667;
constexpr UINT_PTR transferTimer = 668;
// In milliseconds, so moving progress is refreshed about four times a second.
constexpr UINT refreshTime = 250;

// Written into the profile when the window closes.
constexpr char section[] = "postview";
constexpr char widthEntry[] = "MbxFrame_Width";
constexpr char heightEntry[] = "MbxFrame_Height";
constexpr char panesEntry[] = "MbxFrame_PaneSizes";

}  // namespace

CMailboxFrame::CMailboxFrame()
    : CMDI3WaySplitWnd(RUNTIME_CLASS(CMailFolderTreeView), RUNTIME_CLASS(CMessageListView),
                       RUNTIME_CLASS(CPreviewPane)) {
  m_strHelpFile = "MAILBOX.HLP";
  // Done before the window exists, so the message map has its number from the first message on.
  // Registering the same text again gives the same number.
  m_uConnectStatus = RegisterWindowMessage(shell::message::connectStatus);
}

// --- Making and closing ---

BOOL CMailboxFrame::OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) {
  const DWORD sizes = CProfileReg().GetProfileInt(section, panesEntry, 0);
  // Zero means that nothing was stored, and the default split stays. The sizes are set before the
  // base class makes the panes.
  if (sizes) SetSplitterSizes(HIWORD(sizes), LOWORD(sizes));
  if (!CMDI3WaySplitWnd::OnCreateClient(description, context)) return FALSE;
  // The casts rely on the constructor, which names the three pane classes in the order left, upper
  // right, lower right.
  m_pTree = static_cast<CMailFolderTreeView*>(GetLeftPane());
  m_pList = static_cast<CMessageListView*>(GetUpperRightPane());
  m_pPreviewPane = static_cast<CPreviewPane*>(GetLowerRightPane());
  m_preview.SetPane(m_pPreviewPane);
  m_pPreviewPane->ShowHtmlDisplay();
  m_preview.Clear();
  m_pList->SetOwner(this, this);
  // The tree comes after the others because a folder reported during this call goes straight to
  // OnFolderSelected, which uses the list and the preview.
  m_pTree->Initialize(this, this);
  SetActiveView(m_pList, FALSE);
  return TRUE;
}

int CMailboxFrame::OnCreate(LPCREATESTRUCT description) {
  if (CMDI3WaySplitWnd::OnCreate(description) == -1) return -1;
  m_hKeys = ::LoadAccelerators(getMailModule(), MAKEINTRESOURCE(IDR_MAILBOX_MENU));
  GetMailCommunicator().RegisterNotificationWnd(this);
  // Shows the present state at once; the registration above brings later changes.
  UpdateTransfer();
  basekit::showTips(m_hWnd, "QuorvantaMailBox");
  return 0;
}

BOOL CMailboxFrame::CreateStatusBar(LPCREATESTRUCT) {
  auto bar = std::make_unique<CMailboxStatusBar>();
  if (!bar->Create(this)) return FALSE;
  // The plain pointer is for calls specific to this bar, while m_pStatusBar owns it. It has to be
  // taken before the move, which leaves bar empty.
  m_pMailboxStatusBar = bar.get();
  m_pStatusBar = std::move(bar);
  return TRUE;
}

BOOL CMailboxFrame::CreateToolBar(LPCREATESTRUCT) {
  // Holds both Junk and Unjunk; ShowJunkTools shows the one that suits the folder.
  static const std::vector<Tool> tools = {
      {ID_MAIL_READ, IDS_TOOL_READ},       {ID_MAIL_WRITE, IDS_TOOL_WRITE},
      {ID_MAIL_REPLY, IDS_TOOL_REPLY},     {ID_MAIL_REPLY_ALL, IDS_TOOL_REPLY_ALL},
      {ID_MAIL_FORWARD, IDS_TOOL_FORWARD}, {ID_CHECK_MAIL, IDS_TOOL_CHECK},
      {ID_MAIL_DELETE, IDS_TOOL_DELETE},   {ID_MAIL_JUNK, IDS_TOOL_JUNK},
      {ID_MAIL_UNJUNK, IDS_TOOL_UNJUNK},   {ID_EDIT_ADDRESS_BOOK, IDS_TOOL_ADDRESS},
      {ID_FILE_PRINT, IDS_TOOL_PRINT},     {ID_EDIT_FILTERS, IDS_TOOL_FILTER},
      {ID_EDIT_FIND, IDS_TOOL_FIND},
  };
  return CreateTools(tools,
                     {GetMailboxButtonsBitmapID(), GetMailboxButtonsHotBitmapID(),
                      GetMailboxButtonsDisabledBitmapID()},
                     {GetMailboxSmallButtonsBitmapID(), GetMailboxSmallButtonsHotBitmapID(),
                      GetMailboxSmallButtonsDisabledBitmapID()});
}

bool CMailboxFrame::CanClose() {
  // Set by ForceClose, whose caller has already been through this method; the questions and the
  // cleaning are not repeated.
  if (m_bForceClose) return true;
  const CMail& settings = GetMailProfile();
  const DWORD trash = GetMailFolderTree().GetTrashFolderID();
  BOOL emptyTrash = FALSE;
  if (m_bAsks && settings.GetEmptyTrash() && !GetMessageMgr().FolderIsEmpty(trash)) {
    const int answer =
        AppMessageBox(this, IDS_EMPTY_TRASH_ON_EXIT, MB_YESNOCANCEL | MB_ICONQUESTION);
    // Cancel and a failed message box both end here, before anything was changed, so the window
    // goes on working.
    if (answer != IDYES && answer != IDNO) return false;
    emptyTrash = answer == IDYES;
  }
  // From here on the close is settled. The preview and the notifications end before the store is
  // cleaned.
  m_preview.Close();
  GetMailCommunicator().UnregisterNotificationWnd(this);
  const CWaitCursor wait;
  if (emptyTrash)
    static_cast<void>(GetMessageMgr().EmptyTrash(nullptr));  // what stays is seen the next time
  if (settings.GetRemoveReadMail())
    GetMessageMgr().CleanInbox(static_cast<int>(settings.GetRemoveReadMailDays()));
  return true;
}

void CMailboxFrame::ForceClose() {
  // The flag must be set first, because SendMessage runs the whole closing before it returns.
  m_bForceClose = TRUE;
  SendMessage(WM_CLOSE);
}

void CMailboxFrame::SaveSizes() {
  // A minimized window has no useful size; the values stored earlier are kept.
  if (IsIconic()) return;
  CRect place;
  GetWindowRect(place);
  int left = 0, upper = 0;
  GetSplitterSizes(left, upper);
  CProfileReg settings;
  settings.WriteProfileInt(section, widthEntry, static_cast<DWORD>(place.Width()));
  settings.WriteProfileInt(section, heightEntry, static_cast<DWORD>(place.Height()));
  // Both sizes share one number, left in the upper 16 bits and upper in the lower. With 200 and
  // 150 it is 200 * 65536 + 150 = 13107350, which OnCreateClient takes apart again.
  settings.WriteProfileInt(section, panesEntry, static_cast<DWORD>(left << 16 | (upper & 0xFFFF)));
}

void CMailboxFrame::OnDestroy() {
  // Comes first, because the idle updates and CompactFolders check it before they touch the panes.
  m_bClosing = TRUE;
  basekit::endTips(m_hWnd);
  SaveSizes();
  m_preview.Close();
  GetMailCommunicator().UnregisterNotificationWnd(this);
  // Before the base class, while the window can still serve its dialogs.
  CheckCompactReminder();
  CMDI3WaySplitWnd::OnDestroy();
}

// As large as it was, in the upper left corner of the room for documents.
BOOL CMailboxFrame::GenerateDefaultWindowPos(CRect& rect) {
  CProfileReg settings;
  const int width = static_cast<int>(settings.GetProfileInt(section, widthEntry, 0));
  const int height = static_cast<int>(settings.GetProfileInt(section, heightEntry, 0));
  auto* const main = dynamic_cast<CBaseMDIFrameWnd*>(AfxGetMainWnd());
  if (!width || !height || !main) return CMDI3WaySplitWnd::GenerateDefaultWindowPos(rect);
  constexpr int margin = 5;
  const CRect room = main->GetAvailableRect();
  const BOOL hasTabs = main->IsWorkbookMode();
  rect = CRect(CPoint(margin, margin), CSize(width, height));
  // The stored size gives way to the room. In a room 800 wide with tabs, the right edge is at most
  // 800 - 5 - 15 = 780, so a stored width of 900 is cut from 905 to 780.
  rect.right = std::min<int>(rect.right, room.Width() - margin - (hasTabs ? 15 : 0));
  rect.bottom = std::min<int>(rect.bottom, room.Height() - margin - (hasTabs ? 25 : 0));
  return TRUE;
}

// All three panes are to be seen, but within the main window.
void CMailboxFrame::OnGetMinMaxInfo(MINMAXINFO* limits) {
  constexpr LONG leastWidth = 480, leastHeight = 360;
  CMDI3WaySplitWnd::OnGetMinMaxInfo(limits);
  // The inner minimum keeps the demand within the largest size allowed: if that is 400, then 400
  // is asked and not 480. The outer maximum keeps a larger limit from the base class.
  limits->ptMinTrackSize.x =
      std::max(limits->ptMinTrackSize.x, std::min(leastWidth, limits->ptMaxSize.x));
  limits->ptMinTrackSize.y =
      std::max(limits->ptMinTrackSize.y, std::min(leastHeight, limits->ptMaxSize.y));
}

// --- Menus and keys ---

// "Find Next" stands below the shell's "Find" while this window is active.
BOOL CMailboxFrame::ModifyMDISpecificMenu(BOOL activate) {
  if (CMenu* const edit = findMainPopup(*this, IDS_MENU_EDIT)) {
    CEMenu menu;
    menu.Attach(*edit);
    const int find = menu.FindMenuItemPos(ID_EDIT_FIND);
    // The flag prevents a second entry when activation is reported twice. With Find at position 4,
    // the new entry goes to position 5.
    if (activate && !m_bFindNextInserted && find >= 0) {
      m_bFindNextInserted = menu.InsertMenu(static_cast<UINT>(find + 1), MF_BYPOSITION,
                                            ID_FIND_NEXT, LoadResourceString(IDS_FIND_NEXT_ITEM));
    } else if (!activate && std::exchange(m_bFindNextInserted, FALSE)) {
      menu.RemoveMenu(ID_FIND_NEXT, MF_BYCOMMAND);
    }
    // Gives the popup back; otherwise the wrapper would destroy the shell's menu when it goes out
    // of scope.
    menu.Detach();
  }
  if (!activate || CProfileReg().GetProfileInt("Mail", "Show messages on server", 0)) return TRUE;
  if (CMenu* const mailbox = findMainPopup(*this, IDS_MAILBOX_NAME)) {
    CEMenu menu;
    menu.Attach(*mailbox);
    const int item = menu.FindMenuItemPos(ID_SHOW_SERVER_MESSAGES);
    // Position 0 has no line above it and is left alone. On later activations the entry is already
    // gone, and nothing more is removed.
    if (item > 0) {
      // The entry goes before its line, since removing the lower one does not shift the upper:
      // after 7 is removed, 6 is still the line.
      menu.RemoveMenu(static_cast<UINT>(item), MF_BYPOSITION);
      menu.RemoveMenu(static_cast<UINT>(item - 1), MF_BYPOSITION);  // the line above it
    }
    menu.Detach();
  }
  return TRUE;
}

BOOL CMailboxFrame::PreTranslateMessage(MSG* message) {
  if (message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST) {
    if (::TranslateAccelerator(m_hWnd, m_hKeys, message)) return TRUE;
    const BOOL isTab = message->message == WM_KEYDOWN && message->wParam == VK_TAB;
    // GetKeyState is negative while a key is down. Tab with Ctrl or Alt is therefore passed on,
    // and Shift merely turns the direction.
    if (isTab && GetKeyState(VK_CONTROL) >= 0 && GetKeyState(VK_MENU) >= 0 &&
        CyclePanes(GetKeyState(VK_SHIFT) < 0)) {
      return TRUE;
    }
  }
  return CMDI3WaySplitWnd::PreTranslateMessage(message);
}

// Folders, messages, preview.
bool CMailboxFrame::CyclePanes(BOOL backwards) {
  constexpr int count = 3;
  const BOOL hasFocus[count] = {m_pTree->HasFocus(), m_pList->HasFocus(),
                                m_pPreviewPane->HasFocus()};
  const auto* const now = std::ranges::find(hasFocus, TRUE);
  // With the focus outside the panes, Tab keeps its usual meaning.
  if (now == std::end(hasFocus)) return false;
  const auto place = now - hasFocus;
  // Going back adds 2 instead of taking 1 away, so the remainder cannot be negative: from the
  // folders (0 + 2) % 3 gives the preview, and forwards from the preview (2 + 1) % 3 gives the
  // folders.
  const auto next = (place + (backwards ? count - 1 : 1)) % count;
  m_pPreviewPane->ShowFocusMark(next == count - 1);
  switch (next) {
    case 0:
      m_pTree->SetFocus();
      break;
    case 1:
      m_pList->SetFocus();
      break;
    default:
      m_pPreviewPane->SetFocus();
  }
  return true;
}

void CMailboxFrame::OnSetFocus(CWnd*) {
  // The focus may arrive before OnCreateClient has set the list.
  if (m_pList) m_pList->SetFocus();
}

// --- What its panes tell ---

LRESULT CMailboxFrame::OnFolderSelected(WPARAM, LPARAM folder) {
  // Stopped first, so that the message being left is not marked after its time in the preview was
  // cut short.
  KillTimer(markAsReadTimer);
  m_preview.Close();
  m_pList->SetFolder(static_cast<DWORD>(folder));
  UpdateCounts();
  ShowJunkTools(static_cast<DWORD>(folder));
  return 0;
}

void CMailboxFrame::ShowJunkTools(DWORD folder) {
  const BOOL isJunk = folder == GetMailFolderTree().GetSpamFolderID();
  ShowTool(ID_MAIL_JUNK, !isJunk);
  ShowTool(ID_MAIL_UNJUNK, isJunk);
}

LRESULT CMailboxFrame::OnFolderCounts(WPARAM, LPARAM folder) {
  if (static_cast<DWORD>(folder) == m_pList->GetFolderID()) UpdateCounts();
  return 0;
}

LRESULT CMailboxFrame::OnMessageSelected(WPARAM, LPARAM selected) {
  const auto* const message = reinterpret_cast<const CMessageInfo*>(selected);
  // Returns before the timer is touched, so a repeated report of the shown message does not start
  // its waiting time again.
  if (!message || m_preview.IsShown(*message)) return 0;
  KillTimer(markAsReadTimer);
  if (message->m_bHasAttachments) basekit::showTips(m_hWnd, "Attachment");
  // What waits to be sent or finished stays counted beside its folder.
  const BOOL willBeRead = message->m_bUnread && message->m_eType != messageDraft;
  m_preview.Show(*message);
  const CMail& settings = GetMailProfile();
  // The preview is asked again, because without a message in it there is nothing to mark. The
  // setting is in seconds: 5 becomes 5000 milliseconds.
  if (willBeRead && settings.GetMarkAsRead() && m_preview.GetMessageID() != CMessagePreview::none)
    SetTimer(markAsReadTimer, settings.GetMarkAsReadSeconds() * 1000, nullptr);
  return 0;
}

LRESULT CMailboxFrame::OnNoMessageSelected(WPARAM, LPARAM) {
  KillTimer(markAsReadTimer);
  m_preview.Clear();
  return 0;
}

// The first time, a look at the servers; then what was written without a connection goes out.
LRESULT CMailboxFrame::OnListFilled(WPARAM, LPARAM) {
  // The flag is set before the other tests, so if one of them stops the transfer, a later filling
  // does not try again.
  if (std::exchange(m_bListFilledOnce, TRUE)) return 0;
  if (GetMailProfile().GetClient() != "Quorvanta MailBox" ||
      GetMailCommunicator().IsCommunicating())
    return 0;
  GetMailCommunicator().ReceiveNow(FALSE, TRUE);
  if (!GetMessageMgr().FolderIsEmpty(GetMailFolderTree().GetOutboxFolderID()))
    GetMailCommunicator().SendWhenAvailable();
  return 0;
}

// --- Status ---

void CMailboxFrame::OnTimer(UINT_PTR id) {
  if (id == transferTimer) return UpdateTransfer();
  if (id != markAsReadTimer) return CMDI3WaySplitWnd::OnTimer(id);
  // A Windows timer repeats until it is stopped, and one marking is enough.
  KillTimer(markAsReadTimer);
  // The numbers are copied here, on the window's thread. The job does not touch m_preview, and a
  // selection made meanwhile does not change which message is marked.
  getBackgroundWork().Start([folder = m_preview.GetFolderID(), id = m_preview.GetMessageID()] {
    GetMessageMgr().MarkMessage(folder, id, FALSE);
  });
}

// Whatever changes them reaches this thread as a message, so nothing needs to look for news.
LRESULT CMailboxFrame::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
  if (!m_bClosing) {
    // Removes the mark when the focus left the preview in another way than by Tab, such as a mouse
    // click.
    if (!m_pPreviewPane->HasFocus()) m_pPreviewPane->ShowFocusMark(FALSE);
    UpdateCounts();
  }
  return CMDI3WaySplitWnd::OnIdleUpdateCmdUI(wParam, lParam);
}

void CMailboxFrame::UpdateCounts() {
  const DWORD folder = m_pList->GetFolderID();
  CString text;
  // No folder and the root have no counts; the empty text then clears the field.
  if (folder != noFolder && folder != GetMailFolderTree().GetRootFolderID()) {
    DWORD total = 0, unread = 0;
    GetMailFolderTree().GetMessageCounts(folder, total, unread);
    text.Format(LoadResourceString(IDS_MESSAGE_COUNTS), total, unread, m_pList->GetSelectedCount());
    // The later line wins: searching hides loading, and loading hides the counts.
    if (m_pList->GetList().IsLoading()) text = LoadResourceString(IDS_LOADING);
    if (m_pList->GetList().IsSearching()) text = LoadResourceString(IDS_SEARCHING);
  }
  if (m_pMailboxStatusBar) m_pMailboxStatusBar->ShowCounts(text);
}

void CMailboxFrame::UpdateTransfer() {
  if (!m_pMailboxStatusBar) return;
  const TCommunicationProgress progress = GetMailCommunicator().GetCommunicationState();
  // The timer is stopped here as well, since the last progress may have left it running.
  if (progress.m_eState == communicationIdle) {
    KillTimer(transferTimer);
    const TTransferSummary summary =
        summarizeTransfer(GetMailCommunicator().GetLastCommunicationStatus());
    m_pMailboxStatusBar->ShowTransfer(summary.m_strText);
    m_pMailboxStatusBar->ShowButtons(FALSE, summary.m_bHasResults);
    return;
  }
  BOOL moves = FALSE;
  m_pMailboxStatusBar->ShowTransfer(getProgressText(progress, moves));
  m_pMailboxStatusBar->ShowButtons(TRUE, FALSE);
  // A timer is needed just for text that changes without a message. SetTimer with the same number
  // replaces the running timer and does not add one.
  if (moves)
    SetTimer(transferTimer, refreshTime, nullptr);
  else
    KillTimer(transferTimer);
}

LRESULT CMailboxFrame::OnPointedAtLink(WPARAM, LPARAM link) {
  if (m_pMailboxStatusBar) m_pMailboxStatusBar->ShowLink(reinterpret_cast<LPCSTR>(link));
  return 0;
}

LRESULT CMailboxFrame::OnCommunicationState(WPARAM, LPARAM) {
  UpdateTransfer();
  return 0;
}

LRESULT CMailboxFrame::OnConnectStatus(WPARAM connected, LPARAM) {
  if (!connected) return 0;
  // Recorded before the waiting transfer starts, so that the communicator already knows of the
  // connection.
  GetMailCommunicator().SetConnectedState(TRUE);
  StartPendingTransfer();
  return 0;
}

void CMailboxFrame::StartPendingTransfer() {
  // Taking the value also clears it. The connection can be reported both by OnConnectStatus and
  // through the document, and the second report then starts nothing.
  StartTransfer(std::exchange(m_ePendingTransfer, noTransfer));
}

// --- Work on messages ---

void CMailboxFrame::RunInBackground(const CMessageIDs& messages, UINT done, COperation operation) {
  // A copy, because the job goes on after this call has returned and the caller's list may be
  // gone.
  auto ids = std::make_shared<std::vector<DWORD>>();
  for (POSITION position = messages.GetHeadPosition(); position;)
    ids->push_back(messages.GetNext(position));
  // Takes the window's handle and not the frame itself, so the job does not depend on the object's
  // life.
  getBackgroundWork().Start([ids, done, window = m_hWnd, work = std::move(operation)] {
    static CCriticalSection turn;  // one operation after the other
    const CSingleLock lock(&turn, TRUE);
    constexpr DWORD longEnough = 20;  // for the window to wait for the store
    constexpr std::size_t fewest = 10, most = 250;
    std::size_t count = fewest;
    for (auto next = ids->begin(); next != ids->end();) {
      // The last piece may be smaller: 25 messages go as 10 and then 15, although 20 were allowed.
      const auto end =
          next + std::min<std::ptrdiff_t>(static_cast<std::ptrdiff_t>(count), ids->end() - next);
      CMessageIDs piece;
      while (next != end) piece.AddTail(*next++);
      const DWORD start = GetTickCount();
      const int isDone = work(piece);
      // The unsigned difference stays right when the tick count wraps around to zero.
      const BOOL wasQuick = GetTickCount() - start < longEnough;
      // Quick work grows the piece through 10, 20, 40, 80 and 160 to the limit of 250; slow work
      // halves it, for example from 250 to 125, but not below 10.
      count = std::clamp(wasQuick ? count * 2 : count / 2, fewest, most);
      // A failed piece alone does not end the work; the rest is still tried unless the disk is
      // nearly full.
      if (!isDone && CBaseMultiDocTemplate::IsLowOnDiskSpace(10)) break;  // the person knows it
      Sleep(1);  // others want the store too
    }
    // Comes also after an early end and for an empty list. EmptyTrash relies on it, because its
    // second half runs in OnOperationDone.
    GetMailEngine().ProduceMessage(window, done, 0, 0);
  });
}

void CMailboxFrame::OnJunkMessages(DWORD folder, const CMessageIDs& messages) {
  RunInBackground(messages, WM_MAIL_JUNK_MULTIPLE_DONE, [folder](const CMessageIDs& piece) {
    return GetMessageMgr().JunkMultipleMessages(folder, piece, nullptr);
  });
}
void CMailboxFrame::OnUnjunkMessages(DWORD folder, DWORD target, const CMessageIDs& messages) {
  RunInBackground(messages, WM_MAIL_UNJUNK_MULTIPLE_DONE,
                  [folder, target](const CMessageIDs& piece) {
                    return GetMessageMgr().UnjunkMultipleMessages(folder, target, piece, nullptr);
                  });
}
void CMailboxFrame::OnMarkMessages(DWORD folder, const CMessageIDs& messages, BOOL unread) {
  RunInBackground(messages, WM_MAIL_MARK_MULTIPLE_DONE, [folder, unread](const CMessageIDs& piece) {
    return GetMessageMgr().MarkMultipleMessages(folder, piece, unread, nullptr);
  });
}
void CMailboxFrame::OnDeleteMessages(DWORD folder, const CMessageIDs& messages) {
  RunInBackground(messages, WM_MAIL_DELETE_MULTIPLE_DONE, [folder](const CMessageIDs& piece) {
    return GetMessageMgr().DeleteMultipleMessages(folder, piece, nullptr);
  });
}
void CMailboxFrame::OnMoveMessages(DWORD folder, const CMessageIDs& messages, DWORD target) {
  RunInBackground(messages, WM_MAIL_MOVE_MULTIPLE_DONE, [folder, target](const CMessageIDs& piece) {
    return GetMessageMgr().MoveMultipleMessages(folder, piece, target, nullptr);
  });
}
void CMailboxFrame::OnCopyMessages(DWORD folder, const CMessageIDs& messages, DWORD target) {
  RunInBackground(messages, WM_MAIL_COPY_MULTIPLE_DONE, [folder, target](const CMessageIDs& piece) {
    return GetMessageMgr().CopyMultipleMessages(folder, piece, target, nullptr);
  });
}

void CMailboxFrame::DropMessages(DWORD from, const CMessageIDs& messages, DWORD to, BOOL copy) {
  if (copy) return OnCopyMessages(from, messages, to);
  // Moves the selection on before the messages leave the list. A copy leaves them where they are,
  // so it needs no such step.
  if (from == m_pList->GetFolderID()) m_pList->SelectNext();
  OnMoveMessages(from, messages, to);
}

// The messages go in the background; what is left are the folders in it.
void CMailboxFrame::EmptyTrash() {
  const DWORD trash = GetMailFolderTree().GetTrashFolderID();
  CMessageIDs messages;
  GetMailFolderTree().GetMessageIDs(trash, messages);
  // Set before the job starts, so that its completion message finds it.
  m_bEmptyingTrash = TRUE;
  OnDeleteMessages(trash, messages);
}

void CMailboxFrame::EmptyFolder(DWORD folder) {
  CMessageIDs messages;
  GetMailFolderTree().GetMessageIDs(folder, messages);
  // The messages are moved and not deleted, so they can still be found in the trash.
  OnMoveMessages(folder, messages, GetMailFolderTree().GetTrashFolderID());
}

LRESULT CMailboxFrame::OnOperationDone(WPARAM, LPARAM) {
  // Reading the flag clears it, so later operations do not empty the trash again. Without the
  // flag, EmptyTrash is not called at all.
  if (std::exchange(m_bEmptyingTrash, FALSE) && !GetMessageMgr().EmptyTrash(nullptr))
    AppMessageBox(this, IDS_FOLDER_NOT_DELETED, MB_OK | MB_ICONEXCLAMATION);
  // An emptied list has nothing to select, so the preview is cleared and its timer stopped from
  // here.
  if (m_pList->GetItemCount() == 0) OnNoMessageSelected(0, 0);
  return 0;
}
