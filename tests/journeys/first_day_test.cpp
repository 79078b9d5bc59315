// A subscriber's first day: signs on, reads, browses, leaves, and finds all as it was left.
#include <gmock/gmock.h>

#include <fstream>

#include "platform/windows/framework/command_ids.h"
#include "suite/browser/commands.h"
#include "tests/journeys/shell.h"

using namespace dialtest;
using namespace shell_test;

using FirstDay = Computer;

namespace {

// In the web space, from "My Documents".
void putUpAPage(HWND shell) {
  constexpr int openWebSpace = 650, upload = 9014;
  const std::filesystem::path webSpace = providerFolder() + "/webspace/joe";
  std::ofstream(platform::hostPath("C:\\My Documents\\first.htm")) << "<title>Joe's page</title>";
  chooses(shell, openWebSpace);
  ASSERT_TRUE(shows(shell, "WebSpace")) << titleOf(shell);
  EXPECT_TRUE(waitFor(
      [&] {
        chooses(shell, ID_EDIT_SELECT_ALL);
        chooses(shell, upload);
        Sleep(1000);  // the transfer
        return std::filesystem::exists(webSpace / "first.htm");
      },
      longPatience));
}

}  // namespace

TEST_F(FirstDay, EverythingIsAsItWasLeft) {
  platform::setLinePace(0);
  platform::setLine("*", "busy, connected");
  becomeSubscriber();
  constexpr int openMailbox = 602, readMessage = 6570;
  RECT place{40, 50, 760, 560}, found{};
  {
    Suite suite;
    readTip();
    signOn();
    const HWND shell = shellWindow();
    EXPECT_EQ(platform::dialedCalls().size(), 2u) << "the line was busy at first";
    ASSERT_TRUE(shows(shell, "Welcome to Quorvanta")) << titleOf(shell);
    chooses(shell, openMailbox);
    ASSERT_TRUE(shows(shell, "MailBox")) << titleOf(shell);
    // The list fills while the person looks at it.
    for (int tries = 0; tries < 10 && !shows(shell, "Quorvanta MailBox!", 2000); ++tries)
      chooses(shell, readMessage);
    ASSERT_TRUE(shows(shell, "Welcome to Quorvanta MailBox!")) << titleOf(shell);
    putUpAPage(shell);
    // Another program opens a page.
    EXPECT_EQ(Program("browser.exe C:\\Program Files\\Quorvanta\\Search.htm").exitCode(), 18u);
    ASSERT_TRUE(shows(shell, "Quorvanta Search")) << titleOf(shell);
    SetWindowPos(shell, HWND(), place.left, place.top, place.right - place.left,
                 place.bottom - place.top, SWP_NOZORDER);
    chooses(shell, ID_SHELL_SIGN_OFF);
    chooses(waitForWindow(nullptr, "Exit"), IDOK);
    EXPECT_TRUE(ends(suite));
  }
  Suite suite;
  signOn();
  const HWND shell = shellWindow();
  GetWindowRect(shell, &found);
  EXPECT_TRUE(EqualRect(&found, &place))
      << found.left << " " << found.top << " " << found.right << " " << found.bottom;
  ASSERT_TRUE(shows(shell, "Welcome to Quorvanta")) << titleOf(shell);
  chooses(shell, ID_SHELL_SIGN_OFF);
  chooses(waitForWindow(nullptr, "Exit"), IDOK);
  EXPECT_TRUE(ends(suite));
}
