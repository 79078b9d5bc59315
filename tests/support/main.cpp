// Every test process works on a desktop of its own, which goes with it.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <cstdio>
#include <filesystem>
#include <string>

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  std::string folder = "/tmp/quorvanta-test-XXXXXX";
  if (!mkdtemp(folder.data())) {
    std::perror("no folder for the test's desktop");
    return 2;
  }
  setenv("QUORVANTA_DESKTOP", folder.c_str(), 1);
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  const int result = RUN_ALL_TESTS();
  std::error_code ignored;
  std::filesystem::remove_all(folder, ignored);
  return result;
}
