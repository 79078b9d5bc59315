/*
 * Finds out whether other programs need the line that downloads use. A thread reads the system's
 * network counters, about each second during a download, and LineMeter tells the downloads' share
 * from the rest. The verdict goes into an atomic flag that downloads can read at any time.
 */
#include "platform/updates/managed_line.h"

#include <fstream>
#include <sstream>
#include <utility>

#include "platform/kernel/processes/pace.h"

namespace updates {
namespace {

// The one that leads out; empty: none does. Others would count the same bytes again.
std::string interfaceIn(const std::string& networkFolder) {
  std::ifstream routes(networkFolder + "/route");
  // In this table the second field is the destination in hexadecimal, and all zeros mean the
  // default route.
  for (std::string line, interface, target; std::getline(routes, line);)
    if (std::istringstream(line) >> interface >> target && target == "00000000") return interface;
  return {};
}

std::int64_t receivedBytes(const std::string& networkFolder, const std::string& interface) {
  std::ifstream devices(networkFolder + "/dev");
  for (std::string line; std::getline(devices, line);) {
    // In "  eth0: 5000 12" the name lies between 2 and 6, and the first number after the colon is
    // what was received.
    const std::size_t colon = line.find(':'), begin = line.find_first_not_of(' ');
    if (colon != std::string::npos && line.substr(begin, colon - begin) == interface)
      return std::atoll(line.c_str() + colon + 1);
  }
  return 0;
}

}  // namespace

void LineMeter::addSecond(std::int64_t all, std::int64_t downloaded, bool isDownloading) {
  constexpr double fading = 0.999, newest = 0.3, withHeaders = 1.1;
  const auto total = static_cast<double>(all);
  // The record fades to half in about 690 calls, so an old peak doesn't count forever.
  fastest_ = std::max(fastest_ * fading, total);
  // If 100000 bytes arrived and 50000 were downloaded, the others had 100000 - 55000 = 45000.
  // Starting from 0, the average moves by 0.3 of that, to 13500.
  others_ += newest * (total - withHeaders * static_cast<double>(downloaded) - others_);
  secondsOfDownload_ = isDownloading ? secondsOfDownload_ + 1 : 0;
}

bool LineMeter::isTooBusy(int percent) const {
  constexpr int secondsToFindOut = 5;
  constexpr double nextToNothing = 2000;
  // With a record of 1000000 and 20 percent, others are in need from 200000 bytes a second on.
  return secondsOfDownload_ >= secondsToFindOut && others_ > nextToNothing &&
         others_ * 100 >= fastest_ * percent;
}

ManagedLine& ManagedLine::shared() {
  static ManagedLine& line = *new ManagedLine;  // downloads may outlive static objects
  return line;
}

void ManagedLine::start(const ManagedUpdates& mode) {
  // The old thread has to end first, or both would set isTooBusy_ for a while.
  stop();
  thread_ = std::jthread([this, mode, interface = interfaceIn(networkFolder_)](
                             const std::stop_token& stopped) { watch(stopped, mode, interface); });
}

void ManagedLine::stop() {
  if (thread_.joinable()) {
    thread_.request_stop();
    thread_.join();
  }
  // Only after the join can the thread no longer set this again.
  isTooBusy_ = false;
}

void ManagedLine::beginDownload() {
  {
    // The lock keeps the new count from slipping in between the waiter's test and its sleep, where
    // the wake-up would be lost.
    std::lock_guard hold(lock_);
    ++downloads_;
  }
  wake_.notify_all();
}

// While nothing is downloaded only the line itself can change, and that may take a while to notice.
bool ManagedLine::passSecond(const std::stop_token& stopped) {
  constexpr DWORD second = 1000, rest = 10'000;
  std::unique_lock hold(lock_);
  const bool isDownloading = downloads_ > 0;
  // During a download the condition stays false, so the full second passes. A rest ends as soon as
  // a download begins.
  wake_.wait_for(hold, stopped,
                 std::chrono::milliseconds(platform::hostTimeOf(isDownloading ? second : rest)),
                 [&] { return !isDownloading && downloads_ > 0; });
  return isDownloading;
}

void ManagedLine::watch(const std::stop_token& stopped, const ManagedUpdates& mode,
                        std::string interface) {
  LineMeter meter;
  std::int64_t received = receivedBytes(networkFolder_, interface), downloaded = downloaded_;
  for (;;) {
    const bool isMeasured = passSecond(stopped);
    if (stopped.stop_requested()) return;
    const std::string before = std::exchange(interface, interfaceIn(networkFolder_));
    const std::int64_t receivedNow = receivedBytes(networkFolder_, interface);
    const std::int64_t downloadedNow = downloaded_;
    // Counters of two interfaces can't be compared. A rest isn't one second long, so it only lets
    // the averages fade and starts the count of seconds anew.
    if (interface != before)
      meter = {};  // another line
    else if (isMeasured)
      meter.addSecond(receivedNow - received, downloadedNow - downloaded, downloads_ > 0);
    else
      meter.addSecond(0, 0, false);
    received = receivedNow;
    downloaded = downloadedNow;
    isTooBusy_ = mode.threshold > 0 && meter.isTooBusy(mode.threshold);
    // Told when the way out appears or is lost, not when one interface follows another. The
    // callback runs on this thread, so it must not call stop(), which waits for the thread.
    if (interface.empty() != before.empty() && mode.lineChanged)
      mode.lineChanged(!interface.empty(), mode.userData);
  }
}

}  // namespace updates
