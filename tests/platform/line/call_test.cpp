// Calls by modem and DSL with the host's pppd, to a provider that answers with one, too.
#include <sys/stat.h>

#include <fstream>

#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/line/other_computer.h"
#include "tests/platform/line/played_modem.h"
#include "tests/support/desktop_crash.h"
#include "tests/support/other_kernel.h"
#include "tests/support/second_program.h"

namespace {

using namespace line_test;

// The arguments of all programs, which everybody on the computer can read.
std::string allArguments() {
  std::string all;
  std::error_code ignored;
  for (const auto& process : std::filesystem::directory_iterator("/proc", ignored)) {
    // A process that ends during the loop leaves nothing to open, and the stream then adds
    // nothing.
    std::ifstream file(process.path() / "cmdline", std::ios::binary);
    all.append(std::istreambuf_iterator<char>(file), {});
  }
  return all;
}

RAS_STATS statisticsOf(HRASCONN connection) {
  RAS_STATS statistics{};
  // RAS tells the version of a structure by its size, so this has to be set before the call.
  statistics.dwSize = sizeof statistics;
  EXPECT_EQ(RasGetConnectionStatistics(connection, &statistics), 0u);
  return statistics;
}

std::string addressesOf(HRASCONN connection) {
  RASPPPIP ip{};
  ip.dwSize = sizeof ip;
  DWORD size = sizeof ip;
  EXPECT_EQ(RasGetProjectionInfo(connection, RASP_PppIp, &ip, &size), 0u);
  return std::string(ip.szIpAddress) + " to " + ip.szServerIpAddress;
}

// Ends a program as the host does when it lacks memory. False: there is none with this in its
// command line.
bool killProgram(const std::string& part) {
  for (const auto& process : std::filesystem::directory_iterator("/proc")) {
    std::string command = platform::readHostFile(process.path() / "cmdline").value_or("");
    // The arguments are separated by zeros in /proc. As blanks they let a part such as "pppd call
    // quorvanta" match across several arguments.
    std::ranges::replace(command, '\0', ' ');
    if (command.find(part) != command.npos)
      return kill(std::stoi(process.path().filename()), SIGKILL) == 0;
  }
  return false;
}

// These are the route and the name server that prepareNetwork sets up. It waits because a call
// that ends takes a moment to put them back.
bool isAsBefore() {
  return waitFor([] { return wayToInternet() == "eth0" && nameServer() == "192.168.5.1"; });
}
// Only for the messages of failed checks.
std::string way() { return wayToInternet() + " with " + nameServer(); }

// A computer with a modem, whose calls reach the provider.
class Call : public testing::Test {
 protected:
  void SetUp() override {
    // prepareNetwork rewrites files in /etc and the routes, which must not happen to the real
    // computer.
    if (!isInOtherKernel()) return;
    prepareNetwork();
    useModem(modem.port());
    modem.callsReach(providerProgram("+chap"));
  }
  PlayedModem modem;
  // Has no value until call fills it in.
  HRASCONN connection;
};

TEST_F(Call, IsTheComputersWayToTheInternetWhileItStands) {
  IN_OTHER_KERNEL();
  ASSERT_EQ(call(connection), 0u);
  EXPECT_THAT(wayToInternet(), testing::StartsWith("ppp"));
  EXPECT_TRUE(waitFor([] { return nameServer() == "10.9.0.53"; })) << nameServer();
  EXPECT_EQ(addressesOf(connection), "10.9.0.2 to 10.9.0.1");
  EXPECT_EQ(fetch(modem.provider(), 20'000), 20'000u);
  const RAS_STATS statistics = statisticsOf(connection);
  EXPECT_EQ(statistics.dwBps, 33600u);
  // More than the 20,000 bytes fetched, since the headers of the packets count as well. The other
  // direction carries little but acknowledgements and stays far below.
  EXPECT_GT(statistics.dwBytesRcved, 20'000u);
  EXPECT_LT(statistics.dwBytesXmited, 10'000u);
  // The password has to reach pppd by some way other than its command line.
  EXPECT_THAT(allArguments(), testing::Not(testing::HasSubstr("secret 1")));

  EXPECT_EQ(RasHangUp(connection), 0u);
  EXPECT_TRUE(waitFor([&] { return !modem.isConnected(); }));
  EXPECT_TRUE(isAsBefore()) << way();
}

TEST_F(Call, AsksTheNameServersOfTheAccount) {
  IN_OTHER_KERNEL();
  platform::setHostVariable("QUORVANTA_HOST_MODEMS", "1");  // the provider doesn't play
  RASENTRY entry{};
  entry.dwSize = sizeof entry;
  DWORD size = sizeof entry;
  // Read, changed and written back, so that the device and the rest of the account stay as
  // useModem set them.
  ASSERT_EQ(RasGetEntryProperties(nullptr, "Home", &entry, &size, nullptr, nullptr), 0u);
  entry.dwfOptions |= RASEO_SpecificNameServers;
  entry.ipaddrDns = {10, 9, 0, 77};
  ASSERT_EQ(RasSetEntryProperties(nullptr, "Home", &entry, sizeof entry, nullptr, 0), 0u);
  ASSERT_EQ(call(connection), 0u);
  EXPECT_TRUE(waitFor([] { return nameServer() == "10.9.0.77"; })) << nameServer();
  RasHangUp(connection);
  EXPECT_TRUE(isAsBefore()) << way();
}

TEST_F(Call, LeavesTheComputerAsItWasWhateverIsKilled) {
  IN_OTHER_KERNEL();
  // Made once for all rounds, also for those by modem, which don't use it.
  const DslExchange exchange;
  for (const bool isDsl : {false, true}) {
    if (isDsl) useDslLine("dsl");
    // Either of the two programs is killed, by modem and by DSL, which makes four rounds. Each
    // must end the call and give back the route and the name server, though the killed program
    // can't clean up.
    for (const char* const part : {"pppd call quorvanta", "quorvanta-line"}) {
      ASSERT_EQ(call(connection), 0u) << part << isDsl;
      ASSERT_TRUE(killProgram(part));
      EXPECT_TRUE(waitFor([&] { return !stands(connection); })) << part << isDsl;
      EXPECT_TRUE(isAsBefore()) << part << isDsl << way();
      // killProgram returns false once nothing is left to kill, so this waits until no pppd of
      // this round can meet the next one, and kills any that it finds.
      EXPECT_TRUE(waitFor([] { return !killProgram("pppd call quorvanta"); }));
    }
  }
}

TEST_F(Call, ThatFailsTellsWhy) {
  IN_OTHER_KERNEL();
  modem.callsReach(providerProgram("+pap"));
  EXPECT_EQ(call(connection, "secret 2"), ERROR_AUTHENTICATION_FAILURE);
  // A failed RasDial still leaves a connection behind, which has to be hung up before the next
  // call.
  RasHangUp(connection);

  modem.callsReach({"sleep", "1000"});  // something answers, but not in the provider's language
  EXPECT_EQ(call(connection), ERROR_PPP_TIMEOUT);
  RasHangUp(connection);

  modem.sets("1212", "BUSY");
  EXPECT_EQ(call(connection), ERROR_LINE_BUSY);
  RasHangUp(connection);
  modem.isUnplugged();
  // Without this wait the call could still find the port and fail with another error.
  EXPECT_TRUE(waitFor([&] { return !std::filesystem::exists(modem.port()); }));
  EXPECT_EQ(call(connection), ERROR_PORT_NOT_FOUND);
  // None of the failed calls may have touched the route.
  EXPECT_EQ(wayToInternet(), "eth0");
}

TEST_F(Call, EndsWithItsLineAndLeavesItFreeForTheNext) {
  IN_OTHER_KERNEL();
  ASSERT_EQ(call(connection), 0u);
  modem.losesCarrier();
  EXPECT_TRUE(waitFor([&] { return !stands(connection); }));

  // At once, while the last call is still leaving the line.
  ASSERT_EQ(call(connection), 0u);
  // The desktop dies without hanging up, while its call stands. The next call must succeed
  // although the line is only just being left.
  ASSERT_TRUE(crashDesktop());
  EXPECT_EQ(call(connection), 0u) << "the line program of the dead desktop was leaving it";
  modem.isUnplugged();
  EXPECT_TRUE(waitFor([&] { return !stands(connection); }));
  EXPECT_TRUE(isAsBefore()) << way();
}

TEST_F(Call, BelongsToTheProgramThatDialed) {
  IN_OTHER_KERNEL();
  SecondProgram dialer([](const SecondProgram::Tell& tell) {
    HRASCONN own;
    // Tells its number only when the call stands, so a told() of 0 below means that dialing
    // failed.
    if (call(own) == 0) tell(own.number());
    // Keeps the program alive, and with it the call, until the test kills it.
    SecondProgram::stay();
  });
  ASSERT_NE(dialer.told(), 0u);
  // The port is in use by the other program, which this one learns as an error instead of taking
  // the line away.
  EXPECT_EQ(call(connection), ERROR_PORT_NOT_AVAILABLE);
  dialer.kill();
  EXPECT_TRUE(waitFor([&] { return !modem.isConnected(); }));
  EXPECT_TRUE(isAsBefore()) << way();
}

TEST_F(Call, OverADslLineStandsUntilTheExchangeGoes) {
  IN_OTHER_KERNEL();
  // The card exists, but nobody answers there, so the attempt runs out of time. The card "dsl"
  // below doesn't exist until DslExchange creates it, which gives a different error.
  useDslLine("eth0");  // at which there is no such line
  EXPECT_EQ(call(connection), ERROR_PPP_TIMEOUT);
  RasHangUp(connection);
  useDslLine("dsl");
  EXPECT_EQ(call(connection), ERROR_PORT_NOT_FOUND);
  RasHangUp(connection);
  DslExchange exchange;
  EXPECT_EQ(call(connection, "secret 2"), ERROR_AUTHENTICATION_FAILURE);
  RasHangUp(connection);
  ASSERT_EQ(call(connection), 0u);
  EXPECT_THAT(wayToInternet(), testing::StartsWith("ppp"));
  EXPECT_EQ(fetch(exchange.provider(), 20'000), 20'000u);
  EXPECT_GT(statisticsOf(connection).dwBytesRcved, 20'000u);
  EXPECT_EQ(statisticsOf(connection).dwBps, 4'000'000'000u) << "the card's";
  exchange.goesAway();
  EXPECT_TRUE(waitFor([&] { return !stands(connection); }));
  EXPECT_TRUE(isAsBefore()) << way();
}

// What somebody who isn't root gets for a call, with a desktop of his own.
std::optional<DWORD> callOf(const std::string& port, const std::string& groups) {
  constexpr uid_t person = 1000;
  // groups is empty or begins with a comma: ",dip" gives the folder /run/person,dip here and the
  // groups 1000,dip below.
  const std::string desktop = "/run/person" + groups;
  std::filesystem::create_directory(desktop);
  for (const std::string& place : {desktop, port}) chown(place.c_str(), person, person);
  // The person runs this same test program, started anew with only the tests of Person.
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  std::system(("setpriv --reuid 1000 --regid 1000 --groups 1000" + groups +
               " env QUORVANTA_TEST_DESKTOP=" + desktop + " PORT=" + port + " '" + program +
               "' --gtest_also_run_disabled_tests --gtest_filter=Person.*")
                  .c_str());
  std::ifstream result(desktop + "/result");
  DWORD error = 0;
  // No number in the file means that the program never got as far as its call, for instance
  // because the person may not run it.
  if (!(result >> error)) return std::nullopt;
  return error;
}

// Not a test, but the program of such a person.
TEST(Person, DISABLED_Calls) {
  const std::string port = getenv("PORT");
  // A port with a path is a modem; any other name is a network card.
  port.starts_with('/') ? useModem(port) : useDslLine(port);
  HRASCONN connection;
  const DWORD error = call(connection);
  // The exit code of the test program couldn't carry the error, so callOf reads it from this file.
  std::ofstream(std::string(getenv("QUORVANTA_DESKTOP")) + "/result") << error;
  RasHangUp(connection);
}

TEST_F(Call, MayBeMadeByMembersOfTheHostsGroup) {
  IN_OTHER_KERNEL();
  // Without the group dip the call is refused before dialing is a question; with it both kinds of
  // line work.
  const auto outsider = callOf(modem.port(), "");
  if (!outsider) GTEST_SKIP() << "others may not read this build";
  EXPECT_EQ(*outsider, ERROR_RASMAN_CANNOT_INITIALIZE);
  EXPECT_EQ(callOf(modem.port(), ",dip"), 0u);
  const DslExchange exchange;
  EXPECT_EQ(callOf("dsl", ",dip"), 0u);
}

}  // namespace
