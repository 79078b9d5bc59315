// The host's notifications, on a bus of the test's own: a person sees them and clicks on one.
#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <thread>

#include "tests/realscreen/host_program.h"

struct sd_bus;
struct sd_bus_message;

class HostNotifications {
 public:
  HostNotifications();
  ~HostNotifications();
  HostNotifications(const HostNotifications&) = delete;
  HostNotifications& operator=(const HostNotifications&) = delete;

  std::string shown() const;  // the text of the one that is there
  void click() { clicked_ = true; }
  void hang(bool hangs) const;  // the bus, that is

  // What programs call.
  unsigned show(const std::string& text);
  void withdraw(unsigned number);

 private:
  void serve();

  HostProgram daemon_;
  sd_bus* bus_ = nullptr;
  mutable std::mutex lock_;
  std::string text_;
  unsigned number_ = 0;
  std::atomic<bool> clicked_ = false, ends_ = false;
  std::thread thread_;
};
