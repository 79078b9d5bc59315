// A desktop and a home folder of its own for a test process. A second program of the same test
// joins the first one's through QUORVANTA_TEST_DESKTOP.
#pragma once

#include <poll.h>
#include <signal.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

extern "C" {
#include <sys/pidfd.h>  // says nothing of C itself
}

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/support/scratch_folder.h"

class TestDesktop {
 public:
  static void enter() {
    const char* joined = getenv("QUORVANTA_TEST_DESKTOP");
    folder() = joined ? joined : ScratchFolder::make("test");
    owned() = !joined;
    const std::string home = folder() + "/home";
    std::error_code ignored;
    std::filesystem::create_directory(home, ignored);
    platform::setHostVariable("HOME", home);
    platform::setHostVariable("QUORVANTA_DESKTOP", folder());
    // Unless somebody has set them otherwise.
    constexpr std::pair<const char*, const char*> usual[] = {
        {"QT_QPA_PLATFORM", "offscreen"},
        {"QUORVANTA_HOST_NETWORK", "0"},
        {"QUORVANTA_HOST_MODEMS", "0"},
        {"QUORVANTA_SOUND", "silent"},
        {"QUORVANTA_NEXT_START", "0"},
        // The web engine takes no clicks before a person could have seen what they hit.
        {"QTWEBENGINE_CHROMIUM_FLAGS", "--allow-pre-commit-input"}};
    for (const auto& [name, value] : usual)
      if (!getenv(name)) platform::setHostVariable(name, value);
  }
  static void remove() {
    if (!owned()) return;
    endPrograms();
    ScratchFolder::remove(folder());
  }

  // Ends the suite's programs at once, also those that are only just starting. One that outlived
  // its test would hold the test's output open, for which ctest waits.
  static void endPrograms() {
    while (killPrograms()) {
    }
  }

 private:
  // False when none was left. Their files are in use until they are gone altogether, which may take
  // a busy machine a while.
  static bool killPrograms() {
    const std::string mark = std::string("QUORVANTA_DESKTOP=") + getenv("QUORVANTA_DESKTOP") + '\0';
    std::vector<int> killed;
    std::error_code ignored;
    for (const auto& process : std::filesystem::directory_iterator("/proc", ignored)) {
      const pid_t id = std::atoi(process.path().filename().c_str());
      const std::string file = std::filesystem::read_symlink(process.path() / "exe", ignored);
      if (id <= 0 || !strcasestr(file.c_str(), ".exe")) continue;
      const std::string environment =
          platform::readHostFile(process.path() / "environ").value_or("");
      if (environment.find(mark) == environment.npos) continue;
      const int program = pidfd_open(id, 0);
      if (program < 0) continue;
      pidfd_send_signal(program, SIGKILL, nullptr, 0);
      killed.push_back(program);
    }
    for (const int program : killed) {
      constexpr int longest = 10'000;  // milliseconds
      pollfd end{program, POLLIN, 0};
      poll(&end, 1, longest);
      close(program);
    }
    return !killed.empty();
  }
  static std::string& folder() {
    static std::string& path = *new std::string;
    return path;
  }
  static bool& owned() {
    static bool own = false;
    return own;
  }
};
