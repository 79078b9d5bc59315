// All controls beyond buttons and static texts. Their classes are there as soon as the library is
// loaded; InitCommonControls may be called, as usual, and has nothing left to do.
#pragma once

#include "platform/windows/controls/animation.h"
#include "platform/windows/controls/bars/rebar.h"
#include "platform/windows/controls/bars/status_bar.h"
#include "platform/windows/controls/bars/tab_control.h"
#include "platform/windows/controls/bars/tool_bar.h"
#include "platform/windows/controls/combo/combo_box.h"
#include "platform/windows/controls/common_control_types.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/edit/rich_edit.h"
#include "platform/windows/controls/ip_address.h"
#include "platform/windows/controls/lists/header.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/lists/list_view.h"
#include "platform/windows/controls/lists/tree_view.h"
#include "platform/windows/controls/progress.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/tooltips.h"
#include "platform/windows/controls/trackbar.h"
#include "platform/windows/controls/up_down.h"

struct INITCOMMONCONTROLSEX {
  DWORD dwSize;
  DWORD dwICC;  // ICC_*
};
using LPINITCOMMONCONTROLSEX = INITCOMMONCONTROLSEX*;
inline constexpr DWORD ICC_LISTVIEW_CLASSES = 0x1;
inline constexpr DWORD ICC_TREEVIEW_CLASSES = 0x2;
inline constexpr DWORD ICC_BAR_CLASSES = 0x4;
inline constexpr DWORD ICC_TAB_CLASSES = 0x8;
inline constexpr DWORD ICC_UPDOWN_CLASS = 0x10;
inline constexpr DWORD ICC_PROGRESS_CLASS = 0x20;
inline constexpr DWORD ICC_HOTKEY_CLASS = 0x40;
inline constexpr DWORD ICC_ANIMATE_CLASS = 0x80;
inline constexpr DWORD ICC_WIN95_CLASSES = 0xFF;
inline constexpr DWORD ICC_DATE_CLASSES = 0x100;
inline constexpr DWORD ICC_USEREX_CLASSES = 0x200;
inline constexpr DWORD ICC_COOL_CLASSES = 0x400;
inline constexpr DWORD ICC_INTERNET_CLASSES = 0x800;
