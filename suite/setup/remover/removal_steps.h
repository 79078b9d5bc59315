// What the uninstallers of this and of the previous generation do in the same way.
#pragma once

#include "platform/classlib/classlib.h"

namespace removal {

// What follows "/U", a script or a folder; empty for any other command line.
CString pathFrom(const char* commandLine);
// As the script says, or the file that overrides it.
CString titleOf(const CString& script);
// Without a title nothing goes: all other products have their entries there too.
void forgetUninstallEntry(const CString& title);
// False for a whole drive, a network share and what isn't a full path.
bool isFolderOfItsOwn(const CString& folder);
// After the next start a copy of this program removes what is left of the folder.
bool goOnAfterRestart(const CString& folder);
// The path of the running program.
CString ownPath();
// Whether it is such a copy, which nobody needs afterwards.
bool isTemporaryCopy();

}  // namespace removal
