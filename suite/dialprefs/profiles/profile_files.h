// Library-internal: a profile with everything that belongs to it: its settings, its folder with the
// mail, and its phone-book entry.
#pragma once

#include "platform/classlib/classlib.h"

namespace dialprefs {

std::vector<CString> allProfiles();
bool isProfile(const CString& name);  // in any letter case

// Nothing of it is left then. False, and all as it was, when its folder is in use. Which one is the
// default afterwards is up to the caller.
[[nodiscard]] bool removeProfile(const CString& name);
// False, and all as it was, when the folder is in use, the new name can't be one or is another
// profile's. With `intoNew` the new one was just made by the sign-up wizard: its account data stay,
// and it gets everything else.
[[nodiscard]] bool renameProfile(const CString& oldName, const CString& newName,
                                 bool intoNew = false);

}  // namespace dialprefs
