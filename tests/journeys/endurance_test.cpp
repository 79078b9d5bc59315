// All programs of the suite at once: nobody works without need, and whoever dies takes no other
// along.
#include <fstream>

#include "suite/browser/commands.h"
#include "tests/journeys/shell.h"
#include "tests/support/desktop_crash.h"

using namespace dialtest;
using namespace shell_test;

namespace {

constexpr int openMailbox = 602, openWebSpace = 650;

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

// Who works more than others would notice, within some seconds. The connection manager follows its
// line each second.
std::string whoWorks() {
  constexpr int seconds = 4, seldom = 3, eachSecond = 30;
  std::map<std::string, long> before;
  const auto programs = runningPrograms();
  for (const auto& [name, id] : programs) before[name] = wakesOf(id);
  Sleep(seconds * 1000);
  std::string busy;
  for (const auto& [name, id] : programs) {
    const long wakes = wakesOf(id) - before[name];
    if (wakes > seconds * (name == "dialhub.exe" ? eachSecond : seldom))
      busy += name + " woke " + std::to_string(wakes) + " times; ";
  }
  return busy;
}

class Endurance : public Computer {
 protected:
  void SetUp() override {
    platform::setLinePace(0);
    becomeSubscriber();
  }
  static HWND SignOn() {
    signOn();
    const HWND shell = shellWindow();
    EXPECT_TRUE(shows(shell, "Welcome to Quorvanta")) << titleOf(shell);
    return shell;
  }
};

}  // namespace

TEST_F(Endurance, NobodyWorksAtRest) {
  Suite suite;
  readTip();
  const HWND shell = SignOn();
  chooses(shell, openMailbox);
  EXPECT_TRUE(shows(shell, "MailBox")) << titleOf(shell);
  chooses(shell, openWebSpace);
  EXPECT_TRUE(shows(shell, "WebSpace")) << titleOf(shell);
  const Program toolbar("dockbar.exe"), updates("patchtray.exe");
  for (const char* const program : {"browser.exe", "dialhub.exe", "dockbar.exe", "patchtray.exe"})
    EXPECT_TRUE(waitFor([&] { return runningPrograms().contains(program); })) << program;
  std::string busy;
  EXPECT_TRUE(waitFor([&] { return (busy = whoWorks()).empty(); }, longPatience)) << busy;
}

TEST_F(Endurance, WhoeverIsKilledTheOthersGoOnAndItsNextStartContinues) {
  {
    Suite suite;
    readTip();
    HWND shell = SignOn();
    for (int i = 0; i < 2; ++i) {
      ASSERT_TRUE(crashDesktop());
      chooses(shell, i ? openWebSpace : openMailbox);
      EXPECT_TRUE(shows(shell, i ? "WebSpace" : "MailBox")) << titleOf(shell);
    }
    EXPECT_TRUE(IsWindowEnabled(shell)) << "it is still connected:" << openWindows();
    endAtOnce("dialhub.exe");
    const Program next("dialhub.exe");
    chooses(waitForWindow(nullptr, "Connection Not Available"), IDOK);
    EXPECT_TRUE(waitFor([&] { return IsWindowEnabled(shell) != FALSE; }, longPatience))
        << "it signs on again:" << openWindows();
    endAtOnce("browser.exe");
    EXPECT_TRUE(ends(suite));
  }
  Suite suite;
  const HWND shell = SignOn();
  chooses(shell, ID_SHELL_SIGN_OFF);
  chooses(waitForWindow(nullptr, "Exit"), IDOK);
  EXPECT_TRUE(ends(suite));
}
