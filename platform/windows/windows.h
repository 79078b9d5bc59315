// Everything of windows without the class library: painting, the window manager, the controls.
#pragma once

#include "platform/windows/manager/buttons.h"
#include "platform/windows/manager/clipboard.h"
#include "platform/windows/manager/dialogs.h"
#include "platform/windows/manager/drop.h"
#include "platform/windows/manager/input.h"
#include "platform/windows/manager/menus.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/screen.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/imagelist.h"

#if __has_include("platform/windows/controls/controls.h")
#include "platform/windows/controls/controls.h"
#endif
