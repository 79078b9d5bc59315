// The shell as a program: one for each user, started by other programs and by each other.
#include "suite/browser/handed_lines.h"
#include "tests/suite/browser/shell_program.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

// Starts the browser as programs of their own with Program command lines and checks what they do
// to each other: a second one hands its line over, the next takes a crashed one's place, many
// links arrive during the start, and a component that hangs is left out. The tests find the shell
// by its window class, read the calls that the invited components noted, and close the shell with
// a posted message. Each then waits for the end, so that no shell runs on into the next test. The
// last test makes a Shell object directly instead.
HWND frameOfShell() { return FindWindow(CMainFrame::className, nullptr); }

// The message is posted, so this returns before the shell has closed: callers wait for the exit
// code or for the window to go. Without a frame it does nothing.
void closeShell() {
  if (const HWND frame = frameOfShell())
    PostMessage(frame, RegisterWindowMessage(shell::message::exitShell), shell::message::exitClose,
                0);
}

}  // namespace

TEST(Start, ASecondOneHandsItsCommandLineOver) {
  Shell::prepare();
  invite("guest", 1);
  Program first("browser.exe debug");
  ASSERT_TRUE(waitFor([] { return frameOfShell() && IsWindowVisible(frameOfShell()); }));
  // Drops the calls of the start, so that the exact list below holds only what the second program
  // caused.
  takeCalls();
  Program second("browser.exe /F guest:http://h/Files/a.htm");
  EXPECT_EQ(second.exitCode(), 18u);
  EXPECT_THAT(takeCalls(),
              ElementsAre("guest.ProcessCommandLineArgument(guest:http://h/Files/a.htm)"));
  EXPECT_STREQ(basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, "BrambleRunCommand"), "");
  // An address in the message's parameters is another program's: it is never followed.
  for (const LPCSTR message : {shell::message::newBrowserWindow})
    EXPECT_EQ(SendMessage(frameOfShell(), RegisterWindowMessage(message), 0x1234, 0x5678), 0);
  closeShell();
  EXPECT_EQ(first.exitCode(), 0u);
  EXPECT_THAT(takeCalls(), Contains("guest.ShutdownDocComponent"));
  Manager::ask(requestClose);
}

TEST(Start, OneThatCrashesLeavesItsPlaceToTheNext) {
  Shell::prepare();
  invite("guest", 1);
  // Only the mutex's name exists, with no window behind it, as if a shell had died early in its
  // start.
  const HANDLE crashing = CreateMutex(nullptr, FALSE, "OH_Browser_Mutex");
  const Program next("browser.exe debug guest:anna@quorvanta.example");
  // The line must be waiting before the handle is closed; else the test wouldn't show that a
  // program already waiting takes over.
  EXPECT_TRUE(waitFor([] { return !getHandedLines().empty(); }));
  CloseHandle(crashing);
  EXPECT_TRUE(waitFor([] { return frameOfShell() && IsWindowVisible(frameOfShell()); }));
  EXPECT_TRUE(waitFor([] {
    return testing::Value(
        seeCalls(), Contains("guest.ProcessCommandLineArgument(guest:anna@quorvanta.example)"));
  }));
  takeCalls();
  closeShell();
  EXPECT_TRUE(waitFor([] { return !frameOfShell() && !IsBrambleRunning(); }));
  Manager::ask(requestClose);
}

// As from a script, or a person who clicks on one link after another.
TEST(Start, EachOfManyLinksArrivesAlsoDuringTheStart) {
  Shell::prepare();
  invite("guest", 1);
  // Nobody waits for the frame here, so the six links below start while this one is still
  // starting.
  const Program first("browser.exe debug");
  std::vector<std::string> expected;
  std::vector<std::unique_ptr<Program>> links;
  for (const char* const name : {"anna", "ben", "carla", "david", "emma", "felix"}) {
    const CString address = CString("guest:") + name + "@quorvanta.example";
    expected.push_back("guest.ProcessCommandLineArgument(" + std::string(address) + ")");
    links.push_back(std::make_unique<Program>("browser.exe debug " + address));
  }
  // Looks without taking, since the calls come in over several polls. Neither their order nor
  // other calls in between matter.
  EXPECT_TRUE(waitFor([&] { return testing::Value(seeCalls(), testing::IsSupersetOf(expected)); }))
      << testing::PrintToString(seeCalls());
  takeCalls();
  closeShell();
  EXPECT_TRUE(waitFor([] { return !frameOfShell() && !IsBrambleRunning(); }));
  Manager::ask(requestClose);
}

TEST(Start, AComponentThatHangsIsLeftOutOnce) {
  Shell::prepare();
  invite("good", 30);
  // Invited last with the lower number, yet expected first below: the number sets the order.
  invite("stuck", 10);
  tell("stuck", "InitializeDocComponent", "hangs");
  basekit::writeValue(HKEY_LOCAL_MACHINE, CBrambleApp::browserKey, "Component Patience", DWORD(1));
  Program first("browser.exe debug");
  // The program that met the hanging component ends with 1, and still a frame appears afterwards:
  // the start is carried on by another one.
  EXPECT_EQ(first.exitCode(), 1u);
  ASSERT_TRUE(waitFor([] { return frameOfShell() && IsWindowVisible(frameOfShell()); }));
  // Each name comes once. The first start got stuck before it reached "good", and the next one
  // passed over "stuck".
  EXPECT_THAT(takeCalls("InitializeDocComponent"),
              ElementsAre("stuck.InitializeDocComponent", "good.InitializeDocComponent"));
  closeShell();
  EXPECT_TRUE(waitFor([] { return !frameOfShell() && !IsBrambleRunning(); }));
  Manager::ask(requestClose);
}

TEST(Start, WithoutAnAccountItSaysSo) {
  platform::test::answer("There aren't any profiles created", IDOK);
  Shell shell;
  EXPECT_FALSE(shell.started);
  // One message and no more: nothing else opens after it.
  EXPECT_EQ(platform::test::opened().size(), 1u);
}
