#include "suite/setup/stagerun/logged_events.h"

#include <set>

bool ReadLoggedEvents(const char* path, std::vector<LoggedEvent>& events) {
  if (!path || !FileExists(path)) return false;
  CInstallLog log{CString(path)};
  if (!log.Open(nullptr)) return false;
  LoggedEvent event;
  event.place = log.GetPosition();
  while (log.Read(&event.code, event.text)) {
    events.push_back(event);
    event.place = log.GetPosition();
  }
  log.Close();
  return true;
}

static bool IsStillThere(const LoggedEvent& event) {
  constexpr DWORD onDisk = installEventFolderCreated | installEventFileCreated |
                           installEventFileIsShared | installEventShortcutCreated;
  return !(event.code & onDisk) || FileExists(event.text) || PathExists(event.text);
}

void ForgetWhatIsGone(const char* path) {
  std::vector<LoggedEvent> events;
  if (!ReadLoggedEvents(path, events)) return;
  CString content;
  std::set<CString> lines;
  for (const LoggedEvent& event : events) {
    CString line;
    line.Format("%lu,%s\r\n", event.code, event.text.GetString());
    if (IsStillThere(event) && lines.insert(line).second) content += line;
  }
  try {
    RewriteFile(path, content);
  } catch (CFileException* exception) {
    exception->Delete();  // the log tells more than it needs to
  }
}
