// The main program of tests without windows.
#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/kernel/processes/processes.h"
#include "tests/support/desktop.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  TestDesktop::enter();
  // After the modules that the test is linked with had their end.
  std::atexit(TestDesktop::remove);
  platform::enterProgram();
  return RUN_ALL_TESTS();
}
