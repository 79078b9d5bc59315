#include "suite/webpane/favorites/organize_dialog.h"

#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/add_dialog.h"
#include "suite/webpane/favorites/edit_dialog.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/favorites/select_folder_dialog.h"
#include "suite/webpane/frame/favorites_popup.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

BEGIN_MESSAGE_MAP(COrganizeFavoritesDlg, CFavoritesDialog)
ON_WM_DESTROY()
ON_WM_CONTEXTMENU()
ON_COMMAND(IDC_MOVE, &COrganizeFavoritesDlg::OnMove)
ON_COMMAND(IDC_DELETE, &COrganizeFavoritesDlg::OnDelete)
ON_COMMAND(ID_DELETE_SELECTED, &COrganizeFavoritesDlg::OnDelete)
ON_COMMAND(IDC_RENAME, &COrganizeFavoritesDlg::OnRename)
ON_COMMAND(IDC_EDIT, &COrganizeFavoritesDlg::OnEdit)
ON_COMMAND(IDC_NEW_FOLDER, &COrganizeFavoritesDlg::OnNewFolder)
ON_COMMAND(ID_MOVE_FAVORITES, &COrganizeFavoritesDlg::OnMoveFavorites)
ON_COMMAND(ID_DELETE_FAVORITES, &COrganizeFavoritesDlg::OnDeleteFavorites)
ON_COMMAND(ID_RENAME_FAVORITE, &COrganizeFavoritesDlg::OnRenameFavorite)
ON_COMMAND(ID_EDIT_FAVORITE, &COrganizeFavoritesDlg::OnEditFavorite)
ON_COMMAND(ID_MOVE_FOLDER, &COrganizeFavoritesDlg::OnMoveFolder)
ON_COMMAND(ID_DELETE_FOLDER, &COrganizeFavoritesDlg::OnDeleteFolder)
ON_COMMAND(ID_RENAME_FOLDER, &COrganizeFavoritesDlg::OnRenameFolder)
ON_NOTIFY(TVN_SELCHANGED, IDC_FOLDERS, &COrganizeFavoritesDlg::OnFolderSelected)
ON_NOTIFY(TVN_BEGINLABELEDIT, IDC_FOLDERS, &COrganizeFavoritesDlg::OnBeginFolderEdit)
ON_NOTIFY(TVN_ENDLABELEDIT, IDC_FOLDERS, &COrganizeFavoritesDlg::OnEndFolderEdit)
ON_NOTIFY(TVN_BEGINDRAG, IDC_FOLDERS, &COrganizeFavoritesDlg::OnDragFolder)
ON_NOTIFY(LVN_ENDLABELEDIT, IDC_FAVORITES, &COrganizeFavoritesDlg::OnEndFavoriteEdit)
ON_NOTIFY(LVN_BEGINDRAG, IDC_FAVORITES, &COrganizeFavoritesDlg::OnDragFavorites)
ON_MESSAGE(WM_FAVORITES_BEGINDRAG, &COrganizeFavoritesDlg::OnFavoritesBeginDrag)
ON_MESSAGE(WM_FAVORITES_TREE_FOCUS, &COrganizeFavoritesDlg::OnTreeFocus)
END_MESSAGE_MAP()

// ---- The window --------------------------------------------------------------------------------

void COrganizeFavoritesDlg::Run(CWnd* parent) {
  COrganizeFavoritesDlg dialog(BrowserSettings().GetFavoritesFolder(), parent);
  dialog.DoModal();
  if (dialog.HasChanged()) CFavoritesPopup::RebuildNextTime();
}

COrganizeFavoritesDlg::COrganizeFavoritesDlg(const CString& favorites, CWnd* parent)
    : CFavoritesDialog(IDD_ORGANIZE, parent),
      m_strRoot(favorites),
      m_strFolder(favorites),
      m_hAccelerators(
          LoadAccelerators(platform::thisModule(), MAKEINTRESOURCE(IDR_ORGANIZE_KEYS))) {}

COrganizeFavoritesDlg::~COrganizeFavoritesDlg() { DestroyAcceleratorTable(m_hAccelerators); }

