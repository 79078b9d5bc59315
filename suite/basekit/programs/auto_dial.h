// How Windows dials on its own: whether it does, with which entry, and who is asked first.
#pragma once

#include "platform/classlib/classlib.h"

EXPORTED int GetAutoDial();
// 0 on success, else 1.
EXPORTED LONG SetAutoDial(int on);
// Names the suite's handler library to every dial-up entry of the user. Always 0.
EXPORTED LONG RegisterAutoDialDLL();

// One program at a time changes these settings. Whoever waits keeps dispatching messages.
EXPORTED int LockAutoDial();
EXPORTED int UnlockAutoDial();

// When an automatic dial was cancelled last.
EXPORTED void SetAutoDialCancelTime(DWORD time);
EXPORTED int GetAutoDialCancelTime(DWORD& time);
EXPORTED void ResetAutoDialCancelTime();

// The dial-up entry that Windows uses for the Internet. Setting an empty name changes nothing.
EXPORTED const char* GetDefaultConnectoid(CString& entry);
EXPORTED void SetDefaultConnectoid(const char* entry);

namespace basekit {

// Library-internal: the mutex behind LockAutoDial, held open as long as the library is loaded.
bool openAutoDialMutex();
void closeAutoDialMutex();

}  // namespace basekit
