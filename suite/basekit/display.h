// The screen, and windows that are put out of sight without being hidden.
#pragma once

#include "platform/classlib/classlib.h"

class CWnd;

// The palette's size, or as many colours as the bits of a pixel can tell apart.
EXPORTED DWORD DisplayableColors();
// Shrinks a window to nothing and gives it its place back. FALSE when it is so already.
EXPORTED BOOL OHShowWindow(CWnd* window, BOOL show);
