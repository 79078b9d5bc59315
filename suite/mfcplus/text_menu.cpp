#include "suite/mfcplus/text_menu.h"

namespace {

struct Item {
  bool hasText = false;
  CString text;
  HMENU popup;
};

Item itemAt(const CMenu& menu, int position) {
  MENUITEMINFO info{};
  info.cbSize = sizeof info;
  info.fMask = MIIM_TYPE | MIIM_SUBMENU | MIIM_DATA;
  char text[512] = "";
  info.dwTypeData = text;
  info.cch = sizeof text;
  Item item;
  if (!menu.GetMenuItemInfo(static_cast<UINT>(position), &info, TRUE)) return item;
  item.popup = info.hSubMenu;
  if (info.fType & MFT_OWNERDRAW) {
    const auto* const data = reinterpret_cast<const CMenuItemData*>(info.dwItemData);
    item.hasText = data != nullptr;
    if (data) item.text = data->m_strText;
  } else if (!(info.fType & (MFT_SEPARATOR | MFT_BITMAP))) {
    item.hasText = true;
    item.text = text;
  }
  CEMenu::RemoveAmpersand(item.text);
  return item;
}

// -1: none has the text.
int findItem(const CMenu& menu, const char* text, bool popupsOnly) {
  CString wanted = text;
  CEMenu::RemoveAmpersand(wanted);
  const int count = GetMenuItemCount(menu);
  for (int position = 0; position < count; ++position) {
    const Item item = itemAt(menu, position);
    if (item.hasText && (item.popup || !popupsOnly) && item.text.CompareNoCase(wanted) == 0) {
      return position;
    }
  }
  return -1;
}

}  // namespace

CMenuItemData::CMenuItemData(const char* text, UINT id, DWORD data)
    : m_strText(text), m_nID(id), m_dwData(data) {}

CMenu* CEMenu::FindSubMenu(const char* text) {
  const int position = findItem(*this, text, true);
  return position < 0 ? nullptr : GetSubMenu(position);
}

int CEMenu::FindMenuItem(const char* text) { return findItem(*this, text, false); }

int CEMenu::FindMenuItemPos(UINT command) {
  const int count = ::GetMenuItemCount(m_hMenu);
  for (int position = 0; position < count; ++position) {
    if (!::GetSubMenu(m_hMenu, position) && GetMenuItemID(position) == command) return position;
  }
  return -1;
}

void CEMenu::RemoveAmpersand(CString& text) { text.Remove('&'); }
