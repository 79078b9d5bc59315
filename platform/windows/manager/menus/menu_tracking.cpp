/*
 * Starts menu sessions for a window's bar, its system menu and the Win32 popup calls, and turns
 * their results into messages. A chosen command is posted rather than sent, so the program handles
 * it from its queue after the popups are closed. EndMenu and GetMenuItemRect reach a running
 * session through MenuSession::current().
 */
#include "platform/windows/manager/host/tray_menu.h"
#include "platform/windows/manager/menus/menu_bar.h"
#include "platform/windows/manager/menus/menu_session.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {

// The system commands that make sense for the window as it is.
void updateSystemMenu(HWND window, HMENU menu) {
  const DWORD style = static_cast<DWORD>(GetWindowLong(window, GWL_STYLE));
  const bool small = style & WS_MINIMIZE, large = style & WS_MAXIMIZE;
  // With both boxes in its style, a minimized window is left with Restore and Maximize, a
  // maximized one with Restore and Minimize.
  const std::pair<UINT, bool> commands[] = {{SC_RESTORE, small || large},
                                            {SC_MOVE, !large && !small},
                                            {SC_SIZE, !large && !small && (style & WS_THICKFRAME)},
                                            {SC_MINIMIZE, !small && (style & WS_MINIMIZEBOX)},
                                            {SC_MAXIMIZE, !large && (style & WS_MAXIMIZEBOX)}};
  for (const auto& [command, possible] : commands)
    EnableMenuItem(menu, command, possible ? MF_ENABLED : MF_GRAYED);
}

void finish(HWND window, const MenuSession::Result& result, LPARAM place) {
  if (result.chosen)
    PostMessage(window, result.system ? WM_SYSCOMMAND : WM_COMMAND, result.command, place);
}

}  // namespace

void trackMenuBar(HWND window, POINT screen) {
  if (GetMenu(window)) finish(window, MenuSession(window, 0).trackBar(screen), 0);
}

void openMenuByKey(HWND window, char key) {
  // A space opens the system menu even when the window has a bar. Other keys do nothing without
  // one.
  if (key == ' ' || !GetMenu(window)) {
    if (key == ' ') openSystemMenu(window);
    return;
  }
  finish(window, MenuSession(window, 0).trackBarByKey(key), 0);
}

void openSystemMenu(HWND window) {
  RECT area;
  GetWindowRect(window, &area);
  openSystemMenuAt(window,
                   {area.left + GetSystemMetrics(SM_CXFRAME),
                    area.top + GetSystemMetrics(SM_CYFRAME) + GetSystemMetrics(SM_CYCAPTION)});
}

void openSystemMenuAt(HWND window, POINT screen) {
  if (!(GetWindowLong(window, GWL_STYLE) & static_cast<LONG>(WS_SYSMENU))) return;
  const HMENU menu = GetSystemMenu(window, FALSE);
  // Done before the session starts, so the program can still change the items when WM_INITMENU
  // arrives.
  updateSystemMenu(window, menu);
  const MenuSession::Result result = MenuSession(window, 0).trackPopup(menu, screen, nullptr, true);
  finish(window, result, MAKELPARAM(screen.x, screen.y));
}

}  // namespace platform

using namespace platform;

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* params) {
  const WindowPointer record = findWindow(owner);
  if (!record || !IsMenu(menu)) {
    SetLastError(record ? ERROR_INVALID_MENU_HANDLE : ERROR_INVALID_WINDOW_HANDLE);
    return FALSE;
  }
  // While a menu is open on this thread, another may open only with TPM_RECURSE.
  if (MenuSession::current() && !(flags & TPM_RECURSE)) return FALSE;
  const RECT* exclude = params ? &params->rcExclude : nullptr;
  MenuSession::Result result;
  // During a tray menu request no session runs. The request supplies the command, and 0 stands for
  // no choice.
  if (TrayMenuRequest* const host = TrayMenuRequest::current()) {
    result.command = host->answer(menu);
    result.chosen = result.command != 0;
  } else {
    result = MenuSession(owner, flags).trackPopup(menu, {x, y}, exclude, false);
  }
  // The caller gets the command itself and no message is posted; 0 means that nothing was chosen.
  // Without this flag the result is TRUE even when the menu was left without a choice.
  if (flags & TPM_RETURNCMD) return result.chosen ? static_cast<BOOL>(result.command) : 0;
  if (result.chosen && !(flags & TPM_NONOTIFY))
    PostMessage(owner, WM_COMMAND, MAKEWPARAM(static_cast<int>(result.command), 0), 0);
  return TRUE;
}
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
  return TrackPopupMenuEx(menu, flags, x, y, owner, nullptr);
}

BOOL EndMenu() {
  if (!MenuSession::current()) return FALSE;
  // Only asks for the end: the popups close when control is back in the session's loop.
  MenuSession::current()->stop();
  return TRUE;
}

BOOL GetMenuItemRect(HWND window, HMENU menu, UINT position, RECT* area) {
  // Open popups are asked first, then the window's bar. Both give screen coordinates.
  if (MenuSession::current() && MenuSession::current()->itemRect(menu, position, *area))
    return TRUE;
  if (!window || GetMenu(window) != menu) return FALSE;
  const RECT bar = menuBarPlace(window);
  const std::vector<RECT> items = menuBarItems(window, menu, widthOf(bar));
  if (position >= items.size()) return FALSE;
  *area = items[position];
  OffsetRect(area, bar.left, bar.top);
  return TRUE;
}
