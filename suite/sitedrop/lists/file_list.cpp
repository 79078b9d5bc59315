#include "suite/sitedrop/lists/file_list.h"

#include "platform/shell/shell.h"
#include "platform/windows/controls/lists/sorting.h"
#include "suite/basekit/basekit.h"
#include "suite/mfcplus/empty_text.h"
#include "suite/sitedrop/dialogs/properties_dialog.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"

namespace sitedrop {
namespace {

constexpr char parentRow[] = "..";

struct DragBlock {
  DWORD message;
  DWORD source;  // the list's window
  DWORD reserved;
};

const CFileListCtrl* findSource(COleDataObject* data) {
  const HGLOBAL memory = data->GetGlobalData(CFileListCtrl::GetDragFormat());
  if (!memory) return nullptr;
  const DragBlock block = *static_cast<const DragBlock*>(GlobalLock(memory));
  GlobalUnlock(memory);
  GlobalFree(memory);
  return dynamic_cast<const CFileListCtrl*>(CWnd::FromHandlePermanent(HWND(block.source)));
}

bool isOnSite(const CString& path) { return !path.IsEmpty() && path[0] == '/'; }

}  // namespace

// --- Dropping ---

// Null: it is nothing for this list. Files go to the other side, or to another folder of the list.
const CFileListCtrl* CListDropTarget::GetSource(COleDataObject* data) const {
  const CFileListCtrl* const source = findSource(data);
  if (!source || m_list.m_bShowsFound) return nullptr;
  const CFileDataList files = source->GetSelected();
  const bool crosses =
      !files.IsEmpty() && isOnSite(files[0].m_strPath) != isOnSite(m_list.GetFolder());
  return source == &m_list || crosses ? source : nullptr;
}

DROPEFFECT CListDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys,
                                        CPoint point) {
  return OnDragOver(window, data, keys, point);
}

DROPEFFECT CListDropTarget::OnDragOver(CWnd*, COleDataObject* data, DWORD, CPoint point) {
  const CFileListCtrl* const source = GetSource(data);
  if (!source) return DROPEFFECT_NONE;
  const int row = m_list.HitTest(point);
  const CFileData* const file = m_list.GetFile(row);
  m_list.HighlightDrop(file && file->m_bFolder ? row : -1);
  return source == &m_list ? DROPEFFECT_MOVE : DROPEFFECT_COPY;
}

void CListDropTarget::OnDragLeave(CWnd*) { m_list.HighlightDrop(-1); }

BOOL CListDropTarget::OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint point) {
  m_list.HighlightDrop(-1);
  const CFileListCtrl* const source = GetSource(data);
  if (!source) return FALSE;
  CFileDataList files = source->GetSelected();
  const CFileData* const target = m_list.GetFileAt(point);
  const BOOL isOnFolder = target && target->m_bFolder;
  if (source == &m_list) {
    for (const CFileData& file : files)
      if (isOnFolder && file.m_strPath == target->m_strPath) return FALSE;  // into itself
    return isOnFolder && m_list.MoveFiles(target->m_strPath, files);
  }
  if (isOnFolder) files.m_strTarget = target->m_strPath;
  m_list.GetParent()->SendMessage(WM_FILES_DROPPED, 0, reinterpret_cast<LPARAM>(&files));
  return TRUE;
}

// --- The list ---

BEGIN_MESSAGE_MAP(CFileListCtrl, CListCtrl)
ON_WM_PAINT()
ON_WM_DESTROY()
ON_WM_CONTEXTMENU()
ON_WM_KEYDOWN()
ON_WM_GETDLGCODE()
ON_WM_SETFOCUS()
ON_NOTIFY_REFLECT(LVN_COLUMNCLICK, &CFileListCtrl::OnColumnClick)
ON_NOTIFY_REFLECT(NM_DBLCLK, &CFileListCtrl::OnDoubleClick)
ON_NOTIFY_REFLECT(LVN_BEGINDRAG, &CFileListCtrl::OnBeginDrag)
ON_NOTIFY_REFLECT(LVN_BEGINLABELEDIT, &CFileListCtrl::OnBeginLabelEdit)
ON_NOTIFY_REFLECT(LVN_ENDLABELEDIT, &CFileListCtrl::OnEndLabelEdit)
ON_NOTIFY_REFLECT(LVN_ITEMCHANGED, &CFileListCtrl::OnItemChanged)
END_MESSAGE_MAP()

