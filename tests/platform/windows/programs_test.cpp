// Windows of two programs on one desktop.
#include <future>

#include "platform/desktop/objects.h"
#include "platform/kernel/processes/ending_programs.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/windows/test_window.h"
#include "tests/support/other_program.h"

using namespace platform::test;

namespace {

// The started program puts this title on its window, and the test finds the window by it across
// the two programs.
constexpr char title[] = "Quorvanta 5.0 - Sign On";

}  // namespace

// An ordinary run skips a test with the prefix DISABLED_; it serves as the body of a second
// program, started by name through OtherProgram. It lasts until its window is destroyed.
TEST(Programs, DISABLED_SignOnWindow) {
  TestWindow window(WS_OVERLAPPEDWINDOW);
  SetWindowText(window, title);
  ShowWindow(window, SW_SHOW);
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(window); }));
}

TEST(Programs, ForegroundPassesBetweenThem) {
  TestWindow own(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  pump();
  EXPECT_EQ(HWND(own), GetForegroundWindow());
  OtherProgram program("Programs.DISABLED_SignOnWindow");
  HWND other;
  // The other program needs time to start, so the window is searched for again and again while
  // this thread's messages are served.
  ASSERT_TRUE(pumpUntil([&] { return (other = FindWindow(nullptr, title)) != nullptr; }));
  EXPECT_TRUE(pumpUntil([&] { return GetForegroundWindow() == other; }));
  // A wParam of 0 tells the caption to be drawn as inactive. The last such message is looked at
  // because being activated at the start brought one with 1.
  EXPECT_TRUE(pumpUntil([&] { return own.last(WM_NCACTIVATE)->wParam == 0; }));
  EXPECT_FALSE(GetFocus());
  SetForegroundWindow(own);
  EXPECT_EQ(HWND(own), GetForegroundWindow());
  EXPECT_TRUE(SetForegroundWindow(other));
  EXPECT_TRUE(pumpUntil([&] { return GetForegroundWindow() == other; }));
  // The other window has no handler, so DefWindowProc destroys it on WM_CLOSE; its pumpUntil then
  // ends and the program returns 0.
  PostMessage(other, WM_CLOSE, 0, 0);
  EXPECT_EQ(0, program.end());
}

// Nobody could answer them, and they would keep others away.
TEST(Programs, EndWhereNobodyWouldSeeTheirWindows) {
  platform::setHostVariable("QT_QPA_PLATFORM", "");
  for (const char* screen : {"DISPLAY", "WAYLAND_DISPLAY"}) platform::removeHostVariable(screen);
  // Capturing starts before the program does and ends after it has gone, so that its whole error
  // output is there to be searched.
  testing::internal::CaptureStderr();
  OtherProgram program("Programs.DISABLED_SignOnWindow");
  EXPECT_NE(program.end(), 0);
  platform::setHostVariable("QT_QPA_PLATFORM", "offscreen");
  EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("no screen was found"));
}

TEST(Programs, DISABLED_Notes) {
  bool saved = false;
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
                    [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                      // WM_ENDSESSION with wParam 0 means that the session goes on after all,
                      // which leaves saved false. The empty answer lets DefWindowProc have the
                      // message too.
                      if (message == WM_ENDSESSION) saved = wParam;
                      return {};
                    });
  SetWindowText(window, "Notes");
  EXPECT_TRUE(pumpUntil([&] { return saved; }));
}

TEST(Programs, AreToldWhenTheHostEndsItsSession) {
  OtherProgram program("Programs.DISABLED_Notes");
  ASSERT_TRUE(pumpUntil([] { return FindWindow(nullptr, "Notes") != nullptr; }));
  program.askToEnd();
  // An exit code of 0 also says that the expectation in Notes held, since a failed one makes a
  // test program return another number.
  EXPECT_EQ(0, program.end());
}

TEST(Programs, DISABLED_SlowNotes) {
  // Both programs create the event by the same name and so share one. It is reset by hand and
  // starts unset: once set, it lets through whoever waits, however late.
  const HANDLE saved = CreateEvent(nullptr, TRUE, FALSE, "Saved");
  bool ended = false;
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
                    [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      if (message != WM_ENDSESSION) return {};
                      // The new title is the signal to the other program that WM_ENDSESSION has
                      // arrived and that the handler is about to block.
                      SetWindowText(window, "Saving");
                      WaitForSingleObject(saved, INFINITE);
                      ended = true;
                      return 0;
                    });
  SetWindowText(window, "Notes");
  EXPECT_TRUE(pumpUntil([&] { return ended; }));
}

// What is opened at once after a log-out.
TEST(Programs, StartOnceThoseThatTheHostEndsHaveGone) {
  const HANDLE saved = CreateEvent(nullptr, TRUE, FALSE, "Saved");
  OtherProgram program("Programs.DISABLED_SlowNotes");
  ASSERT_TRUE(pumpUntil([] { return FindWindow(nullptr, "Notes") != nullptr; }));
  program.askToEnd();
  ASSERT_TRUE(pumpUntil([] { return FindWindow(nullptr, "Saving") != nullptr; }));
  // The wait runs in a thread of its own, so that this one can see that it is held up and then set
  // the event that frees it.
  std::future<bool> next = std::async(std::launch::async, [] {
    platform::waitForEndingPrograms();
    return FindWindow(nullptr, "Saving") == nullptr;
  });
  // A timeout is the wanted result: the ending program still sits in its handler, so the wait must
  // not be over yet.
  EXPECT_EQ(next.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
  SetEvent(saved);
  EXPECT_TRUE(next.get());
  EXPECT_EQ(0, program.end());
}
