// The mail folders as a tree, in the mailbox and wherever a folder is chosen.
#pragma once

#include <map>

#include "suite/postcore/store/folder_nodes.h"
#include "suite/postview/dialogs/select_folder_client.h"
#include "suite/postview/mailbox/mail_drag.h"

// Carries out what the tree's menu offers on messages.
class CMailFolderTreeCtrlContextMenuHandler {
 public:
  virtual ~CMailFolderTreeCtrlContextMenuHandler() = default;
  virtual void EmptyTrash() = 0;
  virtual void EmptyFolder(DWORD folder) = 0;
  // On a folder of the tree.
  virtual void DropMessages(DWORD from, const CMessageIDs& messages, DWORD to, BOOL copy) = 0;
};

class CMailFolderTreeCtrl : public CTreeCtrl, public CMailDropTarget, public CSelectFolderClient {
 public:
  CMailFolderTreeCtrl() = default;

  // Once the window is there. A chooser neither changes folders nor hears of changes.
  void InitTree(BOOL chooser, DWORD selectedFolder = noFolder,
                CMailFolderTreeCtrlContextMenuHandler* handler = nullptr);
  DWORD GetSelectedFolderID() const { return FolderOf(GetSelectedItem()); }
  void SelectFolder(DWORD folder);

  // What the person may do with folders; each asks and tells what it needs to.
  void NewFolder(DWORD parent);
  void MoveFolder(DWORD folder);
  void DeleteFolder(DWORD folder);

  BOOL CanSelectFolder(DWORD folder) override;  // as the target of the folder that is moved

 protected:
  void OnDestroy() override;
  void OnContextMenu(CWnd* window, CPoint point) override;
  BOOL OnSelectionChanged(NMHDR* notice, LRESULT* result);
  void OnExpanding(NMHDR* notice, LRESULT* result);
  void OnBeginDrag(NMHDR* notice, LRESULT* result);

  LRESULT OnFolder(WPARAM wParam, LPARAM node);
  LRESULT OnBeginChildren(WPARAM wParam, LPARAM lParam);
  LRESULT OnEndChildren(WPARAM wParam, LPARAM lParam);
  LRESULT OnNoMoreFolders(WPARAM wParam, LPARAM lParam);
  LRESULT OnInsertFolder(WPARAM wParam, LPARAM node);
  LRESULT OnDeleteSubtree(WPARAM wParam, LPARAM folder);
  LRESULT OnRenameFolder(WPARAM wParam, LPARAM node);
  LRESULT OnFolderCounts(WPARAM wParam, LPARAM folder);
  DECLARE_MESSAGE_MAP()

  BOOL CanDrop(const TDraggedMail& mail, BOOL copy, CPoint point) override;
  void Drop(const TDraggedMail& mail, BOOL copy, CPoint point) override;
  void DragLeft() override;

 private:
  struct TItem {
    HTREEITEM m_item;
    CString m_strName;
  };

  DWORD FolderOf(HTREEITEM item) const;
  HTREEITEM ItemOf(DWORD folder) const;
  HTREEITEM ItemAt(CPoint point) const;
  HTREEITEM InsertFolder(const TFolderInfo& folder, HTREEITEM parent);
  void ForgetSubtree(HTREEITEM item);
  void SetItemLabel(DWORD folder);
  void SortChildren(HTREEITEM parent);

  void ShowMenu(HTREEITEM item, CPoint screen);
  void RunCommand(UINT command, DWORD folder);
  void RenameFolder(DWORD folder);
  void NewFolderAnywhere();
  void EmptyTrash();

  BOOL m_bChooser = FALSE;
  CMailFolderTreeCtrlContextMenuHandler* m_pHandler = nullptr;
  CImageList m_images;
  std::map<DWORD, TItem> m_items;
  DWORD m_dwFirstSelected = noFolder;
  HTREEITEM m_parent;      // of the folders that come now
  HTREEITEM m_last;        // that came
  BOOL m_bSilent = FALSE;  // the selection is changed for a moment only
  DWORD m_dwMovedFolder = noFolder;
};
