// All controls as objects.
#pragma once

#include "platform/windows/framework/controls/bar_controls.h"
#include "platform/windows/framework/controls/list_control_class.h"
#include "platform/windows/framework/controls/plain_controls.h"
#include "platform/windows/framework/controls/rich_edit_class.h"
#include "platform/windows/framework/controls/small_controls.h"
#include "platform/windows/framework/controls/tree_control_class.h"
