// What the parts of the mailbox window tell each other.
#pragma once

#include "platform/messages/messages.h"

// From the message list to its view
inline constexpr UINT WM_LIST_EMPTY = 13537;
inline constexpr UINT WM_LIST_ENTER = 13558;
inline constexpr UINT WM_LIST_SPACE = 13563;
inline constexpr UINT WM_LIST_SHIFT_SPACE = 13564;
inline constexpr UINT WM_LIST_DELETE = 13549;
inline constexpr UINT WM_LIST_IMPORT = 13557;  // Ctrl+Alt+F12

// From the message list's view to the mailbox
inline constexpr UINT WM_MBX_MESSAGE_SELECTED = 13538;  // wParam: the row; lParam: its CMessageInfo
inline constexpr UINT WM_MBX_NO_MESSAGE_SELECTED = 13539;
inline constexpr UINT WM_MBX_OPEN_SELECTED = 13540;
inline constexpr UINT WM_MBX_LIST_FILLED = 13560;

// From the folder tree to its view, and from there to the mailbox; lParam: the folder
inline constexpr UINT WM_MBX_TREE_SELCHANGED = 13570;
inline constexpr UINT WM_MBX_FOLDER_SELECTED = 13571;
inline constexpr UINT WM_MBX_FOLDER_COUNTS = 13572;
inline constexpr UINT WM_MBX_FOLDERS_LOADED = 13573;

// The list to itself: rows come and go with their messages.
inline constexpr UINT WM_LIST_UPDATE_ROWS = 13576;
// The same: what it hears from now on happened after it had turned to its folder.
inline constexpr UINT WM_LIST_HEARS_FOLDER = 13577;
