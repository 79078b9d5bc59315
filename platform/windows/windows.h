// Everything of windows without the class library: painting, the window manager, the controls.
#pragma once

#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/input/clipboard.h"
#include "platform/windows/manager/input/drop.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/image_list.h"

#if __has_include("platform/windows/controls/controls.h")
#include "platform/windows/controls/controls.h"
#endif
