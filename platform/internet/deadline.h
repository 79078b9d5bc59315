// Library-internal: the moment until which a call may wait.
#pragma once

#include <algorithm>
#include <chrono>

#include "platform/kernel/types.h"

namespace platform {

class Deadline {
 public:
  explicit Deadline(DWORD milliseconds)
      : endless_(milliseconds == INFINITE),
        end_(Clock::now() + std::chrono::milliseconds(endless_ ? 0 : milliseconds)) {}

  // For poll: rounded up, so that no wait ends early; -1: without end.
  int left() const {
    if (endless_) return -1;
    const auto rest = std::chrono::ceil<std::chrono::milliseconds>(end_ - Clock::now()).count();
    return static_cast<int>(std::clamp<std::int64_t>(rest, 0, 0x7FFFFFFF));
  }
  bool hasPassed() const { return !endless_ && Clock::now() >= end_; }

 private:
  using Clock = std::chrono::steady_clock;
  const bool endless_;
  const Clock::time_point end_;
};

}  // namespace platform
