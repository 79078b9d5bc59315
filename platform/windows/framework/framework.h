// The class library's windows: CWnd and its family, dialogs, controls, threads, the application,
// documents, frames and bars.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/framework/controls/control_site.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/controls/image_lists.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog.h"
#include "platform/windows/framework/dialogs/property_sheet.h"
#include "platform/windows/framework/documents/document.h"
#include "platform/windows/framework/documents/splitter.h"
#include "platform/windows/framework/frames/frame.h"
#include "platform/windows/framework/frames/mdi.h"
#include "platform/windows/framework/frames/menu.h"
#include "platform/windows/framework/geometry.h"
#include "platform/windows/framework/ole_drop.h"
#include "platform/windows/framework/thread.h"
#include "platform/windows/framework/wnd.h"
