// A menu, which goes with the object unless it is detached.
#pragma once

#include "platform/classlib/object.h"
#include "platform/classlib/string.h"
#include "platform/windows/framework/gdi_objects.h"

// Holds one menu handle and passes work on it to the system's menu functions. A handle comes in
// through Attach, whether created, loaded or built from a template, and later calls read it from
// m_hMenu. Overloads turn a popup or a bitmap into the item or text argument that the system call
// expects. Detach gives the handle up, and the destructor destroys whatever is still held.
class CWnd;

class CMenu : public CObject {
  DECLARE_DYNCREATE(CMenu)
 public:
  CMenu() = default;
  ~CMenu() override { DestroyMenu(); }
  CMenu(const CMenu&) = delete;
  CMenu& operator=(const CMenu&) = delete;

  static CMenu* FromHandle(HMENU menu);  // lent until the thread is idle
  // There is no way back from a handle to the CMenu that owns it, so the answer is null even for
  // an attached menu.
  static CMenu* FromHandlePermanent(HMENU) { return nullptr; }
  operator HMENU() const { return m_hMenu; }
  BOOL Attach(HMENU menu);
  HMENU Detach() { return std::exchange(m_hMenu, HMENU()); }
  // Detach empties the member before the system call, so a later call, or the destructor, finds
  // nothing and can't destroy the menu twice. FALSE when no menu is held.
  BOOL DestroyMenu() { return m_hMenu && ::DestroyMenu(Detach()); }

  BOOL CreateMenu() { return Attach(::CreateMenu()); }
  BOOL CreatePopupMenu() { return Attach(::CreatePopupMenu()); }
  BOOL LoadMenu(LPCSTR name);  // along the chain of modules
  BOOL LoadMenu(UINT id) { return LoadMenu(MAKEINTRESOURCE(static_cast<int>(id))); }
  BOOL LoadMenuIndirect(const platform::MenuTemplate* menuTemplate) {
    return Attach(::LoadMenuIndirect(menuTemplate));
  }

  BOOL AppendMenu(UINT flags, UINT_PTR item = 0, LPCSTR text = nullptr) {
    return ::AppendMenu(m_hMenu, flags, item, text);
  }
  // The popup's handle travels in the item argument, and MF_POPUP tells the system to read it so.
  // In Win32 the popup is then destroyed with this menu, so a CMenu that made it has to Detach it.
  BOOL AppendMenu(UINT flags, HMENU popup, LPCSTR text) {
    return ::AppendMenu(m_hMenu, flags | MF_POPUP, popup.number(), text);
  }
  BOOL AppendMenu(UINT flags, UINT_PTR item, const CBitmap* bitmap) {
    return ::AppendMenu(m_hMenu, flags | MF_BITMAP, item, asText(bitmap));
  }
  BOOL InsertMenu(UINT position, UINT flags, UINT_PTR item = 0, LPCSTR text = nullptr) {
    return ::InsertMenu(m_hMenu, position, flags, item, text);
  }
  BOOL InsertMenu(UINT position, UINT flags, HMENU popup, LPCSTR text) {
    return ::InsertMenu(m_hMenu, position, flags | MF_POPUP, popup.number(), text);
  }
  BOOL InsertMenu(UINT position, UINT flags, UINT_PTR item, const CBitmap* bitmap) {
    return ::InsertMenu(m_hMenu, position, flags | MF_BITMAP, item, asText(bitmap));
  }
  BOOL ModifyMenu(UINT position, UINT flags, UINT_PTR item = 0, LPCSTR text = nullptr) {
    return ::ModifyMenu(m_hMenu, position, flags, item, text);
  }
  BOOL ModifyMenu(UINT position, UINT flags, UINT_PTR item, const CBitmap* bitmap) {
    return ::ModifyMenu(m_hMenu, position, flags | MF_BITMAP, item, asText(bitmap));
  }
  BOOL RemoveMenu(UINT position, UINT flags) { return ::RemoveMenu(m_hMenu, position, flags); }
  BOOL DeleteMenu(UINT position, UINT flags) { return ::DeleteMenu(m_hMenu, position, flags); }
  BOOL GetMenuItemInfo(UINT item, MENUITEMINFO* info, BOOL byPosition = FALSE) const {
    return ::GetMenuItemInfo(m_hMenu, item, byPosition, info);
  }
  BOOL SetMenuItemInfo(UINT item, const MENUITEMINFO* info, BOOL byPosition = FALSE) {
    return ::SetMenuItemInfo(m_hMenu, item, byPosition, info);
  }

  // An answer of -1 becomes 4294967295 here, so test for it before using the count as a loop's
  // limit.
  UINT GetMenuItemCount() const {
    return static_cast<UINT>(::GetMenuItemCount(m_hMenu));  // all bits: no menu
  }
  UINT GetMenuItemID(int position) const { return ::GetMenuItemID(m_hMenu, position); }
  CMenu* GetSubMenu(int position) const { return FromHandle(::GetSubMenu(m_hMenu, position)); }
  UINT GetMenuState(UINT item, UINT flags) const { return ::GetMenuState(m_hMenu, item, flags); }
  int GetMenuString(UINT item, LPSTR text, int size, UINT flags) const {
    return ::GetMenuString(m_hMenu, item, text, size, flags);
  }
  int GetMenuString(UINT item, CString& text, UINT flags) const;
  UINT EnableMenuItem(UINT item, UINT flags) {
    return static_cast<UINT>(::EnableMenuItem(m_hMenu, item, flags));
  }
  UINT CheckMenuItem(UINT item, UINT flags) { return ::CheckMenuItem(m_hMenu, item, flags); }
  BOOL SetDefaultItem(UINT item, BOOL byPosition = FALSE) {
    return ::SetMenuDefaultItem(m_hMenu, item, static_cast<UINT>(byPosition));
  }
  BOOL TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, LPCRECT ignored = nullptr);

  // For items that this menu's program draws.
  virtual void DrawItem(DRAWITEMSTRUCT* item);
  virtual void MeasureItem(MEASUREITEMSTRUCT* item);

  HMENU m_hMenu;

 private:
  // MF_BITMAP items carry the bitmap's handle where the text pointer would be. The bitmap is
  // dereferenced, so it must not be null, and it has to outlive the menu's use of it.
  static LPCSTR asText(const CBitmap* bitmap) {
    return reinterpret_cast<LPCSTR>(static_cast<UINT_PTR>(HBITMAP(*bitmap).number()));
  }
};
