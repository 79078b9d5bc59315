/*
 * Serves the desktop's notification interface on a bus that it starts itself, so that a test can
 * read what programs show and answer with a click. Calls come in through the method table, which
 * hands the object to the free functions, and end in show and withdraw. Once the constructor is
 * done, only the thread in serve uses the connection, until the destructor has joined it. Other
 * threads therefore leave just flags, and read the text under the lock.
 */
#include "tests/realscreen/host_notifications.h"

#include <signal.h>
#include <stdlib.h>
#include <systemd/sd-bus.h>
#include <unistd.h>

#include "tests/realscreen/person.h"

namespace {

constexpr const char* name = "org.freedesktop.Notifications";
constexpr const char* object = "/org/freedesktop/Notifications";

int notify(sd_bus_message* call, void* host, sd_bus_error*) {
  const char *program, *icon, *text;
  unsigned replaced;
  // Only the first four arguments are read. The strings belong to the message, and show copies the
  // text before the reply.
  sd_bus_message_read(call, "suss", &program, &replaced, &icon, &text);
  return sd_bus_reply_method_return(call, "u", static_cast<HostNotifications*>(host)->show(text));
}
int closeNotification(sd_bus_message* call, void* host, sd_bus_error*) {
  unsigned number = 0;
  sd_bus_message_read(call, "u", &number);
  static_cast<HostNotifications*>(host)->withdraw(number);
  return sd_bus_reply_method_return(call, "");
}
const sd_bus_vtable methods[] = {
    SD_BUS_VTABLE_START(0),
    SD_BUS_METHOD("Notify", "susssasa{sv}i", "u", notify, SD_BUS_VTABLE_UNPRIVILEGED),
    SD_BUS_METHOD("CloseNotification", "u", "", closeNotification, SD_BUS_VTABLE_UNPRIVILEGED),
    SD_BUS_VTABLE_END};

}  // namespace

HostNotifications::HostNotifications() : daemon_(sessionBus()) {
  // The bus has only just been started and may not listen yet.
  person::waits([this] { return sd_bus_open_user(&bus_) >= 0; });
  // The object comes before the name, so that whoever finds the name finds its methods too.
  sd_bus_add_object_vtable(bus_, nullptr, object, name, methods, this);
  sd_bus_request_name(bus_, name, 0);
  thread_ = std::thread([this] { serve(); });
}

HostNotifications::~HostNotifications() {
  ends_ = true;
  // The thread must be gone before its connection is released. The bus ends last, as a member.
  thread_.join();
  sd_bus_flush_close_unref(bus_);
}

void HostNotifications::hang(bool hangs) const {
  ::kill(daemon_.number(), hangs ? SIGSTOP : SIGCONT);
}

void HostNotifications::serve() {
  constexpr std::uint64_t moment = 10'000;  // microseconds
  while (!ends_) {
    while (sd_bus_process(bus_, nullptr) > 0) {
    }
    // Clicks that come within one round make one signal, for the newest notification.
    if (clicked_.exchange(false))
      sd_bus_emit_signal(bus_, object, name, "ActionInvoked", "us", number_, "default");
    // Returns after 10 ms even on a quiet bus, so that a click or the end is noticed.
    sd_bus_wait(bus_, moment);
  }
}

std::string HostNotifications::shown() const {
  std::lock_guard guard(lock_);
  return text_;
}

unsigned HostNotifications::show(const std::string& text) {
  std::lock_guard guard(lock_);
  text_ = text;
  return ++number_;
}

void HostNotifications::withdraw(unsigned number) {
  std::lock_guard guard(lock_);
  // With 1 replaced by 2, a late withdrawal of 1 leaves the text of 2.
  if (number == number_) text_.clear();
}
