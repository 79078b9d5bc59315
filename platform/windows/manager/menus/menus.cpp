/*
 * Keeps the contents of menus and implements the Win32 calls that build, change, query and destroy
 * them, then ties menus to windows. Most calls take menuLock(), resolve a handle and a position or
 * command to a Place, and work on the item there. A Place holds an index, so it is good only until
 * the list changes or the lock is released. The holders count of a popup follows the items that
 * refer to it and decides when it is destroyed along with them.
 */
#include "platform/windows/manager/menus/menus.h"

#include "platform/kernel/characters.h"
#include "platform/kernel/system.h"
#include "platform/windows/manager/menus/menu_bar.h"
#include "platform/windows/manager/menus/menu_data.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

std::recursive_mutex& menuLock() {
  // Allocated and not freed, so the lock still exists for code that runs while the program ends.
  // It is recursive because calls nest: DestroyMenu calls itself, and GetMenuState calls
  // GetMenuItemCount.
  static std::recursive_mutex& lock = *new std::recursive_mutex;
  return lock;
}

std::shared_ptr<Menu> findMenu(HMENU menu) {
  auto found = findObject<Menu>(menu);
  if (!found) SetLastError(ERROR_INVALID_MENU_HANDLE);
  return found;
}

std::vector<MenuItem> itemsOf(HMENU menu) {
  std::lock_guard guard(menuLock());
  const auto found = findMenu(menu);
  return found ? found->items : std::vector<MenuItem>();
}

std::string withoutPrefix(const std::string& text) {
  std::string plain;
  // "Save && E&xit\tAlt+X" becomes "Save & Exit". An "&" at the very end has nothing to mark and
  // stays.
  for (size_t i = 0; i < text.size() && text[i] != '\t'; ++i) {
    if (text[i] == '&' && i + 1 < text.size()) ++i;
    plain += text[i];
  }
  return plain;
}

std::string letterAt(const std::string& text, std::size_t position) {
  return text.substr(position, nextCharacter(text, position) - position);
}

std::string mnemonicOf(const std::string& text) {
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    if (text[i] != '&') continue;
    // A doubled "&" is a plain character and is skipped as a pair, so "Save && E&xit" gives "x".
    if (text[i + 1] != '&') return lowerCase(letterAt(text, i + 1));
    ++i;
  }
  return {};
}

