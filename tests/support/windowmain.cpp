// The main program of tests with windows: the screen has the process's first thread, as in every
// program, and the tests run on a second one. What a test leaves unanswered fails it. A test that
// needs a second program starts this one again with QUORVANTA_TEST_DESKTOP naming its own desktop.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <cstdio>
#include <filesystem>
#include <string>

#include "platform/kernel/processes.h"
#include "platform/windows/manager/screen.h"
#include "platform/windows/manager/test.h"

namespace {

class UnansweredListener : public testing::EmptyTestEventListener {
  void OnTestEnd(const testing::TestInfo&) override {
    for (const std::string& what : platform::test::unanswered())
      ADD_FAILURE() << "nobody answered " << what;
  }
};

int runTests() {
  platform::test::watch();
  testing::UnitTest::GetInstance()->listeners().Append(new UnansweredListener);
  return RUN_ALL_TESTS();
}

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  const char* joined = getenv("QUORVANTA_TEST_DESKTOP");
  std::string folder = joined ? joined : "/tmp/quorvanta-test-XXXXXX";
  if (!joined && !mkdtemp(folder.data())) {
    std::perror("no folder for the test's desktop");
    return 2;
  }
  setenv("QUORVANTA_DESKTOP", folder.c_str(), 1);
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  platform::enterProgram();
  const int result = platform::runWithScreen(argc, argv, runTests);
  std::error_code ignored;
  if (!joined) std::filesystem::remove_all(folder, ignored);
  return result;
}
