// Moving and sizing by the window manager: windows snap at edges and may lie partly off the screen.
#include <xcb/xcb.h>

#include <QWidget>
#include <memory>

#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/host_scale.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

// As the window managers number them.
std::uint32_t directionOf(int edge) {
  static const std::map<int, std::uint32_t> directions{
      {WMSZ_TOPLEFT, 0},     {WMSZ_TOP, 1},    {WMSZ_TOPRIGHT, 2},   {WMSZ_RIGHT, 3},
      {WMSZ_BOTTOMRIGHT, 4}, {WMSZ_BOTTOM, 5}, {WMSZ_BOTTOMLEFT, 6}, {WMSZ_LEFT, 7}};
  constexpr std::uint32_t move = 8;
  const auto found = directions.find(edge);
  return found == directions.end() ? move : found->second;
}

// Window managers that are asked too late hold on to the window until the next click.
bool isButtonDown() {
  xcb_connection_t* const connection = hostConnection();
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  const std::unique_ptr<xcb_query_pointer_reply_t, decltype(&std::free)> pointer(
      xcb_query_pointer_reply(connection, xcb_query_pointer(connection, root), nullptr),
      &std::free);
  return pointer && pointer->mask & XCB_BUTTON_MASK_1;
}

}  // namespace

bool dragOnHost(HWND window, POINT start, int edge) {
  if (!hasDesktop()) return false;
  bool taken = false;
  callScreen([&] {
    QWidget* const view = widgetOf(window);
    taken = view && hostSupports("_NET_WM_MOVERESIZE") && isButtonDown();
    if (!taken) return;
    if (QWidget* const grabber = QWidget::mouseGrabber()) grabber->releaseMouse();
    xcb_ungrab_pointer(hostConnection(), XCB_CURRENT_TIME);
    const QPoint hold = inHostDots({start.x, start.y, 1, 1}).topLeft();
    constexpr std::uint32_t leftButton = 1, fromProgram = 1;
    askHost(static_cast<std::uint32_t>(view->winId()), "_NET_WM_MOVERESIZE",
            static_cast<std::uint32_t>(hold.x()), static_cast<std::uint32_t>(hold.y()),
            directionOf(edge), leftButton, fromProgram);
  });
  return taken;
}

}  // namespace platform
