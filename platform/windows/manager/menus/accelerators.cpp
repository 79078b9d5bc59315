// Accelerator tables: keys that are commands.
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menu_data.h"
#include "platform/windows/manager/state.h"

using namespace platform;

namespace {

struct AcceleratorTable : KernelObject {
  std::vector<ACCEL> entries;
};

// Entries with FVIRTKEY match key-down messages, and Shift, Ctrl and Alt must each be exactly as
// the entry says: one for Ctrl+S doesn't fit Ctrl+Shift+S. Other entries match characters, where
// only Alt is compared.
bool fits(const ACCEL& entry, const MSG& message) {
  const bool alt = message.message == WM_SYSKEYDOWN || message.message == WM_SYSCHAR;
  if (!(entry.fVirt & FVIRTKEY)) {
    if (message.message != WM_CHAR && message.message != WM_SYSCHAR) return false;
    return entry.key == message.wParam && alt == ((entry.fVirt & FALT) != 0);
  }
  if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return false;
  const auto held = [](int key) { return GetKeyState(key) < 0; };
  return entry.key == message.wParam && held(VK_SHIFT) == ((entry.fVirt & FSHIFT) != 0) &&
         held(VK_CONTROL) == ((entry.fVirt & FCONTROL) != 0) &&
         held(VK_MENU) == ((entry.fVirt & FALT) != 0);
}

// The popup that holds a command, so that the program can bring its state up to date first.
HMENU popupWith(HMENU menu, UINT command, int& position, int depth = 0) {
  // Ends the search in a menu that contains itself.
  if (depth > 16) return nullptr;
  const std::vector<MenuItem> items = itemsOf(menu);
  for (size_t i = 0; i < items.size(); ++i) {
    if (!items[i].popup && items[i].id == command) return menu;
    if (!items[i].popup) continue;
    if (const HMENU found = popupWith(items[i].popup, command, position, depth + 1)) {
      // Only the outermost call sets it, so the position is that of the top-level item, however
      // deep the command was found.
      if (depth == 0) position = static_cast<int>(i);
      return found;
    }
  }
  return nullptr;
}

// Looks for the command in the menu bar, then in the system menu, which decides between WM_COMMAND
// and WM_SYSCOMMAND. A command in neither is sent as WM_COMMAND without any menu messages.
void run(HWND window, UINT command) {
  if (!IsWindowEnabled(window)) return;
  const HMENU systemMenu = GetSystemMenu(window, FALSE);
  int position = 0;
  const HMENU bar = GetMenu(window);
  for (const bool system : {false, true}) {
    const HMENU menu = system ? systemMenu : bar;
    const HMENU popup = menu ? popupWith(menu, command, position) : HMENU();
    if (!popup) continue;
    SendMessage(window, WM_INITMENU, menu.number(), 0);
    if (popup != menu || system)
      SendMessage(window, WM_INITMENUPOPUP, popup.number(), MAKELPARAM(position, system));
    // Read only after the messages above, in which the program may have enabled or greyed the
    // item.
    if (GetMenuState(menu, command, MF_BYCOMMAND) & (MF_GRAYED | MF_DISABLED)) return;
    SendMessage(window, system ? WM_SYSCOMMAND : WM_COMMAND,
                system ? command : MAKEWPARAM(static_cast<int>(command), 1), 0);
    return;
  }
  // The 1 in the high word marks an accelerator: command 100 arrives as 0x10064.
  SendMessage(window, WM_COMMAND, MAKEWPARAM(static_cast<int>(command), 1), 0);
}

}  // namespace

HACCEL CreateAcceleratorTable(const ACCEL* entries, int count) {
  // An empty table is never made, so LoadAccelerators() returns null too when the template yields
  // no entries.
  if (!entries || count <= 0) return nullptr;
  auto table = std::make_shared<AcceleratorTable>();
  table->entries.assign(entries, entries + count);
  return HACCEL(addObject(std::move(table)));
}
HACCEL LoadAccelerators(HINSTANCE module, LPCSTR name) {
  std::vector<ACCEL> entries;
  for (const AcceleratorTemplate& each : loadAcceleratorTemplate(module, ResourceName(name)))
    entries.push_back({each.flags, each.key, each.command});
  return CreateAcceleratorTable(entries.data(), static_cast<int>(entries.size()));
}
BOOL DestroyAcceleratorTable(HACCEL table) {
  // The typed lookup comes first, so a handle to another kind of object is not removed.
  return findObject<AcceleratorTable>(table) && removeObject(table);
}

// The first entry that fits wins. The result is 1 even if run() sent nothing because the window is
// disabled or the item greyed, so the caller won't treat the key as ordinary input.
int TranslateAccelerator(HWND window, HACCEL table, MSG* message) {
  if (!message || message->message < WM_KEYFIRST || message->message > WM_KEYLAST) return 0;
  const auto found = findObject<AcceleratorTable>(table);
  if (!found || !IsWindow(window)) return 0;
  for (const ACCEL& entry : found->entries)
    if (fits(entry, *message)) {
      run(window, entry.cmd);
      return 1;
    }
  return 0;
}
