#include "suite/basekit/registry/stored_value.h"
#include "suite/dialjournal/dialjournal.h"
#include "suite/dialjournal/journal_file.h"

LONG LogEvent(CLogEntry& entry, BOOL first) {
  if (!GetLogEvents()) return 0;
  return JournalFile(JournalFile::defaultPath()).append(entry, first);
}

BOOL GetLogEvents() { return basekit::readNumber(basekit::dialerKey, "LogEvents", TRUE) != 0; }

void SetLogEvents(BOOL on) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "LogEvents",
                     static_cast<DWORD>(on != FALSE));
}

BOOL GetSendLogEnabled() { return basekit::readNumber(basekit::dialerKey, "EnableSendLog") != 0; }
