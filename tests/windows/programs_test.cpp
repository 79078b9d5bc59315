// Windows of two programs on one desktop.
#include <spawn.h>
#include <sys/wait.h>

#include "tests/windows/testwindow.h"

using namespace platform::test;

namespace {

// The first test finds the other program's window by this title, so both must use the same text.
constexpr char title[] = "Quorvanta 5.0 - Sign On";

// This test program again, running one of its disabled tests.
class OtherProgram {
 public:
  explicit OtherProgram(const std::string& test) {
    // Set only around the spawn: the child receives a copy of the environment, and this process
    // drops the variable again.
    setenv("QUORVANTA_TEST_DESKTOP", getenv("QUORVANTA_DESKTOP"), 1);
    std::string filter = "--gtest_filter=" + test, disabled = "--gtest_also_run_disabled_tests";
    std::string name = std::filesystem::read_symlink("/proc/self/exe");
    char* arguments[] = {name.data(), filter.data(), disabled.data(), nullptr};
    posix_spawn(&process_, name.c_str(), nullptr, nullptr, arguments, environ);
    unsetenv("QUORVANTA_TEST_DESKTOP");
  }
  // Returns the raw wait status, which is 0 only for a normal exit with code 0, or -1 if there is
  // nothing to wait for. The exchange clears the process number, so it is never waited for twice.
  int end() {
    int status = -1;
    if (process_ > 0) waitpid(std::exchange(process_, 0), &status, 0);
    return status;
  }
  // Acts only if end wasn't called, as when an assertion leaves the test early; the child would
  // otherwise wait on.
  ~OtherProgram() {
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    end();
  }

 private:
  pid_t process_ = 0;
};

}  // namespace

// Runs in the second program and lasts until its window is closed from outside.
TEST(Programs, DISABLED_SignOnWindow) {
  TestWindow window(WS_OVERLAPPEDWINDOW);
  SetWindowText(window, title);
  ShowWindow(window, SW_SHOW);
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(window); }));
}

TEST(Programs, ForegroundPassesBetweenThem) {
  TestWindow own(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  pump();
  EXPECT_EQ(HWND(own), GetForegroundWindow());
  OtherProgram program("Programs.DISABLED_SignOnWindow");
  HWND other;
  ASSERT_TRUE(pumpUntil([&] { return (other = FindWindow(nullptr, title)) != nullptr; }));
  EXPECT_TRUE(pumpUntil([&] { return GetForegroundWindow() == other; }));
  // The loss of activation arrives as a message, so it shows only after pumping.
  EXPECT_TRUE(pumpUntil([&] { return own.last(WM_NCACTIVATE)->wParam == 0; }));
  EXPECT_FALSE(GetFocus());
  SetForegroundWindow(own);
  EXPECT_EQ(HWND(own), GetForegroundWindow());
  EXPECT_TRUE(SetForegroundWindow(other));
  EXPECT_TRUE(pumpUntil([&] { return GetForegroundWindow() == other; }));
  // Closing the window lets the other test finish; without it, end would wait for a program that
  // is still pumping.
  PostMessage(other, WM_CLOSE, 0, 0);
  EXPECT_EQ(0, program.end());
}
