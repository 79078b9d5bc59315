// The journal of all attempts to connect.
#pragma once

#include "suite/dialjournal/log_entry.h"
#include "suite/dialjournal/log_file.h"

// Appends the attempt unless logging is off. `first`: it is the first one of a dial. 0 or an error.
EXPORTED LONG LogEvent(CLogEntry& entry, BOOL first);

EXPORTED BOOL GetLogEvents();  // TRUE when it was never set
EXPORTED void SetLogEvents(BOOL on);
// Whether the provider wants the journal sent to it.
EXPORTED BOOL GetSendLogEnabled();
