// The main program of tests with windows: the screen has the process's first thread, as in every
// program, and the tests run on a second one. What a test leaves unanswered fails it. A test that
// needs a second program starts this one again with QUORVANTA_TEST_DESKTOP naming its own desktop.
#include <gtest/gtest.h>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/test.h"
#include "tests/support/desktop.h"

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
  TestDesktop::enter();
  platform::enterProgram();
  const int result = platform::runWithScreen(argc, argv, runTests);
  TestDesktop::remove();
  return result;
}
