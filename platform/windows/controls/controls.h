// All controls beyond buttons and static texts. Their classes are there as soon as the library is
// loaded; InitCommonControls may be called, as usual, and has nothing left to do.
#pragma once

#include "platform/windows/controls/animation.h"
#include "platform/windows/controls/bars/rebar.h"
#include "platform/windows/controls/bars/status_bar.h"
#include "platform/windows/controls/bars/tab_control.h"
#include "platform/windows/controls/bars/tool_bar.h"
#include "platform/windows/controls/combo/combo_box.h"
#include "platform/windows/controls/common_control_types.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/edit/rich_edit.h"
#include "platform/windows/controls/ip_address.h"
#include "platform/windows/controls/lists/header.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/lists/list_view.h"
#include "platform/windows/controls/lists/tree_view.h"
#include "platform/windows/controls/progress.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/tooltips.h"
#include "platform/windows/controls/trackbar.h"
#include "platform/windows/controls/up_down.h"
