// What is said to a modem, and what it answers: its commands begin with "AT", its answers are words
// such as "OK" and "BUSY". Errors are those of the dial-up service (ras.h).
#pragma once

#include <functional>

#include "platform/telephony/modem/modem_settings.h"
#include "platform/telephony/modem/serial_port.h"

namespace platform {

class Modem {
 public:
  explicit Modem(SerialPort& port) : port_(port) {}

  // As the modem calls itself; nothing when none answers. A port is asked one short question: what
  // isn't a modem hears no more than that.
  std::optional<std::string> name();

  // Each gives 0 or why not; ERROR_USER_DISCONNECTION when it was stopped.
  DWORD prepare(const ModemSettings& settings);
  // Number, prefixes and pauses as the location dials them ("T9,14045551212"). What else a text
  // holds is left out, so that no number can be a command.
  DWORD dial(const std::string& number);
  // Of the connection, in bits per second, as the modem told it; 0 when it didn't.
  DWORD speed() const { return speed_; }
  // What the other side has already sent behind the modem's last word.
  std::string takeRest() { return std::exchange(arrived_, {}); }
  void hangUp();

 private:
  using Clock = std::chrono::steady_clock;
  enum class Answer { ok, refused, nothing, stopped, gone };

  // Null: none came in time, or `ended_` says why none will.
  std::optional<std::string> nextLine(Clock::time_point end);
  Answer ask(const std::string& command, std::chrono::milliseconds patience);
  Answer wake();
  void skipLateAnswers();

  SerialPort& port_;
  std::string arrived_;
  SerialPort::Arrival ended_ = SerialPort::Arrival::nothing;
  DWORD speed_ = 0;
};

}  // namespace platform
