#include "suite/postview/mailbox/mail_folder_tree_ctrl.h"

#include "platform/windows/controls/lists/sorting.h"
#include "suite/postview/dialogs/folder_name_dialogs.h"
#include "suite/postview/dialogs/select_folder_dialog.h"
#include "suite/postview/mailbox/folder_tree_state.h"
#include "suite/postview/mailbox/mailbox_messages.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/picture_ids.h"

BEGIN_MESSAGE_MAP(CMailFolderTreeCtrl, CTreeCtrl)
ON_WM_DESTROY()
ON_WM_CONTEXTMENU()
ON_NOTIFY_REFLECT_EX(TVN_SELCHANGED, &CMailFolderTreeCtrl::OnSelectionChanged)
ON_NOTIFY_REFLECT(TVN_ITEMEXPANDING, &CMailFolderTreeCtrl::OnExpanding)
ON_NOTIFY_REFLECT(TVN_BEGINDRAG, &CMailFolderTreeCtrl::OnBeginDrag)
ON_MESSAGE(WM_MAIL_FOLDER, &CMailFolderTreeCtrl::OnFolder)
ON_MESSAGE(WM_MAIL_BEGIN_CHILDREN, &CMailFolderTreeCtrl::OnBeginChildren)
ON_MESSAGE(WM_MAIL_END_CHILDREN, &CMailFolderTreeCtrl::OnEndChildren)
ON_MESSAGE(WM_MAIL_NO_MORE_FOLDERS, &CMailFolderTreeCtrl::OnNoMoreFolders)
ON_MESSAGE(WM_MAIL_INSERT_FOLDER, &CMailFolderTreeCtrl::OnInsertFolder)
ON_MESSAGE(WM_MAIL_DELETE_SUBTREE, &CMailFolderTreeCtrl::OnDeleteSubtree)
ON_MESSAGE(WM_MAIL_RENAME_FOLDER, &CMailFolderTreeCtrl::OnRenameFolder)
ON_MESSAGE(WM_MAIL_FOLDER_COUNTS_CHANGED, &CMailFolderTreeCtrl::OnFolderCounts)
END_MESSAGE_MAP()

namespace {

struct TFolderImages {
  int m_nNormal;
  int m_nSelected;
};
constexpr TFolderImages folderImages[] = {{0, 0}, {1, 1}, {2, 2}, {4, 4}, {3, 3}, {6, 9}, {10, 11}};
constexpr TFolderImages usualImages = {7, 8};

TFolderImages imagesOf(EFolderType type) {
  return type < std::size(folderImages) ? folderImages[type] : usualImages;
}

const TFolderInfo& folderIn(LPARAM node) { return *reinterpret_cast<const TFolderNode*>(node); }

// The system's own folders come first, in the order of their kinds.
int CALLBACK compareFolders(LPARAM first, LPARAM second, LPARAM) {
  TFolderInfo *a = nullptr, *b = nullptr;
  GetMailFolderTree().GetFolderInfo(static_cast<DWORD>(first), a);
  GetMailFolderTree().GetFolderInfo(static_cast<DWORD>(second), b);
  if (!a || !b) return 0;
  const auto rank = [](const TFolderInfo& folder) {
    return folder.m_eType <= folderUser ? static_cast<int>(folder.m_eType) : 999;
  };
  const int difference = rank(*a) - rank(*b);
  return difference ? difference
                    : platform::compareForSorting(a->m_strName.view(), b->m_strName.view());
}

}  // namespace

// --- Filling it ---

void CMailFolderTreeCtrl::InitTree(BOOL chooser, DWORD selectedFolder,
                                   CMailFolderTreeCtrlContextMenuHandler* handler) {
  m_bChooser = chooser;
  m_pHandler = handler;
  m_dwFirstSelected = selectedFolder;
  ModifyStyle(0, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS |
                     (chooser ? TVS_DISABLEDRAGDROP : 0));
  if (!chooser) RegisterDropTarget(this);
  m_images.Create(GetFolderIconsBitmapID(), 19, 1, RGB(0, 255, 0));
  SetImageList(&m_images, TVSIL_NORMAL);
  DeleteAllItems();
  m_items.clear();
  m_parent = TVI_ROOT;
  GetMailFolderTree().EnumerateMailFolders(this);
  if (!chooser) GetMailFolderTree().RegisterNotificationWnd(this);
}

