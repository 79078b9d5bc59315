/*
 * Runs second programs beside the test and checks that windows, messages, broadcasts and quits
 * work between them, also when one is killed, hangs or outlives a crash of the desktop. The other
 * program makes its window, passes a number back with tell and then handles messages, while the
 * test waits for that number in told. A test thus begins with a window that exists, and uses its
 * handle in the ordinary window calls. Later calls of tell and told keep both sides in step or
 * bring a result back.
 */
#include <filesystem>
#include <fstream>

#include "platform/desktop/objects.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/system.h"
#include "tests/platform/messages/support.h"
#include "tests/support/desktop_crash.h"
#include "tests/support/second_program.h"

namespace {

constexpr UINT privateNumber = WM_USER + 5;

// Another program with one window, which answers a question as it is told to.
class OtherProgram {
 public:
  explicit OtherProgram(LRESULT answer, LPCSTR title = "Quorvanta 5.0 - Sign On")
      : program_([=](const SecondProgram::Tell& tell) {
          // Registering the same name gives the same number in both programs, so the number
          // needn't be handed over.
          const UINT question = RegisterWindowMessage("TestQuestion");
          const TestWindow window(
              [=](HWND, UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                // The answer 1000 can't be mistaken for the 0 of a refused send, so it would show
                // that the private message got through.
                if (message == privateNumber) return 1000;
                if (message != question) return {};
                // With a wParam the answer is a sum that proves both values arrived, as 40 and 2
                // give 42. Without one it is the answer the test chose.
                return wParam ? static_cast<LRESULT>(wParam) + lParam : answer;
              },
              WS_OVERLAPPEDWINDOW, {}, {20, 30, 400, 300}, "OtherFrame", title);
          // This lets in WM_USER + 6 alone; privateNumber, which is WM_USER + 5, stays refused.
          platform::acceptFromPrograms(WM_USER + 6);
          // Telling comes after the window is made and the message let in, so the test can't act
          // too early.
          tell(HWND(window).number());
          MSG message;
          while (GetMessage(&message, {}, 0, 0) > 0) DispatchMessage(&message);
        }),
        window_(program_.told()) {}
  operator HWND() const { return window_; }
  void kill() { program_.kill(); }