CFileListCtrl::CFileListCtrl() : m_dropTarget(*this) {}
CFileListCtrl::~CFileListCtrl() = default;

UINT CFileListCtrl::GetDragFormat() {
  static const UINT format = RegisterClipboardFormat("SITEDROPList");
  return format;
}

void CFileListCtrl::Initialize(BOOL showsFound) {
  m_bShowsFound = showsFound;
  SHFILEINFO info{};
  const HIMAGELIST shared(static_cast<DWORD>(
      SHGetFileInfo(".txt", FILE_ATTRIBUTE_NORMAL, &info, sizeof info,
                    SHGFI_USEFILEATTRIBUTES | SHGFI_SYSICONINDEX | SHGFI_SMALLICON)));
  ModifyStyle(0, LVS_SHAREIMAGELISTS | LVS_EDITLABELS | LVS_SHOWSELALWAYS);
  SetExtendedStyle(LVS_EX_FULLROWSELECT);
  SendMessage(LVM_SETIMAGELIST, LVSIL_SMALL, static_cast<LPARAM>(shared.number()));
  SendMessage(LVM_SETIMAGELIST, LVSIL_NORMAL, static_cast<LPARAM>(shared.number()));
  InsertColumn(nameColumn, "Name", LVCFMT_LEFT, 150);
  InsertColumn(sizeColumn, "Size", LVCFMT_RIGHT, 75);
  InsertColumn(timeColumn, "Time", LVCFMT_LEFT, 125);
  if (showsFound) {
    InsertColumn(timeColumn + 1, "Full Path", LVCFMT_LEFT, 400);
    const int order[] = {nameColumn, timeColumn + 1, sizeColumn, timeColumn};
    SendMessage(LVM_SETCOLUMNORDERARRAY, std::size(order), reinterpret_cast<LPARAM>(order));
  }
  m_dropTarget.Register(this);
}

void CFileListCtrl::OnPaint() {
  CListCtrl::OnPaint();
  if (m_bShowsFound || m_strShown.IsEmpty() || m_strShown != m_strFolder || !m_files.empty())
    return;
  const int text = isOnSite(m_strFolder) ? IDS_EMPTY_SITE : IDS_EMPTY_FOLDER;
  drawEmptyListText(*this, CString(MAKEINTRESOURCE(text)));
}

void CFileListCtrl::OnDestroy() {
  m_dropTarget.Revoke();
  Clear();
  CListCtrl::OnDestroy();
}

void CFileListCtrl::Clear() {
  DeleteAllItems();
  m_files.clear();
}

CFileListCtrl::Place CFileListCtrl::GetPlace() const {
  Place place;
  for (const CFileData& file : GetSelected()) place.selected.insert(file.m_strName.GetString());
  place.focused = GetItemText(GetNextItem(-1, LVNI_FOCUSED), nameColumn);
  place.top = GetItemText(GetTopIndex(), nameColumn);
  return place;
}

void CFileListCtrl::ReturnTo(const Place& place) {
  for (int row = 0; row < GetItemCount(); ++row) {
    const CString name = GetItemText(row, nameColumn);
    const UINT state = (place.selected.contains(name.GetString()) ? LVIS_SELECTED : 0u) |
                       (name == place.focused ? LVIS_FOCUSED : 0u);
    if (state) SetItemState(row, state, state);
    if (name != place.top) continue;
    EnsureVisible(GetItemCount() - 1, FALSE);
    EnsureVisible(row, FALSE);
  }
}

