// Ends the desktop program of this test as a crash would.
#pragma once

#include <signal.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/kernel/files/host_file.h"

// 0: there is none now.
inline pid_t desktopProcess() {
  for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
    const auto contentOf = [&](const char* file) {
      return platform::readHostFile(entry.path() / file).value_or("");
    };
    if (contentOf("comm") != "quorvanta-deskt\n") continue;
    if (contentOf("environ").find(std::getenv("QUORVANTA_DESKTOP")) == std::string::npos) continue;
    return std::stoi(entry.path().filename());
  }
  return 0;
}
// False: there is none now.
inline bool crashDesktop() {
  const pid_t process = desktopProcess();
  return process != 0 && ::kill(process, SIGKILL) == 0;
}
