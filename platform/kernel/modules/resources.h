// Resources of a module, as the resource compiler (tools/rescompile) laid them down. The typed
// readers give parsed records; the classic calls give raw data. Numbers and names both work.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "platform/kernel/types.h"

// A resource's name or type: a number or a text (matched without case).
namespace platform {

class ResourceName {
 public:
  ResourceName(int number) : value_(number) {}
  ResourceName(LPCSTR nameOrNumber);  // accepts MAKEINTRESOURCE
  bool isNumber() const { return std::holds_alternative<int>(value_); }
  int number() const { return isNumber() ? std::get<int>(value_) : 0; }
  std::string text() const { return isNumber() ? std::string() : std::get<std::string>(value_); }

 private:
  std::variant<int, std::string> value_;
};

struct DialogItem {
  DWORD style = 0;
  DWORD exStyle = 0;
  DWORD helpId = 0;
  int x = 0, y = 0, width = 0, height = 0;  // dialog units
  int id = 0;
  std::string className;  // "Button", "Edit", "SysListView32" …
  std::string text;
  int textResource = 0;  // icon or bitmap number of a picture control, 0: use text
  std::vector<BYTE> creationData;
};

struct DialogTemplate {
  DWORD style = 0;
  DWORD exStyle = 0;
  DWORD helpId = 0;
  int x = 0, y = 0, width = 0, height = 0;
  std::string caption;
  std::string className;
  int menu = 0;
  std::string fontName;
  int fontSize = 0;
  std::vector<DialogItem> items;
};

struct MenuItemTemplate {
  std::string text;  // with "&" and "\t"; empty for a separator
  UINT id = 0;
  UINT type = 0;                        // MFT_*
  UINT state = 0;                       // MFS_*
  std::vector<MenuItemTemplate> popup;  // not empty, or isPopup: a submenu
  bool isPopup = false;
};
struct MenuTemplate {
  std::vector<MenuItemTemplate> items;
};

struct AcceleratorTemplate {
  BYTE flags = 0;  // FVIRTKEY 1, FSHIFT 4, FCONTROL 8, FALT 16
  WORD key = 0;
  WORD command = 0;
};

// Each looks in the module first; an unknown number gives an empty result and sets the error.
std::shared_ptr<const DialogTemplate> loadDialogTemplate(HMODULE module, const ResourceName& name);
std::shared_ptr<const MenuTemplate> loadMenuTemplate(HMODULE module, const ResourceName& name);
std::vector<AcceleratorTemplate> loadAcceleratorTemplate(HMODULE module, const ResourceName& name);
// The bytes of the whole source file: a .bmp, .ico, .cur, .gif, .jpg, .wav … as it was.
std::span<const BYTE> loadResourceFile(HMODULE module, const ResourceName& type,
                                       const ResourceName& name);
bool loadResourceString(HMODULE module, UINT id, std::string& text);
// All names of one type in the order that an icon's index counts: texts first, then numbers.
std::vector<ResourceName> resourceNames(HMODULE module, const ResourceName& type);

}  // namespace platform

LPCSTR const RT_CURSOR = MAKEINTRESOURCE(1);
LPCSTR const RT_BITMAP = MAKEINTRESOURCE(2);
LPCSTR const RT_ICON = MAKEINTRESOURCE(3);
LPCSTR const RT_MENU = MAKEINTRESOURCE(4);
LPCSTR const RT_DIALOG = MAKEINTRESOURCE(5);
LPCSTR const RT_STRING = MAKEINTRESOURCE(6);
LPCSTR const RT_ACCELERATOR = MAKEINTRESOURCE(9);
LPCSTR const RT_RCDATA = MAKEINTRESOURCE(10);
LPCSTR const RT_GROUP_CURSOR = MAKEINTRESOURCE(12);
LPCSTR const RT_GROUP_ICON = MAKEINTRESOURCE(14);
LPCSTR const RT_VERSION = MAKEINTRESOURCE(16);
LPCSTR const RT_HTML = MAKEINTRESOURCE(23);

// The module null stands for the program. Group types (14, 12) and plain ones (3, 1) find the same
// file; a bitmap begins with its BITMAPINFOHEADER, without the file's head. What was found stays
// readable until its module is freed.
HRSRC FindResource(HMODULE module, LPCSTR name, LPCSTR type);
HGLOBAL LoadResource(HMODULE module, HRSRC resource);
LPVOID LockResource(HGLOBAL data);
DWORD SizeofResource(HMODULE module, HRSRC resource);
// The length without the closing zero; a longer text is cut to the buffer.
int LoadString(HINSTANCE module, UINT id, LPSTR buffer, int size);
