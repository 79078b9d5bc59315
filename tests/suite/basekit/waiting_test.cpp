/*
 * Checks that the waiting functions dispatch messages while they wait, report which event ended
 * the wait, and pass a quit message on. The tests share one thread's message queue, so a quit
 * message has to be taken out again by the test that posted it.
 */
#include "suite/basekit/programs/waiting.h"

#include "platform/desktop/objects.h"
#include "platform/messages/messages.h"
#include "tests/suite/basekit/support.h"

namespace {

int received = 0;

TEST(Waiting, KeepsWindowsAlive) {
  WNDCLASS kind{};
  kind.lpszClassName = "Counter";
  kind.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
    if (message == WM_USER) ++received;
    return DefWindowProc(window, message, wParam, lParam);
  };
  RegisterClass(&kind);
  const HWND window =
      CreateWindow("Counter", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
  for (int i = 0; i < 200; ++i) PostMessage(window, WM_USER, 0, 0);
  // The messages were posted, not sent, so received stays 0 until something dispatches them; here
  // that can only be the wait.
  SleepAndDispatch(50);
  EXPECT_EQ(received, 200);
}

TEST(Waiting, SaysWhatEndedIt) {
  HANDLE events[] = {CreateEvent(nullptr, TRUE, FALSE, nullptr),
                     CreateEvent(nullptr, TRUE, TRUE, nullptr)};
  // The second event starts out set, so its index 1 comes back although the wait has no limit.
  EXPECT_EQ(MsgWaitAndDispatch(2, events, INFINITE), 1u);
  EXPECT_EQ(MsgWaitAndDispatchSingle(events[0], 0), WAIT_TIMEOUT);
}

TEST(Waiting, LeavesTheEndOfTheProgramToItsLoop) {
  PostQuitMessage(5);
  SleepAndDispatch(20);
  MSG message{};
  // GetMessage returns FALSE only for a quit message, so the wait must have left it, or posted it
  // again, with its code 5.
  EXPECT_FALSE(GetMessage(&message, nullptr, 0, 0));
  EXPECT_EQ(message.wParam, 5u);
}

}  // namespace
