// Library-internal: the line that downloads share with the user's other programs.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <string>
#include <thread>

#include "platform/updates/update_client.h"

namespace updates {

// Whether downloads are in the way of other programs, from what arrives each second. How fast an
// idle line is, nobody can tell, so each download gets some seconds to find out.
class LineMeter {
 public:
  void addSecond(std::int64_t all, std::int64_t downloaded, bool isDownloading);
  // Others use so many percent of the line's speed, or more.
  bool isTooBusy(int percent) const;

 private:
  double fastest_ = 0;  // bytes in a second; fades, since the line may be another one later
  double others_ = 0;   // smoothed
  int secondsOfDownload_ = 0;
};

class ManagedLine {
 public:
  static ManagedLine& shared();
  // For tests: a folder that tells of the network as /proc/net does.
  void readNetworkFrom(const std::string& folder) { networkFolder_ = folder; }

  void start(const ManagedUpdates& mode);
  void stop();

  // Exists while a download runs.
  class Download {
   public:
    Download() { shared().beginDownload(); }
    ~Download() { --shared().downloads_; }
    Download(const Download&) = delete;
    Download& operator=(const Download&) = delete;
  };
  void count(std::size_t bytes) { downloaded_ += static_cast<std::int64_t>(bytes); }
  // Never without the managed mode.
  bool isTooBusy() const { return isTooBusy_; }

 private:
  ManagedLine() = default;
  void beginDownload();
  // False after a rest, which is no second to measure.
  bool passSecond(const std::stop_token& stopped);
  void watch(const std::stop_token& stopped, const ManagedUpdates& mode, std::string interface);

  std::string networkFolder_ = "/proc/net";
  std::atomic<std::int64_t> downloaded_ = 0;
  std::atomic<int> downloads_ = 0;
  std::atomic<bool> isTooBusy_ = false;
  std::mutex lock_;
  std::condition_variable_any wake_;
  std::jthread thread_;
};

}  // namespace updates
