// Windows of the suite's programs as the person before the screen sees and uses them.
#pragma once

#include "platform/messages/programs.h"
#include "suite/skinframe/resource.h"
#include "tests/suite/setup/programs.h"

namespace journey {

using setup_test::waitFor;

std::string titleOf(HWND window);

// A window of another program with what can be seen in it.
class Window {
 public:
  explicit Window(HWND window) : window_(window) {}
  operator HWND() const { return window_; }

  struct Control {
    HWND handle;
    HWND parent;
    int id = 0;
    bool isEnabled = false;
    std::string text;  // of a label or button
  };
  std::vector<Control> controls() const;
  std::optional<Control> control(int id) const;
  bool shows(int id) const { return control(id).has_value(); }
  bool says(const std::string& text) const;
  // What a person would see of it in a failed test.
  std::string describe() const;

  // Once it can be pressed.
  void press(int id) const;
  void type(int id, const std::string& text) const;
  void chooses(int command) const;
  // Presses Next until a page with this control is there, or the one with it has gone.
  void turnTo(int id) const;
  void turnAwayFrom(int id) const;
  // Presses Next, too.
  bool turnUntil(const std::function<bool()>& condition) const;
  // Waits for a title with this in it.
  bool showsTitle(const std::string& part) const;

 private:
  HWND window_;
};

std::string openWindows();

// They wait for the first that can be used, and for the first with such a control.
Window waitForWindow(LPCSTR windowClass, LPCSTR title);
Window dialogWith(int control);

std::optional<Window> dialogSaying(const std::string& text);
// Waits for a dialog that says this, and presses one of its buttons.
void answer(const std::string& text, int button);
inline constexpr int firstButton = IDC_MESSAGE_BUTTON, secondButton = IDC_MESSAGE_BUTTON + 1;

}  // namespace journey
