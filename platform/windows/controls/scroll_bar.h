// The class "ScrollBar". Its styles (SBS_*), messages (SBM_*) and the functions that set its range
// and position with SB_CTL are those of the window manager, which draws and works all scroll bars.
#pragma once

#include "platform/windows/manager/paint.h"
