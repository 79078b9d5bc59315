// As the main program of other window tests, but on a real screen.
#include <gtest/gtest.h>

#include <optional>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/test.h"
#include "tests/realscreen/xserver.h"
#include "tests/support/desktop.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  // A second program of the test joins the first one's screen.
  std::optional<XServer> server;
  if (!getenv("QUORVANTA_TEST_DESKTOP")) server.emplace();
  if (server && !server->trouble().empty()) {
    std::fprintf(stderr, "%s\n", server->trouble().c_str());
    return 2;
  }
  TestDesktop::enter();
  platform::enterProgram();
  const int result = platform::runWithScreen(argc, argv, [] { return RUN_ALL_TESTS(); });
  TestDesktop::remove();
  return result;
}