void CMailFolderTreeCtrl::OnDestroy() {
  if (!m_bChooser) {
    SaveExpansionState(*this);
    GetMailFolderTree().UnregisterNotificationWnd(this);
    RevokeDropTarget();
  }
  CTreeCtrl::OnDestroy();
}

DWORD CMailFolderTreeCtrl::FolderOf(HTREEITEM item) const {
  return item ? static_cast<DWORD>(GetItemData(item)) : noFolder;
}

HTREEITEM CMailFolderTreeCtrl::ItemOf(DWORD folder) const {
  const auto found = m_items.find(folder);
  return found == m_items.end() ? HTREEITEM() : found->second.m_item;
}

void CMailFolderTreeCtrl::SelectFolder(DWORD folder) {
  if (const HTREEITEM item = ItemOf(folder)) SelectItem(item);
}

HTREEITEM CMailFolderTreeCtrl::InsertFolder(const TFolderInfo& folder, HTREEITEM parent) {
  const TFolderImages images = imagesOf(folder.m_eType);
  const HTREEITEM item = InsertItem(folder.m_strName, images.m_nNormal, images.m_nSelected, parent);
  SetItemData(item, folder.m_dwFolderID);
  m_items[folder.m_dwFolderID] = {item, folder.m_strName};
  SetItemLabel(folder.m_dwFolderID);
  return item;
}

// "Inbox (3)", and bold, while three messages there are unread.
void CMailFolderTreeCtrl::SetItemLabel(DWORD folder) {
  const auto found = m_items.find(folder);
  if (found == m_items.end()) return;
  const auto& [item, name] = found->second;
  const DWORD unread = folder == GetMailFolderTree().GetRootFolderID()
                           ? 0
                           : GetMailFolderTree().GetUnreadMessageCount(folder);
  CString label = name;
  if (unread) label.Format("%s (%lu)", name, unread);
  if (GetItemText(item) != label) SetItemText(item, label);
  SetItemState(item, unread ? TVIS_BOLD : 0, TVIS_BOLD);
}

void CMailFolderTreeCtrl::SortChildren(HTREEITEM parent) {
  TVSORTCB sort{};
  sort.hParent = parent;
  sort.lpfnCompare = compareFolders;
  SortChildrenCB(&sort);
}

LRESULT CMailFolderTreeCtrl::OnFolder(WPARAM, LPARAM node) {
  const TFolderInfo& folder = folderIn(node);
  if (folder.m_eType != folderInvisibleTemp) m_last = InsertFolder(folder, m_parent);
  return 0;
}

LRESULT CMailFolderTreeCtrl::OnBeginChildren(WPARAM, LPARAM) {
  m_parent = m_last;
  return 0;
}

LRESULT CMailFolderTreeCtrl::OnEndChildren(WPARAM, LPARAM) {
  SortChildren(m_parent);
  m_last = m_parent;
  m_parent = GetParentItem(m_parent);
  if (!m_parent) m_parent = TVI_ROOT;
  return 0;
}

LRESULT CMailFolderTreeCtrl::OnNoMoreFolders(WPARAM, LPARAM) {
  const HTREEITEM root = GetRootItem();
  Expand(root, TVE_EXPAND);
  if (!m_bChooser) RestoreExpansionState(*this);
  HTREEITEM first = ItemOf(m_dwFirstSelected);
  if (!first) first = ItemOf(GetMailFolderTree().GetInboxFolderID());
  SelectItem(first ? first : root);
  GetParent()->SendMessage(WM_MBX_FOLDERS_LOADED);
  return 0;
}

// --- Changes ---

