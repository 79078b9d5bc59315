// Whether messages may go to the junk mail, or back. Who wants it is asked no more.
#pragma once

#include "platform/windows/framework/framework.h"

BOOL confirmJunk(CWnd* owner, UINT question);
