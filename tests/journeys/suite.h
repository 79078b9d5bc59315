// The suite as a user starts it after the build, with everything that it starts.
#pragma once

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

#include "tests/support/patience.h"

inline std::filesystem::path buildFolder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

// START is the path of tools/start; a test of the installed package names another program. The
// programs are a session of their own; what is left of them after a failure ends with the object.
class Suite {
 public:
  Suite() {
    const char* const other = getenv("SUITE_START");
    std::string start = other ? other : START, folder = buildFolder();
    char* arguments[] = {start.data(), folder.data(), nullptr};
    posix_spawnattr_t session;
    posix_spawnattr_init(&session);
    posix_spawnattr_setflags(&session, POSIX_SPAWN_SETSID);
    posix_spawn(&m_session, start.c_str(), nullptr, &session, arguments, environ);
    posix_spawnattr_destroy(&session);
  }
  Suite(const Suite&) = delete;
  Suite& operator=(const Suite&) = delete;
  ~Suite() {
    const std::string end = "pkill -s " + std::to_string(m_session);
    if (m_session) static_cast<void>(std::system(end.c_str()));
  }
  // Whether the programs end, each by itself.
  bool ends() {
    const auto patienceEnds =
        std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
    int status = -1;
    while (waitpid(m_session, &status, WNOHANG) != m_session) {
      if (std::chrono::steady_clock::now() > patienceEnds) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    m_session = 0;
    return status == 0;
  }

 private:
  pid_t m_session = 0;
};
