// What menus are behind their handles. A popup may hang in several menus; it goes with the last
// one that is destroyed.
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "platform/kernel/processes/objects.h"
#include "platform/windows/manager/menus/menus.h"

namespace platform {

struct MenuItem {
  UINT type = 0;   // MFT_*
  UINT state = 0;  // MFS_*
  UINT id = 0;
  HMENU popup;
  std::string text;
  HBITMAP picture;
  HBITMAP checked;
  HBITMAP unchecked;
  ULONG_PTR data = 0;

  bool isSeparator() const { return type & MFT_SEPARATOR; }
  bool isOwnerDrawn() const { return type & MFT_OWNERDRAW; }
  bool isDisabled() const { return state & (MF_GRAYED | MF_DISABLED); }
};

struct Menu : KernelObject {
  std::vector<MenuItem> items;
  bool isPopup = false;
  int holders = 0;  // menus that this popup hangs in
  DWORD helpId = 0;
};

// Guards all menus. No message is sent while it is held.
std::recursive_mutex& menuLock();
std::shared_ptr<Menu> findMenu(HMENU menu);
std::vector<MenuItem> itemsOf(HMENU menu);  // a copy; empty for an unknown menu

HFONT menuFont();
HFONT menuFontBold();
std::string withoutPrefix(const std::string& text);  // no "&", nothing after the tab
std::string letterAt(const std::string& text, std::size_t position);
std::string mnemonicOf(const std::string& text);  // lower case; empty: none

}  // namespace platform
