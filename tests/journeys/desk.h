// What all journeys share: a provider, a computer with the suite on it, and a person who works with
// the windows of its programs.
#pragma once

#include <signal.h>
#include <sys/wait.h>

#include "platform/kernel/files/host_file.h"
#include "platform/messages/programs.h"
#include "platform/telephony/lines.h"
#include "tests/journeys/suite.h"
#include "tests/realscreen/person.h"
#include "tests/setup/computer.h"

namespace journey {

using setup_test::installed;
using setup_test::Program;
using setup_test::waitFor;

// --- The provider ---

// Plays on this computer for as long as the object lives, for as many computers as there are.
class Provider {
 public:
  Provider() {
    std::string start = PROVIDER, told = services();
    char* arguments[] = {start.data(),   const_cast<char*>("--folder"),
                         folder_.data(), const_cast<char*>("--told"),
                         told.data(),    nullptr};
    posix_spawn(&process_, PROVIDER, nullptr, nullptr, arguments, environ);
    EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(told); })) << "no provider";
  }
  ~Provider() {
    ::kill(process_, SIGTERM);
    waitpid(process_, nullptr, 0);
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
  }
  Provider(const Provider&) = delete;
  Provider& operator=(const Provider&) = delete;

  const std::string& folder() const { return folder_; }
  std::string services() const { return folder_ + "/services"; }
  std::string placeOf(const std::string& service) const {
    std::ifstream file(services());
    for (std::string line; std::getline(file, line);)
      if (line.starts_with(service + "=")) return line.substr(service.size() + 1);
    return {};
  }

  // Mail that waits for its reader.
  std::string mailOf(const std::string& mailbox) const {
    std::string all;
    std::error_code missing;
    for (const auto& entry :
         std::filesystem::directory_iterator(folder_ + "/mail/" + mailbox, missing))
      if (entry.path().extension() == ".eml")
        all += platform::readHostFile(entry.path()).value_or("");
    return all;
  }
  void deliver(const std::string& mailbox, const std::string& from, const std::string& subject,
               const std::string& text) {
    const std::string place = folder_ + "/mail/" + mailbox;
    std::filesystem::create_directories(place);
    const std::string name = place + "/" + std::to_string(++count_);
    std::ofstream(name) << "From: " << from << "@quorvanta.example\r\nTo: " << mailbox
                        << "@quorvanta.example\r\nSubject: " << subject
                        << "\r\nDate: Fri, 1 Jan 2027 10:00:00 +0000\r\nMessage-ID: <" << count_
                        << "@quorvanta.example>\r\n\r\n"
                        << text << "\r\n";
    std::filesystem::rename(name, name + ".eml");
  }

 private:
  std::string folder_ = [] {
    char name[] = "/tmp/quorvanta-provider-XXXXXX";
    return std::string(mkdtemp(name));
  }();
  pid_t process_ = -1;
  int count_ = 0;
};

// --- The computer ---

struct Power : setup_test::SetupTest {
  using SetupTest::CutPower;
  using SetupTest::Restart;
};

// The suite as its setup leaves it.
inline void installSuite() {
  ASSERT_EQ(Program(setup_test::ownFolder() + "\\insert.exe", "install").exitCode(), 0u);
}
// By the installed programs.
inline void becomeSubscriber(const Provider& provider, const CString& user,
                             const CString& password) {
  const CString program = installed("subscribe.exe");
  CopyFile(setup_test::ownFolder() + "\\subscribe.exe", program, FALSE);
  EXPECT_EQ(Program(program, CString(provider.services().c_str()) + " " + user + " " + password)
                .exitCode(),
            0u);
  DeleteFile(program);
}

// Nothing outlives the test.
class Computer : public testing::Test {
 protected:
  Computer() { platform::setLinePace(0); }
  ~Computer() override { Power::CutPower(); }

  Provider provider;
};

// --- Windows of other programs ---

