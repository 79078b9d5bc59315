#include "suite/import/mailintake/folders_page.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(CSelectFoldersPage, CImportWizardPage)
ON_BN_CLICKED(IDC_ALL_FOLDERS, &CSelectFoldersPage::OnChoice)
ON_BN_CLICKED(IDC_SELECTED_FOLDERS, &CSelectFoldersPage::OnChoice)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_FOLDERS, &CSelectFoldersPage::OnItemChanged)
END_MESSAGE_MAP()

BOOL CSelectFoldersPage::OnInitDialog() {
  CImportWizardPage::OnInitDialog();
  m_lstFolders.SubclassDlgItem(IDC_FOLDERS, this);
  m_images.Create(UINT{IDB_FOLDER_IMAGES}, 19, 1, RGB(0, 255, 0));
  m_lstFolders.SetImageList(&m_images, LVSIL_SMALL);
  m_lstFolders.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  CRect client;
  m_lstFolders.GetClientRect(&client);
  m_lstFolders.InsertColumn(0, "", LVCFMT_LEFT, client.Width() - 20);
  CheckRadioButton(IDC_ALL_FOLDERS, IDC_SELECTED_FOLDERS, IDC_ALL_FOLDERS);
  OnChoice();
  return TRUE;
}

BOOL CSelectFoldersPage::OnSetActive(void* data) {
  if (m_pConverter && (m_pFilledFor != m_pConverter || m_strFilledFor != m_pConverter->location)) {
    const CWaitCursor wait;
    Fill();
  }
  EnableWizardButton(ID_WIZNEXT, !m_folders.empty());
  return CImportWizardPage::OnSetActive(data);
}

// In the order of their paths, each indented below the folder that it lies in.
void CSelectFoldersPage::Fill() {
  m_lstFolders.DeleteAllItems();
  m_folders.clear();
  MailFolderList list;
  const CComPtr<IMailConverter> converter = m_pConverter->Create();
  if (!converter || converter->GetFolderList(m_pConverter->location, &list) != 0) {
    Refuse(IDS_STORE_NOT_OPENED);
    return;
  }
  for (DWORD i = 0; i < list.count; ++i)
    m_folders.emplace_back(std::exchange(list.items[i], nullptr));
  list.Free();
  std::ranges::stable_sort(m_folders, [](const auto& first, const auto& second) {
    return CString(first->path).Trim().CompareNoCase(CString(second->path).Trim()) < 0;
  });
  for (const auto& folder : m_folders) {
    LVITEM item{};
    item.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM | LVIF_INDENT;
    item.iItem = m_lstFolders.GetItemCount();
    item.pszText = folder->name;
    item.lParam = reinterpret_cast<LPARAM>(folder.get());
    item.iIndent =
        std::max(0, static_cast<int>(std::ranges::count(std::string_view(folder->path), '\\')) - 1);
    m_lstFolders.InsertItem(&item);
  }
  m_pFilledFor = m_pConverter;
  m_strFilledFor = m_pConverter->location;
}

void CSelectFoldersPage::OnChoice() { m_lstFolders.EnableWindow(IsSelection()); }

void CSelectFoldersPage::OnItemChanged(NMHDR*, LRESULT* result) {
  CheckRadioButton(IDC_ALL_FOLDERS, IDC_SELECTED_FOLDERS,
                   m_lstFolders.GetSelectedCount() > 0 ? IDC_SELECTED_FOLDERS : IDC_ALL_FOLDERS);
  *result = 0;
}

BOOL CSelectFoldersPage::OnWizardNext() {
  return !IsSelection() || m_lstFolders.GetSelectedCount() > 0 || Refuse(IDS_SELECT_FOLDERS);
}

HRESULT CSelectFoldersPage::Import(const CString& profile) {
  std::vector<MailFolderInfo*> chosen;
  ULONGLONG expected = 0;
  for (int row = 0; row < m_lstFolders.GetItemCount(); ++row) {
    if (IsSelection() && !m_lstFolders.GetItemState(row, LVIS_SELECTED)) continue;
    chosen.push_back(reinterpret_cast<MailFolderInfo*>(m_lstFolders.GetItemData(row)));
    expected += chosen.back()->size;
  }
  m_strUnread.Empty();
  if (chosen.empty()) return S_OK;
  m_pProgress = std::make_unique<CImportProgressDlg>(GetParent(), expected);
  HRESULT result = S_OK;
  for (MailFolderInfo* const folder : chosen)
    if (result == S_OK) result = ImportFolder(*folder, profile);
  m_pProgress.reset();
  return result;
}

HRESULT CSelectFoldersPage::ImportFolder(MailFolderInfo& folder, const CString& profile) {
  const CComPtr<IMailConverter> converter = m_pConverter->Create();
  if (!converter) return REGDB_E_CLASSNOTREG;
  const auto advance = [](int done, const char* name, void* page) -> int {
    return static_cast<CSelectFoldersPage*>(page)->m_pProgress->Advance(done, name);
  };
  int stop = FALSE;
  char message[MAX_PATH] = "";
  const HRESULT result = converter->ImportFolder(&folder, profile, &stop, message, this, advance);
  if (result != S_OK && !stop)
    m_strUnread += (m_strUnread.IsEmpty() ? "" : ", ") + CString(folder.name);
  if (result != S_OK && *message)
    m_pProgress->MessageBox(message, productName, stop ? MB_ICONEXCLAMATION : MB_ICONINFORMATION);
  return stop ? S_FALSE : S_OK;
}
