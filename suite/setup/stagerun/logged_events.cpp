#include "suite/setup/stagerun/logged_events.h"

#include <set>

bool readLoggedEvents(const char* path, std::vector<LoggedEvent>& events) {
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

static bool isStillThere(const LoggedEvent& event) {
  constexpr DWORD onDisk = installEventFolderCreated | installEventFileCreated |
                           installEventFileIsShared | installEventShortcutCreated;
  return !(event.code & onDisk) || FileExists(event.text) || PathExists(event.text);
}

bool rewriteLoggedEvents(const char* path, const std::vector<LoggedEvent>& events) {
  CString content;
  for (const LoggedEvent& event : events)
    content.AppendFormat("%lu,%s\r\n", event.code, event.text.GetString());
  try {
    RewriteFile(path, content);
    return true;
  } catch (CFileException* exception) {
    exception->Delete();
    return false;
  }
}

void forgetWhatIsGone(const char* path) {
  std::vector<LoggedEvent> events;
  if (!readLoggedEvents(path, events)) return;
  std::set<std::pair<DWORD, CString>> known;
  std::erase_if(events, [&](const LoggedEvent& event) {
    return !isStillThere(event) || !known.emplace(event.code, event.text).second;
  });
  rewriteLoggedEvents(path, events);
}
