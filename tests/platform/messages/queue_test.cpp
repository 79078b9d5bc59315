/*
 * Checks in which order a thread's queue gives its messages, how it filters them, when it wakes a
 * wait and how timers behave. FakeScreen stands in for the window system: input queues raw events,
 * translateInput makes messages of them, and nextToPaint names the window in toPaint until takeAll
 * has seen WM_PAINT and clears it. Tests that need it install it before they queue input and take
 * it out again at their end. Timers are moved on by advanceTimers, so minutes pass without
 * waiting.
 */
#include "tests/platform/messages/support.h"

namespace {

// A screen that hands over input as it came and wants one window painted.
class FakeScreen : public platform::WindowSystem {
 public:
  static inline HWND toPaint;
  void created(const platform::WindowPointer&) override {}
  void destroying(const platform::WindowPointer&) override {}
  void positionChanged(const platform::WindowPointer&, const RECT&, const RECT&, UINT) override {}
  void styleChanged(const platform::WindowPointer&, DWORD, DWORD) override {}
  void textChanged(const platform::WindowPointer&) override {}
  void enabledChanged(const platform::WindowPointer&) override {}
  bool defaultProcedure(const platform::WindowPointer&, UINT, WPARAM, LPARAM, LRESULT&) override {
    return false;
  }
  bool translateInput(const platform::InputEvent& event, MSG& message) override {
    message.hwnd = event.topLevel;
    // A wParam of 2 marks the second click: WM_LBUTTONDOWN plus 2 is WM_LBUTTONDBLCLK.
    message.message = event.wParam == 2 ? event.message + 2 : event.message;  // a double click
    message.wParam = event.wParam;
    return true;
  }
  HWND nextToPaint(platform::ThreadQueue&, HWND) override { return toPaint; }
};

void input(HWND window, UINT message, WPARAM wParam = 0) {
  platform::InputEvent event;
  event.topLevel = window;
  event.message = message;
  event.wParam = wParam;
  platform::queueInput(event);
}

std::vector<UINT> takeAll() {
  std::vector<UINT> messages;
  MSG message;
  // The limit of 50 ends the loop if painting were offered again and again.
  while (messages.size() < 50 && PeekMessage(&message, {}, 0, 0, PM_REMOVE)) {
    messages.push_back(message.message);
    // WM_PAINT isn't used up by being taken; it comes back as long as a window wants painting.
    if (message.message == WM_PAINT) FakeScreen::toPaint = {};
  }
  return messages;
}

TEST(Queue, GivesPostedMessagesThenInputThenPaintingThenTimers) {
  platform::installWindowSystem(std::make_unique<FakeScreen>());
  TestWindow window;
  SetTimer(window, 1, 10, nullptr);
  // The timer is due before anything else is queued, and still has to come last.
  platform::advanceTimers(10);
  FakeScreen::toPaint = window;
  platform::paintWanted(window);
  input(window, WM_MOUSEMOVE);
  // The second move merges with the first, so just one is expected below.
  input(window, WM_MOUSEMOVE);
  input(window, WM_KEYDOWN, 'A');
  // The quit is asked for before the two posts but is given after them, as it waits until no
  // posted message is left.
  PostQuitMessage(18);
  PostMessage(window, WM_USER + 1, 0, 0);
  PostMessage(window, WM_USER, 0, 0);
  EXPECT_EQ(HIWORD(GetQueueStatus(QS_ALLINPUT)),
            QS_POSTMESSAGE | QS_MOUSEMOVE | QS_KEY | QS_PAINT | QS_TIMER);
  EXPECT_THAT(takeAll(), testing::ElementsAre(WM_USER + 1, WM_USER, WM_QUIT, WM_MOUSEMOVE,
                                              WM_KEYDOWN, WM_PAINT, WM_TIMER));
  platform::installWindowSystem(nullptr);
}

// A click on a caption icon waits for the second click and looks for that one alone.
TEST(Queue, FindsADoubleClickAndLeavesTheRest) {
  platform::installWindowSystem(std::make_unique<FakeScreen>());
  TestWindow window;
  input(window, WM_LBUTTONUP);
  input(window, WM_LBUTTONDOWN, 2);
  input(window, WM_LBUTTONUP);
  PostMessage(window, WM_USER, 0, 0);
  PostQuitMessage(0);
  MSG message;
  // A search for another message must leave the double click where it is.
  EXPECT_FALSE(PeekMessage(&message, {}, WM_RBUTTONDBLCLK, WM_RBUTTONDBLCLK, PM_REMOVE));
  EXPECT_TRUE(PeekMessage(&message, {}, WM_LBUTTONDBLCLK, WM_LBUTTONDBLCLK, PM_REMOVE));
  EXPECT_FALSE(PeekMessage(&message, {}, WM_LBUTTONDBLCLK, WM_LBUTTONDBLCLK, PM_REMOVE));
  // The search took the double click from between the two releases, and both are still there,
  // behind the posted messages.
  EXPECT_THAT(takeAll(), testing::ElementsAre(WM_USER, WM_QUIT, WM_LBUTTONUP, WM_LBUTTONUP));
  platform::installWindowSystem(nullptr);
}

TEST(Queue, FiltersByWindowAndDropsWhatWasForADeadOne) {
  TestWindow parent;
  TestWindow child({}, WS_CHILD, parent);
  TestWindow other;
  PostMessage(other, WM_USER, 1, 0);
  PostMessage(child, WM_USER, 2, 0);
  PostThreadMessage(GetCurrentThreadId(), WM_USER, 3, 0);
  MSG message;
  // A filter by window takes in its children: the message for other is passed over and the
  // child's, with 2, is given.
  ASSERT_TRUE(GetMessage(&message, parent, 0, 0));
  EXPECT_EQ(message.wParam, 2u);
  // HWND(-1) asks for messages that belong to the thread and to no window.
  ASSERT_TRUE(PeekMessage(&message, HWND(-1), 0, 0, PM_REMOVE));
  EXPECT_EQ(message.wParam, 3u);
  // The message with 1 is still queued for this window and has to vanish with it.
  DestroyWindow(other);
  EXPECT_FALSE(PeekMessage(&message, {}, 0, 0, PM_REMOVE)) << message.message;
  EXPECT_EQ(GetMessage(&message, other, 0, 0), -1);
}

TEST(Queue, WakesAWaitAsLongAsItHoldsAnything) {
  TestWindow window;
  PostMessage(window, WM_USER, 0, 0);
  PostMessage(window, WM_USER, 0, 0);
  MSG message;
  for (int each = 0; each < 2; ++each) {
    // Both messages were there before the wait began, and the second must wake it even though
    // nothing new has come since.
    ASSERT_EQ(MsgWaitForMultipleObjects(0, nullptr, FALSE, 5000, QS_ALLINPUT), WAIT_OBJECT_0);
    ASSERT_TRUE(PeekMessage(&message, {}, 0, 0, PM_REMOVE));
  }
  EXPECT_EQ(MsgWaitForMultipleObjects(0, nullptr, FALSE, 1, QS_ALLINPUT), WAIT_TIMEOUT);

  const HANDLE thread = CreateThread(
      nullptr, 0, [](LPVOID) -> DWORD { return 5; }, nullptr, 0, nullptr);
  EXPECT_EQ(MsgWaitForMultipleObjects(1, &thread, FALSE, 5000, QS_ALLINPUT), WAIT_OBJECT_0);
  PostMessage(window, WM_USER, 0, 0);
  EXPECT_EQ(MsgWaitForMultipleObjects(0, nullptr, FALSE, 5000, QS_TIMER | QS_POSTMESSAGE),
            WAIT_OBJECT_0);
  CloseHandle(thread);
}

// This stands outside the test because a lambda that becomes a TIMERPROC can't capture anything.
int called = 0;

TEST(Timer, StartsAnewWithTheSameNumberAndNeverPilesUp) {
  TestWindow window;
  MSG message;
  const auto next = [&] { return PeekMessage(&message, {}, WM_TIMER, WM_TIMER, PM_REMOVE); };
  SetTimer(window, 670, 120'000, nullptr);
  platform::advanceTimers(119'000);
  // Setting the timer again starts its 120 seconds anew. After twice 119 seconds, 238 have passed
  // since the first start but 119 since the second, so nothing is due.
  SetTimer(window, 670, 120'000, nullptr);
  platform::advanceTimers(119'000);
  EXPECT_FALSE(next());
  // Five periods fit into the 719 seconds since the new start, yet only one message waits.
  platform::advanceTimers(600'000);
  ASSERT_TRUE(next());
  EXPECT_EQ(message.wParam, 670u);
  EXPECT_FALSE(next());
  EXPECT_TRUE(KillTimer(window, 670));
  EXPECT_FALSE(KillTimer(window, 670));
  platform::advanceTimers(600'000);
  EXPECT_FALSE(next());
}

TEST(Timer, CallsOnlyProceduresItWasGiven) {
  const TIMERPROC procedure = [](HWND, UINT, UINT_PTR, DWORD) { ++called; };
  // The message names a procedure that no timer was set with, so dispatching it must not call it.
  const MSG forged{{}, WM_TIMER, 1, reinterpret_cast<LPARAM>(procedure), 0, {}};
  DispatchMessage(&forged);
  EXPECT_EQ(called, 0);
  // Without a window the system chooses the timer's number, which is needed to end it.
  const UINT_PTR id = SetTimer({}, 0, 10, procedure);
  MSG message;
  ASSERT_TRUE(GetMessage(&message, {}, 0, 0));
  DispatchMessage(&message);
  EXPECT_EQ(called, 1);
  EXPECT_TRUE(KillTimer({}, id));
}

}  // namespace
