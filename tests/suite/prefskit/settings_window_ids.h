/*
 * Numbers the settings window, its frame and its Apply button.
 */
#pragma once

#define IDD_SETTINGS_WINDOW 900
#define IDC_FRAME 12065
#ifndef IDC_APPLY
#define IDC_APPLY 12062
#endif
