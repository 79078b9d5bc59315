// What a message costs, beside the bare hand-over that it stands on: a condition variable
// between threads, a socket between programs. Fails when it costs more than it may.
#include <stdlib.h>
#include <sys/socket.h>

#include <cstdio>

#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"
#include "tests/support/second_program.h"

namespace {

using Clock = std::chrono::steady_clock;

// The best of several batches: a busy machine slows some of them down.
double microseconds(int rounds, const std::function<void()>& round) {
  double best = 1e9;
  for (int batch = 0; batch < 20; ++batch) {
    const auto began = Clock::now();
    for (int each = 0; each < rounds / 20; ++each) round();
    const std::chrono::duration<double, std::micro> time = Clock::now() - began;
    best = std::min(best, time.count() / (rounds / 20));
  }
  return best;
}

LRESULT answerOne(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  return message >= WM_USER ? 1 : DefWindowProc(window, message, wParam, lParam);
}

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
  const double time = microseconds(rounds, [&] {
    std::unique_lock guard(lock);
    turn = 1;
    changed.notify_one();
    changed.wait(guard, [&] { return turn == 0; });
  });
  {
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
    id = GetCurrentThreadId();
    window = makeWindow().number();
    handleMessages();
  });
  while (window == 0) std::this_thread::yield();
  const double time =
      microseconds(rounds, [&] { SendMessage(HWND(window.load()), WM_USER, 0, 0); });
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
    while (pass(ends[1], ends[1])) {
    }
  });
  ::close(ends[1]);
  char bytes[64] = {};
  const double time = microseconds(rounds, [&] {
    if (::write(ends[0], bytes, sizeof bytes) < 0 || ::read(ends[0], bytes, sizeof bytes) <= 0)
      std::abort();
  });
  ::close(ends[0]);
  return time;
}

bool report(const char* what, double time, double bare, double limit) {
  std::printf("%-34s %7.1f us  bare %6.1f us  %4.1f times (at most %.0f)\n", what, time, bare,
              time / bare, limit);
  return time <= bare * limit;
}

}  // namespace

int main() {
  std::string folder = "/tmp/quorvanta-bench-XXXXXX";
  if (!mkdtemp(folder.data())) return 2;
  setenv("QUORVANTA_DESKTOP", folder.c_str(), 1);

  constexpr int rounds = 20000;
  const double socket = bareSocket(rounds);
  SecondProgram program([](const SecondProgram::Tell& tell) {
    const HWND window = makeWindow();
    tell(window.number());
    handleMessages();
  });
  const HWND foreign(program.told());
  const UINT number = RegisterWindowMessage("Bench");
  const double crossing = microseconds(rounds, [&] {
    if (SendMessage(foreign, number, 0, 0) != 1) std::abort();
  });
  const double variable = conditionVariable(rounds);
  const double sending = otherThread(rounds);

  HWND own = makeWindow();
  const double direct = microseconds(rounds * 10, [&] { SendMessage(own, WM_USER, 0, 0); });
  const double posting = microseconds(rounds * 10, [&] {
    MSG message;
    PostMessage(own, WM_USER, 0, 0);
    GetMessage(&message, {}, 0, 0);
    DispatchMessage(&message);
  });
  for (UINT_PTR id = 1; id <= 10000; ++id) SetTimer(own, id, 1000000, nullptr);
  const double timers = microseconds(rounds * 10, [&] { SetTimer(own, 5000, 1000000, nullptr); });
  std::printf("own thread: sent %.2f us, posted and handled %.2f us; one of 10000 timers %.2f us\n",
              direct, posting, timers);
  const bool threads = report("message to another thread", sending, variable, 3);
  const bool programs = report("message to another program", crossing, socket, 4);
  program.kill();
  std::error_code ignored;
  std::filesystem::remove_all(folder, ignored);
  return threads && programs ? 0 : 1;
}
