/*
 * Works the windows of other programs with ordinary window messages and reads back what they show.
 * Looking for a control starts with controls(), which walks the window numbers anew on each call,
 * so a Window keeps nothing but its handle and can't show stale contents. Actions that depend on a
 * state poll with waitFor first and then post or send their message. When waiting fails,
 * describe() and openWindows() put what is on the screen into the test's message.
 */
#include "tests/journeys/window.h"

namespace journey {

std::string titleOf(HWND window) {
  char title[500] = "";
  GetWindowText(window, title, sizeof title);
  return title;
}

// Programs number their windows in the order in which they make them.
std::vector<Window::Control> Window::controls() const {
  // The walk ends when a thousand numbers pass without a window, and each window found starts the
  // count again. Controls numbered below their own window would be missed.
  constexpr int longestGap = 1000;
  std::vector<Control> all;
  int missing = 0;
  for (DWORD number = window_.number() + 1; missing < longestGap; ++number, ++missing) {
    const auto found = platform::askAboutWindow(HWND(number));
    if (!found) continue;
    missing = 0;
    // Other windows' controls can have numbers in this range too, so the root decides whose they
    // are.
    if (found->facts.visible && GetAncestor(HWND(number), GA_ROOT) == window_)
      all.push_back({HWND(number), found->facts.parent, found->facts.id,
                     !(found->facts.style & WS_DISABLED), found->text});
  }
  return all;
}

// If several controls share an id, the one with the lowest number wins.
std::optional<Window::Control> Window::control(int id) const {
  for (const Control& each : controls())
    if (each.id == id) return each;
  return std::nullopt;
}

bool Window::says(const std::string& text) const {
  return std::ranges::any_of(
      controls(), [&](const Control& each) { return each.text.find(text) != std::string::npos; });
}

std::string Window::describe() const {
  std::string all = "\"" + titleOf(window_) + "\":";
  for (const Control& each : controls())
    if (!each.text.empty())
      all += "\n    " + std::to_string(each.id) + (each.isEnabled ? " " : " (disabled) ") +
             each.text.substr(0, 150);
  return all;
}

// ASSERT_TRUE leaves the method when time runs out, so the empty button below is never used.
void Window::press(int id) const {
  std::optional<Control> button;
  ASSERT_TRUE(waitFor([&] {
    button = control(id);
    return button && button->isEnabled;
  })) << id
      << " can't be pressed in " << describe();
  // Posted and not sent, so a button that opens a modal dialog doesn't hold up the test. It goes
  // to the button's direct parent, which may be a page within the window.
  PostMessage(button->parent, WM_COMMAND, static_cast<WPARAM>(id), button->handle.number());
}

void Window::type(int id, const std::string& text) const {
  std::optional<Control> field;
  ASSERT_TRUE(waitFor([&] { return (field = control(id)).has_value(); }))
      << id << " isn't in " << describe();
  // Sent and not posted, because the text must stay alive until the other program has taken it. It
  // replaces what the field held.
  SendMessage(field->handle, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.c_str()));
}

void Window::chooses(int command) const {
  PostMessage(window_, WM_COMMAND, static_cast<WPARAM>(command), 0);
}

void Window::turnTo(int id) const {
  EXPECT_TRUE(turnUntil([&] { return shows(id); }))
      << "no page with " << id << " comes after " << describe();
}

void Window::turnAwayFrom(int id) const {
  EXPECT_TRUE(turnUntil([&] { return !shows(id); })) << id << " stays in " << describe();
}

// Pages can't be turned as fast as a program can press.
bool Window::turnUntil(const std::function<bool()>& condition) const {
  constexpr int next = 20;
  constexpr DWORD pause = 1500;
  // Lies one pause back, so the first press needs no waiting. The unsigned subtraction below stays
  // right even if this wraps below zero.
  DWORD pressed = GetTickCount() - pause;
  return waitFor([&] {
    // Checked before pressing, so a page that is already right isn't turned away.
    if (condition()) return true;
    const std::optional<Control> button = control(next);
    if (button && button->isEnabled && IsWindowEnabled(window_) &&
        GetTickCount() - pressed >= pause) {
      PostMessage(button->parent, WM_COMMAND, next, button->handle.number());
      pressed = GetTickCount();
    }
    return false;
  });
}

bool Window::showsTitle(const std::string& part) const {
  return waitFor([&] { return titleOf(window_).find(part) != std::string::npos; });
}

std::string openWindows() {
  std::string all;
  for (const platform::ListedWindow& each : platform::listWindows())
    if (IsWindowVisible(each.handle)) all += "\n  " + Window(each.handle).describe();
  return all;
}

Window waitForWindow(LPCSTR windowClass, LPCSTR title) {
  HWND window;
  EXPECT_TRUE(waitFor([&] {
    // A null title matches any title, which is why the message below then names the class.
    window = FindWindow(windowClass, title);
    return window && IsWindowVisible(window) && IsWindowEnabled(window);
  })) << (title ? title : windowClass)
      << " isn't among" << openWindows();
  return Window(window);
}

Window dialogWith(int control) {
  HWND found;
  EXPECT_TRUE(waitFor([&] {
    for (const setup_test::Dialog& dialog : setup_test::openDialogs())
      if (Window(dialog.window).shows(control)) found = dialog.window;
    // A dialog may close between being listed and being returned; then the search goes on.
    return IsWindow(found) != FALSE;
  })) << "nobody shows "
      << control << ":" << openWindows();
  return Window(found);
}

std::optional<Window> dialogSaying(const std::string& text) {
  for (const setup_test::Dialog& dialog : setup_test::openDialogs())
    if (const Window window(dialog.window); window.says(text)) return window;
  return std::nullopt;
}

void answer(const std::string& text, int button) {
  std::optional<Window> asking;
  ASSERT_TRUE(waitFor([&] { return (asking = dialogSaying(text)).has_value(); }))
      << "nobody says \"" << text << "\":" << openWindows();
  const HWND handle = *asking;
  asking->press(button);
  // The same window may go on to its next question, so a changed text counts as answered, too.
  // Without this wait a following call could meet the old question again.
  EXPECT_TRUE(waitFor([&] { return !IsWindow(handle) || !asking->says(text); })) << text;
}

}  // namespace journey
