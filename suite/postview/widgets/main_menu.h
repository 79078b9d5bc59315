// The program's own menu, which windows add to while they are active.
#pragma once

#include "platform/windows/framework/framework.h"

// Lent until the thread is idle. Null: `frame` is the program's main window, or the menu has no
// popup with this text.
CMenu* findMainPopup(const CWnd& frame, UINT textID);
