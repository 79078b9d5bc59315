// Carries the bytes of a call between the modem and pppd, and notices when the line is lost.
#pragma once

#include <poll.h>

#include "platform/telephony/line/ppp_program.h"

namespace platform {

class ModemBridge {
 public:
  // `arrived`: what the other side has already sent.
  ModemBridge(const SerialPort& port, PppProgram& program, std::string arrived);

  // What to wait for.
  std::array<pollfd, 2> waits() const;
  void move();
  bool isLost() const;

 private:
  using Clock = std::chrono::steady_clock;

  void noteLastWords(std::string_view bytes);

  const SerialPort& port_;
  PppProgram& program_;
  bool showsCarrier_;  // some begin a moment after their last word
  std::string fromModem_, toModem_;
  bool isClosed_ = false;
  std::string lastWords_;  // behind the last whole frame
  Clock::time_point lastArrival_ = Clock::now();
};

}  // namespace platform
