// Windows for the tests: a class whose procedure asks a function of the test first.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/processes/threads.h"
#include "platform/messages/window.h"

// Gives an answer, or nothing for the default procedure.
using Handler = std::function<std::optional<LRESULT>(HWND, UINT, WPARAM, LPARAM)>;

struct Place {
  int x = 0, y = 0, width = 100, height = 50;
};

class TestWindow {
 public:
  explicit TestWindow(Handler handler = {}, DWORD style = WS_POPUP, HWND parent = {},
                      Place place = {}, LPCSTR className = "TestWindow", LPCSTR text = "",
                      int id = 0)
      : handler_(std::move(handler)) {
    WNDCLASS windowClass{};
    windowClass.lpfnWndProc = procedure;
    windowClass.lpszClassName = className;
    windowClass.cbWndExtra = 16;
    RegisterClass(&windowClass);
    handle_ = CreateWindowEx(0, className, text, style, place.x, place.y, place.width, place.height,
                             parent, HMENU(id), {}, this);
  }
  ~TestWindow() {
    if (IsWindow(handle_)) DestroyWindow(handle_);
  }
  TestWindow(const TestWindow&) = delete;
  TestWindow& operator=(const TestWindow&) = delete;
  operator HWND() const { return handle_; }

 private:
  static LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    thread_local std::map<HWND, TestWindow*> windows;
    thread_local TestWindow* creating = nullptr;
    if (message == WM_NCCREATE) {
      creating = static_cast<TestWindow*>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams);
      windows[window] = creating;
    }
    const auto found = windows.find(window);
    TestWindow* const self = found == windows.end() ? nullptr : found->second;
    if (message == WM_NCDESTROY) windows.erase(window);
    if (self && self->handler_)
      if (const auto answer = self->handler_(window, message, wParam, lParam)) return *answer;
    return DefWindowProc(window, message, wParam, lParam);
  }

  Handler handler_;
  HWND handle_;
};

// Handles what is waiting, and goes on until the condition holds.
inline bool pumpUntil(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    MsgWaitForMultipleObjects(0, nullptr, FALSE, 20, QS_ALLINPUT);
    MSG message;
    while (PeekMessage(&message, {}, 0, 0, PM_REMOVE)) DispatchMessage(&message);
  }
  return true;
}
