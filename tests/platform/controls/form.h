// A window with one control, what a person does with it, and the codes that it tells its parent.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/windows/manager/state.h"
#include "tests/platform/windows/test_window.h"

namespace test = platform::test;
using platform::windowText;

// The window's handler captures this, so a Form must stay where it was made and not be copied or
// moved.
struct Form {
  explicit Form(LPCSTR kind, DWORD style, int width = 200, int height = 22, LPCSTR text = "",
                TestWindow::Handler handler = {})
      : answer(std::move(handler)),
        window(WS_POPUP | WS_VISIBLE, {100, 100, 500, 400}, nullptr,
               [this](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                 // 7 is the id that the control gets below. The cast to SHORT keeps codes below
                 // zero negative. The message then goes to the test's own handler too.
                 if (message == WM_COMMAND && LOWORD(wParam) == 7)
                   codes.push_back(static_cast<SHORT>(HIWORD(wParam)));
                 return answer ? answer(message, wParam, lParam) : std::nullopt;
               }) {
    control = CreateWindowEx(edgeOf(kind), kind, text, WS_CHILD | WS_VISIBLE | style, 10, 10, width,
                             height, window, HMENU(7), nullptr, nullptr);
    SendMessage(control, WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number(), TRUE);
    SetFocus(control);
    test::pump();
    // Drops the codes that creation, font and focus caused, so tests see just what they do
    // themselves.
    codes.clear();
  }
  static DWORD edgeOf(const std::string& kind) {
    return kind.starts_with("Combo") ? 0 : WS_EX_CLIENTEDGE;
  }

  LRESULT send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessage(control, message, wParam, lParam);
  }
  LRESULT send(UINT message, WPARAM wParam, const char* text) {
    return send(message, wParam, reinterpret_cast<LPARAM>(text));
  }
  std::pair<int, int> selection() {
    DWORD from = 0, to = 0;
    // Both ends come back through the pointers, not in the result.
    send(0xB0, reinterpret_cast<WPARAM>(&from), reinterpret_cast<LPARAM>(&to));
    return {static_cast<int>(from), static_cast<int>(to)};
  }
  void type(const std::string& text) {
    test::type(text);
    test::pump();
  }
  void press(int key, int modifiers = 0) {
    test::pressKey(key, modifiers);
    test::pump();
  }
  // The point is in client coordinates of the control, or of the window given as inside.
  void click(POINT client, HWND inside = nullptr) {
    ClientToScreen(inside ? inside : control, &client);
    test::click(client);
    test::pump();
  }
  // Hands the codes over and leaves none, so the next check sees just new ones.
  std::vector<int> takeCodes() { return std::exchange(codes, {}); }

  // Members are made in this order: the codes and the handler must exist before the window, which
  // can send messages while it is being created.
  std::vector<int> codes;
  TestWindow::Handler answer;
  TestWindow window;
  HWND control;
};
