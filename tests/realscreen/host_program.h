// A program of the host that a test needs beside its own, as a window manager. It ends with the
// test, also when that crashes.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

class HostProgram {
 public:
  explicit HostProgram(const std::vector<std::string>& command, int keptFile = -1);
  ~HostProgram();
  HostProgram(const HostProgram&) = delete;
  HostProgram& operator=(const HostProgram&) = delete;
  pid_t number() const { return process_; }

 private:
  pid_t process_;
};

// The command of the bus that the test's programs look for.
std::vector<std::string> sessionBus();
