// The bytes of a serial port, both ways, and its signals. An open port is its owner's alone: others
// find it in use, and it is free with the object.
#pragma once

#include <chrono>
#include <optional>
#include <string>

#include "platform/kernel/files/host_file.h"

namespace platform {

// A file that tells the other programs of the host that a port is in use.
class PortLock {
 public:
  PortLock() = default;
  ~PortLock() { release(); }
  PortLock(const PortLock&) = delete;
  PortLock& operator=(const PortLock&) = delete;
  // False while another program holds the port.
  bool take(const std::string& device);
  void release();

 private:
  std::string file_;
};

class SerialPort {
 public:
  enum class Arrival { bytes, nothing, stopped, gone };

  SerialPort() = default;
  ~SerialPort();
  SerialPort(const SerialPort&) = delete;
  SerialPort& operator=(const SerialPort&) = delete;

  // 0, ERROR_PORT_NOT_FOUND, ERROR_PORT_NOT_AVAILABLE while somebody uses it, or
  // ERROR_ACCESS_DENIED.
  DWORD open(const std::string& device, DWORD bitsPerSecond);
  // Waiting ends as soon as this file has something to read or its other end has gone.
  void stopAt(int file) { stop_ = file; }

  // Appends what comes first.
  Arrival read(std::string& bytes, std::chrono::milliseconds patience);
  bool write(std::string_view bytes);

  // TIOCM_ bits; nothing for a port without such signals.
  std::optional<int> signals() const;
  // Tells the modem to hang up, by the signal that the computer is ready.
  void dropReady();
  int number() const { return file_.number(); }

 private:
  PortLock lock_;
  Descriptor file_;
  int stop_ = -1;
};

}  // namespace platform
