// Library-internal: the connections over played lines that this program dialed. When the desktop
// program dies, the next one learns from here which of them stand.
#pragma once

#include <atomic>
#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <string>

#include "platform/kernel/types.h"

namespace platform {

class OwnLines {
 public:
  static OwnLines& instance();

  // `call` as the desktop got it.
  void dialed(DWORD connection, const std::string& call);
  void stands(DWORD connection);
  void hungUp(DWORD connection);

  void desktopLost() { isLost_ = true; }
  // Before anything else is asked of a new desktop.
  void bringBack();

 private:
  using Clock = std::chrono::steady_clock;
  struct Line {
    std::string call;
    std::optional<Clock::time_point> connectedAt;
  };

  OwnLines();

  std::mutex lock_;
  std::map<DWORD, Line> lines_;
  std::atomic<bool> isLost_ = false;
};

}  // namespace platform
