/*
 * Follows the login manager's PrepareForSleep signal over the system bus and passes each change
 * on. It holds a delay lock while the host is awake, lets go of it a little after announcing
 * sleep, and takes a new one on waking. The loop in run() drives this, on the one detached thread
 * that owns the bus.
 */
#include "platform/desktop/server/host_power.h"

#include <systemd/sd-bus.h>
#include <unistd.h>

#include <thread>

#include "platform/kernel/files/host_file.h"

namespace platform {
namespace {

constexpr const char* service = "org.freedesktop.login1";
constexpr const char* path = "/org/freedesktop/login1";
constexpr const char* interface = "org.freedesktop.login1.Manager";
constexpr auto timeToReact = std::chrono::seconds(2);

class HostPower {
 public:
  explicit HostPower(std::function<void(bool)> changed) : changed_(std::move(changed)) {}

  void run() {
    sd_bus* bus = nullptr;
    if (sd_bus_open_system(&bus) < 0) return;
    bus_ = bus;
    if (sd_bus_match_signal(bus, nullptr, service, path, interface, "PrepareForSleep", &received,
                            this) >= 0) {
      // Taken before the first signal, or the host could sleep without waiting for the programs.
      delaySleep();
      while (sd_bus_process(bus, nullptr) >= 0 && sd_bus_wait(bus, UINT64_MAX) >= 0) continue;
    }
    sd_bus_unref(bus);
  }

 private:
  // While the file is open, the host waits before it sleeps.
  void delaySleep() {
    sd_bus_message* reply = nullptr;
    int file = -1;
    if (sd_bus_call_method(bus_, service, path, interface, "Inhibit", nullptr, &reply, "ssss",
                           "sleep", "Quorvanta", "Ends the connection", "delay") >= 0 &&
        sd_bus_message_read(reply, "h", &file) >= 0) {
      // The message owns the file it carries and closes it when released, so a duplicate is kept.
      delay_ = Descriptor(::dup(file));
    }
    sd_bus_message_unref(reply);
  }
  static int received(sd_bus_message* message, void* self, sd_bus_error*) {
    int sleeps = 0;
    if (sd_bus_message_read(message, "b", &sleeps) >= 0) {
      static_cast<HostPower*>(self)->change(sleeps != 0);
    }
    return 0;
  }
  void change(bool sleeps) {
    changed_(sleeps);
    if (sleeps) {
      // Programs only learn of the sleep through changed_, so they get these two seconds before
      // the lock goes.
      std::this_thread::sleep_for(timeToReact);
      delay_ = Descriptor();
    } else {
      delaySleep();
    }
  }

  const std::function<void(bool)> changed_;
  sd_bus* bus_ = nullptr;
  Descriptor delay_;
};

}  // namespace

void watchHostPower(std::function<void(bool sleeps)> changed) {
  if (::access("/run/dbus/system_bus_socket", F_OK) != 0) return;
  std::thread([changed = std::move(changed)] { HostPower(changed).run(); }).detach();
}

}  // namespace platform
