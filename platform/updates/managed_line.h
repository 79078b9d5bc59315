// Library-internal: the line that downloads share with the user's other programs.
#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

#include "platform/updates/update_client.h"

namespace updates {

// How much of the line others use, from what arrives each second.
class LineMeter {
 public:
  void addSecond(std::int64_t all, std::int64_t own);
  bool othersUse(int percent) const;  // of the line's speed, or more

 private:
  double fastest_ = 0;  // bytes in a second; fades, since the line may be another one later
  double others_ = 0;   // smoothed over some seconds
};

class ManagedLine {
 public:
  static ManagedLine& shared();
  // For tests: a folder that tells of the network as /proc/net does.
  void readNetworkFrom(const std::string& folder) { networkFolder_ = folder; }

  void start(const ManagedUpdates& mode);
  void stop();
  // Of a download. Without the managed mode the line is never too busy.
  void count(std::size_t bytes) { own_ += static_cast<std::int64_t>(bytes); }
  bool isTooBusy() const { return isTooBusy_; }

 private:
  ManagedLine() = default;
  void watch(const std::stop_token& stopped, const ManagedUpdates& mode, bool isUsable);

  std::string networkFolder_ = "/proc/net";
  std::atomic<std::int64_t> own_ = 0;
  std::atomic<bool> isTooBusy_ = false;
  std::mutex lock_;
  std::condition_variable_any wake_;
  std::jthread thread_;
};

}  // namespace updates