void CFileListCtrl::Show(const CFileDataList& files, BOOL hasParent) {
  const Place before = std::exchange(m_strShown, m_strFolder) == m_strFolder ? GetPlace() : Place();
  SetRedraw(FALSE);
  Clear();
  int row = 0;
  if (hasParent) {
    const CFileData parent(parentRow, TRUE, parentRow, 0);
    InsertItem(LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM, row++, parentRow, 0, 0,
               parent.GetIconIndex(TRUE), 0);
  }
  SetItemCount(row + files.GetSize());
  for (const CFileData& file : files) InsertFile(row++, file);
  Sort();
  ReturnTo(before);
  SetRedraw();
  Invalidate();
}

int CFileListCtrl::GetIcon(const CFileData& file) {
  CString extension;
  GetFileExtention(file.m_strName, extension);
  extension.MakeLower();
  const std::string key = file.m_bFolder ? "/" : extension.GetString();
  const auto [icon, isNew] = m_icons.try_emplace(key, 0);
  if (isNew) icon->second = file.GetIconIndex(HasGenericIcons());
  return icon->second;
}

int CFileListCtrl::InsertFile(int row, const CFileData& file) {
  m_files.push_back(std::make_unique<CFileData>(file));
  const int place = InsertItem(LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM, row, file.m_strName, 0, 0,
                               GetIcon(file), reinterpret_cast<LPARAM>(m_files.back().get()));
  if (!file.m_bFolder) {
    SetItemText(place, sizeColumn, file.GetSizeText());
    SetItemText(place, timeColumn, file.GetTimeText());
  }
  if (m_bShowsFound) SetItemText(place, timeColumn + 1, StripWebRoot(file.m_strPath));
  return place;
}

const CFileData* CFileListCtrl::GetFile(int row) const {
  return row < 0 || row >= GetItemCount() ? nullptr
                                          : reinterpret_cast<const CFileData*>(GetItemData(row));
}

const CFileData* CFileListCtrl::GetFileAt(CPoint point) const { return GetFile(HitTest(point)); }

int CFileListCtrl::FindFile(const CString& name) const {
  for (int row = 0; row < GetItemCount(); ++row)
    if (const CFileData* const file = GetFile(row); file && file->m_strName == name) return row;
  return -1;
}

CFileDataList CFileListCtrl::GetSelected() const {
  CFileDataList files;
  files.m_bKeepsFolders = !m_bShowsFound;
  for (POSITION position = GetFirstSelectedItemPosition(); position;)
    if (const CFileData* const file = GetFile(GetNextSelectedItem(position))) files.Add(*file);
  return files;
}

void CFileListCtrl::SelectAll() { SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED); }

// ".." is never selected.
void CFileListCtrl::OnItemChanged(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const auto* const change = reinterpret_cast<const NMLISTVIEW*>(notice);
  const auto unselect = [&](int row) {
    if (!GetFile(row) && GetItemState(row, LVIS_SELECTED)) SetItemState(row, 0, LVIS_SELECTED);
  };
  if (change->uNewState & LVIS_SELECTED && GetItemCount() > 0) unselect(std::max(0, change->iItem));
}

// --- Order ---

int CALLBACK CFileListCtrl::Compare(LPARAM first, LPARAM second, LPARAM list) {
  const auto* const a = reinterpret_cast<const CFileData*>(first);
  const auto* const b = reinterpret_cast<const CFileData*>(second);
  if (!a || !b) return a ? 1 : b ? -1 : 0;  // ".." stands first
  if (a->m_bFolder != b->m_bFolder) return a->m_bFolder ? -1 : 1;
  const auto& control = *reinterpret_cast<const CFileListCtrl*>(list);
  int order = 0;
  if (control.m_nSortColumn == sizeColumn && a->m_nSize != b->m_nSize)
    order = a->m_nSize < b->m_nSize ? -1 : 1;
  if (control.m_nSortColumn == timeColumn && a->m_time != b->m_time)
    order = a->m_time < b->m_time ? -1 : 1;
  if (order == 0) order = platform::compareForSorting(a->m_strName.view(), b->m_strName.view());
  return control.m_bAscending ? order : -order;
}