BOOL COrganizeFavoritesDlg::OnInitDialog() {
  CFavoritesDialog::OnInitDialog();
  m_favorites.SubclassDlgItem(IDC_FAVORITES, this);
  m_favorites.Initialize(CFileListCtrl::showName);
  m_folders.SubclassDlgItem(IDC_FOLDERS, this);
  m_folders.Initialize();
  m_folders.Scan(m_strRoot, textOf(IDS_FAVORITES));
  m_folders.SelectItem(m_folders.GetRootItem());
  m_dropTarget.Register(&m_folders);
  return TRUE;
}

void COrganizeFavoritesDlg::OnDestroy() {
  m_dropTarget.Revoke();
  CFavoritesDialog::OnDestroy();
}

// Delete belongs to the text while a name is being edited.
BOOL COrganizeFavoritesDlg::PreTranslateMessage(MSG* message) {
  const bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
  const bool edits = m_folders.IsEditingName() || m_favorites.GetEditControl();
  if (isKey && !edits && TranslateAccelerator(m_hWnd, m_hAccelerators, message)) return TRUE;
  return CFavoritesDialog::PreTranslateMessage(message);
}

void COrganizeFavoritesDlg::OnOK() {
  if (m_folders.IsEditingName())
    m_folders.SendMessage(TVM_ENDEDITLABELNOW, FALSE);
  else if (m_favorites.GetEditControl())
    m_favorites.SetFocus();
  else
    CFavoritesDialog::OnOK();
}

void COrganizeFavoritesDlg::OnCancel() {
  if (m_folders.IsEditingName())
    m_folders.SendMessage(TVM_ENDEDITLABELNOW, TRUE);
  else
    CFavoritesDialog::OnCancel();
}

void COrganizeFavoritesDlg::Changed(const FavoritesChange& change) {
  m_bChanged = true;
  notifyFavoritesPane(change);
}

// ---- What is selected --------------------------------------------------------------------------

bool COrganizeFavoritesDlg::HasSelectedFavorites() const {
  return m_favorites.GetNextItem(-1, LVNI_SELECTED) >= 0;
}

std::vector<int> COrganizeFavoritesDlg::SelectedFavorites() const {
  std::vector<int> indexes;
  for (int i = m_favorites.GetNextItem(-1, LVNI_SELECTED); i >= 0;
       i = m_favorites.GetNextItem(i, LVNI_SELECTED))
    indexes.push_back(i);
  return indexes;
}

CString COrganizeFavoritesDlg::FirstSelected() const {
  return m_favorites.GetItemText(m_favorites.GetNextItem(-1, LVNI_SELECTED), 0);
}

CString COrganizeFavoritesDlg::PathOf(HTREEITEM item) {
  CString path;
  m_folders.GetPathFromNode(item, path);
  return path;
}

void COrganizeFavoritesDlg::OnFolderSelected(NMHDR*, LRESULT*) {
  m_strFolder = m_folders.GetSelectedPath();
  m_favorites.Scan(m_strFolder, "*.url", FALSE);
}

// The favourites no longer count: what follows is for the folder.
LRESULT COrganizeFavoritesDlg::OnTreeFocus(WPARAM, LPARAM) {
  for (const int index : SelectedFavorites())
    m_favorites.SetItemState(index, 0, LVIS_SELECTED | LVIS_FOCUSED);
  return 0;
}

void COrganizeFavoritesDlg::RemoveFromList(const std::vector<int>& indexes) {
  for (auto index = indexes.rbegin(); index != indexes.rend(); ++index)
    m_favorites.DeleteItem(*index);
}

// ---- Commands ----------------------------------------------------------------------------------

void COrganizeFavoritesDlg::OnMove() {
  HasSelectedFavorites() ? OnMoveFavorites() : OnMoveFolder();
}
void COrganizeFavoritesDlg::OnDelete() {
  HasSelectedFavorites() ? OnDeleteFavorites() : OnDeleteFolder();
}
void COrganizeFavoritesDlg::OnRename() {
  HasSelectedFavorites() ? OnRenameFavorite() : OnRenameFolder();
}
void COrganizeFavoritesDlg::OnEdit() {
  if (HasSelectedFavorites())
    OnEditFavorite();
  else
    Report(IDS_SELECT_TO_EDIT);
}

