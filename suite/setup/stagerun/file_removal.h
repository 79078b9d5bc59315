// Takes away what an installation has brought.
#pragma once

#include "suite/installdata/installdata.h"

// Undoes the events of the script's install log from the last to the first. With `resetLog` the log
// shrinks with them, so that a run that was broken off goes on where it stopped, and is gone at the
// end. False without a log.
[[nodiscard]] bool removeInstallation(CSetupCfg& script, bool resetLog);
