#include "suite/sitedrop/lists/ftp_list.h"

#include "suite/basekit/basekit.h"
#include "suite/sitedrop/dialogs/remote_folder_dialog.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

// The list waits for its server. It begins only when nothing else is at work and the server can be
// reached.
class CSiteWork {
 public:
  explicit CSiteWork(CFtpList& list, BOOL connects = FALSE)
      : m_list(list), m_window(list.m_hWnd), m_site(list.m_pSite) {
    if (!list.m_pSite || list.m_bBusy || (!connects && !list.IsConnected())) return;
    list.m_bBusy = TRUE;
    setFtpAbort(FALSE);
    list.GetParent()->SendMessage(WM_SITE_BUSY, 0, TRUE);
    m_bStarted = connects || list.m_pSite->EnsureConnected();
    m_bHolds = TRUE;
  }
  ~CSiteWork() {
    // The user may have closed the window meanwhile.
    if (!m_bHolds || !::IsWindow(m_window)) return;
    m_list.m_bBusy = FALSE;
    m_list.GetParent()->SendMessage(WM_SITE_BUSY, 0, FALSE);
  }
  CSiteWork(const CSiteWork&) = delete;
  CSiteWork& operator=(const CSiteWork&) = delete;
  explicit operator bool() const { return m_bStarted && ::IsWindow(m_window); }

 private:
  CFtpList& m_list;
  const HWND m_window;
  const std::shared_ptr<CFtpSite> m_site;
  BOOL m_bStarted = FALSE;
  BOOL m_bHolds = FALSE;
};

BEGIN_MESSAGE_MAP(CFtpList, sitedrop::CFileListCtrl)
ON_WM_DROPFILES()
END_MESSAGE_MAP()

void CFtpList::SetSite(std::shared_ptr<CFtpSite> site) {
  m_pSite = std::move(site);
  if (!m_pSite && m_hWnd) Clear();
}

bool CFtpList::FillOnce(const CString& folder, BOOL tellsWhyNot) {
  const HWND window = m_hWnd;
  CFileDataList files;
  const DWORD error = m_pSite->TryToList(folder, files);
  if (!::IsWindow(window)) return false;
  if (error != 0) return tellsWhyNot && m_pSite->Fail(error);
  SetFolder(withSlash(folder, '/'));
  if (m_pSite->m_strFirstFolder.IsEmpty()) m_pSite->m_strFirstFolder = GetFolder();
  Show(files, GetFolder() != "/" && GetFolder() != m_pSite->m_strFirstFolder);
  DragAcceptFiles();
  return true;
}

CFtpSite::ConnectResult CFtpList::Connect() {
  const CSiteWork work(*this, TRUE);
  if (!work) return CFtpSite::notConnected;
  const CFtpSite::ConnectResult result = m_pSite->Connect();
  if (result != CFtpSite::connected || !work) return result;
  CString start = m_pSite->m_values.startFolder, folder = "/";
  if (!start.IsEmpty() && FillOnce(start, FALSE)) return result;
  if (!work) return CFtpSite::notConnected;
  if (!start.IsEmpty())
    EMessageBox("Default directory " + start + " does not exist", "Error",
                MB_OK | MB_ICONEXCLAMATION);
  m_pSite->GetFolder(folder);
  return work && FillOnce(folder) ? result : CFtpSite::notConnected;
}

void CFtpList::Fill(const CString& folder) {
  if (const CSiteWork work(*this); work) FillOnce(folder);
}

void CFtpList::MoveUp() {
  CString folder = GetFolder();
  folder.TrimRight('/');
  const int cut = folder.ReverseFind('/');
  if (cut >= 0) Fill(folder.Left(cut + 1));
}

void CFtpList::Delete() {
  const CFileDataList files = GetSelected();
  if (files.IsEmpty() || !IsConnected()) return;
  CString question(MAKEINTRESOURCE(IDS_DELETE_ONE));
  if (files.GetSize() > 1)
    question.Format(CString(MAKEINTRESOURCE(IDS_DELETE_MANY)), files.GetSize());
  if (EMessageBox(question, "Confirm File Delete", MB_YESNO | MB_ICONQUESTION) != IDYES) return;
  const CSiteWork work(*this);
  if (!work) return;
  static_cast<void>(m_pSite->DeleteItems(files));  // it has told what stays
  if (!work) return;
  GetParent()->PostMessage(WM_SITE_SHRUNK);
  FillOnce(CString(GetFolder()));
}

void CFtpList::NewFolder() {
  CString name, path;
  {
    const CSiteWork work(*this);
    if (!work) return;
    name = GetFreeFolderName("NewFolder");
    path = GetFolder() + name;
    if (!m_pSite->MakeFolder(path) || !work) return;
  }
  EditNewFolder(CFileData(name, TRUE, path, 0));
}

BOOL CFtpList::RenameItem(CFileData& item, const CString& name) {
  const CString from = item.m_strPath, to = GetFolder() + name;
  BOOL isTaken = FindFile(name) >= 0;
  if (!isTaken) {
    const CSiteWork work(*this);
    // Others may have put a file there since the list was read, and most servers would replace it.
    CFileDataList there;
    if (!work || name.Find('/') >= 0 || !m_pSite->List(GetFolder(), there) || !work) return FALSE;
    isTaken = std::ranges::find(there, name, &CFileData::m_strName) != there.end();
    if (!isTaken && (!m_pSite->Rename(from, to) || !work)) return FALSE;
  }
  if (isTaken) {
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_RENAME_EXISTS)), item.m_strName.GetString());
    EMessageBox(text, "Rename failed", MB_OK | MB_ICONEXCLAMATION);
    return FALSE;
  }
  item.m_strName = name;
  item.m_strPath = to;
  return TRUE;
}

void CFtpList::MoveTo() {
  const CFileDataList files = GetSelected();
  if (files.IsEmpty() || !IsConnected() || m_bBusy) return;
  CFtpSelectDir dialog(m_pSite->m_values, IDS_MOVE_PROMPT, this);
  if (dialog.DoModal() == IDOK) MoveFiles(dialog.GetFolder(), files);
}

BOOL CFtpList::MoveFiles(const CString& folder, const CFileDataList& files) {
  const CSiteWork work(*this);
  if (!work || folder.IsEmpty()) return FALSE;
  const BOOL done = m_pSite->MoveItems(folder, files);
  if (work) FillOnce(CString(GetFolder()));
  return done;
}

void CFtpList::Open(const CFileData& item) {
  CFileDataList files;
  files.Add(item);
  GetParentFrame()->SendMessage(WM_FILES_DROPPED, FALSE, reinterpret_cast<LPARAM>(&files));
}

void CFtpList::OnDropFiles(HDROP drop) {
  CFileDataList files;
  CPoint point;
  DragQueryPoint(drop, &point);
  const CFileData* const target = GetFileAt(point);
  if (target && target->m_bFolder) files.m_strTarget = target->m_strPath;
  const UINT count = DragQueryFile(drop, 0xFFFFFFFF, nullptr, 0);
  for (UINT i = 0; i < count; ++i) {
    char path[MAX_PATH] = "";
    DragQueryFile(drop, i, path, sizeof path);
    CFileFind search;
    if (!search.FindFile(path)) continue;
    search.FindNextFile();
    files.Add(CFileData(search));
  }
  DragFinish(drop);
  if (!files.IsEmpty())
    GetParent()->SendMessage(WM_UPLOAD_DROPPED, 0, reinterpret_cast<LPARAM>(&files));
}
