// Menus whose items are found by their text.
#pragma once

#include "platform/windows/framework/framework.h"

// What the item data of an owner-drawn menu item points to. The menu's owner deletes it.
class EXPORTED CMenuItemData {
 public:
  CMenuItemData(const char* text, UINT id, DWORD data);
  virtual ~CMenuItemData() = default;

  CString m_strText;
  UINT m_nID;
  DWORD m_dwData;
};

// Often attached to another menu's handle for a moment. Letter case and "&" don't count in texts;
// an owner-drawn item has that of its CMenuItemData.
class EXPORTED CEMenu : public CMenu {
 public:
  CEMenu() = default;

  // Lent until the thread is idle; null when no popup has the text.
  CMenu* FindSubMenu(const char* text);
  // Positions in this menu itself, -1 for none.
  int FindMenuItem(const char* text);
  int FindMenuItemPos(UINT command);
  static void RemoveAmpersand(CString& text);
};
