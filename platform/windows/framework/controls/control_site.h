// COM controls that live in windows of the class library. The part of the layer that has such a
// control names its class here; CWnd::CreateControl makes the window and then the control in it.
#pragma once

#include <functional>

#include "platform/windows/framework/wnd.h"

namespace platform {

// Gives the control with one reference, null when it can't be made. The window is a child without
// any look of its own; when it is destroyed the reference is released.
using ControlMaker = std::function<IUnknown*(HWND window)>;
void registerControl(REFCLSID classId, ControlMaker make);

// Hands an event to the event sink maps above the control's window: its parent's, and the window's
// own. On the thread of the window. False: nobody handles it.
bool fireControlEvent(HWND window, DISPID event, const DISPPARAMS& arguments);

}  // namespace platform
