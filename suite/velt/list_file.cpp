/*
 * Gathers a list in a temporary file beside its target and swaps the two at the end. SetTarget has
 * to come first, as it supplies the folder; the first WriteLine creates the temporary file, and
 * Commit closes it and puts it in place. A name in m_temporary means that there is a file still to
 * be committed or deleted, and the destructor relies on that.
 */
#include "suite/velt/list_file.h"

#include "platform/kernel/files/origin.h"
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
bool succeeds(Action action) {
  try {
    action();
    return true;
  } catch (CFileException* exception) {
    // MFC throws these as pointers, and whoever catches one has to delete it. Exceptions of other
    // kinds pass through.
    exception->Delete();
    return false;
  }
}

}  // namespace

CListFile::~CListFile() { Discard(); }

void CListFile::Discard() {
  if (m_temporary.IsEmpty()) return;
  // Abort closes the file without throwing, which matters in a destructor, and an open file
  // couldn't be deleted.
  m_file.Abort();
  // ReplaceTarget may have given the file the target's read-only attribute, with which DeleteFile
  // would fail.
  SetFileAttributes(m_temporary, FILE_ATTRIBUTE_NORMAL);
  DeleteFile(m_temporary);
  m_temporary.Empty();
}

bool CListFile::SetTarget(const char* name) {
  m_folder = GetInstallDir();
  m_target = m_folder;
  QvaPathAppend(m_target, name);
  return !m_folder.IsEmpty();
}

bool CListFile::ReadFirstLine(CString& line) const {
  line.Empty();
  if (!FileExists(m_target)) return true;
  CStdioFile file;
  constexpr UINT flags = CFile::modeRead | CFile::shareDenyNone | CFile::typeText;
  return file.Open(m_target, flags) && succeeds([&] { file.ReadString(line); });
}

bool CListFile::OpenTemporaryFile() {
  char path[MAX_PATH] = "";
  if (GetTempFileName(m_folder, "OH5", 0, path) == 0) return false;
  // GetTempFileName has already created the file, so its name is kept before Open: if that fails,
  // Discard still removes it.
  m_temporary = path;
  return m_file.Open(path, CFile::modeCreate | CFile::modeWrite | CFile::typeText);
}

bool CListFile::WriteLine(const CString& text) {
  if (m_temporary.IsEmpty() && !OpenTemporaryFile()) return false;
  const CString line = text + '\n';
  return succeeds([&] { m_file.Write(line.GetString(), static_cast<UINT>(line.GetLength())); });
}

bool CListFile::Commit() {
  if (m_temporary.IsEmpty()) return true;
  if (!succeeds([&] {
        m_file.Close();  // the last lines may not fit on the disk
        platform::markFileFromOutside(m_temporary.GetString());  // nothing protected it on its way
        ReplaceTarget();
      })) {
    Discard();
    return false;
  }
  // The file is now the target. Forgetting the old name keeps the destructor from touching it.
  m_temporary.Empty();
  return true;
}

void CListFile::KeepBackup() const {
  CString backup = m_target;
  PathCutExtension(backup);
  backup += ".bak";
  // Logged only when the backup is about to appear for the first time; phones.txt, for example,
  // gets phones.bak.
  if (!FileExists(backup)) logCreatedFile(m_folder, backup);
  if (const LONG error = FileCopy(m_target, backup)) CFileException::ThrowOsError(error, backup);
  SetFileAttributes(backup, FILE_ATTRIBUTE_NORMAL);
}

// The old list is there until the new one is.
void CListFile::ReplaceTarget() const {
  if (FileExists(m_target)) {
    KeepBackup();
    SetFileAttributes(m_temporary, GetFileAttributes(m_target));
  }
  if (!replaceFileWith(m_target, m_temporary)) {
    CFileException::ThrowOsError(static_cast<LONG>(GetLastError()), m_target);
  }
}
