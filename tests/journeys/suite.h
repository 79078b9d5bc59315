// The suite as a user starts it after the build, with everything that it starts.
#pragma once

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>

inline std::filesystem::path buildFolder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}
// Where the provider keeps what is its own, while it plays on this computer.
inline std::string providerFolder() {
  return std::getenv("HOME") + std::string("/.local/share/quorvanta-provider");
}

// START is the path of tools/start. The programs are a session of their own; what is left of them
// after a failure ends with the object.
class Suite {
 public:
  Suite() {
    std::string start = START, folder = buildFolder();
    char* arguments[] = {start.data(), folder.data(), nullptr};
    posix_spawnattr_t session;
    posix_spawnattr_init(&session);
    posix_spawnattr_setflags(&session, POSIX_SPAWN_SETSID);
    posix_spawn(&m_session, START, nullptr, &session, arguments, environ);
    posix_spawnattr_destroy(&session);
  }
  Suite(const Suite&) = delete;
  Suite& operator=(const Suite&) = delete;
  ~Suite() {
    const std::string end = "pkill -s " + std::to_string(m_session);
    if (m_session) static_cast<void>(std::system(end.c_str()));
  }
  // Whether the programs have ended, each by itself. `waitFor` takes a condition.
  bool ends(const std::function<bool(std::function<bool()>)>& waitFor) {
    int status = -1;
    const bool ended = waitFor([&] { return waitpid(m_session, &status, WNOHANG) == m_session; });
    if (ended) m_session = 0;
    return ended && status == 0;
  }

 private:
  pid_t m_session = 0;
};
