#include "platform/windows/manager/host/host_events.h"

#include <xcb/xcb.h>

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <algorithm>
#include <memory>

#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

std::uint32_t keyTime = 0;

template <class Answer>
std::unique_ptr<Answer, decltype(&std::free)> owned(Answer* answer) {
  return {answer, &std::free};
}

class HostEvents : public QAbstractNativeEventFilter {
 public:
  explicit HostEvents(xcb_atom_t activationRequest) : activationRequest_(activationRequest) {}

  bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
    const auto* event = static_cast<const xcb_generic_event_t*>(message);
    const int kind = event->response_type & 0x7F;
    if (kind == XCB_KEY_PRESS)
      keyTime = reinterpret_cast<const xcb_key_press_event_t*>(event)->time;
    // An Alt that is held now is for the host, which moves the window or shows others.
    if (const HWND window = kind == XCB_FOCUS_OUT ? ownForegroundWindow() : HWND())
      postCall(threadOf(window), [] { changeMenuKey(0); });
    // Qt 6.4 hears what it asks the window manager for, and would take it for the answer.
    return kind == XCB_CLIENT_MESSAGE &&
           reinterpret_cast<const xcb_client_message_event_t*>(event)->type == activationRequest_;
  }

 private:
  const xcb_atom_t activationRequest_;
};

}  // namespace

xcb_connection_t* hostConnection() {
  const auto* const host = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  return host ? host->connection() : nullptr;
}

std::uint32_t hostAtom(std::string_view name) {
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return 0;
  const auto request =
      xcb_intern_atom(connection, 0, static_cast<std::uint16_t>(name.size()), name.data());
  const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
      xcb_intern_atom_reply(connection, request, nullptr), &std::free);
  return atom ? atom->atom : 0;
}

bool hostSupports(std::string_view name) {
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return false;
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  constexpr std::uint32_t longest = 1000;  // of the list of what it supports
  const std::unique_ptr<xcb_get_property_reply_t, decltype(&std::free)> list(
      xcb_get_property_reply(connection,
                             xcb_get_property(connection, 0, root, hostAtom("_NET_SUPPORTED"),
                                              XCB_ATOM_ATOM, 0, longest),
                             nullptr),
      &std::free);
  if (!list || list->format != 32) return false;
  const auto* const first = static_cast<const xcb_atom_t*>(xcb_get_property_value(list.get()));
  const auto* const end = first + list->value_len;
  return std::find(first, end, hostAtom(name)) != end;
}

void askHost(std::uint32_t window, std::string_view message, std::uint32_t first,
             std::uint32_t second, std::uint32_t third, std::uint32_t fourth, std::uint32_t fifth) {
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return;
  xcb_client_message_event_t request{};
  request.response_type = XCB_CLIENT_MESSAGE;
  request.format = 32;
  request.window = window;
  request.type = hostAtom(message);
  request.data.data32[0] = first;
  request.data.data32[1] = second;
  request.data.data32[2] = third;
  request.data.data32[3] = fourth;
  request.data.data32[4] = fifth;
  xcb_send_event(connection, 0, xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root,
                 XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                 reinterpret_cast<const char*>(&request));
  xcb_flush(connection);
}

// Its size is asked with its place: what the toolkit knows of it may be older.
QRect areaOnServer(std::uint32_t window) {
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return {};
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  const auto askedSize = xcb_get_geometry(connection, window);
  const auto askedCorner = xcb_translate_coordinates(connection, window, root, 0, 0);
  const auto size = owned(xcb_get_geometry_reply(connection, askedSize, nullptr));
  const auto corner = owned(xcb_translate_coordinates_reply(connection, askedCorner, nullptr));
  return size && corner ? QRect(corner->dst_x, corner->dst_y, size->width, size->height) : QRect();
}

void watchHostEvents() {
  const xcb_atom_t activationRequest = hostAtom("_NET_ACTIVE_WINDOW");
  if (!activationRequest) return;
  static HostEvents events(activationRequest);
  qGuiApp->installNativeEventFilter(&events);
}

std::uint32_t lastKeyTime() { return keyTime; }

}  // namespace platform
