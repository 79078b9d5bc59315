#include "suite/setup/stagerun/file_removal.h"

#include <set>

#include "suite/pathkit/file_system.h"
#include "suite/setup/stagerun/logged_events.h"
#include "suite/setup/stagerun/stagerun.h"

namespace {

// Deletes a file, or has it deleted at the next start when it is in use.
enum class Deletion { done, atNextStart, failed };
Deletion Delete(const CString& file) {
  if (DeleteFile(file)) return Deletion::done;
  const DWORD attributes = GetFileAttributes(file);
  if (attributes == INVALID_FILE_ATTRIBUTES) return Deletion::done;
  if (attributes & FILE_ATTRIBUTE_DIRECTORY) return Deletion::failed;
  SetFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
  if (DeleteFile(file)) return Deletion::done;
  return AddFileToWinInit(nullptr, file, nextStartBySystem) ? Deletion::atNextStart
                                                            : Deletion::failed;
}

using Files = std::set<CString>;

// A file that was there before is only given free, one that was brought goes with its last user.
void RemoveFile(const LoggedEvent& event, Files& givenFree) {
  if (event.code & installEventCoreComponent) return;
  const bool isCounted =
      (event.code & installEventFileIsShared) && givenFree.insert(event.text).second;
  if (isCounted && FileDecrementSharedCount(event.text) > 0) return;
  if (!(event.code & (installEventFileCreated | installEventShortcutCreated))) return;
  if (Delete(event.text) == Deletion::atNextStart) CSetupData::SetRebootFlag(1);
}

void RemoveKey(const CString& path) {
  HKEY root{};
  CString key;
  SeparateRootAndKey(path, &root, key);
  CRegistry registry;
  if (root && !key.IsEmpty() && registry.Connect(root)) registry.DeleteKey(key);
}

// "root\key\name", with "=" and the text behind it that the value had before. The name may hold "="
// too: of the names that the line can mean, the longest that exists is the one.
void TakeBackValue(const CString& event) {
  const int firstSign = event.Find('=');
  const int end = (firstSign < 0 ? event : event.Left(firstSign)).ReverseFind('\\');
  if (end < 0) return;
  HKEY root{};
  CString key;
  SeparateRootAndKey(event.Left(end), &root, key);
  CRegistry registry;
  if (!root || !registry.Connect(root) || !registry.OpenKey(key)) return;
  const CString rest = event.Mid(end + 1);
  for (int length = rest.GetLength(); length >= 0; --length) {
    if (length < rest.GetLength() && rest[length] != '=') continue;
    const CString name = rest.Left(length);
    CRegistry::KeyValueTypes type{};
    DWORD size = 0;
    const bool exists = registry.QueryValue(name, type, nullptr, size) ||
                        registry.GetErrorCode() == ERROR_MORE_DATA;
    if (!exists) continue;
    if (length == rest.GetLength())
      registry.DeleteValue(name);
    else
      registry.SetValue(name, rest.Mid(length + 1));
    return;
  }
}

void TakeBack(const LoggedEvent& event, Files& givenFree) {
  if (event.code &
      (installEventFileCreated | installEventFileIsShared | installEventShortcutCreated))
    RemoveFile(event, givenFree);
  else if (event.code & installEventFolderCreated)
    RemoveDirectory(event.text);
  else if (event.code & installEventKeyCreated)
    RemoveKey(event.text);
  else if (event.code & installEventValueWritten)
    TakeBackValue(event.text);
}

bool IsBelow(const CString& file, const CString& folder) {
  return file.Left(folder.GetLength() + 1).CompareNoCase(folder + "\\") == 0;
}

void CutLog(const char* path, ULONGLONG length) {
  CFile log;
  if (!log.Open(path, CFile::modeReadWrite | CFile::shareDenyNone)) return;
  try {
    log.SetLength(length);
  } catch (CFileException* exception) {
    exception->Delete();  // the next run takes the event back again
  }
}

void MakeWritable(const CString& folder) {
  CFileFind find;
  CString all = folder;
  QvaPathAppend(all, "*");
  for (BOOL more = find.FindFile(all); more;) {
    more = find.FindNextFile();
    if (find.IsDots()) continue;
    if (find.IsReadOnly()) SetFileAttributes(find.GetFilePath(), FILE_ATTRIBUTE_NORMAL);
    if (find.IsDirectory()) MakeWritable(find.GetFilePath());
  }
}

// What the suite itself leaves in its install folder besides its files.
void RemoveLeftovers() {
  RemoveQvaMailCookies();
  const CString folder = GetInstallDir();
  if (folder.IsEmpty()) return;
  for (const char* name : {"Update", "Pagehold", "Toolbar"}) {
    CString below = folder;
    QvaPathAppend(below, name);
    if (!PathExists(below)) continue;
    MakeWritable(below);
    DWORD files = 0, folders = 0, bytes = 0;
    CFileSystem::DelTree(below, files, folders, bytes, TRUE);
  }
  CFileFind find;
  CString indexes = folder;
  QvaPathAppend(indexes, "*.gid");
  for (BOOL more = find.FindFile(indexes); more;) {
    more = find.FindNextFile();
    DeleteFile(find.GetFilePath());
  }
}

}  // namespace

int RemoveInstallation(CSetupCfg& script, bool resetLog) {
  const CString log = script.GetLogFile();
  std::vector<LoggedEvent> events;
  if (!ReadLoggedEvents(log, events)) return -1;
  CString file = script.GetFile();
  file.MakeUpper();
  if (file.Find("SETUP.CFG") >= 0) RemoveLeftovers();
  Files givenFree;
  for (auto event = events.rbegin(); event != events.rend(); ++event) {
    // A folder can go only after the log that stands in it.
    if (resetLog && (event->code & installEventFolderCreated) && IsBelow(log, event->text))
      ResetInstallLog(log);
    TakeBack(*event, givenFree);
    if (resetLog) CutLog(log, event->place);
  }
  if (resetLog) ResetInstallLog(log);
  return 0;
}

int OH_DeleteFiles(CStringArray& paths) {
  int result = 0;
  for (INT_PTR index = paths.GetSize() - 1; index >= 0; --index) {
    const CString path = paths[index];
    const DWORD attributes = GetFileAttributes(path);
    if (attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY)) continue;
    paths.RemoveAt(index);
    if (FileDecrementSharedCount(path) > 0) continue;
    if (Delete(path) != Deletion::atNextStart) continue;
    result = 2;
    OHTrace(1, "DeleteFiles() - file in-use (%s), setting reboot flag\n", path.GetString());
  }
  for (INT_PTR index = paths.GetSize() - 1; index >= 0; --index) RemoveDirectory(paths[index]);
  return result;
}
