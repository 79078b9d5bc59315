// The helper's place in the system: its protocol and its ties to other browsers.
#pragma once

#include "platform/classlib/classlib.h"

void runSetup(const CString& title);
void runUninstall(const CString& title);  // asks first
