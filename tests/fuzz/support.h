// What the fuzz targets share: a desktop of their own, which stays for the whole run.
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

#include "platform/kernel/processes/processes.h"

// Call it once, before anything else of the suite.
inline void startOnOwnDesktop() {
  static std::string folder = "/tmp/quorvanta-fuzz-XXXXXX";
  if (!mkdtemp(folder.data())) abort();
  setenv("QUORVANTA_DESKTOP", folder.c_str(), 1);
  std::atexit([] {
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
  });
  platform::enterProgram();
}
