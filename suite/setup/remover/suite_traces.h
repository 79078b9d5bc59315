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
// A removal of the suite that has begun and isn't complete yet.
enum class RemovalUnderWay : DWORD { none = 0, keepsProfiles = 1, withProfiles = 2 };
RemovalUnderWay removalUnderWay();
void noteRemoval(RemovalUnderWay kind);
void withdrawRemoval();
// After the restart: what a removal that was broken off hadn't come to.
void finishRemoval(const CString& installFolder);
// After the restart: the files that the uninstalling program needed itself, those that the programs
// wrote for themselves, and the folder if nothing of the user is left in it.
void deleteRemainder(const CString& installFolder);
