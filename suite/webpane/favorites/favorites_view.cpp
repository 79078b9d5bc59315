#include "suite/webpane/favorites/favorites_view.h"

#include "suite/mfcplus/empty_text.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/favorites_folder.h"
#include "suite/webpane/favorites/organize_dialog.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/panes/side_panes.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"
#include "suite/webpane/view/browser_windows.h"

IMPLEMENT_DYNCREATE(CFavoritesView, CTreeCtrl)

BEGIN_MESSAGE_MAP(CFavoritesView, CTreeCtrl)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_DESTROY()
ON_WM_SETFOCUS()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_KEYDOWN()
ON_COMMAND(ID_ORGANIZE_FAVORITES, &CFavoritesView::OnOrganizeFavorites)
ON_NOTIFY_REFLECT(TVN_BEGINDRAG, &CFavoritesView::OnBeginDrag)
ON_MESSAGE(WM_FAVORITES_CHANGED, &CFavoritesView::OnFavoritesChanged)
ON_MESSAGE(WM_FAVORITES_RELOAD, &CFavoritesView::OnFavoritesReload)
ON_MESSAGE(WM_FAVORITES_BEGINDRAG, &CFavoritesView::OnFavoritesBeginDrag)
END_MESSAGE_MAP()

void NotifyFavoritesChanged(CWnd* window, const FavoritesChange& change) {
  if (window) window->SendMessage(WM_FAVORITES_CHANGED, reinterpret_cast<WPARAM>(&change));
}
void notifyFavoritesPane(const FavoritesChange& change) {
  NotifyFavoritesChanged(GetFavoritesView(), change);
}

namespace {
enum Image : int { folderImage = 0, favoriteImage = 2, rootImage = 4 };
}

// ---- The window --------------------------------------------------------------------------------

CFavoritesView::CFavoritesView() = default;

BOOL CFavoritesView::PreCreateWindow(CREATESTRUCT& description) {
  description.lpszClass = WC_TREEVIEW;
  description.style |= TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS;
  return CTreeCtrl::PreCreateWindow(description);
}

int CFavoritesView::OnCreate(LPCREATESTRUCT description) {
  if (CTreeCtrl::OnCreate(description) == -1) return -1;
  constexpr int size = 16, grow = 16;
  m_images.Create(UINT{IDB_FAVORITES}, size, grow, RGB(255, 0, 255));
  SetImageList(&m_images, TVSIL_NORMAL);
  SetBkColor(RGB(204, 204, 255));
  SetTextColor(RGB(0, 0, 0));
  m_strFolder = BrowserSettings().GetFavoritesFolder();
  Unload();
  m_dropTarget.Register(this);
  CFavoritesFolderWatcher::SetPane(m_hWnd);
  return 0;
}

void CFavoritesView::OnDestroy() {
  CFavoritesFolderWatcher::SetPane(nullptr);
  m_dropTarget.Revoke();
  CTreeCtrl::OnDestroy();
}

void CFavoritesView::OnPaint() {
  CTreeCtrl::OnPaint();
  const HTREEITEM root = GetRootItem();
  if (!m_bLoaded || !root || GetChildItem(root)) return;
  CRect area, item;
  GetClientRect(area);
  GetItemRect(root, item, FALSE);
  area.top = item.bottom;
  drawEmptyText(*this, area, textOf(IDS_NO_FAVORITES));
}

void CFavoritesView::OnSetFocus(CWnd* before) {
  EnsureLoaded();
  CTreeCtrl::OnSetFocus(before);
}

void CFavoritesView::OnLButtonDown(UINT keys, CPoint point) {
  const bool loaded = EnsureLoaded();
  CTreeCtrl::OnLButtonDown(keys, point);
  if (loaded) Expand(GetRootItem(), TVE_EXPAND);
}

void CFavoritesView::OnLButtonDblClk(UINT keys, CPoint point) {
  EnsureLoaded();
  if (!Open(HitTest(point))) CTreeCtrl::OnLButtonDblClk(keys, point);
}

void CFavoritesView::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  EnsureLoaded();
  if (key != VK_RETURN || !Open(GetSelectedItem())) CTreeCtrl::OnKeyDown(key, repeat, flags);
}

void CFavoritesView::OnOrganizeFavorites() { COrganizeFavoritesDlg::Run(this); }

bool CFavoritesView::Open(HTREEITEM item) {
  if (!IsFavorite(item)) return false;
  if (const CString address = readFavorite(PathOf(item)); !address.IsEmpty())
    navigateFromPane(address);
  return true;
}