namespace {

struct Place {
  std::shared_ptr<Menu> menu;
  size_t index = 0;
  explicit operator bool() const { return menu != nullptr; }
  MenuItem& item() const { return menu->items[index]; }
};

// Looks through the commands of this menu, then through its submenus in depth, and last for popups
// by their number. The result may thus lie in a submenu of the menu asked. The depth limit ends
// the search in a menu that contains itself.
Place findCommand(const std::shared_ptr<Menu>& menu, UINT id, int depth = 0) {
  if (!menu || depth > 16) return {};
  for (size_t i = 0; i < menu->items.size(); ++i)
    if (!menu->items[i].popup && menu->items[i].id == id) return {menu, i};
  for (const MenuItem& item : menu->items)
    if (item.popup)
      if (const Place found = findCommand(findObject<Menu>(item.popup), id, depth + 1))
        return found;
  // A popup may be meant by its own number.
  for (size_t i = 0; i < menu->items.size(); ++i)
    if (menu->items[i].popup && menu->items[i].id == id) return {menu, i};
  return {};
}

Place findItem(HMENU handle, UINT item, bool byPosition) {
  const auto menu = findMenu(handle);
  if (!menu) return {};
  if (!byPosition) return findCommand(menu, item);
  return item < menu->items.size() ? Place{menu, item} : Place{};
}
// The type of the third argument picks the overload: UINT means MF_ flags, bool a decision already
// made. Callers with a BOOL compare it first, since a plain int would fit both equally well.
Place findItem(HMENU handle, UINT item, UINT flags) {
  return findItem(handle, item, (flags & MF_BYPOSITION) != 0);
}

// Only counts. Whether a popup without holders is destroyed is up to the caller.
void hold(HMENU popup, int change) {
  if (const auto menu = popup ? findObject<Menu>(popup) : nullptr) menu->holders += change;
}

MenuItem makeItem(UINT flags, UINT_PTR item, LPCSTR text) {
  MenuItem made;
  made.type = flags & (MF_SEPARATOR | MF_OWNERDRAW | MF_BITMAP | MF_MENUBREAK | MF_MENUBARBREAK |
                       MFT_RIGHTJUSTIFY);
  made.state = flags & (MF_GRAYED | MF_DISABLED | MF_CHECKED | MF_HILITE | MF_DEFAULT);
  if (flags & MF_POPUP) made.popup = HMENU(item);
  // For a popup this is its handle's number cut to 32 bits, by which findCommand() can find it
  // too.
  made.id = static_cast<UINT>(item);
  // The text argument has three meanings: data of an owner-drawn item, a bitmap handle, or a
  // string. Without any of them the item becomes a separator.
  if (flags & MF_OWNERDRAW)
    made.data = reinterpret_cast<ULONG_PTR>(text);
  else if (flags & MF_BITMAP)
    made.picture = HBITMAP(reinterpret_cast<ULONG_PTR>(text));
  else if (text && !(flags & MF_SEPARATOR))
    made.text = text;
  else
    made.type |= MF_SEPARATOR;
  return made;
}

bool insertItem(HMENU handle, UINT position, bool byPosition, MenuItem item) {
  std::lock_guard guard(menuLock());
  // A command may be found in a submenu, and the new item then goes in front of it there. When
  // nothing is found, it goes to the end of the menu given.
  Place place = findItem(handle, position, byPosition);
  if (!place) {
    place.menu = findMenu(handle);
    if (!place.menu) return false;
    place.index = place.menu->items.size();
  }
  // Counted first, since the item is moved away in the next statement.
  hold(item.popup, 1);
  place.menu->items.insert(place.menu->items.begin() + static_cast<std::ptrdiff_t>(place.index),
                           std::move(item));
  return true;
}

HMENU addMenu(bool popup) {
  auto menu = std::make_shared<Menu>();
  menu->isPopup = popup;
  return HMENU(addObject(std::move(menu)));
}

void fillItem(MenuItem& item, const MENUITEMINFO& info) {
  const UINT mask = info.fMask;
  if (mask & (MIIM_TYPE | MIIM_FTYPE)) item.type = info.fType;
  if (mask & MIIM_TYPE) {
    if (info.fType & MFT_BITMAP) {
      item.picture = HBITMAP(reinterpret_cast<ULONG_PTR>(info.dwTypeData));
    } else if (!(info.fType & (MFT_SEPARATOR | MFT_OWNERDRAW))) {
      item.text = info.dwTypeData ? info.dwTypeData : "";
    }
  }
  if (mask & MIIM_STRING) item.text = info.dwTypeData ? info.dwTypeData : "";
  if (mask & MIIM_STATE) item.state = info.fState;
  if (mask & MIIM_ID) item.id = info.wID;
  if (mask & MIIM_DATA) item.data = info.dwItemData;
  if (mask & MIIM_BITMAP) item.picture = info.hbmpItem;
  if (mask & MIIM_CHECKMARKS) {
    item.checked = info.hbmpChecked;
    item.unchecked = info.hbmpUnchecked;
  }
  if (mask & MIIM_SUBMENU) {
    // The replaced popup only loses a holder. It is not destroyed here, even at zero.
    hold(info.hSubMenu, 1);
    hold(item.popup, -1);
    item.popup = info.hSubMenu;
  }
}

int copyText(const std::string& text, LPSTR buffer, int size) {
  // Without a buffer the answer is the full length, so a caller can ask for the size first.
  if (!buffer || size <= 0) return static_cast<int>(text.size());
  return static_cast<int>(copyToBuffer(text, buffer, static_cast<std::size_t>(size)));
}

HMENU build(const std::vector<MenuItemTemplate>& items, bool popup) {
  const HMENU menu = addMenu(popup);
  for (const MenuItemTemplate& each : items) {
    MenuItem item;
    item.type = each.type;
    item.state = each.state;
    item.id = each.id;
    item.text = each.text;
    // A popup without entries stays a popup. Its own items are built first, and insertItem() then
    // counts this menu as its holder.
    if (each.isPopup || !each.popup.empty())
      item.popup = build(each.popup, true);
    else if (each.text.empty() && !(each.type & MFT_OWNERDRAW))
      item.type |= MFT_SEPARATOR;
    insertItem(menu, 0xFFFFFFFF, true, std::move(item));
  }
  return menu;
}

}  // namespace

}  // namespace platform

using namespace platform;

HMENU CreateMenu() { return addMenu(false); }
HMENU CreatePopupMenu() { return addMenu(true); }
BOOL IsMenu(HMENU menu) { return findObject<Menu>(menu) != nullptr; }

BOOL DestroyMenu(HMENU handle) {
  std::lock_guard guard(menuLock());
  const auto menu = findMenu(handle);
  if (!menu) return FALSE;
  // The handle goes and the list is emptied before the submenus are visited, so a menu that
  // contains itself is not entered twice. A popup hanging in two menus goes from 2 holders to 1
  // and stays; the second destruction brings it to 0 and takes it along.
  removeObject(handle);
  for (const MenuItem& item : std::exchange(menu->items, {})) {
    const auto popup = item.popup ? findObject<Menu>(item.popup) : nullptr;
    if (popup && --popup->holders <= 0) DestroyMenu(item.popup);
  }
  return TRUE;
}

