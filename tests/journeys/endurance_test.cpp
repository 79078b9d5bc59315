// All programs of the suite at once: nobody works without need, and whoever dies takes no other
// along.
#include <fstream>

#include "suite/postview/resource.h"
#include "tests/journeys/desk.h"
#include "tests/journeys/suite.h"
#include "tests/support/desktop_crash.h"

using namespace journey;

namespace {

// How often its threads began to work since they started: the same on a slow computer.
long wakesOf(DWORD program) {
  long wakes = 0;
  std::error_code ended;
  const std::filesystem::path threads = "/proc/" + std::to_string(program) + "/task";
  for (const auto& thread : std::filesystem::directory_iterator(threads, ended)) {
    std::ifstream status(thread.path() / "status");
    for (std::string line; std::getline(status, line);)
      if (line.starts_with("voluntary_ctxt_switches:"))
        wakes += std::atol(&line[line.find(':') + 1]);
  }
  return wakes;
}

#ifdef __SANITIZE_THREAD__
constexpr int checkerWakes = 11;  // a second: it has a thread of its own in each program
#else
constexpr int checkerWakes = 0;
#endif

// Who works more than others would notice, within some seconds. The connection manager follows its
// line each second.
std::string whoWorks() {
  constexpr int seconds = 4, seldom = 3, eachSecond = 30;
  std::map<DWORD, long> before;
  const auto programs = runningPrograms();
  for (const auto& [name, id] : programs) before[id] = wakesOf(id);
  Sleep(seconds * 1000);
  std::string busy;
  for (const auto& [name, id] : programs) {
    const long wakes = wakesOf(id) - before[id];
    if (wakes > seconds * (checkerWakes + (name == "dialhub.exe" ? eachSecond : seldom)))
      busy += name + " woke " + std::to_string(wakes) + " times; ";
  }
  return busy;
}

class Endurance : public Computer {
 protected:
  void SetUp() override {
    installSuite();
    becomeSubscriber(provider, "joe", "secret");
  }
  static void opens(const Window& shell, int command, const std::string& title) {
    constexpr std::chrono::seconds look(10);
    // Once more when the desktop died with the first click.
    EXPECT_TRUE(waitFor([&] {
      shell.chooses(command);
      return waitFor([&] { return titleOf(shell).find(title) != std::string::npos; }, look);
    })) << titleOf(shell);
  }
  static void dies(const std::string& program) {
    const auto programs = runningPrograms();
    const auto found = programs.find(program);
    ASSERT_NE(found, programs.end()) << program;
    setup_test::endAtOnce(found->second);
  }
};

}  // namespace

TEST_F(Endurance, NobodyWorksAtRest) {
  Suite suite;
  const Window shell = pressSignOn();
  opens(shell, ID_OPEN_MAILBOX, "MailBox");
  opens(shell, openWebSpace, "WebSpace");
  const Program toolbar(installed("dockbar.exe")), updates(installed("patchtray.exe"), "/NOCM");
  for (const char* const program : {"browser.exe", "dialhub.exe", "dockbar.exe", "patchtray.exe"})
    EXPECT_TRUE(waitFor([&] { return runningPrograms().contains(program); })) << program;
  std::string busy;
  EXPECT_TRUE(waitFor([&] { return (busy = whoWorks()).empty(); })) << busy;
}

TEST_F(Endurance, WhoeverIsKilledTheOthersGoOnAndItsNextStartContinues) {
  {
    Suite suite;
    const Window shell = pressSignOn();
    ASSERT_TRUE(crashDesktop());
    opens(shell, ID_OPEN_MAILBOX, "MailBox");
    ASSERT_TRUE(crashDesktop());
    opens(shell, openWebSpace, "WebSpace");
    EXPECT_TRUE(IsWindowEnabled(shell)) << "it is still connected:" << openWindows();
    dies("dialhub.exe");
    const Program next(installed("dialhub.exe"));
    waitForWindow(nullptr, "Connection Not Available").chooses(IDOK);
    EXPECT_TRUE(waitFor([&] { return IsWindowEnabled(shell) != FALSE; }))
        << "it signs on again:" << openWindows();
    dies("browser.exe");
    EXPECT_TRUE(suite.ends());
  }
  Suite suite;
  signOff(pressSignOn());
  EXPECT_TRUE(suite.ends());
}
