// What a message costs, beside the bare hand-over that it stands on: a condition variable
// between threads, a socket between programs.
#include <sys/socket.h>

#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/speed.h"
#include "tests/support/second_program.h"

namespace {

// The best of several batches: a busy machine slows some of them down.
double timeOf(int rounds, const std::function<void()>& round) {
  // 20,000 rounds make 20 batches of 1,000, and the best batch divided by 1,000 is the time of one
  // round. With fewer than 20 rounds a batch would be empty and the division by zero.
  constexpr int batches = 20;
  const double batch = speed::bestOf(batches, [&] {
    for (int each = 0; each < rounds / batches; ++each) round();
  });
  return batch / (rounds / batches);
}

// Registered messages have numbers from 0xC000 up, so they get the 1 too. It tells a real answer
// from the 0 of a failed send.
LRESULT answerOne(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  return message >= WM_USER ? 1 : DefWindowProc(window, message, wParam, lParam);
}

// The window belongs to the calling thread, which has to go on to handleMessages(), or senders
// would wait for an answer.
HWND makeWindow() {
  WNDCLASS windowClass{};
  windowClass.lpfnWndProc = answerOne;
  windowClass.lpszClassName = "Bench";
  RegisterClass(&windowClass);
  return CreateWindow("Bench", "", WS_POPUP, 0, 0, 1, 1, {}, {}, {}, nullptr);
}

void handleMessages() {
  MSG message;
  while (GetMessage(&message, {}, 0, 0) > 0) DispatchMessage(&message);
}

// A word there and a word back.
double conditionVariable(int rounds) {
  std::mutex lock;
  std::condition_variable changed;
  // 1 gives the turn to the other thread, 0 gives it back, and -1 ends that thread.
  int turn = 0;
  std::thread other([&] {
    std::unique_lock guard(lock);
    for (;;) {
      changed.wait(guard, [&] { return turn != 0; });
      if (turn < 0) return;
      turn = 0;
      changed.notify_one();
    }
  });
  const double time = timeOf(rounds, [&] {
    std::unique_lock guard(lock);
    turn = 1;
    changed.notify_one();
    // Waiting releases the lock, and only then can the other thread take its turn. The condition
    // is tested first, so an early notification isn't lost.
    changed.wait(guard, [&] { return turn == 0; });
  });
  {
    // Changed under the lock, so it can't fall between the other thread's test and its sleep,
    // where the notification would be missed and join() would hang.
    std::lock_guard guard(lock);
    turn = -1;
  }
  changed.notify_one();
  other.join();
  return time;
}

double otherThread(int rounds) {
  std::atomic<std::uint32_t> window = 0;
  std::atomic<DWORD> id = 0;
  std::thread other([&] {
    // Stored before the window, which the first thread waits for, so the number is there when
    // WM_QUIT is posted to it.
    id = GetCurrentThreadId();
    window = makeWindow().number();
    handleMessages();
  });
  while (window == 0) std::this_thread::yield();
  const double time = timeOf(rounds, [&] { SendMessage(HWND(window.load()), WM_USER, 0, 0); });
  // Makes GetMessage return 0, which ends the loop and lets the thread be joined.
  PostThreadMessage(id, WM_QUIT, 0, 0);
  other.join();
  return time;
}

double bareSocket(int rounds) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) return 0;
  const auto pass = [](int from, int to) {
    char bytes[64];
    return ::read(from, bytes, sizeof bytes) > 0 && ::write(to, bytes, sizeof bytes) > 0;
  };
  SecondProgram other([&](const SecondProgram::Tell&) {
    ::close(ends[0]);
    // Sends back what comes until the read fails or finds the other end closed. That's why each
    // side closes the end it doesn't use: a copy left open would keep the connection alive.
    while (pass(ends[1], ends[1])) {
    }
  });
  ::close(ends[1]);
  char bytes[64] = {};
  const double time = timeOf(rounds, [&] {
    if (::write(ends[0], bytes, sizeof bytes) < 0 || ::read(ends[0], bytes, sizeof bytes) <= 0)
      std::abort();
  });
  ::close(ends[0]);
  return time;
}

}  // namespace

int main() {
  const OwnDesktop desktop;
  constexpr int rounds = 20000;
  const double socket = bareSocket(rounds);
  SecondProgram program([](const SecondProgram::Tell& tell) {
    const HWND window = makeWindow();
    tell(window.number());
    handleMessages();
  });
  const HWND foreign(program.told());
  // Registering the same name gives the same number in all programs of a desktop, so it's fit for
  // a window of another one.
  const UINT number = RegisterWindowMessage("Bench");
  const double crossing = timeOf(rounds, [&] {
    if (SendMessage(foreign, number, 0, 0) != 1) std::abort();
  });
  // By turns, and the best of each: now and then two threads stay on processors that wake each
  // other slowly.
  constexpr int pairs = 4;
  double variable = conditionVariable(rounds), sending = otherThread(rounds);
  for (int pair = 1; pair < pairs; ++pair) {
    variable = std::min(variable, conditionVariable(rounds));
    sending = std::min(sending, otherThread(rounds));
  }

  speed::report({"a message to another thread", sending, "a condition variable", variable, 3});
  speed::report({"a message to another program, answered", crossing, "a bare socket there and back",
                 socket, 4});
  program.kill();
  return speed::result();
}
