/*
 * Shows folders and sites as a tree and lets the user rearrange them by dragging. The item data
 * tells the two apart: a site's item points to values owned by m_sites, a folder's item has none.
 * Show builds the items from a SiteFolder and GetFolders builds one back from them, without the
 * web space. In a drag, BeginDrag sets m_dragged, CSiteDropTarget asks CanDropOn for each position
 * and DropOn makes the move, all before BeginDrag returns.
 */
#include "suite/sitedrop/sites/site_tree.h"

#include "platform/windows/controls/lists/sorting.h"
#include "suite/sitedrop/site_names.h"

namespace {

constexpr COLORREF imageMask = RGB(255, 0, 255);

UINT dragFormat() {
  static const UINT format = RegisterClipboardFormat("FTP SITES DRAG AND DROP FORMAT");
  return format;
}

// A folder has a null value here and comes before a site; two folders compare as equal, two sites
// by name.
int CALLBACK compare(LPARAM first, LPARAM second, LPARAM) {
  const auto* const a = reinterpret_cast<const FtpSiteValues*>(first);
  const auto* const b = reinterpret_cast<const FtpSiteValues*>(second);
  if (!a || !b) return a ? 1 : b ? -1 : 0;
  return platform::compareForSorting(a->name.view(), b->name.view());
}

}  // namespace

// --- Dragging ---

DROPEFFECT CSiteDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys,
                                        CPoint point) {
  return OnDragOver(window, data, keys, point);
}

DROPEFFECT CSiteDropTarget::OnDragOver(CWnd*, COleDataObject* data, DWORD, CPoint point) {
  const HTREEITEM target = m_tree.HitTest(point);
  // The format alone doesn't prove that the drag began in this tree; CanDropOn also wants
  // m_dragged, which is empty otherwise.
  const BOOL fits = data->IsDataAvailable(dragFormat()) && m_tree.CanDropOn(target);
  m_tree.Highlight(fits ? target : HTREEITEM());
  return fits ? DROPEFFECT_MOVE : DROPEFFECT_NONE;
}

void CSiteDropTarget::OnDragLeave(CWnd*) { m_tree.Highlight(HTREEITEM()); }

BOOL CSiteDropTarget::OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint point) {
  // No OnDragLeave follows a drop, so the highlight is taken away here.
  m_tree.Highlight(HTREEITEM());
  const HTREEITEM target = m_tree.HitTest(point);
  if (!m_tree.CanDropOn(target)) return FALSE;
  m_tree.DropOn(target);
  return TRUE;
}

// --- The tree ---

BEGIN_MESSAGE_MAP(FtpProfileTree, CTreeCtrl)
ON_WM_DESTROY()
END_MESSAGE_MAP()

FtpProfileTree::~FtpProfileTree() = default;

void FtpProfileTree::Initialize() {
  m_images.Create(UINT{IDB_SITE_IMAGES}, 16, 0, imageMask);
  SetImageList(&m_images, TVSIL_NORMAL);
  m_dropTarget.Register(this);
}

void FtpProfileTree::OnDestroy() {
  m_dropTarget.Revoke();
  CTreeCtrl::OnDestroy();
}

void FtpProfileTree::Show(const SiteFolder& top, const FtpSiteValues& webSpace) {
  m_top = AddFolder(TVI_ROOT, top.name);
  ShowFolder(m_top, top);
  m_webSpace = AddSite(m_top, webSpace);
  // ShowFolder sorted before the web space was added, so the top is sorted once more.
  Sort(m_top);
  Expand(m_top, TVE_EXPAND);
}

void FtpProfileTree::ShowFolder(HTREEITEM item, const SiteFolder& folder) {
  for (const SiteFolder& inner : folder.folders) ShowFolder(AddFolder(item, inner.name), inner);
  for (const FtpSiteValues& site : folder.sites) AddSite(item, site);
  Sort(item);
}

SiteFolder FtpProfileTree::GetFolders() const { return FolderAt(m_top); }

SiteFolder FtpProfileTree::FolderAt(HTREEITEM item) const {
  SiteFolder folder;
  folder.name = GetItemText(item);
  for (HTREEITEM child = GetChildItem(item); child; child = GetNextSiblingItem(child)) {
    const FtpSiteValues* const site = GetSite(child);
    if (!site) {
      folder.folders.push_back(FolderAt(child));
    } else if (child != m_webSpace) {
      folder.sites.push_back(*site);
    }
  }
  return folder;
}

