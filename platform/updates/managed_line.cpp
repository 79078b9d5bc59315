#include "platform/updates/managed_line.h"

#include <fstream>
#include <sstream>
#include <utility>

namespace updates {
namespace {

// What all programs of the computer have received.
std::int64_t receivedBytes(const std::string& networkFolder) {
  std::ifstream devices(networkFolder + "/dev");
  std::int64_t sum = 0;
  for (std::string line; std::getline(devices, line);) {
    const std::size_t colon = line.find(':');
    const std::string name = line.substr(std::min(line.find_first_not_of(' '), line.size()));
    if (colon == std::string::npos || name.starts_with("lo:")) continue;
    sum += std::atoll(line.c_str() + colon + 1);
  }
  return sum;
}

bool leadsOut(const std::string& networkFolder) {
  std::ifstream routes(networkFolder + "/route");
  for (std::string line, interface, target; std::getline(routes, line);)
    if (std::istringstream(line) >> interface >> target && target == "00000000") return true;
  return false;
}

}  // namespace

void LineMeter::addSecond(std::int64_t all, std::int64_t own) {
  constexpr double fading = 0.99, newest = 0.3;
  const auto total = static_cast<double>(all);
  fastest_ = std::max(fastest_ * fading, total);
  others_ += newest * (std::max(total - static_cast<double>(own), 0.0) - others_);
}

bool LineMeter::othersUse(int percent) const {
  constexpr double next_to_nothing = 500;
  return others_ > next_to_nothing && others_ * 100 >= fastest_ * percent;
}

ManagedLine& ManagedLine::shared() {
  static ManagedLine& line = *new ManagedLine;  // downloads may outlive static objects
  return line;
}

void ManagedLine::start(const ManagedUpdates& mode) {
  stop();
  thread_ = std::jthread([this, mode, isUsable = leadsOut(networkFolder_)](
                             const std::stop_token& stopped) { watch(stopped, mode, isUsable); });
}

void ManagedLine::stop() {
  if (thread_.joinable()) {
    thread_.request_stop();
    thread_.join();
  }
  isTooBusy_ = false;
}

void ManagedLine::watch(const std::stop_token& stopped, const ManagedUpdates& mode, bool isUsable) {
  LineMeter meter;
  std::int64_t received = receivedBytes(networkFolder_), own = own_;
  std::unique_lock hold(lock_);
  while (!wake_.wait_for(hold, stopped, std::chrono::seconds(1), [] { return false; }) &&
         !stopped.stop_requested()) {
    const std::int64_t receivedNow = receivedBytes(networkFolder_), ownNow = own_;
    meter.addSecond(receivedNow - received, ownNow - own);
    received = receivedNow;
    own = ownNow;
    isTooBusy_ = mode.threshold > 0 && meter.othersUse(mode.threshold);
    if (std::exchange(isUsable, leadsOut(networkFolder_)) != isUsable && mode.lineChanged)
      mode.lineChanged(isUsable, mode.userData);
  }
}

}  // namespace updates
