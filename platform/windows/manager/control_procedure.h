// How a window class reaches the object behind each of its windows. A control is an object that
// lives from WM_NCCREATE to WM_NCDESTROY, and longer while its code still runs: what it tells its
// parent may destroy the window.
#pragma once

#include <memory>
#include <mutex>
#include <unordered_map>

#include "platform/messages/messages.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/painting/icons.h"

namespace platform {

template <class Control>
class ControlTable {
 public:
  // Never destroyed: threads may still end their windows while the process leaves.
  static ControlTable& instance() {
    static ControlTable& table = *new ControlTable;
    return table;
  }
  std::shared_ptr<Control> find(HWND window) {
    std::lock_guard guard(lock_);
    const auto found = controls_.find(window);
    return found == controls_.end() ? nullptr : found->second;
  }
  void add(HWND window, std::shared_ptr<Control> control) {
    std::lock_guard guard(lock_);
    controls_[window] = std::move(control);
  }
  void remove(HWND window) {
    std::lock_guard guard(lock_);
    controls_.erase(window);
  }

 private:
  std::mutex lock_;
  std::unordered_map<HWND, std::shared_ptr<Control>> controls_;
};

// Control(HWND) makes one; Control::handle(message, wParam, lParam) answers its messages.
template <class Control>
LRESULT CALLBACK controlProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  auto& table = ControlTable<Control>::instance();
  if (message == WM_NCCREATE) table.add(window, std::make_shared<Control>(window));
  const std::shared_ptr<Control> control = table.find(window);
  if (message == WM_NCDESTROY) table.remove(window);
  return control ? control->handle(message, wParam, lParam)
                 : DefWindowProc(window, message, wParam, lParam);
}

// Numbers of the system's. Classes are made while libraries load, when IDC_ARROW may not be set
// yet.
enum class ControlCursor : int { arrow = 32512, beam = 32513 };

// Makes a class known to all modules of the process.
void registerControlClass(LPCSTR name, WNDPROC procedure, UINT classStyle, ControlCursor cursor);
template <class Control>
void registerControl(LPCSTR name, UINT classStyle = CS_DBLCLKS,
                     ControlCursor cursor = ControlCursor::arrow) {
  registerControlClass(name, controlProcedure<Control>, classStyle, cursor);
}

// For WM_PAINT and WM_PRINTCLIENT: has draw(context, area) fill what is wanted.
template <class Draw>
LRESULT drawControl(HWND window, UINT message, WPARAM wParam, const Draw& draw) {
  if (message == WM_PRINTCLIENT) {
    RECT area;
    GetClientRect(window, &area);
    draw(HDC(wParam), area);
    return 0;
  }
  PAINTSTRUCT paint;
  BeginPaint(window, &paint);
  draw(paint.hdc, paint.rcPaint);
  EndPaint(window, &paint);
  return 0;
}

inline POINT pointOf(LPARAM lParam) {
  return {static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam))),
          static_cast<SHORT>(HIWORD(static_cast<DWORD>(lParam)))};
}

}  // namespace platform
