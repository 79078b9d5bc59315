// What the class library doesn't have: workbook frames, bars with titles, a menu bar made of
// buttons, tabs around windows, masked edits, splash windows and JPEG pictures.
#pragma once

#include "platform/windows/toolkit/buttons.h"
#include "platform/windows/toolkit/controlbar.h"
#include "platform/windows/toolkit/jpeg.h"
#include "platform/windows/toolkit/maskedit.h"
#include "platform/windows/toolkit/menubar.h"
#include "platform/windows/toolkit/splash.h"
#include "platform/windows/toolkit/statusbar.h"
#include "platform/windows/toolkit/tabwindow.h"
#include "platform/windows/toolkit/workbook.h"