void CFileListCtrl::Sort() { SortItems(Compare, reinterpret_cast<DWORD_PTR>(this)); }

void CFileListCtrl::OnColumnClick(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const int column = reinterpret_cast<const NMLISTVIEW*>(notice)->iSubItem;
  m_bAscending = column != m_nSortColumn || !m_bAscending;
  m_nSortColumn = column;
  Sort();
}

void CFileListCtrl::SetViewStyle(DWORD style) {
  m_dwViewStyle = style;
  ModifyStyle(LVS_TYPEMASK, style);
}

void CFileListCtrl::CycleViewStyle() {
  if (m_dwViewStyle == icons) return;
  SetViewStyle(m_dwViewStyle == smallIcons ? list : m_dwViewStyle == list ? details : smallIcons);
}

// --- Opening ---

void CFileListCtrl::OpenRow(int row) {
  if (m_bShowsFound || row < 0) return;
  const HWND window = m_hWnd;
  const CFileData* const file = GetFile(row);
  if (!file) {
    MoveUp();
  } else if (file->m_bFolder) {
    Fill(CString(file->m_strPath));
  } else {
    Open(CFileData(*file));
    return;
  }
  // The user may have closed it while it waited for its server.
  if (::IsWindow(window)) GetNotifyWindow()->SendMessage(WM_FOLDER_CHANGED);
}

void CFileListCtrl::OnDoubleClick(NMHDR* notice, LRESULT* result) {
  *result = 0;
  OpenRow(reinterpret_cast<const NMITEMACTIVATE*>(notice)->iItem);
}

void CFileListCtrl::OpenFocused() {
  const int focused = GetNextItem(-1, LVNI_FOCUSED);
  OpenRow(focused >= 0 && !GetFile(focused) ? focused : GetNextItem(-1, LVNI_SELECTED));
}

// --- Names ---

void CFileListCtrl::Rename() {
  const int row = GetNextItem(-1, LVNI_SELECTED);
  if (row >= 0) EditRow(row);
}

void CFileListCtrl::EditRow(int row) {
  SetFocus();
  m_bRenames = TRUE;
  EditLabel(row);
  m_bRenames = FALSE;
}

void CFileListCtrl::OnSetFocus(CWnd* before) {
  m_dwFocused = GetTickCount();
  CListCtrl::OnSetFocus(before);
}

// Not "..", nor by the click that only leads into the list.
void CFileListCtrl::OnBeginLabelEdit(NMHDR* notice, LRESULT* result) {
  const BOOL isEntered = GetTickCount() - m_dwFocused < 2 * GetDoubleClickTime();
  *result = !GetFile(reinterpret_cast<const NMLVDISPINFO*>(notice)->item.iItem) ||
            (isEntered && !m_bRenames);
  m_bEditing = !*result;
}

void CFileListCtrl::OnEndLabelEdit(NMHDR* notice, LRESULT* result) {
  *result = FALSE;
  m_bEditing = FALSE;
  const auto& item = reinterpret_cast<const NMLVDISPINFO*>(notice)->item;
  const CFileData* const file = GetFile(item.iItem);
  if (!file || !item.pszText || !*item.pszText) return;
  const CString name = item.pszText;
  if (name == file->m_strName || !RenameItem(const_cast<CFileData&>(*file), name)) return;
  *result = TRUE;
  if (m_bShowsFound) SetItemText(item.iItem, timeColumn + 1, StripWebRoot(file->m_strPath));
}

CString CFileListCtrl::GetFreeFolderName(const char* name) const {
  CString candidate = name;
  for (int number = 1; FindFile(candidate) >= 0; ++number) candidate.Format("%s%d", name, number);
  return candidate;
}

