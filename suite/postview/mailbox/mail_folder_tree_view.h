// The mailbox window's pane with the folders.
#pragma once

#include "suite/postview/mailbox/mail_folder_tree_ctrl.h"

// A thin shell around m_tree. The folder commands take whatever folder is selected at the moment
// of the call, and focus given to the view goes on to the control, which is why HasFocus compares
// with the control's handle.
class CMailFolderTreeView : public CBaseView {
  DECLARE_DYNCREATE(CMailFolderTreeView)
 public:
  // The mailbox hears which folder is chosen and how many messages folders have.
  void Initialize(CWnd* mailbox, CMailFolderTreeCtrlContextMenuHandler* handler);

  DWORD GetSelectedFolderID() const { return m_tree.GetSelectedFolderID(); }
  void NewFolder() { m_tree.NewFolder(GetSelectedFolderID()); }
  void MoveFolder() { m_tree.MoveFolder(GetSelectedFolderID()); }
  void DeleteFolder() { m_tree.DeleteFolder(GetSelectedFolderID()); }
  static bool IsAnyFolderFragmented();
  bool HasFocus() const { return ::GetFocus() == m_tree.m_hWnd; }

 protected:
  CMailFolderTreeView() = default;

  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnSetFocus(CWnd*) override { m_tree.SetFocus(); }
  // TRUE tells Windows that the background is done; the tree covers the whole pane.
  BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
  // CView would take the focus here on activation.
  void OnActivateView(BOOL, CView*, CView*) override {}
  LRESULT OnFolderSelected(WPARAM wParam, LPARAM folder);
  LRESULT OnFolderCounts(WPARAM wParam, LPARAM folder);
  LRESULT OnFoldersLoaded(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  LRESULT TellMailbox(UINT message, WPARAM wParam, LPARAM lParam);

  CMailFolderTreeCtrl m_tree;
  // Not owned; null until Initialize.
  CWnd* m_pMailbox = nullptr;
};