void COrganizeFavoritesDlg::OnNewFolder() {
  if (!m_folders.GetSelectedItem())
    Report(IDS_PARENT_MISSING);
  else if (CCreateNewFolderDlg::AddTo(m_folders, this))
    m_bChanged = true;
}

void COrganizeFavoritesDlg::OnContextMenu(CWnd* window, CPoint screen) {
  struct Item {
    UINT command;
    UINT textId;
    bool forOne = false;
  };
  static const std::vector<Item> forFavorites = {{ID_MOVE_FAVORITES, IDS_MOVE},
                                                 {ID_DELETE_FAVORITES, IDS_DELETE},
                                                 {ID_RENAME_FAVORITE, IDS_RENAME, true},
                                                 {ID_EDIT_FAVORITE, IDS_EDIT, true}};
  static const std::vector<Item> forFolder = {{ID_MOVE_FOLDER, IDS_MOVE},
                                              {ID_DELETE_FOLDER, IDS_DELETE},
                                              {ID_RENAME_FOLDER, IDS_RENAME},
                                              {0, 0},
                                              {IDC_NEW_FOLDER, IDS_NEW_FOLDER}};
  const bool overList = window && window->m_hWnd == m_favorites.m_hWnd;
  const std::size_t count = SelectedFavorites().size();
  if (overList ? count == 0 : !window || window->m_hWnd != m_folders.m_hWnd) return;
  CMenu menu;
  menu.CreatePopupMenu();
  for (const Item& item : overList ? forFavorites : forFolder) {
    if (item.forOne && count != 1) continue;
    if (item.command)
      menu.AppendMenu(MF_STRING, item.command, textOf(item.textId));
    else
      menu.AppendMenu(MF_SEPARATOR);
  }
  menu.TrackPopupMenu(TPM_LEFTALIGN, screen.x, screen.y, this);
}

// ---- Favourites --------------------------------------------------------------------------------

void COrganizeFavoritesDlg::OnMoveFavorites() {
  const std::vector<int> selected = SelectedFavorites();  // the dialog may take the selection away
  CSelectDirectoryDlg dialog(m_strRoot, this);
  if (dialog.DoModal() == IDOK) MoveFavorites(selected, dialog.GetFolder());
}

void COrganizeFavoritesDlg::MoveFavorites(const std::vector<int>& indexes, const CString& folder) {
  if (folder.CompareNoCase(m_strFolder) == 0) return;
  std::vector<int> moved;
  for (const int index : indexes) {
    const CString name = m_favorites.GetItemText(index, 0);
    const CString from = favoritePath(m_strFolder, name), to = favoritePath(folder, name);
    if (MoveFile(from, to)) {
      Changed({FAVORITE_MOVED, from, to});
      moved.push_back(index);
    } else {
      Report(GetLastError() == ERROR_ALREADY_EXISTS ? IDS_FAVORITE_EXISTS_THERE
                                                    : IDS_FAVORITE_NOT_MOVED,
             name);
    }
  }
  RemoveFromList(moved);
}

void COrganizeFavoritesDlg::OnDeleteFavorites() {
  const std::vector<int> selected = SelectedFavorites();
  if (selected.empty()) {
    Report(IDS_NOTHING_SELECTED);
    return;
  }
  if (Report(IDS_DELETE_FAVORITES, MB_YESNO) != IDYES) return;
  std::vector<int> deleted;
  for (const int index : selected) {
    const CString name = m_favorites.GetItemText(index, 0);
    const CString path = favoritePath(m_strFolder, name);
    if (DeleteFile(path)) {
      Changed({FAVORITE_DELETED, path, {}});
      deleted.push_back(index);
    } else {
      Report(IDS_FAVORITE_NOT_DELETED, name);
    }
  }
  RemoveFromList(deleted);
}

void COrganizeFavoritesDlg::OnRenameFavorite() {
  m_favorites.SetFocus();
  m_favorites.EditLabel(m_favorites.GetNextItem(-1, LVNI_SELECTED));
}

