// What the suite leaves on a computer besides what its install logs know.
#pragma once

#include "platform/classlib/classlib.h"

// The folders with the mail, addresses and settings of all accounts.
void deleteProfileFolders(const CString& installFolder);
void removeBranding();
// Where the suite is the default browser or mail program, the one before it comes back.
void restoreFormerPrograms(const CString& installFolder);
// All settings of the suite. False when the wizard of Windows can't be told that the computer was
// connected before.
bool deleteSettings();
// After the restart: the files that the uninstalling program needed itself, those that the programs
// wrote for themselves, and the folder if nothing of the user is left in it.
void deleteRemainder(const CString& installFolder);
