#include "suite/dockbar/dialogs/bookmark_page.h"

#include <array>

#include "suite/dockbar/dialogs/bookmark_sheet.h"
#include "suite/dockbar/resource.h"

namespace {

constexpr LPARAM noAddress = -1;
constexpr COLORREF imageMask = RGB(255, 0, 255);

CString fieldOf(IItemStore& store, int field) {
  std::array<char, 4096> text;
  auto size = static_cast<DWORD>(text.size());
  const HRESULT result = store.GetField(field, text.data(), &size);
  return result == S_OK || result == HRESULT{ERROR_MORE_DATA} ? CString(text.data()) : CString();
}

}  // namespace

BEGIN_MESSAGE_MAP(CBookmarkPage, CLinkSheetPage)
ON_NOTIFY(TVN_SELCHANGED, IDC_BOOKMARKS, &CBookmarkPage::OnSelectionChanged)
ON_NOTIFY(TVN_ITEMEXPANDED, IDC_BOOKMARKS, &CBookmarkPage::OnExpanded)
END_MESSAGE_MAP()

CBookmarkPage::CBookmarkPage(IConverter* source, DWORD flags, const CString& title)
    : CLinkSheetPage(IDD_BOOKMARK_PAGE), m_source(source), m_dwFlags(flags), m_strTitle(title) {}

BOOL CBookmarkPage::OnInitDialog() {
  CLinkSheetPage::OnInitDialog();
  m_tree.SubclassDlgItem(IDC_BOOKMARKS, this);
  const bool isDestination = m_dwFlags == converterDestination;
  m_images.Create(static_cast<UINT>(isDestination ? IDB_DESTINATION_IMAGES : IDB_SOURCE_IMAGES), 16,
                  0, imageMask);
  m_tree.SetImageList(&m_images, TVSIL_NORMAL);
  Fill();
  ShowSelection();
  return TRUE;
}

BOOL CBookmarkPage::OnSetActive(void* data) {
  if (!CLinkSheetPage::OnSetActive(data)) return FALSE;
  if (m_hWnd) ShowSelection();
  return TRUE;
}

void CBookmarkPage::Fill() {
  const CWaitCursor wait;
  CString rootText;
  rootText.Format(CString(MAKEINTRESOURCE(IDS_BOOKMARKS_FROM)), m_strTitle.GetString());
  const HTREEITEM root = m_tree.InsertItem(rootText, rootImage, rootImage);
  m_tree.SetItemData(root, static_cast<DWORD_PTR>(noAddress));
  m_groups[""] = root;
  CComPtr<IItemStore> store;
  CComPtr<IConverterItems> items;
  if (FAILED(CoCreateInstance(CLSID_ItemStore, CLSCTX_INPROC_SERVER, &store)) ||
      FAILED(
          m_source->QueryInterface(IConverterItems::interfaceId, reinterpret_cast<void**>(&items))))
    return;
  m_tree.SetRedraw(FALSE);
  items->Reset();
  for (ConverterEntry* entry = nullptr; items->Next(&entry) == S_OK && entry; entry = nullptr) {
    const HRESULT loaded = store->Load(entry);
    ::operator delete(entry);
    if (loaded == S_OK)
      AddBookmark(fieldOf(*store, bookmarkFolder), fieldOf(*store, bookmarkTitle),
                  fieldOf(*store, bookmarkUrl));
  }
  m_tree.SetRedraw();
  m_tree.Expand(root, TVE_EXPAND);
}

void CBookmarkPage::AddBookmark(const CString& group, const CString& title,
                                const CString& address) {
  CString path = group;
  path.TrimRight('\\');
  path.TrimLeft('\\');
  const HTREEITEM parent = FindGroup(path);
  const HTREEITEM item =
      m_tree.InsertItem(title.IsEmpty() ? address : title, linkImage, linkImage, parent);
  m_tree.SetItemData(item, static_cast<DWORD_PTR>(m_addresses.Add(address)));
}

// Makes the groups that are missing on the way.
HTREEITEM CBookmarkPage::FindGroup(const CString& path) {
  const std::string key(path.GetString());
  if (const auto known = m_groups.find(key); known != m_groups.end()) return known->second;
  const int cut = path.ReverseFind('\\');
  const HTREEITEM parent = FindGroup(cut < 0 ? CString() : path.Left(cut));
  const HTREEITEM group = m_tree.InsertItem(path.Mid(cut + 1), closedGroup, closedGroup, parent);
  m_tree.SetItemData(group, static_cast<DWORD_PTR>(noAddress));
  return m_groups[key] = group;
}

const CString* CBookmarkPage::GetSelectedAddress() const {
  const HTREEITEM item = m_tree.GetSelectedItem();
  const auto place = item ? static_cast<LPARAM>(m_tree.GetItemData(item)) : noAddress;
  return place == noAddress ? nullptr : &m_addresses[static_cast<int>(place)];
}

void CBookmarkPage::ShowSelection() {
  const CString* const address = GetSelectedAddress();
  SetDlgItemText(IDC_BOOKMARK_ADDRESS, address ? address->GetString() : "");
  static_cast<CBookmarkSheet&>(GetSheet()).EnableOK(address != nullptr);
}

void CBookmarkPage::OnSelectionChanged(NMHDR*, LRESULT* result) {
  *result = 0;
  ShowSelection();
}

void CBookmarkPage::OnExpanded(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const auto* const change = reinterpret_cast<const NMTREEVIEW*>(notice);
  const HTREEITEM group = change->itemNew.hItem;
  if (!m_tree.GetParentItem(group)) return;
  const int image = change->action == TVE_EXPAND ? openGroup : closedGroup;
  m_tree.SetItemImage(group, image, image);
}

BOOL CBookmarkPage::BuildLink() {
  const CString* const address = GetSelectedAddress();
  if (!address) return FALSE;
  auto link = CABarLink::Make(CABarLink::kindUrl);
  link->Set(m_tree.GetItemText(m_tree.GetSelectedItem()), *address, "", 0);
  GetSheet().m_link = std::move(link);
  return TRUE;
}
