// The helper's place in the system: its protocol and its ties to other browsers.
#pragma once

#include "platform/classlib/classlib.h"

void RunSetup(const CString& title);
void RunUninstall(const CString& title);  // asks first
