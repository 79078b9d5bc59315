// Moving and sizing by the window manager: windows snap at edges and may lie partly off the screen.
#include <xcb/xcb.h>

#include <QCursor>
#include <QTimer>
#include <QWidget>
#include <optional>

#include "platform/windows/manager/frames/frame.h"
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

constexpr std::uint32_t leftButton = 1, fromProgram = 1;

std::uint32_t idOf(const QWidget& view) { return static_cast<std::uint32_t>(view.winId()); }

bool isButtonDown() {
  xcb_connection_t* const connection = hostConnection();
  const auto request = xcb_query_pointer(connection, hostRoot());
  const auto pointer = owned(xcb_query_pointer_reply(connection, request, nullptr));
  return pointer && pointer->mask & XCB_BUTTON_MASK_1;
}

// What a window manager was asked to go on with, until it has the window in hand while the button
// is down. One that hears of it only after the person has let go would hold on to the window until
// the next click: it is told to leave it, and the window goes where it was dragged. Lives on the
// screen thread.
class HandedDrag {
 public:
  static HandedDrag& instance() {
    static HandedDrag& one = *new HandedDrag;
    return one;
  }

  void begin(HWND window, POINT start, int edge, const RECT& area) {
    window_ = window;
    start_ = start;
    edge_ = edge;
    area_ = area;
    shown_ = areaOnServer(idOf(*widgetOf(window)));
    way_.reset();
    looksLeft_ = mostLooks;
    timer_.start(step);
  }
  // The person has taken hold of a window again, so the host has left the last one.
  void end() { timer_.stop(); }

 private:
  static constexpr int step = 10;        // milliseconds
  static constexpr int mostLooks = 100;  // after the person has let go

  HandedDrag() {
    timer_.callOnTimeout([this] { look(); });
  }

  void look() {
    const QWidget* const view = widgetOf(window_);
    if (!view) return timer_.stop();
    // Some hosts tell the window only when all is over.
    const bool follows = areaOnServer(idOf(*view)) != shown_;
    if (!way_ && isButtonDown()) {
      if (follows) timer_.stop();  // the host will hear itself that the button goes up
      return;
    }
    if (!way_) tellToLeave(*view);
    // Some put a window back that they are told to leave.
    if (follows && --looksLeft_ > 0) return;
    timer_.stop();
    if (follows) return;
    postCall(threadOf(window_), [window = window_, edge = edge_, area = area_, by = *way_] {
      if (const WindowPointer dragged = findWindow(window)) finishDrag(dragged, edge, area, by);
    });
  }

  void tellToLeave(const QWidget& view) {
    constexpr std::uint32_t cancel = 11;
    askHost(idOf(view), "_NET_WM_MOVERESIZE", 0, 0, cancel, leftButton, fromProgram);
    const QPoint end = QCursor::pos();
    way_ = {end.x() - start_.x, end.y() - start_.y};
  }

  HWND window_;
  POINT start_{};
  int edge_ = 0;
  RECT area_{};               // before the drag
  QRect shown_;               // before the drag, as the X server counts
  std::optional<POINT> way_;  // of the pointer, once the person has let go
  int looksLeft_ = 0;
  QTimer timer_;
};

}  // namespace

bool dragOnHost(HWND window, POINT start, int edge) {
  if (!hasDesktop()) return false;
  RECT area{};
  GetWindowRect(window, &area);
  bool taken = false;
  callScreen([&] {
    HandedDrag::instance().end();
    QWidget* const view = widgetOf(window);
    taken = view && hostSupports("_NET_WM_MOVERESIZE") && isButtonDown();
    if (!taken) return;
    if (QWidget* const grabber = QWidget::mouseGrabber()) grabber->releaseMouse();
    xcb_ungrab_pointer(hostConnection(), XCB_CURRENT_TIME);
    const QPoint hold = inHostDots({start.x, start.y, 1, 1}).topLeft();
    HandedDrag::instance().begin(window, start, edge, area);
    askHost(idOf(*view), "_NET_WM_MOVERESIZE", static_cast<std::uint32_t>(hold.x()),
            static_cast<std::uint32_t>(hold.y()), directionOf(edge), leftButton, fromProgram);
  });
  return taken;
}

}  // namespace platform
