// The MailBox window: folders, the messages of one of them, and the selected message below.
#pragma once

#include <functional>

#include "suite/postview/mailbox/mail_folder_tree_view.h"
#include "suite/postview/mailbox/mailbox_status_bar.h"
#include "suite/postview/mailbox/message_list_view.h"
#include "suite/postview/mailbox/message_preview.h"
#include "suite/postview/mailbox/three_way_split_wnd.h"

// Carries out what its panes ask for. Work on messages runs in the background; the window hears of
// its end.
class CMailboxFrame : public CMDI3WaySplitWnd,
                      public CMessageListViewOperationHandler,
                      public CMailFolderTreeCtrlContextMenuHandler {
  DECLARE_DYNCREATE(CMailboxFrame)
 public:
  // Asks what is to be asked before it closes, and tidies the folders. False: it stays.
  bool CanClose();
  void ForceClose();  // without asking again
  void AskNothing() { m_bAsks = FALSE; }
  void RefreshPreview() { m_preview.Refresh(); }
  void StartPendingTransfer();
  void SaveSelectedMessage();
  void OnUpdateSaveAs(CCmdUI* item);

  // --- For the message list
  void OnJunkMessages(DWORD folder, const CMessageIDs& messages) override;
  void OnUnjunkMessages(DWORD folder, DWORD target, const CMessageIDs& messages) override;
  void OnMarkMessages(DWORD folder, const CMessageIDs& messages, BOOL unread) override;
  void OnDeleteMessages(DWORD folder, const CMessageIDs& messages) override;
  void OnMoveMessages(DWORD folder, const CMessageIDs& messages, DWORD target) override;
  void OnCopyMessages(DWORD folder, const CMessageIDs& messages, DWORD target) override;
  BOOL OnSpaceForward() override { return m_pPreviewPane->PageDown(); }
  BOOL OnSpaceBackward() override { return m_pPreviewPane->PageUp(); }

  // --- For the folder tree
  void EmptyTrash() override;
  void EmptyFolder(DWORD folder) override;
  void DropMessages(DWORD from, const CMessageIDs& messages, DWORD to, BOOL copy) override;

 protected:
  CMailboxFrame();

  BOOL PreTranslateMessage(MSG* message) override;
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  BOOL CreateToolBar(LPCREATESTRUCT description) override;
  BOOL CreateStatusBar(LPCREATESTRUCT description) override;
  BOOL ModifyMDISpecificMenu(BOOL activate) override;
  BOOL GenerateDefaultWindowPos(CRect& rect) override;

  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR id) override;
  void OnSetFocus(CWnd* before) override;
  void OnGetMinMaxInfo(MINMAXINFO* limits) override;
  LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
  LRESULT OnConnectStatus(WPARAM connected, LPARAM lParam);
  LRESULT OnFolderSelected(WPARAM wParam, LPARAM folder);
  LRESULT OnFolderCounts(WPARAM wParam, LPARAM folder);
  LRESULT OnMessageSelected(WPARAM row, LPARAM message);
  LRESULT OnNoMessageSelected(WPARAM wParam, LPARAM lParam);
  LRESULT OnOpenSelected(WPARAM, LPARAM) { return m_pList->OpenSelected(), 0; }
  LRESULT OnListFilled(WPARAM wParam, LPARAM lParam);
  LRESULT OnPointedAtLink(WPARAM wParam, LPARAM link);
  LRESULT OnCommunicationState(WPARAM wParam, LPARAM lParam);
  LRESULT OnOperationDone(WPARAM wParam, LPARAM lParam);

  // --- Commands
  void OnWrite();
  void OnRead() { m_pList->OpenSelected(); }
  void OnReply() { m_pList->Reply(); }
  void OnReplyAll() { m_pList->ReplyToAll(); }
  void OnForward() { m_pList->Forward(); }
  void OnDelete() { m_pList->DeleteSelected(); }
  void OnJunk();
  void OnUnjunk() { m_pList->Unjunk(); }
  void OnViewSource() { m_pList->ViewSource(); }
  void OnPrint() { m_pList->PrintSelected(); }
  void OnFind() { m_pList->GetList().Find(); }
  void OnFindNext() { m_pList->GetList().FindNext(); }
  void OnNewFolder() { m_pTree->NewFolder(); }
  void OnMoveFolder() { m_pTree->MoveFolder(); }
  void OnDeleteFolder() { m_pTree->DeleteFolder(); }
  void OnAddressBook();
  void OnBlockedSenders();
  void OnFilters();
  void OnCheckMail();
  void OnSendMail();
  void OnReceiveMail();
  void OnShowServerMessages();
  void OnCancelTransfer();
  void OnTransferResults();
  void OnCut() { m_pPreviewPane->Cut(); }
  void OnCopy() { m_pPreviewPane->Copy(); }
  void OnPaste() { m_pPreviewPane->Paste(); }
  void OnSelectAll();

  void OnUpdateUnlocked(CCmdUI* item);     // any messages
  void OnUpdateOneUnlocked(CCmdUI* item);  // exactly one
  void OnUpdateJunk(CCmdUI* item);
  void OnUpdateUnjunk(CCmdUI* item);
  void OnUpdateViewSource(CCmdUI* item);
  void OnUpdateFind(CCmdUI* item);
  void OnUpdateFindNext(CCmdUI* item);
  void OnUpdateFolder(CCmdUI* item);
  void OnUpdateTransfer(CCmdUI* item);
  void OnUpdateCompact(CCmdUI* item);
  void OnUpdateClipboard(CCmdUI* item);
  DECLARE_MESSAGE_MAP()

 private:
  enum ETransfer { noTransfer, sendAndReceive, sendOnly, receiveOnly };
  using COperation = std::function<int(const CMessageIDs&)>;

  // In pieces, so that others get at the mail store too; `done` comes back when all is through.
  void RunInBackground(const CMessageIDs& messages, UINT done, COperation operation);
  void StartTransfer(ETransfer transfer);
  void PromptConnect(ETransfer transfer);
  void RequestTransfer(ETransfer transfer);
  void UpdateCounts();
  void UpdateTransfer();
  void ShowJunkTools(DWORD folder);
  bool CyclePanes(BOOL backwards);
  void CompactFolders();
  void CheckCompactReminder();
  void SaveSizes();

  // While this window is closing it can't own others.
  CWnd* GetDialogOwner() { return m_bClosing ? AfxGetMainWnd() : this; }

  static UINT m_uConnectStatus;  // what the shell answers when it was asked to connect

  CMailFolderTreeView* m_pTree = nullptr;
  CMessageListView* m_pList = nullptr;
  CPreviewPane* m_pPreviewPane = nullptr;
  CMailboxStatusBar* m_pMailboxStatusBar = nullptr;
  CMessagePreview m_preview;
  HACCEL m_hKeys;
  ETransfer m_ePendingTransfer = noTransfer;  // once the computer is connected
  BOOL m_bListFilledOnce = FALSE;
  BOOL m_bForceClose = FALSE;
  BOOL m_bAsks = TRUE;
  BOOL m_bClosing = FALSE;
  BOOL m_bEmptyingTrash = FALSE;
  BOOL m_bFindNextInserted = FALSE;
};
