// The host's pppd for one call: what it is started with, what it says, and how it ends.
#pragma once

#include <sys/wait.h>

#include <functional>
#include <string>

#include "platform/kernel/files/host_file.h"
#include "platform/telephony/line/order.h"

namespace platform {

// What pppd writes about a connection, line by line.
class PppLog {
 public:
  // True when something has changed.
  bool add(std::string_view bytes);

  std::string interface;  // "ppp0"
  bool hasLine = false;   // the other side of a DSL line has answered
  bool isNegotiating = false;
  bool isAccepted = false;
  bool isRefused = false;
  std::string address;  // one's own, once the connection stands
  std::string server;
  bool isWithoutAnswer = false;

 private:
  bool read(const std::string& line);
  std::string rest_;
};

class PppProgram {
 public:
  PppProgram() = default;
  ~PppProgram();
  PppProgram(const PppProgram&) = delete;
  PppProgram& operator=(const PppProgram&) = delete;

  // Whether this user may have one: 0, or the error that says what is missing.
  static DWORD check(bool isDsl);
  DWORD start(const LineOrder& order, const std::string& password);
  // Asks it to say good-bye to the other side. Without a line it ends by itself.
  void end() const;
  void closeLine() {
    toProgram = Descriptor();
    fromProgram = Descriptor();
  }
  bool hasEnded();
  // Then it has given nothing back that the connection changed on the host.
  bool wasKilled() const { return process_ == 0 && WIFSIGNALED(status_); }
  // Of a program that has ended before the connection stood.
  DWORD error() const;

  Descriptor toProgram;  // the bytes of the line; a DSL line's go their own way
  Descriptor fromProgram;
  Descriptor says;
  PppLog log;

 private:
  bool spawn(const std::vector<std::string>& arguments, const Descriptor (&files)[4]);
  void guard();

  pid_t process_ = 0;
  int status_ = 0;
  Descriptor life_;  // closed when this program ends, in whatever way
};

}  // namespace platform
