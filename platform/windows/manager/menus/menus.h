// Menus are data: a handle, its items, and popups that several menus may hold at once. Bars and
// popups draw them on the thread that owns the window. Also accelerator tables.
#pragma once

#include "platform/kernel/modules/resources.h"
#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

// Declares the interface for building, changing, querying and showing menus, and for accelerator
// tables. A caller creates or loads a menu, fills it with items, then attaches it to a window with
// SetMenu or opens it with TrackPopupMenu. Items are addressed by command or by position, and
// calls that accept both are told which, by a flag or by a separate argument. Flags with the value
// zero are defaults and can't be found with a bit test.
inline constexpr UINT MF_BYCOMMAND = 0x0;
inline constexpr UINT MF_BYPOSITION = 0x400;
inline constexpr UINT MF_SEPARATOR = 0x800;
inline constexpr UINT MF_ENABLED = 0x0;
inline constexpr UINT MF_GRAYED = 0x1;
inline constexpr UINT MF_DISABLED = 0x2;
inline constexpr UINT MF_UNCHECKED = 0x0;
inline constexpr UINT MF_CHECKED = 0x8;
inline constexpr UINT MF_STRING = 0x0;
inline constexpr UINT MF_BITMAP = 0x4;
inline constexpr UINT MF_OWNERDRAW = 0x100;
inline constexpr UINT MF_POPUP = 0x10;
inline constexpr UINT MF_MENUBARBREAK = 0x20;
inline constexpr UINT MF_MENUBREAK = 0x40;
inline constexpr UINT MF_HILITE = 0x80;
inline constexpr UINT MF_DEFAULT = 0x1000;
inline constexpr UINT MF_SYSMENU = 0x2000;
inline constexpr UINT MF_MOUSESELECT = 0x8000;
// Where an MFT_ and an MF_ name both exist they share one value, so MF_SEPARATOR and MFT_SEPARATOR
// are both 0x800.
inline constexpr UINT MFT_STRING = 0x0;
inline constexpr UINT MFT_BITMAP = 0x4;
inline constexpr UINT MFT_MENUBARBREAK = 0x20;
inline constexpr UINT MFT_MENUBREAK = 0x40;
inline constexpr UINT MFT_OWNERDRAW = 0x100;
inline constexpr UINT MFT_RADIOCHECK = 0x200;
inline constexpr UINT MFT_SEPARATOR = 0x800;
inline constexpr UINT MFT_RIGHTJUSTIFY = 0x4000;
// Both names stand for two bits together, MF_GRAYED | MF_DISABLED = 0x3, so a plain & test is true
// when just one of them is set.
inline constexpr UINT MFS_GRAYED = 0x3;
inline constexpr UINT MFS_DISABLED = 0x3;
inline constexpr UINT MFS_CHECKED = 0x8;
inline constexpr UINT MFS_HILITE = 0x80;
inline constexpr UINT MFS_ENABLED = 0x0;
inline constexpr UINT MFS_UNCHECKED = 0x0;
inline constexpr UINT MFS_DEFAULT = 0x1000;
inline constexpr UINT MIIM_STATE = 0x1;
inline constexpr UINT MIIM_ID = 0x2;
inline constexpr UINT MIIM_SUBMENU = 0x4;
inline constexpr UINT MIIM_CHECKMARKS = 0x8;
inline constexpr UINT MIIM_TYPE = 0x10;
inline constexpr UINT MIIM_DATA = 0x20;
inline constexpr UINT MIIM_STRING = 0x40;
inline constexpr UINT MIIM_BITMAP = 0x80;
inline constexpr UINT MIIM_FTYPE = 0x100;

// fMask selects, by MIIM_ bits, the members that a call reads or writes, so the others may stay
// unset. The caller fills in cbSize with the structure's size.
struct MENUITEMINFO {
  UINT cbSize;
  UINT fMask;
  UINT fType;
  UINT fState;
  UINT wID;
  HMENU hSubMenu;
  HBITMAP hbmpChecked;
  HBITMAP hbmpUnchecked;
  ULONG_PTR dwItemData;
  LPSTR dwTypeData;
  UINT cch;
  HBITMAP hbmpItem;
};

