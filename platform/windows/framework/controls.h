// All controls as objects.
#pragma once

#include "platform/windows/framework/barcontrols.h"
#include "platform/windows/framework/listctrl.h"
#include "platform/windows/framework/plaincontrols.h"
#include "platform/windows/framework/richeditctrl.h"
#include "platform/windows/framework/smallcontrols.h"
#include "platform/windows/framework/treectrl.h"