void COrganizeFavoritesDlg::OnEndFavoriteEdit(NMHDR* notice, LRESULT* accept) {
  *accept = FALSE;
  const LVITEM& item = reinterpret_cast<const NMLVDISPINFO*>(notice)->item;
  if (!item.pszText) return;
  const CString name = item.pszText, before = m_favorites.GetItemText(item.iItem, 0);
  if (name == before) return;
  constexpr int longest = 86;
  const CString from = favoritePath(m_strFolder, before), to = favoritePath(m_strFolder, name);
  if (name.GetLength() > longest) {
    Report(IDS_RENAME_TOO_LONG);
  } else if (mayBeName(name) && MoveFile(from, to)) {
    Changed({FAVORITE_RENAMED, from, to});
    *accept = TRUE;
  } else {
    Report(IDS_RENAME_FAILED);
  }
}

void COrganizeFavoritesDlg::OnEditFavorite() {
  m_favorites.SetFocus();
  const int index = m_favorites.GetNextItem(-1, LVNI_SELECTED);
  const CString before = FirstSelected();
  CEditFavoriteDlg dialog(m_strFolder, before, this);
  if (index < 0 || dialog.DoModal() != IDOK) return;
  m_bChanged = true;
  const CString name = dialog.GetName();
  if (name.CompareNoCase(before) == 0) return;
  bool replaced = false;
  for (int i = 0; i < m_favorites.GetItemCount(); ++i)
    replaced = replaced || m_favorites.GetItemText(i, 0).CompareNoCase(name) == 0;
  if (replaced) {
    m_favorites.DeleteItem(index);
    Changed({FAVORITE_DELETED, dialog.GetOldPath(), {}});
  } else {
    m_favorites.SetItemText(index, 0, name);
    Changed({FAVORITE_RENAMED, dialog.GetOldPath(), dialog.GetNewPath()});
  }
}

// ---- Folders -----------------------------------------------------------------------------------

void COrganizeFavoritesDlg::OnMoveFolder() {
  CSelectDirectoryDlg dialog(m_strRoot, this);
  if (dialog.DoModal() == IDOK) MoveFolder(m_folders.GetSelectedItem(), dialog.GetFolder());
}

void COrganizeFavoritesDlg::MoveFolder(HTREEITEM item, const CString& folder) {
  if (!item) return;
  const CString from = PathOf(item), name = m_folders.GetItemText(item);
  if (item == m_folders.GetRootItem() || folder.CompareNoCase(from) == 0) {
    Report(IDS_FOLDER_INTO_ITSELF);
    return;
  }
  const CString to = joinPath(folder, name);
  if (from.CompareNoCase(to) == 0) return;
  if (!MoveFile(from, to)) {
    Report(GetLastError() == ERROR_ALREADY_EXISTS ? IDS_FOLDER_EXISTS_THERE : IDS_FOLDER_NOT_MOVED,
           name);
    return;
  }
  m_folders.DeleteItem(item);
  if (const HTREEITEM parent = m_folders.FindItemForDirectory(folder))
    m_folders.AddNewFolder(parent, name);
  Changed({FOLDER_MOVED, from, to});
}

void COrganizeFavoritesDlg::OnDeleteFolder() {
  const HTREEITEM item = m_folders.GetSelectedItem();
  if (!item || item == m_folders.GetRootItem()) {
    Report(item ? IDS_ROOT_STAYS : IDS_NOTHING_SELECTED);
    return;
  }
  const CString name = m_folders.GetItemText(item), path = PathOf(item);
  if (Report(IDS_DELETE_FOLDER, name, MB_YESNO) != IDYES) return;
  DWORD files = 0, folders = 0, bytes = 0;
  if (CFileSystem::DelTree(path, files, folders, bytes, TRUE)) {
    m_folders.DeleteItem(item);
    Changed({FOLDER_DELETED, path, {}});
  } else {
    Report(IDS_FOLDER_NOT_DELETED, name);
    m_bChanged = m_bChanged || files + folders > 0;
  }
}

void COrganizeFavoritesDlg::OnRenameFolder() {
  m_folders.SetFocus();
  if (const HTREEITEM item = m_folders.GetSelectedItem()) m_folders.EditLabel(item);
}

// The root is the favourites folder itself.
void COrganizeFavoritesDlg::OnBeginFolderEdit(NMHDR* notice, LRESULT* refuse) {
  *refuse = reinterpret_cast<const NMTVDISPINFO*>(notice)->item.hItem == m_folders.GetRootItem();
}