HMENU CreateMenu();
HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu);  // popups go with it unless another menu holds them too
BOOL IsMenu(HMENU menu);
HMENU LoadMenu(HINSTANCE module, LPCSTR name);
HMENU LoadMenuIndirect(const platform::MenuTemplate* menuTemplate);

// `item` is the command or, with MF_POPUP, the submenu's number (UINT_PTR(menu.number())).
BOOL AppendMenu(HMENU menu, UINT flags, UINT_PTR item, LPCSTR text);
BOOL InsertMenu(HMENU menu, UINT position, UINT flags, UINT_PTR item, LPCSTR text);
BOOL ModifyMenu(HMENU menu, UINT position, UINT flags, UINT_PTR item, LPCSTR text);
BOOL RemoveMenu(HMENU menu, UINT position, UINT flags);  // keeps the popup alive
BOOL DeleteMenu(HMENU menu, UINT position, UINT flags);
// Here the choice between command and position is an argument of its own, not the MF_BYPOSITION
// bit of a flags word.
BOOL GetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFO* info);
BOOL SetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFO* info);
int GetMenuItemCount(HMENU menu);
UINT GetMenuItemID(HMENU menu, int position);
HMENU GetSubMenu(HMENU menu, int position);
UINT GetMenuState(HMENU menu, UINT item, UINT flags);
int GetMenuString(HMENU menu, UINT item, LPSTR text, int size, UINT flags);
int EnableMenuItem(HMENU menu, UINT item, UINT flags);  // the old state, -1: no such item
DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags);
BOOL SetMenuDefaultItem(HMENU menu, UINT item, UINT byPosition);
BOOL GetMenuItemRect(HWND window, HMENU menu, UINT position, RECT* area);

HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);
BOOL DrawMenuBar(HWND window);
HMENU GetSystemMenu(HWND window, BOOL revert);

struct TPMPARAMS {
  UINT cbSize;
  RECT rcExclude;
};
// The chosen command with TPM_RETURNCMD, else nonzero; the command is then posted to `owner`.
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner,
                    const RECT* ignored);
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* params);
BOOL EndMenu();
inline constexpr UINT TPM_LEFTBUTTON = 0x0;
inline constexpr UINT TPM_RIGHTBUTTON = 0x2;
inline constexpr UINT TPM_LEFTALIGN = 0x0;
inline constexpr UINT TPM_CENTERALIGN = 0x4;
inline constexpr UINT TPM_RIGHTALIGN = 0x8;
inline constexpr UINT TPM_VCENTERALIGN = 0x10;
inline constexpr UINT TPM_BOTTOMALIGN = 0x20;
inline constexpr UINT TPM_VERTICAL = 0x40;
inline constexpr UINT TPM_NONOTIFY = 0x80;
// The result is then a command number in a BOOL, for example 300, so compare it with zero and not
// with TRUE.
inline constexpr UINT TPM_RETURNCMD = 0x100;
inline constexpr UINT TPM_RECURSE = 0x1;

// fVirt combines the bits below: Ctrl+Shift with a virtual key is FVIRTKEY | FSHIFT | FCONTROL = 1
// + 4 + 8 = 13. Without FVIRTKEY, key is a character code.
struct ACCEL {
  BYTE fVirt;
  WORD key;
  WORD cmd;
};
inline constexpr BYTE FVIRTKEY = 1;
inline constexpr BYTE FSHIFT = 4;
inline constexpr BYTE FCONTROL = 8;
inline constexpr BYTE FALT = 16;
HACCEL LoadAccelerators(HINSTANCE module, LPCSTR name);
HACCEL CreateAcceleratorTable(const ACCEL* entries, int count);
BOOL DestroyAcceleratorTable(HACCEL table);
// Belongs in the message loop before TranslateMessage and DispatchMessage; nonzero means the
// message has been used up and must not be dispatched as well.
int TranslateAccelerator(HWND window, HACCEL table, MSG* message);
