#include "suite/sitedrop/dialogs/find_dialog.h"

#include <thread>

#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/sitedrop/dialogs/remote_folder_dialog.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/items/wildcard.h"
#include "suite/sitedrop/resource.h"

BEGIN_MESSAGE_MAP(CFileFindDlg, CEDialog)
ON_COMMAND(ID_STOP, &CFileFindDlg::OnStop)
ON_BN_CLICKED(IDC_FIND_BROWSE, &CFileFindDlg::OnBrowse)
END_MESSAGE_MAP()

CFileFindDlg::CFileFindDlg(const CString& folder, CWnd* owner)
    : CEDialog(IDD_FIND, owner), m_strFolder(folder), m_pFindOwner(owner) {
  m_strHelpFile = "Webspace.hlp";
  m_nHelpID = IDD_FIND;
}

bool CFileFindDlg::Create() {
  if (!CEDialog::Create(IDD_FIND, m_pFindOwner)) return false;
  ShowWindow(SW_SHOW);
  return true;
}

BOOL CFileFindDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  GetList().SubclassDlgItem(IDC_FOUND, this);
  GetList().Initialize(TRUE);
  CheckDlgButton(IDC_SUBFOLDERS, TRUE);
  ShowFolder();
  ShowState(FALSE);
  return TRUE;
}

void CFileFindDlg::ShowFolder() {
  SetDlgItemText(IDC_FIND_FOLDER, "Find files in " + StripWebRoot(m_strFolder));
}

void CFileFindDlg::ShowState(BOOL searching) {
  m_bSearching = searching;
  GetDlgItem(ID_STOP)->EnableWindow(searching);
  GetDlgItem(IDOK)->EnableWindow(!searching);
  GetDlgItem(IDC_FIND_BROWSE)->EnableWindow(!searching);
}

void CFileFindDlg::OnOK() {
  if (m_bSearching) return;
  const HWND window = m_hWnd;
  CString pattern;
  GetDlgItemText(IDC_FIND_NAME, pattern);
  if (pattern.FindOneOf("*?") < 0) pattern = "*" + pattern + "*";
  m_bStopped = FALSE;
  ShowState(TRUE);
  CFileDataList found;
  Search(m_strFolder, pattern, IsDlgButtonChecked(IDC_SUBFOLDERS) != 0, found);
  if (!::IsWindow(window)) return;
  ShowState(FALSE);
  if (m_bClosing) {
    RequestClose();
    return;
  }
  GetList().Show(found, FALSE);
  if (!m_bStopped && found.IsEmpty())
    MessageBox("The search did not return any files", "No Files found", MB_OK | MB_ICONEXCLAMATION);
}

void CFileFindDlg::OnStop() {
  m_bStopped = TRUE;
  StopSearch();
}

void CFileFindDlg::OnBrowse() {
  if (Browse(m_strFolder)) ShowFolder();
}

// While a search runs, its end closes the window.
void CFileFindDlg::OnCancel() {
  m_bClosing = TRUE;
  if (m_bSearching) {
    StopSearch();
  } else {
    DestroyWindow();
  }
}

void CFileFindDlg::RequestClose() {
  m_bTellsOwner = TRUE;
  if (!m_bSearching) m_pFindOwner->PostMessage(WM_FIND_CLOSED);
  OnCancel();
}

// --- Here ---

void CLocalFindDlg::Search(const CString& folder, const CString& pattern, BOOL subfolders,
                           CFileDataList& found) {
  m_bStop = FALSE;
  const auto search = [&](const auto& self, const CString& in) -> void {
    CFileFind entries;
    for (BOOL more = entries.FindFile(withSlash(in, '\\') + "*.*"); more && !m_bStop;) {
      more = entries.FindNextFile();
      const CString name = entries.GetFileName();
      if (name[0] == '.') continue;
      if (!entries.IsDirectory()) {
        if (matchesPattern(name, pattern)) found.Add(CFileData(entries));
      } else if (subfolders) {
        self(self, entries.GetFilePath());
      }
    }
  };
  const HANDLE done = CreateEvent(nullptr, TRUE, FALSE, nullptr);
  std::thread worker([&] {
    search(search, folder);
    SetEvent(done);
  });
  MsgWaitAndDispatchSingle(done, INFINITE);
  worker.join();
  CloseHandle(done);
}

BOOL CLocalFindDlg::Browse(CString& folder) { return FolderBrowser(this, folder, nullptr) == 0; }

// --- On a site ---

void CFTPFileFindDlg::Search(const CString& folder, const CString& pattern, BOOL subfolders,
                             CFileDataList& found) {
  if (m_site.EnsureConnected()) m_site.FindFiles(folder, pattern, subfolders, found);
}

BOOL CFTPFileFindDlg::Browse(CString& folder) {
  CFtpSelectDir dialog(m_site.m_values, IDS_SEARCH_PROMPT, this);
  if (dialog.DoModal() != IDOK || dialog.GetFolder().IsEmpty()) return FALSE;
  folder = dialog.GetFolder();
  return TRUE;
}
