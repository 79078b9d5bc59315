#include "suite/import/mailintake/pages.h"

#include "platform/shell/folders.h"
#include "suite/basekit/basekit.h"
#include "suite/profilestore/profilestore.h"

// ---- The program -------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CSelectProgramPage, CImportWizardPage)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_PROGRAMS, &CSelectProgramPage::OnItemChanged)
END_MESSAGE_MAP()

BOOL CSelectProgramPage::OnInitDialog() {
  constexpr int programImage = 2;
  CImportWizardPage::OnInitDialog();
  m_lstPrograms.SubclassDlgItem(IDC_PROGRAMS, this);
  m_images.Create(UINT{IDB_FOLDER_IMAGES}, 19, 1, RGB(0, 255, 0));
  m_lstPrograms.SetImageList(&m_images, LVSIL_SMALL);
  m_lstPrograms.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  m_lstPrograms.InsertColumn(0, "");
  for (const auto& converter : m_converters) {
    const int row =
        m_lstPrograms.InsertItem(m_lstPrograms.GetItemCount(), converter->GetText(), programImage);
    m_lstPrograms.SetItemData(row, reinterpret_cast<DWORD_PTR>(converter.get()));
  }
  m_lstPrograms.SetColumnWidth(0, LVSCW_AUTOSIZE_USEHEADER);
  m_lstPrograms.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  return TRUE;
}

CMailConverterEntry* CSelectProgramPage::GetSelected() const {
  const int row = m_lstPrograms.GetNextItem(-1, LVNI_SELECTED);
  return row < 0 ? nullptr : reinterpret_cast<CMailConverterEntry*>(m_lstPrograms.GetItemData(row));
}

BOOL CSelectProgramPage::OnSetActive(void* data) {
  EnableWizardButton(ID_WIZNEXT, GetSelected() != nullptr);
  return CImportWizardPage::OnSetActive(data);
}

void CSelectProgramPage::OnItemChanged(NMHDR*, LRESULT* result) {
  EnableWizardButton(ID_WIZNEXT, GetSelected() != nullptr);
  *result = 0;
}

// ---- Where its messages are --------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CStoreLocationPage, CImportWizardPage)
ON_BN_CLICKED(IDC_BROWSE, &CStoreLocationPage::OnBrowse)
ON_EN_CHANGE(IDC_LOCATION, &CStoreLocationPage::OnEdited)
END_MESSAGE_MAP()

BOOL CStoreLocationPage::OnSetActive(void* data) {
  CString location;
  GetDlgItemText(IDC_LOCATION, location);
  const CComPtr<IMailConverter> converter = m_pConverter ? m_pConverter->Create() : nullptr;
  if (converter && location.IsEmpty()) {
    char folder[MAX_PATH] = "";
    int found = 0, unused = 0;
    converter->GetDefaultStoreFolder(folder, &found, &unused);
    location = folder;
    PathCutSlash(location);
    if (!found) Refuse(IDS_LOCATION_NOT_FOUND);
    SetDlgItemText(IDC_LOCATION, location);
  }
  OnEdited();
  return CImportWizardPage::OnSetActive(data);
}

void CStoreLocationPage::OnEdited() {
  EnableWizardButton(ID_WIZNEXT, ::GetWindowTextLength(::GetDlgItem(m_hWnd, IDC_LOCATION)) > 0);
}

void CStoreLocationPage::OnBrowse() {
  BROWSEINFO question{m_hWnd};
  question.lpszTitle = "&Select the location of mail folders to import";
  question.ulFlags = BIF_RETURNONLYFSDIRS;
  const LPITEMIDLIST chosen = SHBrowseForFolder(&question);
  char path[MAX_PATH] = "";
  if (chosen && SHGetPathFromIDList(chosen, path) && *path) SetDlgItemText(IDC_LOCATION, path);
  CoTaskMemFree(chosen);
  OnEdited();
}

BOOL CStoreLocationPage::OnWizardNext() {
  CString location;
  GetDlgItemText(IDC_LOCATION, location);
  if (location.IsEmpty()) return Refuse(IDS_ENTER_LOCATION);
  const CComPtr<IMailConverter> converter = m_pConverter ? m_pConverter->Create() : nullptr;
  if (!converter || converter->CheckStoreFolder(location) != 0) return Refuse(IDS_INVALID_LOCATION);
  MailFolderList folders;
  if (converter->GetFolderList(location, &folders) != 0) return Refuse(IDS_STORE_NOT_OPENED);
  folders.Free();
  m_pConverter->location = location;
  return TRUE;
}

// ---- The profile -------------------------------------------------------------------------------

BOOL CSelectProfilePage::OnInitDialog() {
  CImportWizardPage::OnInitDialog();
  m_cboProfiles.SubclassDlgItem(IDC_PROFILES, this);
  m_images.Create(UINT{IDB_PROFILE_IMAGES}, 16, 1, RGB(255, 255, 255));
  m_cboProfiles.SetImageList(&m_images);
  CStringArray profiles;
  CProfile::GetProfiles(profiles);
  for (int i = 0; i < profiles.GetSize(); ++i) {
    CString name = profiles[i];
    COMBOBOXEXITEM item{};
    item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE;
    item.iItem = -1;
    item.pszText = name.GetBuffer();
    m_cboProfiles.InsertItem(&item);
  }
  m_cboProfiles.SetCurSel(0);
  m_cboProfiles.SetFocus();
  return FALSE;
}

CString CSelectProfilePage::GetProfile() const {
  CString name;
  const int selected = m_cboProfiles.GetCurSel();
  if (selected >= 0) m_cboProfiles.GetLBText(selected, name);
  return name;
}

bool CSelectProfilePage::IsPasswordRight() {
  CString typed, text;
  GetDlgItemText(IDC_PASSWORD, typed);
  CProfile profile;
  profile.Load(GetProfile());
  if (typed == profile.GetSTR(CProfile::PW2, TRUE)) return true;
  text.Format(UINT{IDS_WRONG_PASSWORD}, GetProfile());
  MessageBox(text, productName, MB_ICONWARNING);
  GetDlgItem(IDC_PASSWORD)->SetFocus();
  return false;
}

// ---- The end -----------------------------------------------------------------------------------

BOOL CImportDonePage::OnInitDialog() {
  CImportWizardPage::OnInitDialog();
  const CString unread = m_folders.GetUnreadFolders();
  const CString program = m_pConverter ? m_pConverter->GetText() : CString();
  CString text;
  GetDlgItemText(IDC_DONE_TEXT, text);
  if (!unread.IsEmpty()) {
    text = CString(MAKEINTRESOURCE(IDS_IMPORTED_IN_PART));
    GetDlgItem(IDC_DONE_HEADING)->ShowWindow(SW_HIDE);
  }
  text.Format(CString(text), program, productName, unread);
  SetDlgItemText(IDC_DONE_TEXT, text);
  EnableWizardButton(IDCANCEL, FALSE);
  EnableWizardButton(IDHELP, FALSE);
  return TRUE;
}
