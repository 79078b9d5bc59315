// A second program of the same user for a test: a forked process that runs a function and then
// waits to be killed, as a crash would, or ends by itself.
#pragma once

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdint>
#include <functional>

class SecondProgram {
 public:
  // The function may tell one number, which `told` waits for.
  using Tell = std::function<void(std::uint32_t)>;
  explicit SecondProgram(const std::function<void(const Tell&)>& run) {
    int ends[2];
    if (::pipe(ends) != 0) return;
    process_ = ::fork();
    if (process_ == 0) {
      ::close(ends[0]);
      run([&](std::uint32_t number) {
        if (::write(ends[1], &number, sizeof number) < 0) ::_exit(2);
      });
      ::_exit(0);
    }
    ::close(ends[1]);
    pipe_ = ends[0];
  }
  SecondProgram(const SecondProgram&) = delete;
  SecondProgram& operator=(const SecondProgram&) = delete;
  ~SecondProgram() {
    kill();
    if (pipe_ >= 0) ::close(pipe_);
  }
  // 0 when it ended without a word.
  std::uint32_t told() {
    std::uint32_t number = 0;
    return ::read(pipe_, &number, sizeof number) == sizeof number ? number : 0;
  }
  // Hangs until it goes on.
  void stop() const { ::kill(process_, SIGSTOP); }
  void goOn() const { ::kill(process_, SIGCONT); }
  void kill() {
    if (process_ <= 0) return;
    ::kill(process_, SIGKILL);
    end();
  }
  void end() {
    if (process_ > 0) ::waitpid(process_, nullptr, 0);
    process_ = 0;
  }
  // For the end of the function: stay alive until killed.
  [[noreturn]] static void stay() {
    for (;;) ::pause();
  }

 private:
  pid_t process_ = 0;
  int pipe_ = -1;
};
