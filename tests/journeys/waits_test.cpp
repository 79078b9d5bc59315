// Programs work side by side: no window waits for another program longer than it must.
#include <signal.h>

#include "tests/bench/speed.h"
#include "tests/journeys/desk.h"
#include "tests/support/window_watch.h"

using namespace journey;

namespace {

// A window that is gone by now leaves the 0, which is no program's number here.
DWORD programOf(HWND window) {
  DWORD program = 0;
  GetWindowThreadProcessId(window, &program);
  return program;
}

// Knocks at one window of each thread of the suite.
class WindowWatches {
 public:
  // The first window listed for a thread stands for it, since try_emplace ignores later ones. The
  // test's own windows are left out.
  WindowWatches() {
    for (const platform::ListedWindow& each : platform::listWindows())
      if (programOf(each.handle) != GetCurrentProcessId())
        watches_.try_emplace(GetWindowThreadProcessId(each.handle, nullptr), each.handle);
  }
  double longestWait() {
    double longest = 0;
    for (auto& [thread, watch] : watches_) longest = std::max(longest, watch.longest());
    return longest;
  }

 private:
  std::map<DWORD, WindowWatch> watches_;
};

class Programs : public Computer {};

}  // namespace

TEST_F(Programs, DontWaitForEachOther) {
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  const Program toolbar(installed("dockbar.exe")), updates(installed("patchtray.exe"), "/NOCM");
  const Window shell = signOn();
  // Starts with the call that signing on dials, so the first drop waits for exactly two calls. One
  // redial too many would never match the count.
  std::size_t calls = 1;
  const auto dropsAndDials = [&] {
    platform::dropLines();
    waitForWindow("#32770", "Connection Not Available").press(IDOK);
    ++calls;
    EXPECT_TRUE(waitFor([&] {
      return platform::dialedCalls().size() == calls && !IsProfileManagerRunning() &&
             IsWindowEnabled(shell);
    })) << openWindows();
  };
  {
    // Made only after signing on, so that the windows open by then are among those watched.
    WindowWatches windows;
    dropsAndDials();
    speed::reportWait("a window's longest wait while the line drops", windows.longestWait());
  }
  // Nor for programs that hang.
  for (const auto& [name, program] : runningPrograms())
    if (name == "dockbar.exe" || name == "patchtray.exe")
      ::kill(static_cast<pid_t>(program), SIGSTOP);
  // Stopped programs answer no messages, yet the third call must still be dialed and the shell be
  // enabled again.
  dropsAndDials();
}