// ---- Loading -----------------------------------------------------------------------------------

void CFavoritesView::ReloadFolder() {
  m_strFolder = BrowserSettings().GetFavoritesFolder();
  Unload();
}

LRESULT CFavoritesView::OnFavoritesReload(WPARAM, LPARAM) {
  if (m_bLoaded && !MatchesDisk(m_strFolder, GetRootItem())) Unload();
  return 0;
}

bool CFavoritesView::MatchesDisk(const CString& path, HTREEITEM item) const {
  const FavoritesFolder found = readFavoritesFolder(path);
  HTREEITEM child = GetChildItem(item);
  for (const CString& name : found.folders) {
    if (!child || IsFavorite(child) || GetItemText(child) != name) return false;
    if (!MatchesDisk(joinPath(path, name), child)) return false;
    child = GetNextSiblingItem(child);
  }
  for (const CString& name : found.favorites) {
    if (!child || !IsFavorite(child) || GetItemText(child) != name) return false;
    child = GetNextSiblingItem(child);
  }
  return !child;
}

// The empty child lets the tree offer to open the root.
void CFavoritesView::Unload() {
  m_dragged = m_target = nullptr;  // a drop finds nothing to do
  m_bLoaded = false;
  DeleteAllItems();
  InsertItem("", rootImage, rootImage, InsertRoot());
}

bool CFavoritesView::EnsureLoaded() {
  if (std::exchange(m_bLoaded, true)) return false;
  const CWaitCursor wait;
  SetRedraw(FALSE);
  DeleteAllItems();
  const HTREEITEM root = InsertRoot();
  ReadFolder(m_strFolder, root);
  Expand(root, TVE_EXPAND);
  SetRedraw(TRUE);
  Invalidate();
  return true;
}

void CFavoritesView::ReadFolder(const CString& path, HTREEITEM item) {
  const FavoritesFolder found = readFavoritesFolder(path);
  for (const CString& name : found.folders)
    ReadFolder(joinPath(path, name), InsertFolder(name, item, TVI_LAST));
  for (const CString& name : found.favorites) InsertFavorite(name, item, TVI_LAST);
}

HTREEITEM CFavoritesView::InsertRoot() {
  return InsertItem(textOf(IDS_FAVORITES), rootImage, rootImage);
}
HTREEITEM CFavoritesView::InsertFavorite(const CString& name, HTREEITEM parent, HTREEITEM after) {
  const HTREEITEM item = InsertItem(name, favoriteImage, favoriteImage, parent, after);
  SetItemData(item, 1);
  return item;
}
HTREEITEM CFavoritesView::InsertFolder(const CString& name, HTREEITEM parent, HTREEITEM after) {
  return InsertItem(name, folderImage, folderImage, parent, after);
}

// ---- Changes by the browser itself -------------------------------------------------------------

HTREEITEM CFavoritesView::PlaceFor(const CString& name, bool isFavorite, HTREEITEM parent) const {
  HTREEITEM after = TVI_FIRST;
  for (HTREEITEM child = GetChildItem(parent); child; child = GetNextSiblingItem(child)) {
    const bool isBefore =
        IsFavorite(child) == isFavorite ? !isSortedBefore(name, GetItemText(child)) : isFavorite;
    if (!isBefore) break;
    after = child;
  }
  return after;
}

HTREEITEM CFavoritesView::FindItem(const CString& path, bool isFavorite) const {
  CString rest = path.Mid(m_strFolder.GetLength() + 1);
  if (isFavorite) rest = rest.Left(rest.ReverseFind('.'));
  HTREEITEM item = GetRootItem();
  while (item && !rest.IsEmpty()) {
    const CString name = rest.SpanExcluding("\\");
    rest = rest.Mid(name.GetLength() + 1);
    const bool wanted = isFavorite && rest.IsEmpty();
    HTREEITEM child = GetChildItem(item);
    while (child && (IsFavorite(child) != wanted || GetItemText(child).CompareNoCase(name) != 0))
      child = GetNextSiblingItem(child);
    item = child;
  }
  return item;
}

void CFavoritesView::Add(const CString& path, bool isFavorite) {
  const int slash = path.ReverseFind('\\');
  const HTREEITEM parent = FindItem(path.Left(slash), false);
  if (!parent || FindItem(path, isFavorite)) return;
  CString name = path.Mid(slash + 1);
  if (isFavorite) {
    name = name.Left(name.ReverseFind('.'));
    InsertFavorite(name, parent, PlaceFor(name, true, parent));
  } else {
    ReadFolder(path, InsertFolder(name, parent, PlaceFor(name, false, parent)));
  }
}

