// Tool tips of frame windows.
#pragma once

#include "platform/windows/framework/framework.h"

// Whether the default profile wants them.
bool profileShowsTooltips();
// Before a frame supplies a tip's text: long texts get several lines.
void prepareFrameTip(const NMHDR& header);
