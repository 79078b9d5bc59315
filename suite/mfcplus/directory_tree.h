// The folders below one root as a tree.
#pragma once

#include "platform/windows/framework/framework.h"

// Reads each folder from disk once, when it is first opened; its items stay valid from then on.
// The parent window gets all notifications too and moves, renames and deletes the folders itself;
// an item's path always follows the texts that show.
class EXPORTED CDirectoryTreeCtrl : public CTreeCtrl {
  DECLARE_DYNAMIC(CDirectoryTreeCtrl)

 public:
  CDirectoryTreeCtrl() = default;

  // The pictures: 0 a closed folder, 1 an open one.
  virtual void RetrieveImageList();
  // Whether a folder of this name is to be shown.
  virtual BOOL IncludeFolder(const char* name);

  void Initialize();
  // Shows the folders below `root`, which itself stands there as `label`.
  void Scan(const char* root, const char* label);
  CString GetSelectedPath();  // empty without a selection
  void GetPathFromNode(HTREEITEM item, CString& out);
  // Shows a folder that was just made, or is there already. Null when there is no such folder.
  HTREEITEM AddNewFolder(HTREEITEM parent, const char* name);
  // Null when the path lies outside the root or in a folder that wasn't opened yet.
  HTREEITEM FindItemForDirectory(const char* path);
  BOOL IsEditingName();

 protected:
  afx_msg BOOL OnItemExpanding(NMHDR* notice, LRESULT* result);
  afx_msg BOOL OnGetDispInfo(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

  CImageList m_ImageList;

 private:
  HTREEITEM InsertFolder(HTREEITEM parent, const char* name, HTREEITEM after);
  void ReadFolder(HTREEITEM item);
  bool HasFolders(const CString& path);
  HTREEITEM FindChild(HTREEITEM parent, const CString& name) const;

  CString m_strRoot;
  CString m_strLabel;
};