HMENU LoadMenu(HINSTANCE module, LPCSTR name) {
  const auto found = loadMenuTemplate(module, ResourceName(name));
  return found ? build(found->items, false) : HMENU();
}
HMENU LoadMenuIndirect(const MenuTemplate* menuTemplate) {
  return menuTemplate ? build(menuTemplate->items, false) : HMENU();
}

BOOL AppendMenu(HMENU menu, UINT flags, UINT_PTR item, LPCSTR text) {
  // No list reaches this position, so insertItem() appends.
  return insertItem(menu, 0xFFFFFFFF, true, makeItem(flags, item, text));
}
BOOL InsertMenu(HMENU menu, UINT position, UINT flags, UINT_PTR item, LPCSTR text) {
  return insertItem(menu, position, flags & MF_BYPOSITION, makeItem(flags, item, text));
}

BOOL ModifyMenu(HMENU menu, UINT position, UINT flags, UINT_PTR item, LPCSTR text) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  if (!place) return FALSE;
  const HMENU old = place.item().popup;
  MenuItem next = makeItem(flags, item, text);
  // The new popup is counted before the old one is released. If both are the same, its holders go
  // from 1 to 2 and back to 1; the other order would destroy it at 0.
  hold(next.popup, 1);
  place.item() = std::move(next);
  const auto popup = old ? findObject<Menu>(old) : nullptr;
  if (popup && --popup->holders <= 0) DestroyMenu(old);
  return TRUE;
}

BOOL RemoveMenu(HMENU menu, UINT position, UINT flags) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  if (!place) return FALSE;
  // The popup stays alive without a holder, so the program can use it again or destroy it.
  hold(place.item().popup, -1);
  place.menu->items.erase(place.menu->items.begin() + static_cast<std::ptrdiff_t>(place.index));
  return TRUE;
}
BOOL DeleteMenu(HMENU menu, UINT position, UINT flags) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  if (!place) return FALSE;
  // Read before RemoveMenu() erases the item. That call also lowers the count, so here it is only
  // compared.
  const HMENU handle = place.item().popup;
  RemoveMenu(menu, position, flags);
  const auto popup = handle ? findObject<Menu>(handle) : nullptr;
  if (popup && popup->holders <= 0) DestroyMenu(handle);
  return TRUE;
}

BOOL GetMenuItemInfo(HMENU menu, UINT position, BOOL byPosition, MENUITEMINFO* info) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, byPosition != FALSE);
  if (!place) return FALSE;
  const MenuItem& item = place.item();
  const UINT mask = info->fMask;
  if (mask & (MIIM_TYPE | MIIM_FTYPE)) info->fType = item.type;
  if (mask & MIIM_STATE) info->fState = item.state;
  if (mask & MIIM_ID) info->wID = item.id;
  if (mask & MIIM_SUBMENU) info->hSubMenu = item.popup;
  if (mask & MIIM_DATA) info->dwItemData = item.data;
  if (mask & MIIM_BITMAP) info->hbmpItem = item.picture;
  if (mask & MIIM_CHECKMARKS) {
    info->hbmpChecked = item.checked;
    info->hbmpUnchecked = item.unchecked;
  }
  if (mask & (MIIM_TYPE | MIIM_STRING)) {
    // cch is the buffer's size on the way in and the result of copyText() on the way out; with no
    // buffer, that is the length of the text.
    const int copied = copyText(item.text, info->dwTypeData, static_cast<int>(info->cch));
    info->cch = static_cast<UINT>(copied);
  }
  return TRUE;
}
BOOL SetMenuItemInfo(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFO* info) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, byPosition != FALSE);
  if (!place) return FALSE;
  fillItem(place.item(), *info);
  return TRUE;
}

int GetMenuItemCount(HMENU menu) {
  std::lock_guard guard(menuLock());
  const auto found = findMenu(menu);
  return found ? static_cast<int>(found->items.size()) : -1;
}
UINT GetMenuItemID(HMENU menu, int position) {
  std::lock_guard guard(menuLock());
  // A negative position becomes a huge unsigned one and finds nothing.
  const Place place = findItem(menu, static_cast<UINT>(position), true);
  return place && !place.item().popup ? place.item().id : 0xFFFFFFFF;
}
HMENU GetSubMenu(HMENU menu, int position) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, static_cast<UINT>(position), true);
  return place ? place.item().popup : HMENU();
}

