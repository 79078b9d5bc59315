// News in the host's notifications: shown for a moment, then kept where the person finds it. It is
// withdrawn when this ends. For the screen thread.
#pragma once

#include <QImage>
#include <functional>
#include <memory>
#include <string>

class QSocketNotifier;
struct sd_bus;
struct sd_bus_message;

namespace platform {

class HostNotification {
 public:
  // The person clicks on it to go where the news comes from.
  HostNotification(const std::string& text, const QImage& picture, std::function<void()> clicked);
  ~HostNotification();
  HostNotification(const HostNotification&) = delete;
  HostNotification& operator=(const HostNotification&) = delete;

 private:
  void show(const std::string& text, const QImage& picture);
  void goOn();
  void heardNumber(sd_bus_message* answer);
  void heardClick(sd_bus_message* signal) const;

  std::function<void()> clicked_;
  sd_bus* bus_ = nullptr;
  std::unique_ptr<QSocketNotifier> heard_, writable_;
  std::uint32_t number_ = 0;  // the host's
};

}  // namespace platform