LRESULT CMailFolderTreeCtrl::OnInsertFolder(WPARAM, LPARAM node) {
  const TFolderInfo& folder = folderIn(node);
  const HTREEITEM parent = ItemOf(GetMailFolderTree().GetParentFolderID(folder.m_dwFolderID));
  if (!parent || folder.m_eType == folderInvisibleTemp || ItemOf(folder.m_dwFolderID)) return 0;
  InsertFolder(folder, parent);
  SortChildren(parent);
  Expand(parent, TVE_EXPAND);
  return 0;
}

void CMailFolderTreeCtrl::ForgetSubtree(HTREEITEM item) {
  for (HTREEITEM child = GetChildItem(item); child; child = GetNextSiblingItem(child))
    ForgetSubtree(child);
  m_items.erase(FolderOf(item));
}

LRESULT CMailFolderTreeCtrl::OnDeleteSubtree(WPARAM, LPARAM folder) {
  if (const HTREEITEM item = ItemOf(static_cast<DWORD>(folder))) {
    ForgetSubtree(item);
    DeleteItem(item);
  }
  return 0;
}

LRESULT CMailFolderTreeCtrl::OnRenameFolder(WPARAM, LPARAM node) {
  const TFolderInfo& folder = folderIn(node);
  const auto found = m_items.find(folder.m_dwFolderID);
  if (found == m_items.end()) return 0;
  found->second.m_strName = folder.m_strName;
  SetItemLabel(folder.m_dwFolderID);
  SortChildren(GetParentItem(found->second.m_item));
  return 0;
}

LRESULT CMailFolderTreeCtrl::OnFolderCounts(WPARAM wParam, LPARAM folder) {
  SetItemLabel(static_cast<DWORD>(folder));
  GetParent()->SendMessage(WM_MBX_FOLDER_COUNTS, wParam, folder);
  return 0;
}

// --- Selecting ---

BOOL CMailFolderTreeCtrl::OnSelectionChanged(NMHDR* notice, LRESULT*) {
  const auto& change = *reinterpret_cast<const NMTREEVIEW*>(notice);
  if (!m_bSilent)
    GetParent()->SendMessage(WM_MBX_TREE_SELCHANGED, 0, static_cast<LPARAM>(change.itemNew.lParam));
  return FALSE;  // a dialog hears of it too
}

// The root always shows its folders.
void CMailFolderTreeCtrl::OnExpanding(NMHDR* notice, LRESULT* result) {
  const auto& change = *reinterpret_cast<const NMTREEVIEW*>(notice);
  *result = (change.action & TVE_COLLAPSE) && change.itemNew.hItem == GetRootItem();
}

// --- Menu ---

void CMailFolderTreeCtrl::OnContextMenu(CWnd*, CPoint point) {
  if (m_bChooser) return;
  HTREEITEM item;
  if (point.x == -1 && point.y == -1) {  // asked for by a key
    item = GetSelectedItem();
    CRect area(0, 0, 0, 0);
    GetItemRect(item, area, TRUE);
    point = CPoint(area.left, area.bottom);
    ClientToScreen(&point);
  } else {
    CPoint client = point;
    ScreenToClient(&client);
    item = ItemAt(client);
  }
  ShowMenu(item, point);
}

HTREEITEM CMailFolderTreeCtrl::ItemAt(CPoint point) const {
  UINT flags = 0;
  const HTREEITEM item = const_cast<CMailFolderTreeCtrl*>(this)->HitTest(point, &flags);
  return flags & TVHT_ONITEM ? item : HTREEITEM();
}

