// The timers of one thread. They cost nothing until one is due, however many there are.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <set>

#include "platform/messages/messages.h"

namespace platform {

class TimerList {
 public:
  using Clock = std::chrono::steady_clock;
  struct Due {
    HWND window;
    UINT_PTR id = 0;
    TIMERPROC procedure = nullptr;
  };

  // The same window and number again: the period starts anew. Without a window an unknown
  // number gives a new one.
  UINT_PTR set(HWND window, UINT_PTR id, std::chrono::milliseconds period, TIMERPROC procedure);
  bool kill(HWND window, UINT_PTR id);
  void killAll(HWND window);
  bool contains(TIMERPROC procedure) const;

  std::optional<Clock::time_point> next() const;
  // The longest due timer that `wanted` accepts; its next period begins when it is taken.
  std::optional<Due> due(const std::function<bool(HWND)>& wanted, bool take);

  // The clock of all timers; a test may advance it.
  static Clock::time_point now();
  static void advance(std::chrono::milliseconds time);

 private:
  using Key = std::pair<HWND, UINT_PTR>;
  struct Timer {
    Clock::time_point due;
    std::chrono::milliseconds period;
    TIMERPROC procedure;
  };
  void schedule(const Key& key, Timer& timer, Clock::time_point due);

  std::map<Key, Timer> timers_;
  std::set<std::pair<Clock::time_point, Key>> order_;
  UINT_PTR lastNumber_ = 0;
};

}  // namespace platform
