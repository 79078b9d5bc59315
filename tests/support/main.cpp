// Every test process works on a desktop of its own, which goes with it.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <cstdio>
#include <filesystem>
#include <string>

#include "platform/kernel/processes.h"

static std::string folder = "/tmp/quorvanta-test-XXXXXX";

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  if (!mkdtemp(folder.data())) {
    std::perror("no folder for the test's desktop");
    return 2;
  }
  setenv("QUORVANTA_DESKTOP", folder.c_str(), 1);
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  // After the modules that the test is linked with had their end.
  std::atexit([] {
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
  });
  platform::enterProgram();
  return RUN_ALL_TESTS();
}