void CFileListCtrl::EditNewFolder(const CFileData& folder) {
  const int row = InsertFile(GetItemCount(), folder);
  SetItemState(-1, 0, LVIS_SELECTED);
  SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  EnsureVisible(row, FALSE);
  EditRow(row);
}

void CFileListCtrl::ShowProperties() {
  const CFileData* const file = GetFile(GetNextItem(-1, LVNI_SELECTED));
  if (file) CFilePropertiesPage(*file, HasGenericIcons(), this).DoModal();
}

// --- Keys and menu ---

void CFileListCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  switch (m_bEditing ? 0 : key) {
    case VK_DELETE:
      return Delete();
    case VK_F2:
      return Rename();
    case VK_F5:
      return Refresh();
    case VK_RETURN:
      return OpenFocused();
    case VK_BACK:
      return OpenRow(0 < GetItemCount() && !GetFile(0) ? 0 : -1);
    default:
      CListCtrl::OnKeyDown(key, repeat, flags);
  }
}

// Enter opens what is selected; where nothing can be opened it is the dialog's.
UINT CFileListCtrl::OnGetDlgCode() {
  const auto* const key = reinterpret_cast<const MSG*>(GetCurrentMessage()->lParam);
  const bool isEnter = key && key->message == WM_KEYDOWN && key->wParam == VK_RETURN;
  return CListCtrl::OnGetDlgCode() | (isEnter && !m_bShowsFound ? DLGC_WANTALLKEYS : 0);
}

void CFileListCtrl::OnContextMenu(CWnd*, CPoint point) {
  CMenu menu;
  menu.LoadMenu(IDM_FILES);
  CMenu& popup = *menu.GetSubMenu(0);
  const int selected = GetSelected().GetSize();
  const auto enable = [&](UINT command, BOOL on) {
    popup.EnableMenuItem(command, MF_BYCOMMAND | (on ? MF_ENABLED : MF_GRAYED));
  };
  for (const UINT command : {ID_FILES_MOVE, ID_FILES_DELETE, ID_FILES_PROPERTIES})
    enable(command, selected > 0);
  enable(ID_FILES_RENAME, selected == 1);
  enable(ID_FILES_NEW_FOLDER, !m_bShowsFound);
  if (point.x == -1 && point.y == -1) {  // from the keyboard
    point = {5, 5};
    ClientToScreen(&point);
  }
  RunMenu(static_cast<UINT>(popup.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD | TPM_NONOTIFY,
                                                 point.x, point.y, this)));
}

void CFileListCtrl::RunMenu(UINT command) {
  switch (command) {
    case ID_FILES_MOVE:
      return MoveTo();
    case ID_FILES_DELETE:
      return Delete();
    case ID_FILES_RENAME:
      return Rename();
    case ID_FILES_PROPERTIES:
      return ShowProperties();
    case ID_FILES_NEW_FOLDER:
      return NewFolder();
    case ID_FILES_SELECT_ALL:
      return SelectAll();
    default:
      return;
  }
}

// --- Dragging ---

void CFileListCtrl::OnBeginDrag(NMHDR*, LRESULT* result) {
  *result = 0;
  if (GetSelected().IsEmpty()) return;
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, sizeof(DragBlock));
  *static_cast<DragBlock*>(GlobalLock(memory)) = {WM_FILES_DROPPED, m_hWnd.number(), 0};
  GlobalUnlock(memory);
  COleDataSource data;
  data.CacheGlobalData(GetDragFormat(), memory);
  data.DoDragDrop(DROPEFFECT_MOVE | DROPEFFECT_COPY);
}

void CFileListCtrl::HighlightDrop(int row) {
  const int before = std::exchange(m_nDropRow, row);
  if (before == row) return;
  if (before >= 0) SetItemState(before, 0, LVIS_DROPHILITED);
  if (row >= 0) SetItemState(row, LVIS_DROPHILITED, LVIS_DROPHILITED);
}

}  // namespace sitedrop
