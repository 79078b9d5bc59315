// Library-internal: the connections over played lines that this program dialed. When the desktop
// program dies, the next one learns from here which of them stand.
#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

class OwnLines {
 public:
  static OwnLines& instance();

  // `call` as the desktop got it.
  void dialed(DWORD connection, const std::string& call);
  void stands(DWORD connection);
  // False: it is none of these.
  bool hungUp(DWORD connection);

 private:
  using Clock = std::chrono::steady_clock;
  struct Line {
    std::string call;
    std::optional<Clock::time_point> connectedAt;
  };

  OwnLines();
  std::vector<std::string> notices();

  std::mutex lock_;
  std::map<DWORD, Line> lines_;
};

}  // namespace platform
