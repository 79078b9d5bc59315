/*
 * Moves a page's window into a topmost popup that covers its monitor, and later puts it back at
 * its old place. The popup is found again through the page's parent, so that link alone tells
 * whether a page fills the screen. A page whose old parent has gone can't return and ends with the
 * popup.
 */
#include "platform/html/control/full_screen.h"

#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/keyboard.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/gdi.h"

namespace platform::html {

namespace {

class ScreenWindow {
 public:
  explicit ScreenWindow(HWND window) : window_(window) {}

  void take(HWND page, const std::string& hint) {
    page_ = page;
    home_ = GetParent(page);
    GetWindowRect(page, &place_);
    // From screen to the parent's own coordinates, which SetWindowPos() needs on the way back.
    // With the parent's client area at (100, 150), a page at (110, 180) is kept as (10, 30). This
    // must come before SetParent(), after which the parent is the popup.
    MapWindowPoints(HWND(), home_, reinterpret_cast<POINT*>(&place_), 2);
    RECT screen;
    GetClientRect(window_, &screen);
    SetParent(page, window_);
    SetWindowLong(page, GWL_STYLE, GetWindowLong(page, GWL_STYLE) | WS_CLIPSIBLINGS);  // the hint
    SetWindowPos(page, HWND_TOP, 0, 0, screen.right, screen.bottom, SWP_SHOWWINDOW);
    constexpr int width = 420, height = 26;
    hint_ = CreateWindowEx(
        0, "Static", hint.c_str(), WS_CHILD | WS_VISIBLE | WS_BORDER | SS_CENTER | SS_CENTERIMAGE,
        (screen.right - width) / 2, height, width, height, window_, HMENU(), HINSTANCE(), nullptr);
    SendMessage(hint_, WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number(), 0);
    SetWindowPos(hint_, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    // The timer goes on after the hint has gone: each later tick looks whether the old parent
    // still exists.
    SetTimer(window_, 1, hintTime, nullptr);
    SetFocus(page);
  }

  void giveBack() {
    const HWND page = std::exchange(page_, HWND());
    if (IsWindow(home_)) {
      // The page must leave the popup before DestroyWindow() below, which destroys child windows
      // too.
      SetParent(page, home_);
      SetWindowPos(page, HWND_TOP, place_.left, place_.top, place_.right - place_.left,
                   place_.bottom - place_.top, SWP_SHOWWINDOW);
      SetFocus(page);
    }
    DestroyWindow(window_);
  }

  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
      case WM_SETFOCUS:
        SetFocus(page_);
        return 0;
      case WM_CLOSE:  // the page leaves the screen as if the person had told it
        // Destroying the popup here would take the page with it, so it stays until giveBack() or
        // the timer ends it.
        for (const UINT key : {WM_KEYDOWN, WM_KEYUP}) SendMessage(page_, key, VK_ESCAPE, 0);
        return 0;
      case WM_TIMER:
        if (hint_) DestroyWindow(std::exchange(hint_, HWND()));
        if (!IsWindow(home_)) DestroyWindow(window_);
        return 0;
      default:
        return DefWindowProc(window_, message, wParam, lParam);
    }
  }

 private:
  static constexpr UINT hintTime = 4000;

  const HWND window_;
  HWND page_, home_, hint_;
  RECT place_{};
};

std::shared_ptr<ScreenWindow> around(HWND page) {
  return ControlTable<ScreenWindow>::instance().find(GetParent(page));
}

}  // namespace

void fillScreen(HWND page, const std::string& hint) {
  static constexpr char name[] = "QuorvantaFullScreen";
  static std::once_flag registered;
  std::call_once(registered, [] { registerControl<ScreenWindow>(name); });
  // A page that already fills the screen keeps its popup and its first hint.
  if (around(page)) return;
  MONITORINFO monitor{sizeof monitor, {}, {}, 0};
  GetMonitorInfo(MonitorFromWindow(page, MONITOR_DEFAULTTOPRIMARY), &monitor);
  const RECT& area = monitor.rcMonitor;
  // The page's root window owns the popup, so the popup goes when that window is destroyed.
  const HWND window =
      CreateWindowEx(WS_EX_TOPMOST, name, "", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, area.left,
                     area.top, area.right - area.left, area.bottom - area.top,
                     GetAncestor(page, GA_ROOT), HMENU(), HINSTANCE(), nullptr);
  if (const auto screen = ControlTable<ScreenWindow>::instance().find(window))
    screen->take(page, hint);
}

void leaveScreen(HWND page) {
  if (const auto screen = around(page)) screen->giveBack();
}

}  // namespace platform::html
