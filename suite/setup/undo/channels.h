// The suite's components as the updater keeps them.
#pragma once

#include "platform/classlib/classlib.h"

// The folder of the channel whose last update can be taken back; empty when there is none.
CString lastUpdatedChannel();
// Brings back what the channel held before.
void undoChannel(const CString& folder);
