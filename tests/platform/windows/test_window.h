// A window whose messages a test answers with a function.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/windows/manager/test.h"
#include "platform/windows/windows.h"
#include "tests/support/pictures.h"

// Each message that reaches the object is first recorded and then offered to the handler. A value
// from the handler is the answer; an empty optional passes the message on to DefWindowProc.
class TestWindow {
 public:
  using Handler = std::function<std::optional<LRESULT>(UINT message, WPARAM, LPARAM)>;

  explicit TestWindow(DWORD style, RECT area = {100, 100, 400, 300}, HWND parent = nullptr,
                      Handler handler = {}, DWORD exStyle = 0)
      : handler_(std::move(handler)) {
    // A static local registers the class once, with the first window. Later windows share it and
    // its procedure, which finds the right object through the window's user data.
    static const ATOM kind = [] {
      WNDCLASS windowClass{};
      windowClass.style = CS_DBLCLKS;
      windowClass.lpfnWndProc = procedure;
      windowClass.hbrBackground = HBRUSH(COLOR_WINDOW + 1);
      windowClass.hCursor = LoadCursor(nullptr, IDC_ARROW);
      windowClass.lpszClassName = "TestWindow";
      return RegisterClass(&windowClass);
    }();
    static_cast<void>(kind);
    // Width and height come from the corners: the default {100, 100, 400, 300} gives 300 by 200.
    // Messages already arrive during this call, when handle is not set yet, so a handler must not
    // use it for them.
    handle = CreateWindowEx(exStyle, "TestWindow", "Quorvanta Mail", style, area.left, area.top,
                            area.right - area.left, area.bottom - area.top, parent, nullptr,
                            nullptr, this);
  }
  ~TestWindow() {
    // DestroyWindow sends messages too. The handler goes first, as it may refer to locals of the
    // test that were declared after the window and are gone by now.
    handler_ = {};
    if (IsWindow(handle)) DestroyWindow(handle);
  }
  // The window keeps the address of this object, so a copy would get no messages and would destroy
  // the same window a second time.
  TestWindow(const TestWindow&) = delete;
  TestWindow& operator=(const TestWindow&) = delete;
  operator HWND() const { return handle; }

  int count(UINT message) const {
    return static_cast<int>(std::count_if(messages.begin(), messages.end(), [=](const MSG& each) {
      return each.message == message;
    }));
  }
  // The pointer leads into the vector and may dangle as soon as another message is recorded, so
  // use it before pumping again. It is null if no such message came.
  const MSG* last(UINT message) const {
    for (auto each = messages.rbegin(); each != messages.rend(); ++each)
      if (each->message == message) return &*each;
    return nullptr;
  }

  HWND handle;
  std::vector<MSG> messages;  // all that it got

 private:
  static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // The object's address comes with WM_NCCREATE. Messages before that find no object and go
    // unrecorded to DefWindowProc.
    if (message == WM_NCCREATE)
      SetWindowLongPtr(window, GWLP_USERDATA,
                       reinterpret_cast<LONG_PTR>(
                           reinterpret_cast<const CREATESTRUCT*>(lParam)->lpCreateParams));
    auto* self = reinterpret_cast<TestWindow*>(GetWindowLongPtr(window, GWLP_USERDATA));
    if (self) {
      self->messages.push_back({window, message, wParam, lParam, 0, {}});
      if (self->handler_)
        if (const auto answer = self->handler_(message, wParam, lParam)) return *answer;
    }
    return DefWindowProc(window, message, wParam, lParam);
  }

  Handler handler_;
};

// The point is in screen coordinates, as GetWindowRect gives them.
inline POINT center(HWND window) {
  RECT area{};
  GetWindowRect(window, &area);
  return {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
}

// What shows is what the window and all in it would paint anew.
inline bool isUpToDate(HWND window) {
  // Paints that are still due come first; otherwise the first picture could be out of date merely
  // because nobody had pumped.
  platform::test::pump();
  const QImage before = platform::test::screenshot(window);
  RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
  platform::test::pump();
  return before == platform::test::screenshot(window);
}