void CMailFolderTreeCtrl::ShowMenu(HTREEITEM item, CPoint screen) {
  const CMailFolderTree& tree = GetMailFolderTree();
  const DWORD folder = FolderOf(item);
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&menu](UINT command, UINT textID, BOOL enabled = TRUE) {
    menu.AppendMenu(MF_STRING | (enabled ? MF_ENABLED : MF_GRAYED), command,
                    LoadResourceString(textID));
  };
  const auto addLine = [&menu] { menu.AppendMenu(MF_SEPARATOR); };
  if (item) {
    add(ID_FOLDER_OPEN, IDS_FOLDER_OPEN, folder != tree.GetRootFolderID());
    if (folder == tree.GetTrashFolderID())
      add(ID_FOLDER_EMPTY_TRASH, IDS_FOLDER_EMPTY_TRASH, !GetMessageMgr().TrashIsEmpty());
    addLine();
    add(ID_FOLDER_RENAME, IDS_FOLDER_RENAME, tree.CanRenameFolder(folder));
    add(ID_FOLDER_DELETE, IDS_FOLDER_DELETE, tree.CanDeleteFolder(folder));
    addLine();
    add(ID_FOLDER_MOVE, IDS_FOLDER_MOVE, tree.CanMoveFolder(folder));
    addLine();
    if (folder == tree.GetSpamFolderID()) {
      add(ID_FOLDER_EMPTY, IDS_FOLDER_EMPTY);
      addLine();
    }
  }
  add(ID_FOLDER_NEW, IDS_FOLDER_NEW, !item || tree.CanCreateNewChildFolder(folder));

  // While the menu is open its folder is marked; what the mailbox shows stays.
  const HTREEITEM before = GetSelectedItem();
  m_bSilent = TRUE;
  if (item) SelectItem(item);
  const UINT command = static_cast<UINT>(::TrackPopupMenu(menu, TPM_RIGHTBUTTON | TPM_RETURNCMD,
                                                          screen.x, screen.y, 0, m_hWnd, nullptr));
  SelectItem(before);
  m_bSilent = FALSE;
  RunCommand(command, folder);
}

void CMailFolderTreeCtrl::RunCommand(UINT command, DWORD folder) {
  switch (command) {
    case ID_FOLDER_OPEN:
      return SelectFolder(folder);
    case ID_FOLDER_RENAME:
      return RenameFolder(folder);
    case ID_FOLDER_DELETE:
      return DeleteFolder(folder);
    case ID_FOLDER_MOVE:
      return MoveFolder(folder);
    case ID_FOLDER_NEW:
      return folder == noFolder ? NewFolderAnywhere() : NewFolder(folder);
    case ID_FOLDER_EMPTY_TRASH:
      return EmptyTrash();
    case ID_FOLDER_EMPTY:
      if (m_pHandler) m_pHandler->EmptyFolder(folder);
      return;
    default:
      return;
  }
}

// --- What can be done to folders ---

static void tellFailure(CWnd* window, UINT textID) {
  AppMessageBox(window, textID, MB_OK | MB_ICONEXCLAMATION);
}

static void createFolder(CWnd* window, DWORD parent, const CString& name) {
  TFolderInfo* created = nullptr;
  if (GetMailFolderTree().ChildExistsWithSameName(parent, name))
    tellFailure(window, IDS_FOLDER_EXISTS);
  else if (!GetMailFolderTree().CreateNewFolder(parent, name, created))
    tellFailure(window, IDS_FOLDER_NOT_CREATED);
}

void CMailFolderTreeCtrl::NewFolder(DWORD parent) {
  if (!GetMailFolderTree().CanCreateNewChildFolder(parent)) return;
  CRenameFolderDlg dialog(FALSE, "", this);
  if (dialog.DoModal() == IDOK) createFolder(this, parent, dialog.GetFolderName());
}

void CMailFolderTreeCtrl::NewFolderAnywhere() {
  CNewFolderDlg dialog(this);
  if (dialog.DoModal() == IDOK)
    createFolder(this, dialog.GetParentFolderID(), dialog.GetFolderName());
}

void CMailFolderTreeCtrl::RenameFolder(DWORD folder) {
  CMailFolderTree& tree = GetMailFolderTree();
  const auto found = m_items.find(folder);
  if (found == m_items.end() || !tree.CanRenameFolder(folder)) return;
  const CString before = found->second.m_strName;
  CRenameFolderDlg dialog(TRUE, before, this);
  if (dialog.DoModal() != IDOK || dialog.GetFolderName() == before) return;
  const DWORD parent = tree.GetParentFolderID(folder);
  if (parent != noFolder && tree.ChildExistsWithSameName(parent, dialog.GetFolderName()))
    tellFailure(this, IDS_FOLDER_EXISTS);
  else if (!tree.RenameFolder(folder, dialog.GetFolderName()))
    tellFailure(this, IDS_FOLDER_NOT_RENAMED);
}

