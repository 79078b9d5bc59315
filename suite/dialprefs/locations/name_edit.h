// Library-internal: the field in which an item of a tree is renamed.
#pragma once

#include "platform/windows/framework/framework.h"

namespace dialprefs {

// Takes over the field while it is open, so that no key of it reaches the dialog. One at a time.
void catchKeys(HWND edit);
void releaseKeys();
bool passDelete();  // to the open field; false when there is none

}  // namespace dialprefs
