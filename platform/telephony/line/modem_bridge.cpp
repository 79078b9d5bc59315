#include "platform/telephony/line/modem_bridge.h"

#include <sys/ioctl.h>

namespace platform {
namespace {

constexpr std::size_t mostHeld = 1024;
constexpr auto lastWordSilence = std::chrono::seconds(1);
constexpr char frameMark = 0x7E;
constexpr char lostCarrier[] = "\r\nNO CARRIER\r\n";

bool isBusy() { return errno == EAGAIN || errno == EINTR; }

// Both are false once the file has come to its end.
bool fill(std::string& bytes, int file) {
  char part[mostHeld];
  const ssize_t count = ::read(file, part, sizeof part);
  if (count > 0) bytes.assign(part, static_cast<std::size_t>(count));
  return count > 0 || (count < 0 && isBusy());
}
bool empty(std::string& bytes, int file) {
  if (bytes.empty()) return true;
  const ssize_t count = ::write(file, bytes.data(), bytes.size());
  if (count > 0) bytes.erase(0, static_cast<std::size_t>(count));
  return count >= 0 || isBusy();
}

bool hasCarrier(const SerialPort& port) {
  const auto signals = port.signals();
  return signals && (*signals & TIOCM_CD);
}

}  // namespace

ModemBridge::ModemBridge(const SerialPort& port, PppProgram& program, std::string arrived)
    : port_(port),
      program_(program),
      showsCarrier_(hasCarrier(port)),
      fromModem_(std::move(arrived)) {}

std::array<pollfd, 2> ModemBridge::waits() const {
  const auto wait = [](const std::string& held, int from, int to) {
    return held.empty() ? pollfd{from, POLLIN, 0} : pollfd{to, POLLOUT, 0};
  };
  return {wait(fromModem_, port_.number(), program_.toProgram.number()),
          wait(toModem_, program_.fromProgram.number(), port_.number())};
}

void ModemBridge::move() {
  showsCarrier_ = showsCarrier_ || hasCarrier(port_);
  if (fromModem_.empty()) {
    isClosed_ = !fill(fromModem_, port_.number()) || isClosed_;
    if (!fromModem_.empty()) noteLastWords(fromModem_);
  }
  bool isHeard = empty(fromModem_, program_.toProgram.number());
  if (toModem_.empty()) isHeard = fill(toModem_, program_.fromProgram.number()) && isHeard;
  isClosed_ = !empty(toModem_, port_.number()) || isClosed_;
  if (!isHeard) program_.closeLine();  // it is ending
}

void ModemBridge::noteLastWords(std::string_view bytes) {
  lastArrival_ = Clock::now();
  if (const auto mark = bytes.rfind(frameMark); mark != bytes.npos) {
    lastWords_.clear();
    bytes.remove_prefix(mark + 1);
  }
  if (lastWords_.size() < sizeof lostCarrier)
    lastWords_.append(bytes.substr(0, sizeof lostCarrier));
}

// By the modem's signal; where a port has none, by its last words. Within a page the same words are
// no end: more follows, if only the end of their frame.
bool ModemBridge::isLost() const {
  if (isClosed_) return true;
  if (showsCarrier_) return !hasCarrier(port_);
  return lastWords_ == lostCarrier && Clock::now() > lastArrival_ + lastWordSilence;
}

}  // namespace platform
