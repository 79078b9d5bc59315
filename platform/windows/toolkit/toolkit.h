// What the class library doesn't have: workbook frames, bars with titles, a menu bar made of
// buttons, tabs around windows, masked edits, splash windows and JPEG pictures.
#pragma once

#include "platform/windows/toolkit/buttons.h"
#include "platform/windows/toolkit/control_bar.h"
#include "platform/windows/toolkit/jpeg.h"
#include "platform/windows/toolkit/mask_edit.h"
#include "platform/windows/toolkit/menu_bar.h"
#include "platform/windows/toolkit/splash.h"
#include "platform/windows/toolkit/status_bar.h"
#include "platform/windows/toolkit/tab_window.h"
#include "platform/windows/toolkit/workbook.h"
