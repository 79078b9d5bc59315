// How long a window keeps others waiting: what a person sees as a window that doesn't answer.
#pragma once

#include <atomic>
#include <thread>

#include "platform/messages/messages.h"
#include "tests/bench/speed.h"

// Knocks at a window, also at one of another program, from a thread of its own.
class WindowWatch {
 public:
  explicit WindowWatch(HWND window) : knocks_([this, window] { knockAt(window); }) {}
  ~WindowWatch() {
    ends_ = true;
    knocks_.join();
  }
  WindowWatch(const WindowWatch&) = delete;
  WindowWatch& operator=(const WindowWatch&) = delete;

  // In seconds, of the answers that came.
  double longest() const { return longest_; }

 private:
  void knockAt(HWND window) {
    constexpr UINT pause = 2, longestCall = 60'000;
    while (!ends_) {
      DWORD_PTR answer = 0;
      const double wait = speed::secondsOf([&] {
        SendMessageTimeout(window, WM_NULL, 0, 0, SMTO_ABORTIFHUNG, longestCall, &answer);
      });
      longest_ = std::max(longest_.load(), wait);
      Sleep(pause);
    }
  }

  std::atomic<double> longest_ = 0;
  std::atomic<bool> ends_ = false;
  std::thread knocks_;
};
