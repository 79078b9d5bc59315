/*
 * Talks to the X server directly, beside the toolkit and over the toolkit's own connection. A
 * filter sees the native events before Qt does: it notes key times, releases the menu key when the
 * focus goes, and withholds one kind of client message. The other functions look up atoms, read
 * properties, message the window manager and measure windows. They rest on hostConnection, which
 * is null without X, and on hostAtom, which remembers the numbers it has been given.
 */
#include "platform/windows/manager/host/host_events.h"

#include <xcb/xcb.h>

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <algorithm>
#include <map>
#include <string>

#include "platform/windows/manager/host/screen_view.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

std::uint32_t keyTime = 0;

class HostEvents : public QAbstractNativeEventFilter {
 public:
  explicit HostEvents(xcb_atom_t activationRequest) : activationRequest_(activationRequest) {}

  bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
    const auto* event = static_cast<const xcb_generic_event_t*>(message);
    // The top bit marks events that a client sent with SendEvent. A client message, 33, then
    // arrives as 161, and 161 & 0x7F is 33 again.
    const int kind = event->response_type & 0x7F;
    if (kind == XCB_KEY_PRESS) {
      keyTime = reinterpret_cast<const xcb_key_press_event_t*>(event)->time;
      ScreenView::followField();  // pages don't say when another of theirs gets the keyboard
    }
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
  // The transparent comparison finds a string_view without building a string.
  static std::map<std::string, std::uint32_t, std::less<>> known;
  if (const auto found = known.find(name); found != known.end()) return found->second;
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return 0;
  // The 0 has the server create a name that it doesn't know yet, so a missing atom means a failed
  // request. That isn't remembered, and the next call asks again.
  const auto request =
      xcb_intern_atom(connection, 0, static_cast<std::uint16_t>(name.size()), name.data());
  const auto atom = owned(xcb_intern_atom_reply(connection, request, nullptr));
  return atom ? known.emplace(name, atom->atom).first->second : 0;
}

std::uint32_t hostRoot() {
  // Takes the first screen, and needs a connection: the functions here that call it check for one
  // first.
  return xcb_setup_roots_iterator(xcb_get_setup(hostConnection())).data->root;
}

std::vector<int> hostProperty(std::uint32_t window, std::string_view name, std::uint32_t type) {
  // Counted in units of 32 bits, so at most 4096 * 4 = 16384 bytes are read and the rest is left
  // out.
  constexpr std::uint32_t longest = 4096;
  xcb_connection_t* const connection = hostConnection();
  const auto request = xcb_get_property(connection, 0, window, hostAtom(name), type, 0, longest);
  const auto answer = owned(xcb_get_property_reply(connection, request, nullptr));
  // A property that doesn't exist has format 0. One of another type comes without a value, so it
  // gives an empty list below.
  if (!answer || answer->format != 32) return {};
  const auto* const first = static_cast<const std::int32_t*>(xcb_get_property_value(answer.get()));
  return {first, first + answer->value_len};
}

bool hostSupports(std::string_view name) {
  if (!hostConnection()) return false;
  // Read anew each time, so a window manager that is replaced meanwhile is noticed.
  const std::vector<int> supported = hostProperty(hostRoot(), "_NET_SUPPORTED", XCB_ATOM_ATOM);
  return std::ranges::count(supported, static_cast<int>(hostAtom(name))) > 0;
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
  // Sent to the root window with these two masks, the message reaches the window manager; the
  // window it is about is named only inside. The event is exactly the 32 bytes that xcb reads.
  xcb_send_event(connection, 0, hostRoot(),
                 XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                 reinterpret_cast<const char*>(&request));
  xcb_flush(connection);
}

// Its size is asked with its place: what the toolkit knows of it may be older.
QRect areaOnServer(std::uint32_t window) {
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return {};
  // Both requests go out before either answer is awaited, which costs one round trip instead of
  // two.
  const auto askedSize = xcb_get_geometry(connection, window);
  // The geometry's own corner is relative to the parent, often a frame of the window manager. With
  // the frame's inside at (100, 200) and the window at (5, 30) in it, this gives (105, 230).
  const auto askedCorner = xcb_translate_coordinates(connection, window, hostRoot(), 0, 0);
  const auto size = owned(xcb_get_geometry_reply(connection, askedSize, nullptr));
  const auto corner = owned(xcb_translate_coordinates_reply(connection, askedCorner, nullptr));
  return size && corner ? QRect(corner->dst_x, corner->dst_y, size->width, size->height) : QRect();
}

void watchHostEvents() {
  const xcb_atom_t activationRequest = hostAtom("_NET_ACTIVE_WINDOW");
  if (!activationRequest) return;
  // Static, because Qt keeps only the pointer and the filter must outlast this call.
  static HostEvents events(activationRequest);
  qGuiApp->installNativeEventFilter(&events);
}

std::uint32_t lastKeyTime() { return keyTime; }

}  // namespace platform
