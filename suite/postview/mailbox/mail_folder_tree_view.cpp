/*
 * Hosts the folder tree control in a pane and relays the folder messages that reach the pane to
 * the mailbox window. OnCreate makes the control without a size, and OnSize then stretches it over
 * the pane. Initialize names the window that is told; until then TellMailbox answers 0 and the
 * message goes no further. The relays use SendMessage, so the mailbox has finished its work when
 * they return.
 */
#include "suite/postview/mailbox/mail_folder_tree_view.h"

#include "suite/postview/mailbox/mailbox_messages.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"

IMPLEMENT_DYNCREATE(CMailFolderTreeView, CBaseView)

BEGIN_MESSAGE_MAP(CMailFolderTreeView, CBaseView)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_MBX_TREE_SELCHANGED, &CMailFolderTreeView::OnFolderSelected)
ON_MESSAGE(WM_MBX_FOLDER_COUNTS, &CMailFolderTreeView::OnFolderCounts)
ON_MESSAGE(WM_MBX_FOLDERS_LOADED, &CMailFolderTreeView::OnFoldersLoaded)
END_MESSAGE_MAP()

int CMailFolderTreeView::OnCreate(LPCREATESTRUCT description) {
  if (CBaseView::OnCreate(description) == -1) return -1;
  return m_tree.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(0, 0, 0, 0), this, IDC_FOLDER_TREE)
             ? 0
             : -1;
}

void CMailFolderTreeView::Initialize(CWnd* mailbox,
                                     CMailFolderTreeCtrlContextMenuHandler* handler) {
  // Set before InitTree, so that a folder report sent while the tree is being set up already has a
  // receiver.
  m_pMailbox = mailbox;
  m_tree.InitTree(FALSE, noFolder, handler);
}

void CMailFolderTreeView::OnSize(UINT kind, int width, int height) {
  CBaseView::OnSize(kind, width, height);
  if (m_tree.m_hWnd) m_tree.MoveWindow(0, 0, width, height);
}

LRESULT CMailFolderTreeView::TellMailbox(UINT message, WPARAM wParam, LPARAM lParam) {
  return m_pMailbox && m_pMailbox->m_hWnd ? m_pMailbox->SendMessage(message, wParam, lParam) : 0;
}
LRESULT CMailFolderTreeView::OnFolderSelected(WPARAM wParam, LPARAM folder) {
  return TellMailbox(WM_MBX_FOLDER_SELECTED, wParam, folder);
}
LRESULT CMailFolderTreeView::OnFolderCounts(WPARAM wParam, LPARAM folder) {
  return TellMailbox(WM_MBX_FOLDER_COUNTS, wParam, folder);
}
LRESULT CMailFolderTreeView::OnFoldersLoaded(WPARAM wParam, LPARAM lParam) {
  return TellMailbox(WM_MBX_FOLDERS_LOADED, wParam, lParam);
}

bool CMailFolderTreeView::IsAnyFolderFragmented() {
  CList<DWORD, DWORD> folders;
  GetMailFolderTree().GetMailFoldersID(folders);
  // GetNext returns the current entry and moves position on, to null after the last; an empty list
  // gives false.
  for (POSITION position = folders.GetHeadPosition(); position;)
    if (GetMailFolderTree().IsFolderFragmented(folders.GetNext(position))) return true;
  return false;
}
