// The class library's windows: CWnd and its family, dialogs, controls, threads, the application,
// documents, frames and bars.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars.h"
#include "platform/windows/framework/commondialogs.h"
#include "platform/windows/framework/controls.h"
#include "platform/windows/framework/controlsite.h"
#include "platform/windows/framework/dialog.h"
#include "platform/windows/framework/document.h"
#include "platform/windows/framework/frame.h"
#include "platform/windows/framework/geometry.h"
#include "platform/windows/framework/imagelists.h"
#include "platform/windows/framework/mdi.h"
#include "platform/windows/framework/menu.h"
#include "platform/windows/framework/oledrop.h"
#include "platform/windows/framework/propertysheet.h"
#include "platform/windows/framework/splitter.h"
#include "platform/windows/framework/thread.h"
#include "platform/windows/framework/wnd.h"
