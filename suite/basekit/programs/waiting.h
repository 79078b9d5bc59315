// Waiting while the calling thread's windows stay alive.
#pragma once

#include "platform/classlib/classlib.h"

// The index of a signalled handle, WAIT_TIMEOUT, or the failure of the wait.
EXPORTED DWORD MsgWaitAndDispatch(DWORD count, HANDLE* handles, DWORD milliseconds);
EXPORTED DWORD MsgWaitAndDispatchSingle(HANDLE handle, DWORD milliseconds);
EXPORTED void SleepAndDispatch(DWORD milliseconds);
