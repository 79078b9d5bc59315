// All controls beyond buttons and static texts. Their classes are there as soon as the library is
// loaded; InitCommonControls may be called, as usual, and has nothing left to do.
#pragma once

#include "platform/windows/controls/animation.h"
#include "platform/windows/controls/combobox.h"
#include "platform/windows/controls/commctrl.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/header.h"
#include "platform/windows/controls/ipaddress.h"
#include "platform/windows/controls/listbox.h"
#include "platform/windows/controls/listview.h"
#include "platform/windows/controls/progress.h"
#include "platform/windows/controls/rebar.h"
#include "platform/windows/controls/richedit.h"
#include "platform/windows/controls/scrollbar.h"
#include "platform/windows/controls/statusbar.h"
#include "platform/windows/controls/tabcontrol.h"
#include "platform/windows/controls/toolbar.h"
#include "platform/windows/controls/tooltips.h"
#include "platform/windows/controls/trackbar.h"
#include "platform/windows/controls/treeview.h"
#include "platform/windows/controls/updown.h"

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
inline void InitCommonControls() {}
inline BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* classes) {
  return classes && classes->dwSize == sizeof *classes;
}