 private:
  // This must stand before window_, which is initialized with what the program tells.
  SecondProgram program_;
  HWND window_;
};

TEST(Programs, FindAndUseEachOthersWindows) {
  OtherProgram other(0);
  ASSERT_TRUE(HWND(other));
  // Class names are compared without regard to case.
  EXPECT_EQ(FindWindow("otherframe", nullptr), other);
  EXPECT_EQ(FindWindow(nullptr, "Quorvanta 5.0 - Sign On"), other);
  char text[64];
  GetClassName(other, text, sizeof text);
  EXPECT_STREQ(text, "OtherFrame");
  RECT rect;
  ASSERT_TRUE(GetWindowRect(other, &rect));
  // The window was placed at 20 with a width of 400, so its right edge is at 420.
  EXPECT_EQ(rect.right, 420);
  EXPECT_FALSE(IsWindowVisible(other));
  ShowWindow(other, SW_SHOW);
  EXPECT_TRUE(IsWindowVisible(other));
  // The result tells whether the window was disabled before, not whether the call worked.
  EXPECT_FALSE(EnableWindow(other, FALSE));
  EXPECT_FALSE(IsWindowEnabled(other));
  SetWindowPos(other, {}, 1, 2, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
  ASSERT_TRUE(GetWindowRect(other, &rect));
  EXPECT_EQ(rect.left, 1);
  SetWindowText(other, "Connected");
  EXPECT_EQ(FindWindow(nullptr, "Connected"), other);
  // Room for five characters includes the closing zero, so four are copied and counted.
  EXPECT_EQ(SendMessage(other, WM_GETTEXT, 5, reinterpret_cast<LPARAM>(text)), 4);
  EXPECT_STREQ(text, "Conn");
}

TEST(Programs, AnswerRegisteredMessagesAndRefusePrivateOnes) {
  OtherProgram other(0);
  EXPECT_EQ(SendMessage(other, RegisterWindowMessage("testquestion"), 40, 2), 42);
  EXPECT_EQ(SendMessage(other, privateNumber, 0, 0), 0);
  EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
  EXPECT_FALSE(PostMessage(other, privateNumber, 0, 0));
  EXPECT_TRUE(PostMessage(other, WM_USER + 6, 0, 0));
}

TEST(Programs, VanishWithTheirWindowsWhenKilled) {
  OtherProgram other(0);
  ASSERT_TRUE(IsWindow(other));
  other.kill();
  // A send to a killed program has to fail at once with an error instead of waiting for an answer.
  EXPECT_EQ(SendMessage(other, WM_NULL, 0, 0), 0);
  EXPECT_EQ(GetLastError(), ERROR_INVALID_WINDOW_HANDLE);
  EXPECT_FALSE(PostMessage(other, WM_CLOSE, 0, 0));
  EXPECT_FALSE(IsWindow(other));
  EXPECT_FALSE(FindWindow("OtherFrame", nullptr));
}

TEST(Programs, EnterTheNextDesktopWhenOneCrashed) {
  SecondProgram other([](const SecondProgram::Tell& tell) {
    // The mutex belongs to the other program, and its name must be found again after the crash, as
    // the window must.
    CreateMutex(nullptr, TRUE, "SignOnRuns");
    const TestWindow window({}, WS_OVERLAPPEDWINDOW, {}, {}, "SignOnFrame", "Sign On");
    tell(HWND(window).number());
    MSG message;
    while (GetMessage(&message, {}, 0, 0) > 0) DispatchMessage(&message);
  });
  const HWND window(other.told());
  ASSERT_EQ(FindWindow("SignOnFrame", nullptr), window);
  ASSERT_TRUE(crashDesktop());
  EXPECT_TRUE(pumpUntil([&] { return FindWindow("SignOnFrame", nullptr) == window; }));
  EXPECT_TRUE(pumpUntil([] { return bool(OpenMutex(MUTEX_ALL_ACCESS, FALSE, "SignOnRuns")); }));
  char text[20] = "";
  EXPECT_EQ(GetWindowText(window, text, sizeof text), 7);
  EXPECT_STREQ(text, "Sign On");
  const TestWindow next;
  // Dividing by 4096 gives the block in which a number lies. The test's new window has to lie in
  // another block than the other program's, so their handles can't coincide.
  EXPECT_NE(HWND(next).number() / 4096, window.number() / 4096);
}

TEST(Programs, EndTheWaitOfACallerWhenKilled) {
  SecondProgram program([](const SecondProgram::Tell& tell) {
    const TestWindow window([&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
      if (message != WM_CLOSE) return {};
      // This tells that WM_CLOSE has arrived; the handler then stays and never answers.
      tell(1);
      SecondProgram::stay();
    });
    tell(HWND(window).number());
    MSG message;
    while (GetMessage(&message, {}, 0, 0) > 0) DispatchMessage(&message);
  });
  const HWND window(program.told());
  std::thread killer([&] {
    // The window's number was already taken, so this waits for the word from the handler. The kill
    // therefore falls while the sender is waiting.
    program.told();
    program.kill();
  });
  // With the error cleared first, one that is found afterwards must come from the send.
  SetLastError(ERROR_SUCCESS);
  EXPECT_EQ(SendMessage(window, WM_CLOSE, 0, 0), 0);
  EXPECT_NE(GetLastError(), ERROR_SUCCESS);
  killer.join();
}

TEST(Programs, StopAPostedQuitInAnotherProgram) {
  SecondProgram program([](const SecondProgram::Tell& tell) {
    MSG message;
    // Looking for a message makes the thread's queue, which must exist before its number is told,
    // or the posted quit could be lost.
    PeekMessage(&message, {}, 0, 0, PM_NOREMOVE);
    tell(GetCurrentThreadId());
    while (GetMessage(&message, {}, 0, 0) > 0) {
    }
    // One is added to the exit code, so 3 arrives as 4 and even a code of 0 would differ from
    // nothing.
    tell(1 + static_cast<std::uint32_t>(message.wParam));
  });
  EXPECT_TRUE(PostThreadMessage(program.told(), WM_QUIT, 3, 0)) << GetLastError();
  EXPECT_EQ(program.told(), 4u);
}

TEST(Broadcast, EndsAtTheFirstRefusalAndSkipsTheSender) {
  OtherProgram agrees(0);
  OtherProgram refuses(BROADCAST_QUERY_DENY);
  const UINT question = RegisterWindowMessage("TestQuestion");
  const TestWindow own([=](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    if (message != question) return {};
    // The sender's own window would refuse, so being asked would spoil the second broadcast as
    // well as fail here.
    ADD_FAILURE() << "the sender was asked";
    return BROADCAST_QUERY_DENY;
  });
  EXPECT_EQ(BroadcastSystemMessage(BSF_QUERY | BSF_IGNORECURRENTTASK, nullptr, question, 0, 0), 0);
  // With the refusing program gone, the same question is agreed to.
  refuses.kill();
  EXPECT_EQ(BroadcastSystemMessage(BSF_QUERY | BSF_IGNORECURRENTTASK, nullptr, question, 0, 0), 1);
}

// Windows that don't know the question must not stop a sign-on.
TEST(Broadcast, CountsOnlyAnswersOfThoseWhoKnowTheQuestion) {
  OtherProgram other(0);
  const TestWindow own;
  const UINT question = RegisterWindowMessage("TestQuestion");
  EXPECT_EQ(SendMessage(HWND_BROADCAST, RegisterWindowMessage("Unknown"), 0, 0), 1);
  // The other program answers 0 here and 1 below, where wParam is 1. The window of the test
  // doesn't know the question, and its own 0 must not count in either case.
  EXPECT_EQ(SendMessage(HWND_BROADCAST, question, 0, 0), 0);
  EXPECT_EQ(SendMessage(HWND_BROADCAST, question, 1, 0), 1);
}

// One that has taken no message for five seconds is passed over, or counts as a refusal where
// the sender is about to replace files.
TEST(Broadcast, DoesNotWaitForAHungProgram) {
  SecondProgram hung([](const SecondProgram::Tell& tell) {
    const TestWindow window;
    // 6000 ms is past the limit of five seconds, so the program counts as hung without the test
    // having to wait.
    platform::advanceTimers(6000);
    tell(HWND(window).number());
    SecondProgram::stay();
  });
  ASSERT_NE(hung.told(), 0u);
  const UINT question = RegisterWindowMessage("TestQuestion");
  EXPECT_EQ(BroadcastSystemMessage(BSF_QUERY | BSF_IGNORECURRENTTASK, nullptr, question, 0, 0), 1);
  EXPECT_EQ(BroadcastSystemMessage(BSF_QUERY | BSF_IGNORECURRENTTASK | BSF_NOTIMEOUTIFNOTHUNG,
                                   nullptr, question, 0, 0),
            0);
}

TEST(Programs, KeepOthersWaitingOnlyOnceWhenTheyHang) {
  constexpr int count = 30;
  const UINT notice = RegisterWindowMessage("TestNotice");
  SecondProgram hung([notice](const SecondProgram::Tell& tell) {
    WPARAM sum = 0;
    const TestWindow window([&](HWND, UINT message, WPARAM number, LPARAM) {
      if (message == notice) sum += number;
      return std::optional<LRESULT>();
    });
    tell(HWND(window).number());
    MSG message;
    // The loop takes exactly as many messages as are posted, and then tells the sum.
    for (int i = 0; i < count && GetMessage(&message, {}, 0, 0); ++i) DispatchMessage(&message);
    tell(static_cast<std::uint32_t>(sum));
  });
  const HWND window(hung.told());
  hung.stop();
  const DWORD start = GetTickCount();
  for (int i = 0; i < count; ++i) EXPECT_TRUE(PostMessage(window, notice, 1, 0));
  // The stopped program can't show its window, and all 31 calls together must stay below 30
  // seconds, so a wait can't be repeated for each.
  EXPECT_FALSE(ShowWindow(window, SW_SHOW));
  EXPECT_LT(GetTickCount() - start, 30'000u) << "as long as for each of them";
  hung.goOn();
  // Each notice carries 1, so a sum of 30 proves that none was lost while the program was stopped.
  EXPECT_EQ(hung.told(), std::uint32_t{count});
}

}  // namespace