FtpSiteValues* FtpProfileTree::GetSite(HTREEITEM item) const {
  return item ? reinterpret_cast<FtpSiteValues*>(GetItemData(item)) : nullptr;
}

HTREEITEM FtpProfileTree::FindSite(const CString& name, HTREEITEM except) const {
  const auto search = [&](const auto& self, HTREEITEM folder) -> HTREEITEM {
    for (HTREEITEM child = GetChildItem(folder); child; child = GetNextSiblingItem(child)) {
      const FtpSiteValues* const site = GetSite(child);
      if (site && site->name == name && child != except) return child;
      if (const HTREEITEM found = site ? HTREEITEM() : self(self, child)) return found;
    }
    return {};
  };
  return search(search, m_top);
}

HTREEITEM FtpProfileTree::AddSite(HTREEITEM folder, const FtpSiteValues& site) {
  // Each site has its own allocation, so the item's pointer stays valid when the vector grows.
  // Values of deleted items stay in m_sites until the tree object goes.
  m_sites.push_back(std::make_unique<FtpSiteValues>(site));
  const HTREEITEM item = InsertItem(site.name, imageSite, imageSite, folder);
  SetItemData(item, reinterpret_cast<DWORD_PTR>(m_sites.back().get()));
  return item;
}

HTREEITEM FtpProfileTree::AddFolder(HTREEITEM parent, const CString& name) {
  return InsertItem(name, imageClosed, imageOpen, parent);
}

HTREEITEM FtpProfileTree::GetFolderFor(HTREEITEM item) const {
  if (!item) return m_top;
  return GetSite(item) ? GetParentItem(item) : item;
}

void FtpProfileTree::Sort(HTREEITEM folder) {
  TVSORTCB order{};
  order.hParent = folder;
  order.lpfnCompare = compare;
  // Orders the direct children only; inner folders keep their order.
  SendMessage(TVM_SORTCHILDRENCB, 0, reinterpret_cast<LPARAM>(&order));
}

void FtpProfileTree::Delete(HTREEITEM item) {
  if (!IsFixed(item)) DeleteItem(item);
}

// --- Moving ---

void FtpProfileTree::BeginDrag(HTREEITEM item) {
  if (!item || IsFixed(item)) return;
  m_dragged = item;
  // The drop doesn't read this memory; it makes the format available, and m_dragged says what
  // moves.
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, sizeof(DWORD));
  *static_cast<DWORD*>(GlobalLock(memory)) = 1;
  GlobalUnlock(memory);
  COleDataSource data;
  data.CacheGlobalData(dragFormat(), memory);
  data.DoDragDrop(DROPEFFECT_MOVE);
  // DoDragDrop returns after the drop or its cancelling, so m_dragged is set for the whole drag
  // and empty otherwise.
  m_dragged = {};
}

// Neither on sites, nor where it is, nor into itself.
bool FtpProfileTree::CanDropOn(HTREEITEM target) const {
  if (!m_dragged || !target || GetSite(target) || target == GetParentItem(m_dragged)) return false;
  // Walks from the target up to the top: meeting the dragged item means that the target is that
  // folder or lies within it.
  for (HTREEITEM item = target; item; item = GetParentItem(item))
    if (item == m_dragged) return false;
  return true;
}

void FtpProfileTree::DropOn(HTREEITEM target) {
  if (const FtpSiteValues* const site = GetSite(m_dragged)) {
    const HTREEITEM moved = AddSite(target, FtpSiteValues(*site));
    // m_dragged already names the new item when the old one is deleted, and SelectItem below
    // relies on that.
    DeleteItem(std::exchange(m_dragged, moved));
  } else {
    // The subtree is copied as a whole before its old items go.
    const SiteFolder folder = FolderAt(m_dragged);
    const HTREEITEM moved = AddFolder(target, folder.name);
    ShowFolder(moved, folder);
    DeleteItem(std::exchange(m_dragged, moved));
  }
  Sort(target);
  SelectItem(m_dragged);
}
