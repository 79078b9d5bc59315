#include "suite/sitedrop/lists/local_file_list.h"

#include "suite/basekit/basekit.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/items/shell_file_op.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

BEGIN_MESSAGE_MAP(CLocalFileList, sitedrop::CFileListCtrl)
ON_WM_DROPFILES()
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {
constexpr UINT_PTR watchTimer = 100;
constexpr UINT watchStep = 500;  // milliseconds
}  // namespace

void CLocalFileList::Watch() {
  StopWatching();
  m_bChanged = FALSE;
  m_changes = FindFirstChangeNotification(
      GetFolder(), FALSE,
      FILE_NOTIFY_CHANGE_FILE_NAME | FILE_NOTIFY_CHANGE_DIR_NAME | FILE_NOTIFY_CHANGE_SIZE);
  if (m_changes != INVALID_HANDLE_VALUE) SetTimer(watchTimer, watchStep, nullptr);
}

void CLocalFileList::StopWatching() {
  if (m_changes != INVALID_HANDLE_VALUE) FindCloseChangeNotification(m_changes);
  m_changes = INVALID_HANDLE_VALUE;
}

// Once whoever writes there has paused, and nothing is done with the rows or asked about them.
void CLocalFileList::OnTimer(UINT_PTR timer) {
  if (timer != watchTimer) return CFileListCtrl::OnTimer(timer);
  const bool isInUse = IsEditing() || GetCapture() || !GetTopLevelParent()->IsWindowEnabled();
  if (WaitForSingleObject(m_changes, 0) == WAIT_OBJECT_0) {
    m_bChanged = TRUE;
    FindNextChangeNotification(m_changes);
  } else if (m_bChanged && !isInUse) {
    Refresh();
  }
}

void CLocalFileList::Fill(const CString& folder) {
  const CWaitCursor wait;
  SetFolder(withSlash(folder, '\\'));
  Watch();
  CFileDataList files;
  CFileFind search;
  for (BOOL more = search.FindFile(GetFolder() + "*.*"); more;) {
    more = search.FindNextFile();
    if (search.GetFileName()[0] != '.') files.Add(CFileData(search));
  }
  const bool isRoot =
      GetFolder().Right(2) == ":\\" || GetFolder() == withSlash(GetDesktopPath(), '\\');
  Show(files, !isRoot);
  DragAcceptFiles();
}

void CLocalFileList::MoveUp() {
  CString folder = GetFolder();
  folder.TrimRight('\\');
  const int cut = folder.ReverseFind('\\');
  if (cut >= 0) Fill(folder.Left(cut + 1));
}

void CLocalFileList::Delete() {
  const CFileDataList files = GetSelected();
  if (files.IsEmpty()) return;
  CShellFileOp operation(this);
  operation.AddFiles(files);
  operation.Delete();
  Refresh();
}

void CLocalFileList::NewFolder() {
  const CString name = GetFreeFolderName("New Folder"), path = GetFolder() + name;
  if (CreateDirectory(path, nullptr)) EditNewFolder(CFileData(name, TRUE, path, 0));
}

void CLocalFileList::MoveTo() {
  const CFileDataList files = GetSelected();
  if (files.IsEmpty()) return;
  CString folder = withSlash(GetParentPath(files[0].m_strPath), '\\');
  if (FolderBrowser(this, folder, nullptr) == 0) MoveFiles(folder, files);
}

BOOL CLocalFileList::MoveFiles(const CString& folder, const CFileDataList& files) {
  CShellFileOp operation(this);
  operation.AddFiles(files);
  operation.SetTarget(folder);
  const BOOL done = operation.Move() == 0;
  Refresh();
  return done;
}

BOOL CLocalFileList::RenameItem(CFileData& item, const CString& name) {
  const CString path = withSlash(GetParentPath(item.m_strPath), '\\') + name;
  CShellFileOp operation(this);
  operation.AddFile(item.m_strPath);
  operation.SetTarget(path);
  if (operation.Rename() != 0) return FALSE;
  item.m_strName = name;
  item.m_strPath = path;
  return TRUE;
}

void CLocalFileList::Open(const CFileData& item) {
  constexpr auto largestError = 32;
  const HINSTANCE result =
      ShellExecute(m_hWnd, "open", item.m_strPath, nullptr, GetFolder(), SW_SHOWNORMAL);
  if (result.number() > largestError) return;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_CANNOT_OPEN)), item.m_strName.GetString());
  EMessageBox(this, text, "Error", MB_OK | MB_ICONEXCLAMATION);
}

void CLocalFileList::OnDropFiles(HDROP drop) {
  CPoint point;
  DragQueryPoint(drop, &point);
  const CFileData* const target = GetFileAt(point);
  CShellFileOp operation(this);
  const UINT count = DragQueryFile(drop, 0xFFFFFFFF, nullptr, 0);
  for (UINT i = 0; i < count; ++i) {
    char path[MAX_PATH] = "";
    DragQueryFile(drop, i, path, sizeof path);
    operation.AddFile(path);
  }
  DragFinish(drop);
  operation.SetTarget(target && target->m_bFolder ? target->m_strPath : GetFolder());
  operation.Copy();
  Refresh();
}
