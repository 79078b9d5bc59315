// Dials and their ends, with the connection manager as a program of its own.
#include "tests/dialhub/support.h"

using namespace dialtest;

namespace {

// Dials a profile through a connection manager in a process of its own and follows the connection
// up to the hang-up. SetUp prepares the computer and the progress display before the listener and
// the manager start; the optionals put off their making until then. The test compares the progress
// texts, the notices to the listener, the recorded call and the list of connections.
class Dialing : public testing::Test {
 protected:
  void SetUp() override {
    prepareComputer();
    serveProgress();
    listener.emplace();
    manager.emplace();
    ASSERT_TRUE(managerRuns());
  }
  std::optional<Listener> listener;
  std::optional<Manager> manager;
};

TEST_F(Dialing, AProfileDialsConnectsAndHangsUpAndAllProgramsAreTold) {
  ASSERT_EQ(dial(), S_OK);
  // S_OK from dial is only the start; how the dial went comes with its end.
  const auto end = waitForEnd();
  ASSERT_TRUE(end);
  EXPECT_EQ(end->result, S_OK);
  EXPECT_EQ(end->rasError, 0);
  EXPECT_TRUE(progress.says("Phone number: 555-1212 (Atlanta, GA)"));
  EXPECT_TRUE(progress.says("Connection completed successfully"));
  EXPECT_GE(progress.steps.size(), 5u);
  EXPECT_TRUE(listener->hears(noticeState, stateConnected));
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_OK);
  const auto calls = platform::dialedCalls();
  ASSERT_EQ(calls.size(), 1u);
  EXPECT_EQ(calls[0].user, "ann@isp.example");
  EXPECT_EQ(calls[0].password, "secret1");

  COHEnumConnData connections;
  ASSERT_TRUE(connections.Load(CLSID_ActiveRASConnections));
  ASSERT_TRUE(connections.Next());
  EXPECT_STREQ(connections.GetEntryName(), entryName);
  EXPECT_TRUE(connections.IsOwnConnection());
  EXPECT_TRUE(connections.IsConnected());

  EXPECT_EQ(connection()->HangUp(nullptr), S_OK);
  EXPECT_TRUE(listener->hears(noticeState, stateDisconnected));
  // S_FALSE is a success code as well, so the exact value is compared.
  EXPECT_EQ(connection()->IsRasConnectionValid(), S_FALSE);
  // Counted after the hang-up, so that a notice sent twice shows too.
  EXPECT_EQ(listener->count(noticeState, stateConnected), 1);
  EXPECT_EQ(listener->count(noticeState, stateDisconnected), 1);
}

}  // namespace
