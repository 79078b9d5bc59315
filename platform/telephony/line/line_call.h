// One call over a real line, from the first word to the modem until the line is free again.
#pragma once

#include "platform/desktop/telephony_protocol.h"
#include "platform/telephony/line/modem_bridge.h"

namespace platform {

class LineCall {
 public:
  using Tell = std::function<void(const LineReport&)>;
  // `stop` ends it, whatever it is at, once its other end has gone.
  LineCall(LineOrder order, int stop, Tell tell)
      : order_(std::move(order)), stop_(stop), tell_(std::move(tell)) {}
  void run();

 private:
  using Clock = std::chrono::steady_clock;

  // 0, or why the provider can't be reached.
  DWORD reach();
  DWORD reachByModem();
  DWORD findCard();
  DWORD openPort();
  DWORD connect();
  void hold();
  void release();
  void waitForRepair() const;

  void report(DWORD state, DWORD error = 0);
  DWORD whyLost();
  void reportProgress();
  bool leadsToInternet() const;
  bool isStopped() const;
  bool isLost() const { return bridge_ && bridge_->isLost(); }
  // Serves the connection until something happens.
  void serve(std::chrono::milliseconds patience);

  const LineOrder order_;
  const int stop_;
  const Tell tell_;
  LineReport report_{};
  SerialPort port_;
  Modem modem_{port_};
  PppProgram ppp_;
  std::optional<ModemBridge> bridge_;
  Clock::time_point lastNews_;
  std::optional<Clock::time_point> addressedAt_;
};

}  // namespace platform
