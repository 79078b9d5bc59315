// How the tabs below documents and views are drawn.
#pragma once

#include "platform/windows/framework/framework.h"

// The line from which they hang; the tab in front opens it.
void drawTabLine(CDC& context, int left, int top, int width);
void drawTab(CDC& context, const CRect& rect, bool front);
