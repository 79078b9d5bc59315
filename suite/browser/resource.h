// Numbers of the program's resources.
#pragma once

#include "suite/browser/commands.h"

#define IDR_SHELL 500
#define IDS_SHELL IDR_SHELL

// Bitmaps: the shell's own buttons
#define IDB_BUTTONS_HOT 1002
#define IDB_BUTTONS_DISABLED 1003
#define IDB_BUTTONS 1004
#define IDB_SMALL_BUTTONS_HOT 1005
#define IDB_SMALL_BUTTONS_DISABLED 1006
#define IDB_SMALL_BUTTONS 1007
#define IDB_BACKGROUND 1009
#define IDB_SPLASH 1028

// How to leave the program
#define IDD_LOGOUT 1008
#define IDS_LOGOUT IDD_LOGOUT
#define IDC_EXIT_DISCONNECT 2001
#define IDC_EXIT 2002
#define IDC_OTHER_USER 2003
#define IDC_WORK_OFFLINE 2004
#define IDS_EXIT_DISCONNECT_TIP IDC_EXIT_DISCONNECT
#define IDS_EXIT_TIP IDC_EXIT
#define IDS_OTHER_USER_TIP IDC_OTHER_USER
#define IDS_WORK_OFFLINE_TIP IDC_WORK_OFFLINE

// What to do when the connection is gone
#define IDD_NOT_CONNECTED 1016
#define IDC_CONNECT 2005
#define IDC_LEAVE 2006
#define IDC_STAY_OFFLINE 2007
#define IDS_CONNECT_TIP IDC_CONNECT
#define IDS_LEAVE_TIP IDC_LEAVE
#define IDS_STAY_OFFLINE_TIP IDC_STAY_OFFLINE

#define IDS_SIGN_OFF 2504
#define IDS_SIGN_ON 2505
#define IDS_SIDE_BAR 2507
#define IDS_NOT_CONNECTED 2508
#define IDS_NEW_MENU 2514
#define IDS_SUPPORT 2515

#define IDS_NO_SIGN_ON 3000
#define IDS_ASK_EXIT 3006
#define IDS_NO_PROFILES 3007

// Numbers of items that only hold a popup's place until components fill it
#define ID_PLACEHOLDER 65534
