#include "suite/setup/stagerun/file_removal.h"

#include <map>
#include <set>

#include "platform/kernel/files/drafts.h"
#include "suite/basekit/registry/registry_events.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/pathkit/file_system.h"
#include "suite/setup/stagerun/file_copier.h"
#include "suite/setup/stagerun/logged_events.h"
#include "suite/setup/stagerun/shared_uses.h"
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

// A file that was there before is only given free, one that was brought goes with its last user.
Deletion removeFile(const LoggedEvent& event) {
  if (event.code & installEventCoreComponent) return Deletion::done;
  if ((event.code & installEventFileIsShared) && giveFree(event.text) > 0) return Deletion::done;
  if (!(event.code & (installEventFileCreated | installEventShortcutCreated)))
    return Deletion::done;
  return Delete(event.text);
}

constexpr DWORD eventsOfFiles =
    installEventFileCreated | installEventFileIsShared | installEventShortcutCreated;

bool isBelow(const CString& file, const CString& folder) {
  return file.Left(folder.GetLength() + 1).CompareNoCase(folder + "\\") == 0;
}

void cutLog(const char* path, ULONGLONG length) {
  CFile log;
  if (!log.Open(path, CFile::modeReadWrite | CFile::shareDenyNone)) return;
  try {
    log.SetLength(length);
  } catch (CFileException* exception) {
    exception->Delete();  // the next run takes the event back again
  }
}

// What the suite itself leaves in its install folder besides its files.
void removeLeftovers() {
  RemoveQvaMailCookies();
  const CString folder = GetInstallDir();
  if (folder.IsEmpty()) return;
  for (const char* name : {"Update", "Pagehold", "Toolbar"}) {
    CString below = folder;
    CFileSystem::DeleteOwnTree(QvaPathAppend(below, name));
  }
  CFileFind find;
  CString indexes = folder;
  QvaPathAppend(indexes, "*.gid");
  for (BOOL more = find.FindFile(indexes); more;) {
    more = find.FindNextFile();
    DeleteFile(find.GetFilePath());
  }
}

// So that a removal that is broken off does nothing twice and finds its way again: what several
// lines say of one file stands at the first of them, and the script goes right before its folder.
void putInOrder(std::vector<LoggedEvent>& events, const CString& script) {
  std::map<CString, LoggedEvent*> first;
  for (LoggedEvent& event : events) {
    if (!(event.code & eventsOfFiles)) continue;
    const auto [known, isNew] = first.try_emplace(event.text, &event);
    if (!isNew) known->second->code |= std::exchange(event.code, 0);
  }
  std::erase_if(events, [](const LoggedEvent& event) { return event.code == 0; });

  const auto own = std::ranges::find_if(events, [&](const LoggedEvent& event) {
    return (event.code & eventsOfFiles) && event.text.CompareNoCase(script) == 0;
  });
  if (own == events.end()) return;
  auto place = own;
  while (place != events.begin() &&
         !((place - 1)->code & installEventFolderCreated && isBelow(script, (place - 1)->text)))
    --place;
  std::rotate(place, own, own + 1);
}

void takeBack(const LoggedEvent& event) {
  if (event.code & eventsOfFiles) {
    if (removeFile(event) == Deletion::atNextStart) CSetupData::SetRebootFlag(1);
  } else if (event.code & installEventFolderCreated) {
    // Files in it may have to wait for that start.
    if (!RemoveDirectory(event.text) && CSetupData::GetRebootFlag() != 0)
      AddFileToWinInit(nullptr, event.text, nextStartBySystem);
  } else if (event.code & (installEventKeyCreated | installEventValueWritten)) {
    takeBackRegistryEvent(event.code, event.text);
  }
}

bool deleteIfEmpty(CRegistry& registry, const CString& key) {
  return registry.OpenKey(key) && registry.QueryInfo() && !registry.GetNumberOfSubkeys() &&
         !registry.GetNumberOfValues() && registry.DeleteKey(key);
}

// A killed installation or removal may just have been writing beside any of these.
void removeAbandonedDrafts(const std::vector<LoggedEvent>& events) {
  std::set<CString> folders;
  for (const LoggedEvent& event : events)
    if (event.code & eventsOfFiles)
      folders.insert(event.text.Left(event.text.ReverseFind('\\')));
    else if (event.code & installEventFolderCreated)
      folders.insert(event.text);
  for (const CString& folder : folders) platform::removeAbandonedDrafts(folder.GetString());
}

// What is written at the end of an installation, and by those who asked for it.
void forgetComponent(CSetupCfg& script) {
  CString key = script.GetSetupData()->GetComponentRegKey();
  CRegistry registry;
  if (key.IsEmpty() || !basekit::openKey(registry, HKEY_LOCAL_MACHINE, key)) return;
  for (const char* name : {"", "UserDir", "Installed"}) registry.DeleteValue(name);
  if (deleteIfEmpty(registry, key)) deleteIfEmpty(registry, key.Left(key.ReverseFind('\\')));
}

}  // namespace

bool removeInstallation(CSetupCfg& script, bool resetLog) {
  deleteUnfinishedCopies(script);
  const CString log = script.GetLogFile();
  std::vector<LoggedEvent> events;
  if (!readLoggedEvents(log, events)) {
    if (!resetLog || !isRemovalCutOff()) return false;
    // It came as far as its log: only what follows that is left to do.
    forgetComponent(script);
    forgetLastUse();
    return true;
  }
  CString file = script.GetFile();
  file.MakeUpper();
  if (file.Find("SETUP.CFG") >= 0) removeLeftovers();
  removeAbandonedDrafts(events);
  putInOrder(events, script.GetFile());
  if (resetLog && rewriteLoggedEvents(log, events)) {
    events.clear();
    readLoggedEvents(log, events);
  }
  for (auto event = events.rbegin(); event != events.rend(); ++event) {
    // A folder can go only after the log that stands in it.
    if (resetLog && (event->code & installEventFolderCreated) && isBelow(log, event->text))
      ResetInstallLog(log);
    takeBack(*event);
    if (resetLog) cutLog(log, event->place);
  }
  if (resetLog) {
    ResetInstallLog(log);
    forgetComponent(script);
  }
  forgetLastUse();
  return true;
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