void CFavoritesView::Remove(const CString& path, bool isFavorite) {
  if (const HTREEITEM item = FindItem(path, isFavorite); item && item != GetRootItem())
    DeleteItem(item);
}

LRESULT CFavoritesView::OnFavoritesChanged(WPARAM given, LPARAM) {
  if (!m_bLoaded) return 0;  // the disk will tell
  const FavoritesChange change = *reinterpret_cast<const FavoritesChange*>(given);
  const bool isFavorite = change.action <= FAVORITE_RENAMED;
  const bool adds = change.action == FAVORITE_ADDED || change.action == FOLDER_ADDED;
  if (!adds) Remove(change.path, isFavorite);
  if (adds) Add(change.path, isFavorite);
  if (!change.newPath.IsEmpty()) Add(change.newPath, isFavorite);
  return 0;
}

// ---- Dragging ----------------------------------------------------------------------------------

CString CFavoritesView::PathOf(HTREEITEM item) const {
  if (!item || item == GetRootItem()) return item ? m_strFolder : CString();
  const CString name = GetItemText(item), folder = PathOf(GetParentItem(item));
  return IsFavorite(item) ? favoritePath(folder, name) : joinPath(folder, name);
}

void CFavoritesView::OnBeginDrag(NMHDR* notice, LRESULT*) {
  const HTREEITEM item = reinterpret_cast<const NMTREEVIEW*>(notice)->itemNew.hItem;
  if (item == GetRootItem()) return;
  SelectItem(item);
  m_dragged = item;
  if (IsFavorite(item))
    beginFavoritesDrag(*this, DraggedFavorites::favorites, CFavoritesDragImage::favorite);
  else
    beginFavoritesDrag(*this, DraggedFavorites::folder, CFavoritesDragImage::folder);
}

LRESULT CFavoritesView::OnFavoritesBeginDrag(WPARAM data, LPARAM picture) {
  m_dragImage.Drag(reinterpret_cast<COleDataSource*>(data), static_cast<int>(picture), CPoint(8, 0),
                   DROPEFFECT_COPY | DROPEFFECT_MOVE);
  SetDropTarget(nullptr);
  m_dragged = nullptr;
  return 0;
}

void CFavoritesView::SetDropTarget(HTREEITEM item) {
  const CFavoritesDragImage::Hidden hidden;
  m_target = item;
  SelectDropTarget(item);
}

DROPEFFECT CFavoritesView::OnDragEnter(CWnd*, DraggedFavorites dragged, DWORD keys, CPoint point) {
  if (dragged == DraggedFavorites::none || !m_dragged) return DROPEFFECT_NONE;
  m_dragImage.Enter(*this, point);
  return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

DROPEFFECT CFavoritesView::OnDragOver(CWnd*, DraggedFavorites, DWORD keys, CPoint point) {
  if (!m_dragged) return DROPEFFECT_NONE;
  HTREEITEM item = HitTest(point);
  if (item == m_dragged || item == GetParentItem(m_dragged) || IsFavorite(item)) item = nullptr;
  SetDropTarget(item);
  m_dragImage.Move(*this, point);
  if (!item) return DROPEFFECT_NONE;
  return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

void CFavoritesView::OnDragLeave(CWnd*) {
  SetDropTarget(nullptr);
  m_dragImage.Leave();
}

BOOL CFavoritesView::OnDrop(CWnd*, DraggedFavorites dragged, DROPEFFECT effect, CPoint) {
  if (!m_dragged || !m_target) return FALSE;
  const CString source = PathOf(m_dragged);
  const CString target = joinPath(PathOf(m_target), source.Mid(source.ReverseFind('\\') + 1));
  if (effect != DROPEFFECT_MOVE) return TRUE;  // nothing is copied
  if (!MoveFile(source, target)) return TRUE;
  const FavoritesChange change{
      dragged == DraggedFavorites::favorites ? FAVORITE_MOVED : FOLDER_MOVED, source, target};
  m_dragged = m_target = nullptr;
  OnFavoritesChanged(reinterpret_cast<WPARAM>(&change), 0);
  NotifyFavoritesChanged(FindBrowserFrame(), change);
  return TRUE;
}
