#include "suite/velt/list_file.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"

namespace {

// Records a file that the uninstaller has to remove.
void logCreatedFile(const CString& folder, const CString& file) {
  CString path = folder;
  QvaPathAppend(path, "SETUP.CFG");
  CSetupCfg script;
  script.SetFile(path);
  if (const char* const log = script.GetLogFile())
    LogInstallEvent(log, installEventFileCreated, file);
}

// Runs what may throw a file error.
template <class Action>
BOOL succeeds(Action action) {
  try {
    action();
    return TRUE;
  } catch (CFileException* exception) {
    exception->Delete();
    return FALSE;
  }
}

}  // namespace

CListFile::~CListFile() { Discard(); }

void CListFile::Discard() {
  if (m_temporary.IsEmpty()) return;
  m_file.Abort();
  DeleteFile(m_temporary);
  m_temporary.Empty();
}

BOOL CListFile::SetTarget(const char* name) {
  m_folder = GetInstallDir();
  m_target = m_folder;
  QvaPathAppend(m_target, name);
  return !m_folder.IsEmpty();
}

BOOL CListFile::ReadFirstLine(CString& line) const {
  line.Empty();
  if (!FileExists(m_target)) return TRUE;
  CStdioFile file;
  constexpr UINT flags = CFile::modeRead | CFile::shareDenyNone | CFile::typeText;
  return file.Open(m_target, flags) && succeeds([&] { file.ReadString(line); });
}

BOOL CListFile::OpenTemporaryFile() {
  char path[MAX_PATH] = "";
  if (GetTempFileName(m_folder, "OH5", 0, path) == 0) return FALSE;
  m_temporary = path;
  return m_file.Open(path, CFile::modeCreate | CFile::modeWrite | CFile::typeText);
}

BOOL CListFile::WriteLine(const CString& text) {
  if (m_temporary.IsEmpty() && !OpenTemporaryFile()) return FALSE;
  const CString line = text + '\n';
  return succeeds([&] { m_file.Write(line.GetString(), static_cast<UINT>(line.GetLength())); });
}

BOOL CListFile::Commit() {
  if (m_temporary.IsEmpty()) return TRUE;
  if (!succeeds([&] {
        m_file.Close();  // the last lines may not fit on the disk
        ReplaceTarget();
      })) {
    Discard();
    return FALSE;
  }
  m_temporary.Empty();
  return TRUE;
}

void CListFile::RemoveOldBackup(const CString& backup) const {
  if (FileExists(backup)) {
    SetFileAttributes(backup, FILE_ATTRIBUTE_NORMAL);
    CFile::Remove(backup);
  } else {
    logCreatedFile(m_folder, backup);
  }
}

void CListFile::ReplaceTarget() const {
  if (!FileExists(m_target)) {
    CFile::Rename(m_temporary, m_target);
    return;
  }
  CString backup = m_target;
  PathCutExtension(backup);
  backup += ".bak";
  RemoveOldBackup(backup);

  const DWORD attributes = GetFileAttributes(m_target);
  SetFileAttributes(m_target, FILE_ATTRIBUTE_NORMAL);
  try {
    CFile::Rename(m_target, backup);
    CFile::Rename(m_temporary, m_target);
  } catch (CFileException*) {
    // The list stays rather than be missing until the next download.
    if (!FileExists(m_target)) MoveFile(backup, m_target);
    SetFileAttributes(m_target, attributes);
    throw;
  }
  SetFileAttributes(m_target, attributes);
}
