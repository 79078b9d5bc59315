/*
 * Lets the user pick a folder of a site from a tree that is filled one level at a time. A posted
 * message starts the connection and lists the root. Each folder gets a child without text as a
 * placeholder, and the first expansion replaces it with the real subfolders. The calls to the site
 * dispatch window messages while they wait, so the dialog may be gone when they return.
 */
#include "suite/sitedrop/dialogs/remote_folder_dialog.h"

#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/site_names.h"

namespace {

constexpr UINT messageConnect = WM_APP + 1;  // once the window shows
constexpr COLORREF imageMask = RGB(255, 0, 255);

}  // namespace

BEGIN_MESSAGE_MAP(CFtpSelectDir, CEDialog)
ON_NOTIFY(TVN_ITEMEXPANDING, IDC_FOLDER_TREE, &CFtpSelectDir::OnExpanding)
ON_MESSAGE(messageConnect, &CFtpSelectDir::OnConnect)
END_MESSAGE_MAP()

CFtpSelectDir::CFtpSelectDir(const FtpSiteValues& site, UINT promptId, CWnd* owner)
    : CEDialog(IDD_REMOTE_FOLDER, owner), m_site(site), m_nPromptID(promptId) {}

CFtpSelectDir::~CFtpSelectDir() { m_site.Cancel(); }

BOOL CFtpSelectDir::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetDlgItemText(IDC_PROMPT, CString(MAKEINTRESOURCE(static_cast<int>(m_nPromptID))));
  m_tree.SubclassDlgItem(IDC_FOLDER_TREE, this);
  m_images.Create(UINT{IDB_SITE_IMAGES}, 16, 0, imageMask);
  m_tree.SetImageList(&m_images, TVSIL_NORMAL);
  PostMessage(messageConnect);
  return TRUE;
}

LRESULT CFtpSelectDir::OnConnect(WPARAM, LPARAM) {
  // Kept in a local, because after the wait the dialog may be destroyed and its members must not
  // be touched before this handle is tested.
  const HWND window = m_hWnd;
  CString start;
  const bool isThere = m_site.Connect() == CFtpSite::connected && m_site.GetFolder(start);
  if (!::IsWindow(window)) return 0;
  if (!isThere) {
    m_tree.InsertItem("An FTP connection has not been established.", imageClosed, imageClosed);
    return 0;
  }
  const HTREEITEM root = m_tree.InsertItem("/", imageClosed, imageOpen);
  AddFolders(root);
  m_tree.Expand(root, TVE_EXPAND);
  m_tree.SelectItem(root);
  return 0;
}

// Climbs to the root, whose own text isn't used: "b" below "a" below the root gives "/a/b/".
CString CFtpSelectDir::PathOf(HTREEITEM item) const {
  const HTREEITEM parent = m_tree.GetParentItem(item);
  return parent ? PathOf(parent) + m_tree.GetItemText(item) + "/" : CString("/");
}

// Each folder looks as if it could be opened until it was.
void CFtpSelectDir::AddFolders(HTREEITEM parent) {
  const HWND window = m_hWnd;
  CFileDataList files;
  m_site.List(PathOf(parent), files);
  if (!::IsWindow(window)) return;
  while (const HTREEITEM child = m_tree.GetChildItem(parent)) m_tree.DeleteItem(child);
  for (const CFileData& file : files) {
    if (!file.m_bFolder) continue;
    const HTREEITEM item = m_tree.InsertItem(file.m_strName, imageClosed, imageOpen, parent);
    m_tree.InsertItem("", imageClosed, imageOpen, item);
  }
  m_tree.SortChildren(parent);
}

void CFtpSelectDir::OnExpanding(NMHDR* notice, LRESULT* result) {
  *result = FALSE;
  const auto* const change = reinterpret_cast<const NMTREEVIEW*>(notice);
  if (change->action != TVE_EXPAND) return;
  const HTREEITEM child = m_tree.GetChildItem(change->itemNew.hItem);
  // A first child with text means that the folder is already listed, as the root is when OnConnect
  // expands it. While the site is at work the placeholder stays, so a later expansion can still
  // fill the folder.
  if (child && m_tree.GetItemText(child).IsEmpty() && !m_site.IsWorking())
    AddFolders(change->itemNew.hItem);
}

void CFtpSelectDir::OnOK() {
  // With no selection or no connection the folder stays as it was, though the dialog still closes
  // with OK.
  if (const HTREEITEM item = m_tree.GetSelectedItem(); item && m_site.IsConnected())
    m_strFolder = PathOf(item);
  CEDialog::OnOK();
}