void COrganizeFavoritesDlg::OnEndFolderEdit(NMHDR* notice, LRESULT* accept) {
  *accept = FALSE;
  const TVITEM& item = reinterpret_cast<const NMTVDISPINFO*>(notice)->item;
  if (!item.pszText) return;
  const CString name = item.pszText, from = PathOf(item.hItem);
  const CString to = joinPath(PathOf(m_folders.GetParentItem(item.hItem)), name);
  if (from == to) return;
  if (mayBeName(name) && MoveFile(from, to)) {
    if (m_strFolder.CompareNoCase(from) == 0) m_strFolder = to;
    Changed({FOLDER_RENAMED, from, to});
    *accept = TRUE;
  } else {
    Report(IDS_RENAME_FAILED);
  }
}

// ---- Dragging ----------------------------------------------------------------------------------

void COrganizeFavoritesDlg::OnDragFolder(NMHDR* notice, LRESULT*) {
  const HTREEITEM item = reinterpret_cast<const NMTREEVIEW*>(notice)->itemNew.hItem;
  if (item == m_folders.GetRootItem()) return;
  m_folders.SelectItem(item);
  m_draggedFolder = item;
  beginFavoritesDrag(*this, DraggedFavorites::folder, CFavoritesDragImage::folder);
}

void COrganizeFavoritesDlg::OnDragFavorites(NMHDR*, LRESULT*) {
  m_draggedFolder = nullptr;
  beginFavoritesDrag(*this, DraggedFavorites::favorites,
                     SelectedFavorites().size() > 1 ? CFavoritesDragImage::favorites
                                                    : CFavoritesDragImage::favorite);
}

LRESULT COrganizeFavoritesDlg::OnFavoritesBeginDrag(WPARAM data, LPARAM picture) {
  m_dragImage.Drag(reinterpret_cast<COleDataSource*>(data), static_cast<int>(picture),
                   CPoint(-8, -18), DROPEFFECT_MOVE);
  SetDropTarget(nullptr);
  m_draggedFolder = nullptr;
  return 0;
}

void COrganizeFavoritesDlg::SetDropTarget(HTREEITEM item) {
  const CFavoritesDragImage::Hidden hidden;
  m_target = item;
  m_folders.SelectDropTarget(item);
}

DROPEFFECT COrganizeFavoritesDlg::OnDragEnter(CWnd* window, DraggedFavorites dragged, DWORD keys,
                                              CPoint point) {
  if (dragged == DraggedFavorites::none || !m_dragImage.IsShown()) return DROPEFFECT_NONE;
  m_dragImage.Enter(*window, point);
  return keys & MK_CONTROL ? DROPEFFECT_NONE : DROPEFFECT_MOVE;
}

DROPEFFECT COrganizeFavoritesDlg::OnDragOver(CWnd* window, DraggedFavorites dragged, DWORD keys,
                                             CPoint point) {
  if (dragged == DraggedFavorites::none || !m_dragImage.IsShown()) return DROPEFFECT_NONE;
  HTREEITEM item = m_folders.HitTest(point);
  if (m_draggedFolder && item &&
      (item == m_draggedFolder || item == m_folders.GetParentItem(m_draggedFolder)))
    item = nullptr;
  SetDropTarget(item);
  m_dragImage.Move(*window, point);
  return item && !(keys & MK_CONTROL) ? DROPEFFECT_MOVE : DROPEFFECT_NONE;
}

void COrganizeFavoritesDlg::OnDragLeave(CWnd*) {
  SetDropTarget(nullptr);
  m_dragImage.Leave();
}

BOOL COrganizeFavoritesDlg::OnDrop(CWnd*, DraggedFavorites dragged, DROPEFFECT effect, CPoint) {
  if (dragged == DraggedFavorites::none || !m_target) return FALSE;
  if (effect != DROPEFFECT_MOVE) return TRUE;
  const CString folder = PathOf(m_target);
  if (dragged == DraggedFavorites::favorites)
    MoveFavorites(SelectedFavorites(), folder);
  else
    MoveFolder(m_draggedFolder, folder);
  return TRUE;
}
