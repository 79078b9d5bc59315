// The mailbox window's pane with the messages of a folder, and all that can be done to those that
// are selected.
#pragma once

#include "suite/postview/dialogs/select_folder_client.h"
#include "suite/postview/mailbox/mailbox_messages.h"
#include "suite/postview/mailbox/message_list_ctrl.h"
#include "suite/postview/mailbox/message_operations.h"

// How many messages of each kind are selected.
struct TSelectedMessages {
  int m_nReceived = 0;
  int m_nDrafts = 0;
  int m_nSent = 0;
  int m_nReadyToSend = 0;
  int GetCount() const { return m_nReceived + m_nDrafts + m_nSent + m_nReadyToSend; }
};

class CMessageListView : public CBaseView, public CSelectFolderClient {
  DECLARE_DYNCREATE(CMessageListView)
 public:
  // The owner hears what is selected; both live longer than this view.
  void SetOwner(CWnd* owner, CMessageListViewOperationHandler* handler);

  void SetFolder(DWORD folder) { m_list.SetFolder(folder); }
  DWORD GetFolderID() const { return m_list.GetFolderID(); }
  int GetItemCount() const { return m_list.GetItemCount(); }
  int GetSelectedCount() const { return static_cast<int>(m_list.GetSelectedCount()); }
  const TSelectedMessages& GetSelected() const;
  const CMessageInfo* GetOnlySelectedMessage() const;  // null: none, or several
  CMessageListCtrl& GetList() { return m_list; }
  bool HasFocus() const { return ::GetFocus() == m_list.m_hWnd; }

  void OpenSelected();
  void Reply() { ReplyTo(FALSE); }
  void ReplyToAll() { ReplyTo(TRUE); }
  void Forward();
  void Junk();
  void Unjunk();
  void MarkRead() { Mark(FALSE); }
  void MarkUnread() { Mark(TRUE); }
  void CopyTo();
  void MoveTo();
  void DeleteSelected();
  void PrintSelected();
  void ViewSource();
  void AddSenders();
  // Selects what stands below the selected messages, or above when there is nothing: they are about
  // to go.
  void SelectNext();

  BOOL CanSelectFolder(DWORD folder) override;

 protected:
  CMessageListView() = default;

  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnSetFocus(CWnd*) override { m_list.SetFocus(); }
  BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
  void OnContextMenu(CWnd* window, CPoint point) override;
  void OnActivateView(BOOL activate, CView* activated, CView* deactivated) override;
  void OnItemChanged(NMHDR* notice, LRESULT* result);
  void OnRangeChanged(NMHDR* notice, LRESULT* result);
  void OnDoubleClick(NMHDR* notice, LRESULT* result);
  LRESULT OnListEmpty(WPARAM, LPARAM) { return TellOwner(WM_MBX_NO_MESSAGE_SELECTED); }
  LRESULT OnListFilled(WPARAM, LPARAM) { return TellOwner(WM_MBX_LIST_FILLED); }
  LRESULT OnEnter(WPARAM, LPARAM) { return TellOwner(WM_MBX_OPEN_SELECTED); }
  LRESULT OnDeleteKey(WPARAM, LPARAM) { return DeleteSelected(), 0; }
  LRESULT OnImport(WPARAM, LPARAM);
  LRESULT OnSpace(WPARAM, LPARAM) { return MoveOn(TRUE); }
  LRESULT OnShiftSpace(WPARAM, LPARAM) { return MoveOn(FALSE); }
  DECLARE_MESSAGE_MAP()

 private:
  LRESULT TellOwner(UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
  LRESULT MoveOn(BOOL forward);
  std::vector<const CMessageInfo*> GetSelectedMessages() const;
  std::vector<DWORD> GetSelectedIDs() const;
  std::vector<const CMessageInfo*> GetMessages(const std::vector<DWORD>& ids) const;  // still there
  bool OpenMessage(const CMessageInfo& message);
  void ReplyTo(BOOL toAll);
  void ForwardSeveral();
  void Mark(BOOL unread);
  // Leaves out what the person wants to keep open. Nothing is left when the person breaks off.
  CMessageIDs CloseOpenMessages(const std::vector<const CMessageInfo*>& messages, UINT question);
  void FillMenu(CMenu& menu) const;

  CMessageListCtrl m_list;
  CWnd* m_pOwner = nullptr;
  CMessageListViewOperationHandler* m_pHandler = nullptr;
  mutable TSelectedMessages m_selected;
  mutable BOOL m_bSelectedKnown = FALSE;
  BOOL m_bCopying = FALSE;  // else moving, while a folder is chosen
};
