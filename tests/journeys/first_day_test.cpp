// A subscriber's first day: signs on, reads, browses, leaves, and finds all as it was left.
#include <gmock/gmock.h>

#include <fstream>

#include "platform/windows/framework/command_ids.h"
#include "suite/browser/commands.h"
#include "suite/signon/resource.h"
#include "suite/skinframe/resource.h"
#include "tests/dialhub/support.h"
#include "tests/journeys/suite.h"

using namespace dialtest;
using testing::HasSubstr;

namespace {

constexpr DWORD longPatience = 90'000;  // programs start, pages load

// The suite is installed, and Joe has fetched his account.
void becomeSubscriber() {
  ASSERT_EQ(Program("insert.exe install").exitCode(), 0u);
  const std::string fetch =
      "mkdir -p $P; " PROVIDER
      " --folder $P --told $P/told >/dev/null & "
      "until [ -e $P/told ]; do sleep 0.1; done; $B/bin/subscribe.exe $P/told joe secret; "
      "result=$?; kill $!; wait; exit $result";
  ASSERT_EQ(std::system(
                ("P=" + providerFolder() + "; B=" + buildFolder().string() + "; " + fetch).c_str()),
            0);
}

bool ends(Suite& suite) {
  return suite.ends([](const auto& condition) { return waitFor(condition, longPatience); });
}

std::string openWindows() {
  std::string all;
  EnumWindows(
      [](HWND window, LPARAM text) -> BOOL {
        char title[200] = "";
        if (IsWindowVisible(window) && GetWindowText(window, title, sizeof title))
          *reinterpret_cast<std::string*>(text) += std::string("\n  ") + title;
        return TRUE;
      },
      reinterpret_cast<LPARAM>(&all));
  return all;
}

HWND waitForWindow(LPCSTR windowClass, LPCSTR title) {
  HWND window;
  EXPECT_TRUE(waitFor(
      [&] {
        window = FindWindow(windowClass, title);
        return window && IsWindowVisible(window) && IsWindowEnabled(window);
      },
      longPatience))
      << (title ? title : windowClass) << " isn't among" << openWindows();
  return window;
}
HWND shellWindow() { return waitForWindow("QuorvantaBrowserMainframe", nullptr); }

std::string titleOf(HWND window) {
  char title[500] = "";
  GetWindowText(window, title, sizeof title);
  return title;
}
bool shows(HWND window, const std::string& part, DWORD milliseconds = longPatience) {
  return waitFor([&] { return titleOf(window).find(part) != std::string::npos; }, milliseconds);
}
void chooses(HWND window, int command) {
  PostMessage(window, WM_COMMAND, static_cast<WPARAM>(command), 0);
}

void readTip() { chooses(waitForWindow(nullptr, "Tip of the Day"), IDC_TIP_OK); }

void signOn() {
  const HWND dialog = waitForWindow(nullptr, "Quorvanta 5.0 - Sign On");
  Sleep(500);  // a person looks first
  chooses(dialog, IDC_SIGN_ON);
}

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

TEST(FirstDay, EverythingIsAsItWasLeft) {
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
