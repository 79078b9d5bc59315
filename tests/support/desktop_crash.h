// Ends the desktop program of this test as a crash would.
#pragma once

#include <signal.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/kernel/files/host_file.h"

// False: there is none now.
inline bool crashDesktop() {
  for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
    const auto contentOf = [&](const char* file) {
      return platform::readHostFile(entry.path() / file).value_or("");
    };
    if (contentOf("comm") != "quorvanta-deskt\n") continue;
    if (contentOf("environ").find(std::getenv("QUORVANTA_DESKTOP")) == std::string::npos) continue;
    return ::kill(std::stoi(entry.path().filename()), SIGKILL) == 0;
  }
  return false;
}
