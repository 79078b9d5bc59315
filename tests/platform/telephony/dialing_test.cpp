/*
 * Dials entries of the phone book over simulated lines and checks what programs see through the
 * RAS functions. setLine() decides how calls to a number end and setLinePace() how fast their
 * steps follow. dial() waits for the outcome, while RasDial with a notifier returns early and its
 * steps are gathered in heard. A connection holds its port until it is hung up, dropped or its
 * program ends, even when the dial failed, so tests hang up before they dial again. Second
 * programs and desktop crashes show who shares a connection and what it outlives.
 */
#include "platform/kernel/processes/threads.h"
#include "tests/platform/telephony/phonebook.h"
#include "tests/support/desktop_crash.h"
#include "tests/support/second_program.h"

namespace {

class Dialing : public testing::Test {
 protected:
  void SetUp() override {
    platform::setLinePace(0);
    makeEntry("Home", "555-1212");
  }
};

using Step = std::pair<DWORD, DWORD>;  // state and error

// The notifier fills this while the test waits for it, hence the lock and the condition. It is
// global because the callback has no parameter through which a pointer to it could be passed.
struct Heard {
  std::mutex lock;
  std::condition_variable changed;
  std::vector<Step> steps;

  std::vector<Step> untilEnd() {
    std::unique_lock guard(lock);
    // Connected or any error ends the wait. After ten seconds the steps so far are returned, so a
    // dial that hangs shows as a failed check.
    changed.wait_for(guard, std::chrono::seconds(10), [&] {
      return !steps.empty() && (steps.back().first == RASCS_Connected || steps.back().second);
    });
    return steps;
  }
} heard;

void notifier(HRASCONN, UINT, RASCONNSTATE state, DWORD error, DWORD) {
  std::lock_guard guard(heard.lock);
  heard.steps.emplace_back(state, error);
  heard.changed.notify_all();
}

// The number of the only connection, once there is one.
std::uint32_t awaitConnection(const std::string& entry) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (std::chrono::steady_clock::now() < end) {
    RASCONN found{};
    found.dwSize = sizeof found;
    DWORD size = sizeof found;
    DWORD count = 0;
    // The buffer has room for one connection; the loop keeps waiting while there is none.
    if (RasEnumConnections(&found, &size, &count) == 0 && count == 1) {
      // The number of a handle identifies the connection in other programs too. 0 stands for a
      // connection of another entry and, further down, for time running out.
      return found.szEntryName == entry ? found.hrasconn.number() : 0;
    }
    Sleep(2);
  }
  return 0;
}

TEST(DialingPrograms, SeeAConnectionOfAnother) {
  // This program starts before the entry exists and before anything is dialed, so it can learn of
  // the connection only from what the programs share.
  SecondProgram other([](const SecondProgram::Tell& tell) { tell(awaitConnection("Home")); });
  makeEntry("Home", "555-1212");
  platform::setLinePace(0);
  HRASCONN connection;
  ASSERT_EQ(dial("Home", connection), 0u);
  EXPECT_EQ(other.told(), connection.number());
}

TEST_F(Dialing, AConnectionIsReportedStepByStep) {
  RASDIALPARAMS parameters = dialParameters("Home", "ann@isp.example", "secret1");
  HRASCONN connection;
  // With a notifier, 0 means that the dial has begun, not that it succeeded. The outcome comes
  // with the last step in heard.
  ASSERT_EQ(RasDial(nullptr, nullptr, &parameters, RASNOTIFIER_RasDialFunc1, notifier, &connection),
            0u);
  const auto steps = heard.untilEnd();
  ASSERT_GE(steps.size(), 5u);
  EXPECT_EQ(steps.front(), Step(RASCS_OpenPort, 0));
  EXPECT_EQ(steps.back(), Step(RASCS_Connected, 0));

  const auto calls = platform::dialedCalls();
  ASSERT_EQ(calls.size(), 1u);
  EXPECT_EQ(calls[0].number, "555-1212");
  EXPECT_EQ(calls[0].user, "ann@isp.example");
  EXPECT_EQ(calls[0].password, "secret1");

  // An entry can't be deleted while its connection stands, in whatever case the name is given. The
  // same call succeeds once the line is hung up.
  EXPECT_EQ(RasDeleteEntry(nullptr, "home"), ERROR_ACCESS_DENIED);
  EXPECT_EQ(RasHangUp(connection), 0u);
  EXPECT_EQ(statusOf(connection), ERROR_INVALID_HANDLE);
  EXPECT_EQ(RasDeleteEntry(nullptr, "home"), 0u);
}

TEST_F(Dialing, TheLineFileDecidesHowEachCallEnds) {
  struct Case {
    const char* outcome;
    DWORD error;
  };
  // The outcomes are read in any case, as "No Dial Tone" shows. In the one written as numbers, the
  // last step carries the error 718 that the dial returns.
  for (const auto& [outcome, error] :
       {Case{"busy", ERROR_LINE_BUSY}, Case{"no answer", ERROR_NO_ANSWER},
        Case{"No Dial Tone", ERROR_NO_DIALTONE},
        Case{"login refused", ERROR_AUTHENTICATION_FAILURE}, Case{"2:0 5:0:718:7", 718},
        Case{"connected", 0}}) {
    platform::setLine("555-1212", outcome);
    HRASCONN connection;
    EXPECT_EQ(dial("Home", connection), error) << outcome;
    // One that failed keeps its handle, and its port, until it is hung up.
    EXPECT_EQ(statusOf(connection), 0u) << outcome;
    HRASCONN second;
    EXPECT_EQ(dial("Home", second), ERROR_PORT_NOT_AVAILABLE) << outcome;
    EXPECT_EQ(RasHangUp(connection), 0u) << outcome;
  }
}

