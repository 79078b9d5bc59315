#include "platform/windows/manager/host/host_notification.h"

#include <systemd/sd-bus.h>

#include <thread>

#include "platform/kernel/unicode.h"

namespace platform {

void notifyOnHost(const std::string& text) {
  std::thread([text = cleanUtf8(text)] {
    constexpr const char* service = "org.freedesktop.Notifications";
    constexpr unsigned replacesNone = 0;
    constexpr int noActions = 0, noHints = 0, usualTime = -1;
    sd_bus* bus = nullptr;
    if (sd_bus_open_user(&bus) < 0) return;
    sd_bus_call_method(bus, service, "/org/freedesktop/Notifications", service, "Notify", nullptr,
                       nullptr, "susssasa{sv}i", "Quorvanta", replacesNone, "", text.c_str(), "",
                       noActions, noHints, usualTime);
    sd_bus_flush_close_unref(bus);
  }).detach();
}

}  // namespace platform
