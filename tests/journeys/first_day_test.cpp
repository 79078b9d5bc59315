// A subscriber's first day: signs on, reads, browses, leaves, and finds all as it was left.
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
  signOff(shell);
  EXPECT_TRUE(suite.ends());
}
