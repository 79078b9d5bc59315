// A line to a server of this computer on which each way takes its time, however much is on it.
#pragma once

#include <atomic>
#include <chrono>
#include <thread>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"

class DistantLine {
 public:
  DistantLine(WORD server, std::chrono::milliseconds eachWay);
  ~DistantLine();
  DistantLine(const DistantLine&) = delete;
  DistantLine& operator=(const DistantLine&) = delete;

  WORD port() const { return port_; }

 private:
  void carry(int client) const;  // until one end closes

  const WORD server_;
  const std::chrono::milliseconds eachWay_;
  WORD port_ = 0;
  platform::Descriptor listening_;
  std::atomic<bool> ends_ = false;
  std::thread thread_;
};
