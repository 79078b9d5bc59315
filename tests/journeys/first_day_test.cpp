// A subscriber's first day: signs on, reads, browses, leaves, and finds all as it was left.
#include "platform/telephony/ras.h"
#include "suite/browser/commands.h"
#include "tests/journeys/desk.h"
#include "tests/journeys/suite.h"

using namespace journey;

class FirstDay : public Computer {};

TEST_F(FirstDay, EverythingIsAsItWasLeft) {
  platform::setLine("*", "busy, connected");
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  const RECT place{40, 50, 760, 560};
  {
    Suite suite;
    const Window shell = pressSignOn();
    EXPECT_EQ(platform::dialedCalls().size(), 2u) << "the line was busy at first";
    readsMail(shell, "Welcome to Quorvanta MailBox!");
    putsUpAPage(shell, provider, "<title>Joe's page</title>");
    // Another program opens a page.
    EXPECT_EQ(Program(installed("browser.exe"), installed("Search.htm")).exitCode(), 18u);
    EXPECT_TRUE(shell.showsTitle("Quorvanta Search")) << titleOf(shell);
    SetWindowPos(shell, HWND(), place.left, place.top, place.right - place.left,
                 place.bottom - place.top, SWP_NOZORDER);
    signOff(shell);
    EXPECT_TRUE(suite.ends());
  }
  Suite suite;
  const Window shell = pressSignOn();
  RECT found{};
  GetWindowRect(shell, &found);
  EXPECT_TRUE(EqualRect(&found, &place))
      << found.left << " " << found.top << " " << found.right << " " << found.bottom;

  // Without the suite the line still serves other programs, until somebody hangs up.
  constexpr DWORD exitsProgram = 1;  // the choice that is offered, as it was the last one
  CProfileReg().WriteProfileInt("Settings", "Logout", exitsProgram);
  signOff(shell);
  EXPECT_TRUE(waitFor([] {
    const auto programs = runningPrograms();
    return !programs.contains("browser.exe") && programs.count("dialhub.exe") == 2;
  })) << "one waits for the end of the other's call";
  RASCONN call{};
  call.dwSize = sizeof call;
  DWORD size = sizeof call, calls = 0;
  EXPECT_EQ(RasEnumConnections(&call, &size, &calls), 0u);
  EXPECT_EQ(calls, 1u);
  RasHangUp(call.hrasconn);
  EXPECT_TRUE(suite.ends());
}
