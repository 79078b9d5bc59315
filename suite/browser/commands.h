// Numbers of the shell's commands, for resources too.
#pragma once

#define ID_SHELL_CHAT 501
#define ID_SHELL_CONFIGURE 1501
#define ID_SHELL_TEXT_LABELS 1503
#define ID_SHELL_SIGN_ON 1504
#define ID_SHELL_SIGN_OFF 1505
#define ID_SHELL_SIDE_BAR 1506
#define ID_SHELL_TAB_BAR 1508
#define ID_SHELL_SMALL_TOOL_BAR 1509
#define ID_SHELL_LARGE_TOOL_BAR 1510
#define ID_SHELL_CLOSE_ALL 1512
#define ID_SHELL_DOCK_SIDE_BAR 1513
#define ID_SHELL_SUPPORT 1517

// For the active document
#define ID_SHELL_REFRESH 51000
#define ID_SHELL_CLIENT_TOOL_BAR 51001
