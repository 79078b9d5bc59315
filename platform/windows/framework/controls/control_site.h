// COM controls that live in windows of the class library. The part of the layer that has such a
// control names its class here; CWnd::CreateControl makes the window and then the control in it.
#pragma once

#include <functional>

#include "platform/windows/framework/wnd.h"

namespace platform {

// Gives the control with one reference, null when it can't be made. The window is a child without
// any look of its own; when it is destroyed the reference is released.
using ControlMaker = std::function<IUnknown*(HWND window)>;
// Gives the class of the window for a control that has one of its own, registered by then.
using ControlWindowClass = LPCSTR (*)();
void registerControl(REFCLSID classId, ControlMaker make, ControlWindowClass windowClass = nullptr);

// Hands an event to the event sink maps above the control's window: its parent's, and the window's
// own. On the thread of the window. False: nobody handles it.
bool fireControlEvent(HWND window, DISPID event, const DISPPARAMS& arguments);

// What the surroundings of a control's window answer to a question of the control
// (CWnd::OnAmbientProperty). On the thread of the window. Empty: nobody answers.
CComVariant ambientProperty(HWND window, DISPID property);

}  // namespace platform
