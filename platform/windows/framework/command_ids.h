// Numbers that the class library gives a meaning: commands, child windows, its own messages.
#pragma once

#include "platform/kernel/types.h"
#include "platform/messages/constants.h"

// Child windows of a frame.
inline constexpr UINT AFX_IDW_CONTROLBAR_LAST = 0xE8FF;
inline constexpr UINT AFX_IDW_TOOLBAR = 0xE800;  // 59392
inline constexpr UINT AFX_IDW_STATUS_BAR = 0xE801;
inline constexpr UINT AFX_IDW_REBAR = 0xE804;
inline constexpr UINT AFX_IDW_DIALOGBAR = 0xE805;
inline constexpr UINT AFX_IDW_DOCKBAR_TOP = 0xE81B;
inline constexpr UINT AFX_IDW_DOCKBAR_LEFT = 0xE81C;
inline constexpr UINT AFX_IDW_DOCKBAR_RIGHT = 0xE81D;
inline constexpr UINT AFX_IDW_DOCKBAR_BOTTOM = 0xE81E;
inline constexpr UINT AFX_IDW_DOCKBAR_FLOAT = 0xE81F;
inline constexpr UINT AFX_IDW_PANE_FIRST = 0xE900;
inline constexpr UINT AFX_IDW_PANE_LAST = 0xE9FF;
inline constexpr UINT AFX_IDS_APP_TITLE = 0xE000;
inline constexpr UINT AFX_IDS_IDLEMESSAGE = 0xE001;
inline constexpr UINT AFX_IDS_HELPMODEMESSAGE = 0xE002;
inline constexpr UINT AFX_IDM_FIRST_MDICHILD = 0xFF00;
inline constexpr int IDC_STATIC = -1;

enum StandardCommand : UINT {
  ID_FILE_NEW = 0xE100,
  ID_FILE_OPEN = 0xE101,
  ID_FILE_CLOSE = 0xE102,
  ID_FILE_SAVE = 0xE103,
  ID_FILE_SAVE_AS = 0xE104,
  ID_FILE_PAGE_SETUP = 0xE105,
  ID_FILE_PRINT_SETUP = 0xE106,
  ID_FILE_PRINT = 0xE107,
  ID_FILE_PRINT_DIRECT = 0xE108,
  ID_FILE_PRINT_PREVIEW = 0xE109,
  ID_FILE_UPDATE = 0xE10A,
  ID_FILE_SAVE_COPY_AS = 0xE10B,
  ID_FILE_SEND_MAIL = 0xE10C,
  ID_FILE_MRU_FIRST = 0xE110,
  ID_FILE_MRU_FILE1 = 0xE110,
  ID_FILE_MRU_LAST = 0xE11F,
  ID_EDIT_CLEAR = 0xE120,
  ID_EDIT_CLEAR_ALL = 0xE121,
  ID_EDIT_COPY = 0xE122,
  ID_EDIT_CUT = 0xE123,
  ID_EDIT_FIND = 0xE124,
  ID_EDIT_PASTE = 0xE125,
  ID_EDIT_PASTE_LINK = 0xE126,
  ID_EDIT_PASTE_SPECIAL = 0xE127,
  ID_EDIT_REPEAT = 0xE128,
  ID_EDIT_REPLACE = 0xE129,
  ID_EDIT_SELECT_ALL = 0xE12A,
  ID_EDIT_UNDO = 0xE12B,
  ID_EDIT_REDO = 0xE12C,
  ID_WINDOW_NEW = 0xE130,
  ID_WINDOW_ARRANGE = 0xE131,
  ID_WINDOW_CASCADE = 0xE132,
  ID_WINDOW_TILE_HORZ = 0xE133,
  ID_WINDOW_TILE_VERT = 0xE134,
  ID_WINDOW_SPLIT = 0xE135,
  ID_APP_ABOUT = 0xE140,
  ID_APP_EXIT = 0xE141,
  ID_HELP_INDEX = 0xE142,
  ID_HELP_FINDER = 0xE143,
  ID_HELP_USING = 0xE144,
  ID_CONTEXT_HELP = 0xE145,
  ID_HELP = 0xE146,
  ID_DEFAULT_HELP = 0xE147,
  ID_NEXT_PANE = 0xE150,
  ID_PREV_PANE = 0xE151,
  ID_FORMAT_FONT = 0xE160,
  ID_VIEW_TOOLBAR = 0xE800,
  ID_VIEW_STATUS_BAR = 0xE801,
  ID_VIEW_REBAR = 0xE804,
  ID_SEPARATOR = 0,
  ID_INDICATOR_EXT = 0xE700,
  ID_INDICATOR_CAPS = 0xE701,
  ID_INDICATOR_NUM = 0xE702,
  ID_INDICATOR_SCRL = 0xE703,
  ID_INDICATOR_OVR = 0xE704,
  ID_WIZBACK = 0x3023,
  ID_WIZNEXT = 0x3024,
  ID_WIZFINISH = 0x3025,
  ID_APPLY_NOW = 0x3021,
};

// Help numbers: what a kind of thing adds to its own number.
inline constexpr DWORD HID_BASE_COMMAND = 0x10000;
inline constexpr DWORD HID_BASE_RESOURCE = 0x20000;

// Messages between the windows of the class library.
inline constexpr UINT WM_QUERYAFXWNDPROC = 0x360;  // 1 from every window that has an object
inline constexpr UINT WM_SIZEPARENT = 0x361;  // a bar takes its part; lParam: AFX_SIZEPARENTPARAMS
inline constexpr UINT WM_SETMESSAGESTRING = 0x362;
inline constexpr UINT WM_IDLEUPDATECMDUI = 0x363;  // wParam: disable what has no handler
inline constexpr UINT WM_INITIALUPDATE = 0x364;
inline constexpr UINT WM_COMMANDHELP = 0x365;
inline constexpr UINT WM_HELPHITTEST = 0x366;
inline constexpr UINT WM_KICKIDLE = 0x36A;  // from a modal loop that has nothing to do
inline constexpr UINT WM_QUERYCENTERWND = 0x36B;
inline constexpr UINT WM_FLOATSTATUS = 0x36D;
inline constexpr UINT WM_POPMESSAGESTRING = 0x375;
inline constexpr UINT WM_REFLECT_BASE = 0xBC00;  // added to what a control gets back
