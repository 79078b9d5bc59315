// Library-internal: how its functions begin.
#pragma once

#include "platform/classlib/classlib.h"

// The program's own state, whichever library called: that is where this library's dialogs and texts
// are searched.
#define SHOWS_WINDOWS() AFX_MANAGE_STATE(AfxGetAppModuleState())