void CMailFolderTreeCtrl::MoveFolder(DWORD folder) {
  if (!GetMailFolderTree().CanMoveFolder(folder)) return;
  m_dwMovedFolder = folder;
  CSelectFolderDlg dialog(LoadResourceString(IDS_MOVE_FOLDER),
                          LoadResourceString(IDS_MOVE_FOLDER_WHERE), folder, this, this);
  if (dialog.DoModal() == IDOK &&
      !GetMailFolderTree().MoveFolder(folder, dialog.GetSelectedFolderID())) {
    tellFailure(this, IDS_FOLDER_NOT_MOVED);
  }
}

BOOL CMailFolderTreeCtrl::CanSelectFolder(DWORD folder) {
  return GetMailFolderTree().CanMoveFolderTo(m_dwMovedFolder, folder);
}

void CMailFolderTreeCtrl::DeleteFolder(DWORD folder) {
  CMailFolderTree& tree = GetMailFolderTree();
  if (!tree.CanDeleteFolder(folder)) return;
  const BOOL isForGood = tree.DeletingFolderWillBePermanent(folder);
  const UINT question = isForGood ? IDS_DELETE_FOLDER_FOR_GOOD : IDS_DELETE_FOLDER;
  if (AppMessageBox(this, question, MB_YESNO | MB_ICONQUESTION) != IDYES ||
      tree.DeleteFolder(folder)) {
    return;
  }
  const BOOL isInTrash = !isForGood && tree.ChildExistsWithSameName(tree.GetTrashFolderID(),
                                                                    m_items[folder].m_strName);
  tellFailure(this, isInTrash ? IDS_FOLDER_IN_TRASH : IDS_FOLDER_NOT_DELETED);
}

void CMailFolderTreeCtrl::EmptyTrash() {
  if (m_pHandler && AppMessageBox(this, IDS_EMPTY_TRASH, MB_YESNO | MB_ICONQUESTION) == IDYES) {
    m_pHandler->EmptyTrash();
  }
}

// --- Dragging ---

void CMailFolderTreeCtrl::OnBeginDrag(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const DWORD folder = FolderOf(reinterpret_cast<const NMTREEVIEW*>(notice)->itemNew.hItem);
  if (!m_bChooser && GetMailFolderTree().CanMoveFolder(folder))
    dragMail({TDraggedMail::folder, folder, nullptr});
  SelectDropTarget(HTREEITEM());
}

BOOL CMailFolderTreeCtrl::CanDrop(const TDraggedMail& mail, BOOL copy, CPoint point) {
  const HTREEITEM item = ItemAt(point);
  const DWORD target = FolderOf(item);
  BOOL can = FALSE;
  if (!item)
    can = FALSE;
  else if (mail.m_eKind == TDraggedMail::folder)
    can = !copy && GetMailFolderTree().CanMoveFolderTo(mail.m_dwFolderID, target);
  else if (copy)
    can = GetMessageMgr().CanCopyMessagesIntoFolder(mail.m_dwFolderID, target);
  else
    can = GetMessageMgr().CanMoveMessagesIntoFolder(mail.m_dwFolderID, target);
  SelectDropTarget(can ? item : HTREEITEM());
  return can;
}

void CMailFolderTreeCtrl::DragLeft() { SelectDropTarget(HTREEITEM()); }

void CMailFolderTreeCtrl::Drop(const TDraggedMail& mail, BOOL copy, CPoint point) {
  const DWORD target = FolderOf(ItemAt(point));
  if (mail.m_eKind == TDraggedMail::folder) {
    if (!GetMailFolderTree().MoveFolder(mail.m_dwFolderID, target))
      tellFailure(this, IDS_FOLDER_NOT_MOVED);
  } else if (m_pHandler) {
    m_pHandler->DropMessages(mail.m_dwFolderID, *mail.m_pMessages, target, copy);
  }
}
