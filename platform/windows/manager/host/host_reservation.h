// Tells the host's window manager to keep a strip at the edge of the screen free of other programs'
// windows. Only X screens know such a thing.
#pragma once

#include "platform/kernel/types.h"

class QWidget;

namespace platform {

// `edge` is one of ABE_*. Returns at once; a window that isn't on the screen yet reserves nothing.
void reserveOnHost(HWND window, UINT edge, const RECT& area);
void releaseOnHost(HWND window);
// Before the view is shown for the first time. Hosts lose windows that go and come at once, as a
// view does that becomes a dock later.
void beginDocked(HWND window, QWidget& view);

}  // namespace platform
