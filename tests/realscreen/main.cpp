// As the main program of other window tests, but on a real screen.
#include <gtest/gtest.h>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/test.h"
#include "tests/realscreen/xserver.h"
#include "tests/support/desktop.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  const XServer server;
  if (!server.trouble().empty()) {
    std::fprintf(stderr, "%s\n", server.trouble().c_str());
    return 2;
  }
  if (!TestDesktop::enter()) return 2;
  platform::enterProgram();
  const int result = platform::runWithScreen(argc, argv, [] { return RUN_ALL_TESTS(); });
  TestDesktop::remove();
  return result;
}
