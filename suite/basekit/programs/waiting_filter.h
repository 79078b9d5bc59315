// Keys and other messages that come while a thread waits by MsgWaitAndDispatch.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/messages/messages.h"

// For the calling thread: what gets each message before it is dispatched, as a dialog that wants
// its keys. TRUE from it: the message is done with.
EXPORTED void setWaitingFilter(BOOL (*takes)(MSG* message));
