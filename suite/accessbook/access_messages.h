// Messages that the provider attaches to access numbers, and which of them were shown already.
#pragma once

#include "platform/classlib/classlib.h"

// Reads "PhoneMsgs.txt" unless it was read and `reload` is 0. 0, or an error.
EXPORTED LONG CachePopMessages(int reload);
EXPORTED LONG ResetPopMessagesCache();
// The text with its tokens replaced; empty for an unknown message.
EXPORTED CString GetPopMessage(DWORD message, CMapStringToString* tokens);
// Whether exactly this text was shown for the number before.
EXPORTED int GetDisplayedPopMessage(DWORD number, DWORD message, const char* text);
EXPORTED int SetDisplayedPopMessage(DWORD number, DWORD message, const char* text);
