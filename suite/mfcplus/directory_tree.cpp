/*
 * Fills a tree with folders step by step: Scan reads the first level, and OnItemExpanding reads a
 * further one when an item without children is opened. Until then OnGetDispInfo only finds out
 * whether an item needs a button. No item stores its path; GetPathFromNode builds it from the
 * texts up to the root, and FindItemForDirectory goes the opposite way. Both ReadFolder and
 * HasFolders ask IncludeFolder, so a button doesn't promise folders that would then be left out.
 */
#include "suite/mfcplus/directory_tree.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/mfcplus/folder_images.h"
#include "suite/pathkit/pathkit.h"

namespace {

// Calls `use` with the name of each folder in `path` that matches, until it gives false.
void eachFolder(const CString& path, const char* pattern, auto use) {
  CString wanted;
  CPathParser::MakePath(wanted, path, pattern);
  WIN32_FIND_DATA found;
  const HANDLE find = FindFirstFile(wanted, &found);
  // Without a match `use` is never called, so callers keep the value they began with.
  if (find == INVALID_HANDLE_VALUE) return;
  do {
    const std::string_view name = found.cFileName;
    const bool isFolder = found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY;
    if (isFolder && name != "." && name != ".." && !use(found.cFileName)) break;
  } while (FindNextFile(find, &found));
  FindClose(find);
}

}  // namespace

IMPLEMENT_DYNAMIC(CDirectoryTreeCtrl, CTreeCtrl)

BEGIN_MESSAGE_MAP(CDirectoryTreeCtrl, CTreeCtrl)
ON_NOTIFY_REFLECT_EX(TVN_ITEMEXPANDING, &CDirectoryTreeCtrl::OnItemExpanding)
ON_NOTIFY_REFLECT_EX(TVN_GETDISPINFO, &CDirectoryTreeCtrl::OnGetDispInfo)
END_MESSAGE_MAP()

void CDirectoryTreeCtrl::RetrieveImageList() {
  mfcplus::loadFolderImages(m_ImageList);
  SetImageList(&m_ImageList, TVSIL_NORMAL);
}

BOOL CDirectoryTreeCtrl::IncludeFolder(const char*) { return TRUE; }

void CDirectoryTreeCtrl::Initialize() {
  RetrieveImageList();
  ModifyStyle(0, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT);
}

void CDirectoryTreeCtrl::Scan(const char* root, const char* label) {
  DeleteAllItems();
  m_strRoot = root;
  m_strLabel = label;
  const HTREEITEM item = InsertFolder(TVI_ROOT, m_strLabel, TVI_LAST);
  // Read before expanding, so that OnItemExpanding finds the children there and doesn't read them
  // again.
  ReadFolder(item);
  Expand(item, TVE_EXPAND);
}

CString CDirectoryTreeCtrl::GetSelectedPath() {
  CString path;
  GetPathFromNode(GetSelectedItem(), path);
  return path;
}

void CDirectoryTreeCtrl::GetPathFromNode(HTREEITEM item, CString& out) {
  out.Empty();
  if (!item) return;
  const HTREEITEM parent = GetParentItem(item);
  // The root item shows only a label, so its path comes from m_strRoot. For "Cards" below "Gifts"
  // the calls climb to the root first and then add "Gifts" and "Cards" on the way back.
  if (!parent) {
    out = m_strRoot;
    return;
  }
  GetPathFromNode(parent, out);
  CPathParser::MakePath(out, out, GetItemText(item));
}

HTREEITEM CDirectoryTreeCtrl::AddNewFolder(HTREEITEM parent, const char* name) {
  if (!parent) return nullptr;
  CString folder, found;
  GetPathFromNode(parent, folder);
  eachFolder(folder, name, [&](const char* each) {
    // The name serves as a search pattern, and Windows also matches short names and wildcards with
    // it; hence the comparison with the whole name. `found` takes the spelling on disk.
    if (CString(each).CompareNoCase(name) == 0 && IncludeFolder(each)) found = each;
    return found.IsEmpty();
  });
  if (found.IsEmpty()) return nullptr;
  if (!(GetItemState(parent, TVIS_EXPANDED) & TVIS_EXPANDED)) {
    ReadFolder(parent);
  } else if (const HTREEITEM shown = FindChild(parent, found)) {
    // Already in the tree, so a second item for the same folder is avoided.
    return shown;
  } else {
    InsertFolder(parent, found, TVI_SORT);
  }
  return FindChild(parent, found);
}

