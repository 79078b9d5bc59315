// The dial-up connections of all programs. One over a played line takes the steps that it was
// dialed with, one over a real line those that its program tells. A connection belongs to the
// program that dialed it and is hung up when that program ends.
#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/server/host_traffic.h"
#include "platform/desktop/server/line_program.h"
#include "platform/desktop/server/service.h"
#include "platform/desktop/telephony_protocol.h"

namespace platform {

class WireReader;

class TelephoneLines : public DesktopService {
 public:
  explicit TelephoneLines(Desktop& desktop);
  void call(ProgramNumber caller, std::string_view bytes, Reply reply) override;
  void notice(ProgramNumber caller, std::string_view bytes) override;
  void programGone(ProgramNumber program) override;

 private:
  using Clock = std::chrono::steady_clock;
  struct Call {
    std::string entry;
    std::string deviceType;
    std::string device;
    std::string number;
    std::string user;
    std::string password;  // enciphered
  };
  struct Connection {
    ProgramNumber owner;
    Call call;
    std::deque<LineStep> ahead;
    std::deque<LineStep> untold;
    std::optional<Reply> waiting;
    std::uint32_t state = 0;
    std::uint32_t error = 0;
    Clock::time_point connectedAt{};
    HostTraffic trafficBefore{};
    bool gone = false;  // kept only for what is untold

    std::string order = {};  // for the program of a real line
    std::unique_ptr<LineProgram> program = {};
    LineReport line = {};

    // Nothing more is told about a dial that has come to its end.
    bool ended() const { return error != 0 || state == lineConnected; }
  };

  using Connections = std::map<std::uint32_t, Connection>;

  static Call readCall(WireReader& request);
  bool isInUse(const std::string& device) const;
  std::uint32_t add(Connection connection);
  std::uint32_t dial(ProgramNumber caller, WireReader& request);
  void bringBack(ProgramNumber caller, WireReader& request);

  std::uint32_t callOut(ProgramNumber caller, WireReader& request);
  void startProgram(std::uint32_t number);
  void takeReport(std::uint32_t number, const LineReport& report);
  void programEnded(std::uint32_t number, const std::string& device);

  void planStep(std::uint32_t number);
  void takeStep(std::uint32_t number);
  Connections::iterator cut(Connections::iterator place);
  void tell(Connection& connection);
  void dropAll();
  std::string listAll() const;
  std::string listCalls() const;
  std::string listInterfaces() const;

  Desktop& desktop_;
  std::uint32_t lastNumber_;
  Connections connections_;
  std::deque<Call> calls_;
  std::map<std::string, std::size_t> callsOfScript_;
  // Those that the programs of real lines hold, each with its interface once it has one.
  std::map<std::string, std::string> heldDevices_;
};

}  // namespace platform