TEST_F(Dialing, CallsTakeTheOutcomesInTurnAndTheLongestNumberWins) {
  platform::setLine("*", "no answer");
  platform::setLine("1212", "no carrier");
  // All three patterns fit 555-1212, whose hyphen doesn't count, and the longest is used. Its
  // outcomes go in turn, busy twice and then connected, and the last one stays for the fourth
  // call: 676, 676, 0, 0.
  platform::setLine("5551212", "busy, busy, connected");
  std::vector<DWORD> results;
  for (int i = 0; i < 4; ++i) {
    HRASCONN connection;
    results.push_back(dial("Home", connection));
    // Needed after a failed dial too, or the next one would find the port taken.
    RasHangUp(connection);
  }
  EXPECT_THAT(results, testing::ElementsAre(676, 676, 0, 0));
}

TEST_F(Dialing, HangingUpEndsADialThatIsStillGoingOn) {
  // Slows the steps, so that the hang-up comes while the dial is still under way.
  platform::setLinePace(100);
  RASDIALPARAMS parameters = dialParameters("Home");
  HRASCONN connection;
  ASSERT_EQ(RasDial(nullptr, nullptr, &parameters, RASNOTIFIER_RasDialFunc1, notifier, &connection),
            0u);
  EXPECT_EQ(RasHangUp(connection), 0u);
  EXPECT_EQ(statusOf(connection), ERROR_INVALID_HANDLE);
  EXPECT_EQ(RasHangUp(connection), ERROR_INVALID_HANDLE);
}

// The connection ends a little after its cause, such as the death of a program, so the status is
// polled. If it still stands after ten seconds, the last check fails.
void waitUntilGone(HRASCONN connection) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (statusOf(connection) == 0 && std::chrono::steady_clock::now() < end) Sleep(2);
  EXPECT_EQ(statusOf(connection), ERROR_INVALID_HANDLE);
}

TEST_F(Dialing, AConnectionGoesWithTheProgramThatDialed) {
  SecondProgram dialer([](const SecondProgram::Tell& tell) {
    HRASCONN connection;
    if (dial("Home", connection) == 0) tell(connection.number());
    // Keeps the connection up without ever hanging up, so that kill() is what ends it.
    SecondProgram::stay();
  });
  // The number from the other program is enough to make a handle that works here.
  const HRASCONN connection(dialer.told());
  EXPECT_EQ(statusOf(connection), 0u);
  dialer.kill();
  waitUntilGone(connection);
}

TEST_F(Dialing, AConnectionStandsHoweverOftenTheDesktopDies) {
  HRASCONN connection;
  ASSERT_EQ(dial("Home", connection), 0u);
  for (int i = 0; i < 3; ++i) {
    ASSERT_TRUE(crashDesktop());
    EXPECT_EQ(statusOf(connection), 0u);
  }
  // The list of connections has to survive the crashes as well as the handle.
  EXPECT_EQ(awaitConnection("Home"), connection.number());
  EXPECT_EQ(RasHangUp(connection), 0u);
  // One more crash, to show that a connection that was hung up doesn't come back with the
  // restarted desktop.
  ASSERT_TRUE(crashDesktop());
  EXPECT_EQ(statusOf(connection), ERROR_INVALID_HANDLE);
}

TEST_F(Dialing, ADroppedLineIsGone) {
  // The dial succeeds first and the line falls afterwards, which is why dial() still returns 0.
  platform::setLine("*", "drops 0");
  HRASCONN connection;
  ASSERT_EQ(dial("Home", connection), 0u);
  waitUntilGone(connection);
  platform::setLine("*", "connected");
  ASSERT_EQ(dial("Home", connection), 0u);
  platform::dropLines();
  // No waiting here: dropLines() has done its work when it returns, unlike the line that drops by
  // itself.
  EXPECT_EQ(statusOf(connection), ERROR_INVALID_HANDLE);
}

TEST_F(Dialing, AConnectionHasAnAddressAndATime) {
  DWORD size = 0;
  EXPECT_EQ(GetAdaptersInfo(nullptr, &size), ERROR_BUFFER_OVERFLOW);  // the network card, off line
  HRASCONN connection;
  ASSERT_EQ(dial("Home", connection), 0u);
  RASPPPIP ip{};
  ip.dwSize = sizeof ip;
  DWORD ipSize = sizeof ip;
  EXPECT_EQ(RasGetProjectionInfo(connection, RASP_PppIp, &ip, &ipSize), 0u);
  RAS_STATS statistics{};
  statistics.dwSize = sizeof statistics;
  EXPECT_EQ(RasGetConnectionStatistics(connection, &statistics), 0u);
  EXPECT_EQ(statistics.dwBps, 52000u);

  std::array<IP_ADAPTER_INFO, 4> adapters{};
  size = sizeof adapters;
  ASSERT_EQ(GetAdaptersInfo(adapters.data(), &size), 0u);
  // The card comes first and has no address of its own. The connection follows as a second adapter
  // of type PPP, with the same address that RAS gives for it.
  EXPECT_STREQ(adapters[0].IpAddressList.IpAddress.String, "0.0.0.0");
  ASSERT_NE(adapters[0].Next, nullptr);
  EXPECT_EQ(adapters[0].Next->Type, MIB_IF_TYPE_PPP);
  EXPECT_STREQ(adapters[0].Next->IpAddressList.IpAddress.String, ip.szIpAddress);
}

}  // namespace