inline std::string titleOf(HWND window) {
  char title[500] = "";
  GetWindowText(window, title, sizeof title);
  return title;
}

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
    std::string text;
  };
  // Programs number their windows in the order in which they make them.
  std::vector<Control> controls() const {
    constexpr int longestGap = 1000;
    std::vector<Control> all;
    int missing = 0;
    for (DWORD number = window_.number() + 1; missing < longestGap; ++number, ++missing) {
      const auto found = platform::askAboutWindow(HWND(number));
      if (!found) continue;
      missing = 0;
      if (found->facts.visible && GetAncestor(HWND(number), GA_ROOT) == window_)
        all.push_back({HWND(number), found->facts.parent, found->facts.id,
                       !(found->facts.style & WS_DISABLED), found->text});
    }
    return all;
  }
  std::optional<Control> control(int id) const {
    for (const Control& each : controls())
      if (each.id == id) return each;
    return std::nullopt;
  }
  bool shows(int id) const { return control(id).has_value(); }
  bool says(const std::string& text) const {
    return std::ranges::any_of(
        controls(), [&](const Control& each) { return each.text.find(text) != std::string::npos; });
  }
  // What a person would see of it in a failed test.
  std::string describe() const {
    std::string all = "\"" + titleOf(window_) + "\":";
    for (const Control& each : controls())
      if (!each.text.empty())
        all += "\n    " + std::to_string(each.id) + (each.isEnabled ? " " : " (disabled) ") +
               each.text.substr(0, 150);
    return all;
  }

  // Once it can be pressed.
  void press(int id) const {
    std::optional<Control> button;
    ASSERT_TRUE(waitFor([&] {
      button = control(id);
      return button && button->isEnabled;
    })) << id
        << " can't be pressed in " << describe();
    PostMessage(button->parent, WM_COMMAND, static_cast<WPARAM>(id), button->handle.number());
  }
  void type(int id, const std::string& text) const {
    std::optional<Control> field;
    ASSERT_TRUE(waitFor([&] { return (field = control(id)).has_value(); }))
        << id << " isn't in " << describe();
    SendMessage(field->handle, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.c_str()));
  }
  void chooses(int command) const {
    PostMessage(window_, WM_COMMAND, static_cast<WPARAM>(command), 0);
  }
  // Presses Next until a page with this control is there, or the one with it has gone.
  void turnTo(int id) const {
    EXPECT_TRUE(turnUntil([&] { return shows(id); }))
        << "no page with " << id << " comes after " << describe();
  }
  void turnAwayFrom(int id) const {
    EXPECT_TRUE(turnUntil([&] { return !shows(id); })) << id << " stays in " << describe();
  }
  // Presses Next, too. Pages can't be turned as fast as a program can press.
  bool turnUntil(const std::function<bool()>& condition) const {
    constexpr int next = 20;
    constexpr DWORD pause = 1500;
    DWORD pressed = GetTickCount() - pause;
    return waitFor([&] {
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
  bool showsTitle(const std::string& part) const {
    return waitFor([&] { return titleOf(window_).find(part) != std::string::npos; });
  }

 private:
  HWND window_;
};

inline std::string openWindows() {
  std::string all;
  for (const platform::ListedWindow& each : platform::listWindows())
    if (IsWindowVisible(each.handle)) all += "\n  " + Window(each.handle).describe();
  return all;
}

// The first that can be used.
inline Window waitForWindow(LPCSTR windowClass, LPCSTR title) {
  HWND window;
  EXPECT_TRUE(waitFor([&] {
    window = FindWindow(windowClass, title);
    return window && IsWindowVisible(window) && IsWindowEnabled(window);
  })) << (title ? title : windowClass)
      << " isn't among" << openWindows();
  return Window(window);
}

// The first that has such a control.
inline Window dialogWith(int control) {
  HWND found;
  EXPECT_TRUE(waitFor([&] {
    for (const setup_test::Dialog& dialog : setup_test::openDialogs())
      if (Window(dialog.window).shows(control)) found = dialog.window;
    return IsWindow(found) != FALSE;
  })) << "nobody shows "
      << control << ":" << openWindows();
  return Window(found);
}

inline std::optional<Window> dialogSaying(const std::string& text) {
  for (const setup_test::Dialog& dialog : setup_test::openDialogs())
    if (const Window window(dialog.window); window.says(text)) return window;
  return std::nullopt;
}
// Waits for a dialog that says this, and presses one of its buttons.
inline void answer(const std::string& text, int button) {
  std::optional<Window> asking;
  ASSERT_TRUE(waitFor([&] { return (asking = dialogSaying(text)).has_value(); }))
      << "nobody says \"" << text << "\":" << openWindows();
  const HWND handle = *asking;
  asking->press(button);
  EXPECT_TRUE(waitFor([&] { return !IsWindow(handle) || !asking->says(text); })) << text;
}
inline constexpr int firstButton = IDC_MESSAGE_BUTTON, secondButton = IDC_MESSAGE_BUTTON + 1;

// --- The first steps of every day ---

// Until the shell is there. The first time a tip comes before it; it may also sign on by itself.
inline Window pressSignOn(const std::string& password = "") {
  constexpr int button = 182, passwordField = 109;
  HWND shell;
  EXPECT_TRUE(waitFor([&] {
    shell = FindWindow("QuorvantaBrowserMainframe", nullptr);
    if (IsWindowVisible(shell) && IsWindowEnabled(shell)) return true;
    if (const HWND tip = FindWindow(nullptr, "Tip of the Day"); IsWindowEnabled(tip))
      Window(tip).chooses(IDC_TIP_OK);
    const HWND dialog = FindWindow(nullptr, "Quorvanta 5.0 - Sign On");
    if (!IsWindowVisible(dialog) || !IsWindowEnabled(dialog)) return false;
    const std::optional<Window::Control> control = Window(dialog).control(button);
    if (control && control->isEnabled) person::clicks(center(control->handle));
    // Once more if the dialog was still reading the account.
    const std::optional<Window::Control> field = Window(dialog).control(passwordField);
    if (!password.empty() && control && !control->isEnabled && field && field->text.empty())
      SendMessage(field->handle, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(password.c_str()));
    return false;
  })) << openWindows();
  EXPECT_TRUE(Window(shell).showsTitle("Welcome to Quorvanta")) << titleOf(shell);
  return Window(shell);
}

inline Window signOn() {
  const Program program(installed("Quorvanta.exe"));
  const Window shell = pressSignOn();
  EXPECT_TRUE(program.ends());
  return shell;
}

}  // namespace journey