HTREEITEM CDirectoryTreeCtrl::FindItemForDirectory(const char* path) {
  CString root, rest;
  CPathParser::MakePath(root, m_strRoot, "");
  CPathParser::MakePath(rest, path, "");
  if (root.CompareNoCase(rest.Left(root.GetLength())) != 0) return nullptr;
  rest = rest.Mid(root.GetLength());
  HTREEITEM item = GetRootItem();
  // FindChild sees only items that were inserted, so a folder that hasn't been read ends the
  // search with null.
  while (item && !rest.IsEmpty()) {
    const int end = rest.Find('\\');
    item = FindChild(item, rest.Left(end));
    rest = rest.Mid(end + 1);
  }
  return item;
}

BOOL CDirectoryTreeCtrl::IsEditingName() { return GetEditControl() != nullptr; }

// The parent window hears of all notifications as well.
BOOL CDirectoryTreeCtrl::OnItemExpanding(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<const NMTREEVIEW*>(notice);
  const HTREEITEM item = change.itemNew.hItem;
  // Children that are there already are kept, and with them their handles.
  if (change.action == TVE_EXPAND && !GetChildItem(item)) ReadFolder(item);
  *result = 0;
  return FALSE;
}

// Only folders that somebody sees are looked into for others.
BOOL CDirectoryTreeCtrl::OnGetDispInfo(NMHDR* notice, LRESULT*) {
  TVITEM& asked = reinterpret_cast<NMTVDISPINFO*>(notice)->item;
  if (asked.mask & TVIF_CHILDREN) {
    CString path;
    GetPathFromNode(asked.hItem, path);
    asked.cChildren = HasFolders(path);
    // Makes the control store the answer, so that it doesn't ask again and the disk isn't searched
    // at each painting.
    asked.mask |= TVIF_DI_SETITEM;
  }
  return FALSE;
}

HTREEITEM CDirectoryTreeCtrl::InsertFolder(HTREEITEM parent, const char* name, HTREEITEM after) {
  TVINSERTSTRUCT folder{};
  folder.hParent = parent;
  folder.hInsertAfter = after;
  folder.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_CHILDREN;
  folder.item.pszText = const_cast<char*>(name);
  folder.item.iImage = mfcplus::closedFolder;
  folder.item.iSelectedImage = mfcplus::openFolder;
  // The control asks through TVN_GETDISPINFO when it needs to know, which spares a search of the
  // disk for each folder inserted.
  folder.item.cChildren = I_CHILDRENCALLBACK;
  return InsertItem(&folder);
}

void CDirectoryTreeCtrl::ReadFolder(HTREEITEM item) {
  const CWaitCursor wait;
  CString path;
  GetPathFromNode(item, path);
  // Keeps the tree from repainting for each item; the end of the method turns painting on again
  // and repaints once.
  SetRedraw(FALSE);
  while (const HTREEITEM child = GetChildItem(item)) DeleteItem(child);
  eachFolder(path, "*", [&](const char* name) {
    if (IncludeFolder(name)) InsertFolder(item, name, TVI_LAST);
    return true;
  });
  SortChildren(item);
  TVITEM read{};
  read.mask = TVIF_CHILDREN;
  read.hItem = item;
  // Replaces the callback by what was really found, so an item without folders to show loses its
  // button.
  read.cChildren = GetChildItem(item) != nullptr;
  SetItem(&read);
  SetRedraw(TRUE);
  Invalidate();
}

// Stops at the first folder that would be shown; one is enough for the button.
bool CDirectoryTreeCtrl::HasFolders(const CString& path) {
  bool has = false;
  eachFolder(path, "*", [&](const char* name) {
    has = IncludeFolder(name);
    return !has;
  });
  return has;
}

HTREEITEM CDirectoryTreeCtrl::FindChild(HTREEITEM parent, const CString& name) const {
  HTREEITEM child = GetChildItem(parent);
  while (child && GetItemText(child).CompareNoCase(name) != 0) child = GetNextSiblingItem(child);
  return child;
}