UINT GetMenuState(HMENU menu, UINT position, UINT flags) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  if (!place) return 0xFFFFFFFF;
  const MenuItem& item = place.item();
  const UINT state = (item.type & 0xFFFF) | (item.state & 0xFFFF);
  if (!item.popup) return state;
  // For a popup the second byte holds its number of items, so 5 items add 0x500, and only the low
  // byte of the flags is kept.
  return (state & 0xFF) | MF_POPUP | static_cast<UINT>(GetMenuItemCount(item.popup) & 0xFF) << 8;
}
int GetMenuString(HMENU menu, UINT position, LPSTR text, int size, UINT flags) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  // Emptied first, so the buffer holds a valid string even when the item is not found.
  if (text && size > 0) *text = 0;
  return place ? copyText(place.item().text, text, size) : 0;
}

int EnableMenuItem(HMENU menu, UINT position, UINT flags) {
  constexpr UINT bits = MF_GRAYED | MF_DISABLED;
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  if (!place) return -1;
  UINT& state = place.item().state;
  // Returns the bits from before the change; -1 is left for a missing item.
  const int before = static_cast<int>(state & bits);
  state = (state & ~bits) | (flags & bits);
  return before;
}
DWORD CheckMenuItem(HMENU menu, UINT position, UINT flags) {
  std::lock_guard guard(menuLock());
  const Place place = findItem(menu, position, flags);
  if (!place) return 0xFFFFFFFF;
  UINT& state = place.item().state;
  const DWORD before = state & MF_CHECKED;
  state = (state & ~MF_CHECKED) | (flags & MF_CHECKED);
  return before;
}

BOOL SetMenuDefaultItem(HMENU menu, UINT position, UINT byPosition) {
  std::lock_guard guard(menuLock());
  const auto found = findMenu(menu);
  if (!found) return FALSE;
  // Cleared throughout this menu first, so it has one default at most. The position 0xFFFFFFFF
  // stops after the clearing, and a position that is not found leaves no default either.
  for (MenuItem& item : found->items) item.state &= ~MFS_DEFAULT;
  if (position == 0xFFFFFFFF) return TRUE;
  const Place place = findItem(menu, position, byPosition != 0);
  if (place) place.item().state |= MFS_DEFAULT;
  return static_cast<bool>(place);
}

HMENU GetMenu(HWND window) {
  const WindowPointer record = findWindow(window);
  std::lock_guard guard(windowLock());
  // A child window has no menu bar, so its menu field is not given out as one.
  return record && !(record->style & WS_CHILD) ? record->menu : HMENU();
}
BOOL SetMenu(HWND window, HMENU menu) {
  const WindowPointer record = findWindow(window);
  if (!record || (record->style & WS_CHILD)) return FALSE;
  {
    // Held only for the assignment, since redrawing the frame sends messages. The previous menu is
    // not destroyed and remains the caller's to deal with.
    std::lock_guard guard(windowLock());
    record->menu = menu;
  }
  return DrawMenuBar(window);
}
BOOL DrawMenuBar(HWND window) {
  // Nothing moves or changes size; SWP_FRAMECHANGED alone has the frame worked out again, as the
  // bar may have come, gone or changed height.
  return SetWindowPos(window, nullptr, 0, 0, 0, 0,
                      SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

HMENU GetSystemMenu(HWND window, BOOL revert) {
  const WindowPointer record = findWindow(window);
  if (!record) return nullptr;
  HMENU old;
  {
    std::lock_guard guard(windowLock());
    HMENU& menu = screenPart(*record).systemMenu;
    // Built at the first request and kept, so changes made by the program last until it asks to
    // revert.
    if (menu && !revert) return menu;
    if (!revert) {
      menu = CreatePopupMenu();
      constexpr std::pair<UINT, LPCSTR> items[] = {
          {SC_RESTORE, "&Restore"},    {SC_MOVE, "&Move"},         {SC_SIZE, "&Size"},
          {SC_MINIMIZE, "Mi&nimize"},  {SC_MAXIMIZE, "Ma&ximize"}, {0, nullptr},
          {SC_CLOSE, "&Close\tAlt+F4"}};
      // AppendMenu takes menuLock() while windowLock() is held. Code that needs both must take
      // them in this order, or two threads could wait for each other.
      for (const auto& [command, text] : items)
        AppendMenu(menu, text ? MF_STRING : MF_SEPARATOR, command, text);
      SetMenuDefaultItem(menu, SC_CLOSE, FALSE);
      return menu;
    }
    // Reverting only takes the menu out, and the next request builds a fresh one. The old menu is
    // destroyed after the lock is released.
    old = std::exchange(menu, HMENU());
  }
  if (old) DestroyMenu(old);
  return nullptr;
}
