/*
 * Shows one notification through the desktop's D-Bus service, without ever waiting for an answer.
 * The constructor subscribes to clicks, queues the Notify call and hands the bus's socket to two
 * Qt notifiers. From then on goOn does the bus's work whenever the socket is ready, and the
 * callbacks for the number and for clicks run inside it. The number from the service ties later
 * clicks, and the closing call, to this notification.
 */
#include "platform/windows/manager/host/host_notification.h"

#include <poll.h>
#include <systemd/sd-bus.h>

#include <QSocketNotifier>

#include "platform/kernel/unicode.h"

namespace platform {

namespace {

constexpr const char* service = "org.freedesktop.Notifications";
constexpr const char* object = "/org/freedesktop/Notifications";

// Rows of red, green, blue and opacity.
void addPicture(sd_bus_message* call, const QImage& picture) {
  // Converted so that the bytes lie in the order red, green, blue, opacity, whatever the picture's
  // own format.
  const QImage pixels = picture.convertToFormat(QImage::Format_RGBA8888);
  constexpr int opacity = 1, bits = 8, channels = 4;
  sd_bus_message_open_container(call, 'e', "sv");
  sd_bus_message_append(call, "s", "image-data");
  sd_bus_message_open_container(call, 'v', "(iiibiiay)");
  sd_bus_message_open_container(call, 'r', "iiibiiay");
  sd_bus_message_append(call, "iiibii", pixels.width(), pixels.height(),
                        static_cast<int>(pixels.bytesPerLine()), opacity, bits, channels);
  sd_bus_message_append_array(call, 'y', pixels.constBits(),
                              static_cast<std::size_t>(pixels.sizeInBytes()));
  // Closes the structure, the variant and the dictionary entry, innermost first.
  for (int container = 0; container < 3; ++container) sd_bus_message_close_container(call);
}

}  // namespace

HostNotification::HostNotification(const std::string& text, const QImage& picture,
                                   std::function<void()> clicked)
    : clicked_(std::move(clicked)) {
  // Without a bus the notifiers stay null and nothing is shown; the destructor copes with that.
  if (sd_bus_open_user(&bus_) < 0) return;
  const auto heard = [](sd_bus_message* signal, void* self, sd_bus_error*) {
    static_cast<HostNotification*>(self)->heardClick(signal);
    return 0;
  };
  // Subscribed before the notification is requested, so that no click on it is missed. The bus
  // keeps the plain pointer to this object, which therefore can't be copied.
  sd_bus_match_signal_async(bus_, nullptr, service, object, service, "ActionInvoked", heard,
                            nullptr, this);
  show(text, picture);
  const int socket = sd_bus_get_fd(bus_);
  heard_ = std::make_unique<QSocketNotifier>(socket, QSocketNotifier::Read);
  writable_ = std::make_unique<QSocketNotifier>(socket, QSocketNotifier::Write);
  for (const auto& side : {heard_.get(), writable_.get()})
    QObject::connect(side, &QSocketNotifier::activated, [this] { goOn(); });
  // Starts the traffic and sets which notifiers are on.
  goOn();
}

HostNotification::~HostNotification() {
  // The notifiers watch the bus's socket, so they go before it is closed.
  heard_.reset();
  writable_.reset();
  sd_bus_message* call = nullptr;
  if (number_ && sd_bus_message_new_method_call(bus_, &call, service, object, service,
                                                "CloseNotification") >= 0) {
    sd_bus_message_append(call, "u", number_);
    sd_bus_message_set_expect_reply(call, false);
    sd_bus_send(bus_, call, nullptr);
    sd_bus_message_unref(call);
  }
  sd_bus_close_unref(bus_);  // waits for nobody: a short message is under way already
}

void HostNotification::show(const std::string& text, const QImage& picture) {
  constexpr unsigned replacesNone = 0;
  constexpr int usualTime = -1;
  sd_bus_message* call = nullptr;
  if (sd_bus_message_new_method_call(bus_, &call, service, object, service, "Notify") < 0) return;
  sd_bus_message_append(call, "susss", "Quorvanta", replacesNone, "", cleanUtf8(text).c_str(), "");
  // A key and its label make one action. The service invokes "default" when the notification
  // itself is clicked.
  sd_bus_message_append(call, "as", 2, "default", "Open");
  sd_bus_message_open_container(call, 'a', "{sv}");
  if (!picture.isNull()) addPicture(call, picture);
  sd_bus_message_close_container(call);
  sd_bus_message_append(call, "i", usualTime);
  const auto answered = [](sd_bus_message* answer, void* self, sd_bus_error*) {
    static_cast<HostNotification*>(self)->heardNumber(answer);
    return 0;
  };
  sd_bus_call_async(bus_, nullptr, call, answered, this, 0);
  // The pending call holds a reference of its own.
  sd_bus_message_unref(call);
}

// The bus may not answer for long, or take a picture only in pieces.
void HostNotification::goOn() {
  int result = 1;
  while (result > 0) result = sd_bus_process(bus_, nullptr);
  const int wanted = result < 0 ? 0 : sd_bus_get_events(bus_);  // it fails when the session ends
  heard_->setEnabled(wanted > 0 && (wanted & POLLIN));
  // Only on while there is something to send: a socket is writable nearly always and would wake
  // the thread without end. After an error both are off.
  writable_->setEnabled(wanted > 0 && (wanted & POLLOUT));
}

void HostNotification::heardNumber(sd_bus_message* answer) {
  // An error leaves the number at 0, which the service gives to no notification.
  if (!sd_bus_message_is_method_error(answer, nullptr)) sd_bus_message_read(answer, "u", &number_);
}

void HostNotification::heardClick(sd_bus_message* signal) const {
  std::uint32_t number = 0;
  // The signal also tells of other programs' notifications, hence the comparison. The action's key
  // isn't read, as there is only one. clicked_ runs inside goOn, which still uses this object
  // afterwards, so it must not destroy it directly.
  if (sd_bus_message_read(signal, "u", &number) > 0 && number == number_) clicked_();
}

}  // namespace platform
