#include "platform/windows/manager/host/host_scale.h"

#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QScreen>
#include <cmath>
#include <memory>
#include <string_view>

#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/painting/surface.h"

namespace platform {

namespace {

constexpr char scalingSwitch[] = "QT_ENABLE_HIGHDPI_SCALING";
constexpr double usualResolution = 96;
constexpr double leastScale = 1.2;  // below, a blurred picture would cost more than it gives

// The resolution that the person has chosen, in the host's list of settings; 0: none. What a server
// reckons from the size of the glass is no wish of anyone.
double chosenResolution() {
  const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> connection(
      xcb_connect(nullptr, nullptr), &xcb_disconnect);
  if (xcb_connection_has_error(connection.get())) return 0;
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection.get())).data->root;
  constexpr std::uint32_t longest = 100000;
  const auto request = xcb_get_property(connection.get(), 0, root, XCB_ATOM_RESOURCE_MANAGER,
                                        XCB_ATOM_STRING, 0, longest);
  const auto reply = owned(xcb_get_property_reply(connection.get(), request, nullptr));
  if (!reply) return 0;
  const std::string settings(static_cast<const char*>(xcb_get_property_value(reply.get())),
                             static_cast<std::size_t>(xcb_get_property_value_length(reply.get())));
  constexpr std::string_view name = "Xft.dpi:";
  const std::size_t place = ("\n" + settings).find("\n" + std::string(name));
  return place == std::string::npos ? 0
                                    : std::strtod(settings.c_str() + place + name.size(), nullptr);
}

double scaleOf(const QScreen& screen) { return screen.devicePixelRatio(); }

}  // namespace

HostScale::HostScale() {
  const bool isX = !qEnvironmentVariableIsEmpty("DISPLAY") &&
                   !qEnvironmentVariable("QT_QPA_PLATFORM").startsWith("wayland");
  ignored_ = isX && !qEnvironmentVariableIsSet(scalingSwitch) &&
             chosenResolution() < usualResolution * leastScale;
  if (ignored_) qputenv(scalingSwitch, "0");
}

void HostScale::started() {
  if (ignored_) qunsetenv(scalingSwitch);  // programs that this one starts look for themselves
  double most = 1;
  for (const QScreen* const screen : QGuiApplication::screens())
    most = std::max(most, scaleOf(*screen));
  constexpr double nearlyWhole = 0.05;
  setDotsPerPixel(static_cast<int>(std::ceil(most - nearlyWhole)));
}

// Qt 6.4 keeps the corners of screens where the server has them, and scales what lies in them.
QRect inHostDots(const QRect& area) {
  const QScreen* screen = QGuiApplication::screenAt(area.center());
  if (!screen) screen = QGuiApplication::primaryScreen();
  const double scale = scaleOf(*screen);
  const QPoint corner = screen->geometry().topLeft();
  const auto place = [&](int from, int value) {
    return from + static_cast<int>(std::lround((value - from) * scale));
  };
  const QPoint first(place(corner.x(), area.left()), place(corner.y(), area.top()));
  const QPoint end(place(corner.x(), area.left() + area.width()),
                   place(corner.y(), area.top() + area.height()));
  return {first, QSize(end.x() - first.x(), end.y() - first.y())};
}

}  // namespace platform
