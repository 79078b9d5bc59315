/*
 * Sends messages between threads and checks that a waiting sender still serves what is sent to it,
 * and that it gets free when the receiver replies early, is slow or ends. WindowThread runs a
 * window with the test's handler on a thread of its own. Its constructor returns once the window
 * exists, and stop posts a quit and joins the thread, so a handler must be able to return before
 * that.
 */
#include <future>

#include "tests/platform/messages/support.h"

namespace {

// A thread that makes a window and handles its messages until told to quit.
class WindowThread {
 public:
  explicit WindowThread(Handler handler) {
    std::promise<HWND> made;
    auto window = made.get_future();
    thread_ = std::thread([this, handler = std::move(handler), &made] {
      const TestWindow own(handler);
      // The number is stored before the window is handed over, so id and stop can rely on it as
      // soon as the constructor is done.
      id_ = GetCurrentThreadId();
      made.set_value(own);
      MSG message;
      while (GetMessage(&message, {}, 0, 0) > 0) DispatchMessage(&message);
    });
    window_ = window.get();
  }
  ~WindowThread() { stop(); }
  void stop() {
    // A test may stop the thread itself; the destructor then finds nothing left to do.
    if (!thread_.joinable()) return;
    PostThreadMessage(id_, WM_QUIT, 0, 0);
    thread_.join();
  }
  operator HWND() const { return window_; }
  DWORD id() const { return id_; }

 private:
  std::thread thread_;
  HWND window_;
  std::atomic<DWORD> id_ = 0;
};

TEST(SendMessage, ServesTheOtherThreadWhileItWaits) {
  int depth = 0;
  const Handler countDown = [&](HWND, UINT message, WPARAM wParam,
                                LPARAM lParam) -> std::optional<LRESULT> {
    if (message != WM_USER) return {};
    EXPECT_TRUE(InSendMessage());
    ++depth;
    // The handle of the other window comes in lParam, since this handler is made before that
    // thread.
    return wParam == 0 ? 100 : SendMessage(HWND(lParam), WM_USER, wParam - 1, 0) + 1;
  };
  HWND here;
  WindowThread other([&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
    if (message != WM_USER) return {};
    return wParam == 0
               ? 100
               : SendMessage(here, WM_USER, wParam - 1, static_cast<LPARAM>(HWND(other).number())) +
                     1;
  });
  const TestWindow own(countDown);
  here = own;
  // The numbers 5, 3 and 1 go to the other thread and 4, 2 and 0 come back here while this call
  // waits. The last answers 100 and each of the five sends adds 1, which makes 105 with three
  // calls here.
  EXPECT_EQ(SendMessage(other, WM_USER, 5, 0), 105);
  EXPECT_EQ(depth, 3);
}

// Two that wait for each other would wait for ever.
TEST(SendMessage, DoesNotWaitWhileOthersWaitForThisThread) {
  std::atomic<int> received = 0;
  const WindowThread other([&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    if (message != WM_USER) return {};
    ++received;
    return 7;
  });
  {
    // While this object lives, a send to another thread fails at once and isn't delivered. After
    // the block, the same send works.
    const platform::NoWaiting held;
    EXPECT_EQ(SendMessage(other, WM_USER, 0, 0), 0);
    EXPECT_EQ(GetLastError(), ERROR_POSSIBLE_DEADLOCK);
    EXPECT_EQ(received, 0);
  }
  EXPECT_EQ(SendMessage(other, WM_USER, 0, 0), 7);
}

TEST(SendMessage, CarriesPointersBothWays) {
  const WindowThread other([](HWND, UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
    if (message != WM_USER) return {};
    *reinterpret_cast<std::string*>(lParam) += " and back";
    return lParam;
  });
  std::string text = "there";
  // Both threads share their memory, and the sender waits, so the receiver can change the string
  // in place.
  const auto pointer = reinterpret_cast<LPARAM>(&text);
  EXPECT_EQ(SendMessage(other, WM_USER, 0, pointer), pointer);
  EXPECT_EQ(text, "there and back");
}

TEST(SendMessage, EndsWhenTheReceiverRepliesEarlyIsSlowOrGone) {
  std::atomic<bool> free = false;
  WindowThread other([&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    if (message == WM_USER) {
      // The reply frees the sender with 7 while this handler keeps its thread busy. The next send
      // therefore runs into its limit of 20 ms.
      ReplyMessage(7);
      while (!free) std::this_thread::yield();
    }
    if (message == WM_USER + 1) PostQuitMessage(0);
    if (message == WM_USER + 2) free = true;
    return {};
  });
  EXPECT_EQ(SendMessage(other, WM_USER, 0, 0), 7);
  EXPECT_FALSE(SendMessageTimeout(other, WM_USER + 3, 0, 0, SMTO_NORMAL, 20, nullptr));
  EXPECT_EQ(GetLastError(), ERROR_TIMEOUT);
  // The handler must be let go before stop, which would otherwise join a thread that never ends.
  free = true;
  other.stop();
  EXPECT_EQ(SendMessage(other, WM_USER, 0, 0), 0);
  EXPECT_EQ(GetLastError(), ERROR_INVALID_WINDOW_HANDLE);
  EXPECT_FALSE(PostThreadMessage(other.id(), WM_USER, 0, 0));
}

// A thread that ends with messages still unanswered must not leave their senders waiting.
TEST(SendMessage, FailsWhenTheReceiverEndsInsteadOfAnswering) {
  // Kept outside the thread, the object isn't destroyed when the thread ends, so it is the end of
  // the thread that must remove the window and fail the send.
  std::unique_ptr<TestWindow> left;  // behind by its thread
  std::promise<HWND> made;
  std::atomic<bool> end = false;
  std::thread receiver([&] {
    left = std::make_unique<TestWindow>();
    made.set_value(*left);
    while (!end) std::this_thread::yield();
  });
  const HWND window = made.get_future().get();
  std::thread ending([&] {
    // The delay gives the send below time to start waiting.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    end = true;
  });
  EXPECT_EQ(SendMessage(window, WM_USER, 0, 0), 0);
  EXPECT_FALSE(IsWindow(window));
  receiver.join();
  ending.join();
}

TEST(PostCall, RunsOnAThreadThatWaitsForAnAnswer) {
  const TestWindow own;
  const DWORD here = GetCurrentThreadId();
  DWORD ranOn = 0;
  const WindowThread other([&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    if (message != WM_USER) return {};
    std::promise<void> ran;
    // The thread that should run this is itself waiting in SendMessage for the handler's answer.
    // If posted calls had to wait for its message loop, neither would go on.
    EXPECT_TRUE(platform::postCall(here, [&] {
      ranOn = GetCurrentThreadId();
      ran.set_value();
    }));
    ran.get_future().wait();
    return 1;
  });
  EXPECT_EQ(SendMessage(other, WM_USER, 0, 0), 1);
  EXPECT_EQ(ranOn, here);
  EXPECT_FALSE(platform::postCall(0, [] {}));
}

TEST(Window, IsPlacedOnItsOwnThreadWhoeverAsks) {
  DWORD placedOn = 0;
  const WindowThread other([&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    // The handler runs on the window's own thread, so this shows where the move was carried out.
    if (message == WM_WINDOWPOSCHANGED) placedOn = GetCurrentThreadId();
    return {};
  });
  EXPECT_TRUE(MoveWindow(other, 3, 4, 5, 6, TRUE));
  EXPECT_EQ(placedOn, other.id());
  // Moving is passed on to the owner, but only the owner may destroy its window.
  EXPECT_FALSE(DestroyWindow(other));
}

}  // namespace
