/*
 * Listens to raw X events before Qt handles them. watchHostEvents needs the QGuiApplication and
 * installs one filter, which notes the time of each key press for lastKeyTime and keeps
 * _NET_ACTIVE_WINDOW client messages from Qt. Without an X11 connection nothing is installed and
 * the time stays 0.
 */
#include "platform/windows/manager/hostevents.h"

#include <xcb/xcb.h>

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <memory>
#include <string_view>

namespace platform {

namespace {

std::uint32_t keyTime = 0;

class HostEvents : public QAbstractNativeEventFilter {
 public:
  explicit HostEvents(xcb_atom_t activationRequest) : activationRequest_(activationRequest) {}

  bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
    const auto* event = static_cast<const xcb_generic_event_t*>(message);
    // The top bit marks events that a client sent; without it, 0x82 counts as key press 2 too.
    const int kind = event->response_type & 0x7F;
    if (kind == XCB_KEY_PRESS)
      keyTime = reinterpret_cast<const xcb_key_press_event_t*>(event)->time;
    // The toolkit hears what it asks the window manager for, and would take it for the answer.
    return kind == XCB_CLIENT_MESSAGE &&
           reinterpret_cast<const xcb_client_message_event_t*>(event)->type == activationRequest_;
  }

 private:
  const xcb_atom_t activationRequest_;
};

}  // namespace

void watchHostEvents() {
  const auto* const host = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  if (!host || !host->connection()) return;
  constexpr std::string_view name = "_NET_ACTIVE_WINDOW";
  const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
      xcb_intern_atom_reply(host->connection(),
                            xcb_intern_atom(host->connection(), 0, name.size(), name.data()),
                            nullptr),
      &std::free);
  if (!atom) return;
  // Qt keeps only the pointer, so the filter has to outlive this call.
  static HostEvents events(atom->atom);
  qGuiApp->installNativeEventFilter(&events);
}

std::uint32_t lastKeyTime() { return keyTime; }

}  // namespace platform
