// A theme library also tells the colours of menus, selections and plain windows: a text "#RRGGBB"
// for each, whose number is this one and the colour's index (COLOR_HIGHLIGHT …).
#pragma once

#include "platform/kernel/types.h"

inline constexpr UINT firstThemeColor = 300;
