#include "platform/windows/manager/host/host_reservation.h"

#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>
#include <QWindow>
#include <set>

#include "platform/windows/manager/host/application_bars.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/host_scale.h"
#include "platform/windows/manager/host/host_work_area.h"
#include "platform/windows/manager/host/screen.h"

namespace platform {
namespace {

// Widths at the left, right, top and bottom of all screens together, then the first and last
// pixel of each strip.
using Strut = std::array<std::uint32_t, 12>;

// Nothing when a screen lies beyond the bar: the strip would cover that one too.
std::optional<Strut> strutOf(UINT edge, const RECT& area) {
  const QRect bar(area.left, area.top, area.right - area.left, area.bottom - area.top);
  const QScreen* const screen = QGuiApplication::screenAt(bar.center());
  if (!screen) return {};
  const QRect own = inHostDots(bar), place = inHostDots(screen->geometry());
  QRect all;
  for (const QScreen* const each : QGuiApplication::screens()) all |= inHostDots(each->geometry());
  Strut strut{};
  const auto set = [&](int side, int width, int first, int last) {
    strut[static_cast<std::size_t>(side)] = static_cast<std::uint32_t>(width);
    strut[static_cast<std::size_t>(4 + 2 * side)] = static_cast<std::uint32_t>(first);
    strut[static_cast<std::size_t>(5 + 2 * side)] = static_cast<std::uint32_t>(last);
  };
  bool outermost = false;
  switch (edge) {
    case ABE_LEFT:
      outermost = place.left() == all.left();
      set(0, own.right() + 1 - all.left(), own.top(), own.bottom());
      break;
    case ABE_RIGHT:
      outermost = place.right() == all.right();
      set(1, all.right() + 1 - own.left(), own.top(), own.bottom());
      break;
    case ABE_TOP:
      outermost = place.top() == all.top();
      set(2, own.bottom() + 1 - all.top(), own.left(), own.right());
      break;
    case ABE_BOTTOM:
      outermost = place.bottom() == all.bottom();
      set(3, all.bottom() + 1 - own.top(), own.left(), own.right());
      break;
    default:
      break;
  }
  return outermost ? std::optional(strut) : std::nullopt;
}

void setStrut(HWND window, const std::optional<Strut>& strut) {
  const QWidget* const widget = widgetOf(window);
  xcb_connection_t* const connection = hostConnection();
  const xcb_atom_t name = hostAtom("_NET_WM_STRUT_PARTIAL");
  if (!name || !widget) return;
  const auto id = static_cast<xcb_window_t>(widget->winId());
  if (strut) {
    constexpr std::uint32_t yes = 1;
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, id, hostAtom(ownBarMark),
                        XCB_ATOM_CARDINAL, 32, 1, &yes);
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, id, name, XCB_ATOM_CARDINAL, 32,
                        strut->size(), strut->data());
  } else {
    xcb_delete_property(connection, id, name);
  }
  xcb_flush(connection);
}

// Bars with a place that are still to be shown. Only the screen thread uses it.
std::set<HWND>& expectedDocks() {
  static std::set<HWND>& all = *new std::set<HWND>;
  return all;
}

// Window managers keep all windows out of the strip but docks, also the one that has reserved it.
// They look at the kind of a window when it appears.
void setDocked(HWND window, bool docked, const std::optional<Strut>& strut) {
  QWidget* const widget = widgetOf(window);
  if (!widget) return;
  const bool becomesOther = widget->testAttribute(Qt::WA_X11NetWmWindowTypeDock) != docked;
  const bool appearsAnew = becomesOther && widget->isVisible();
  if (appearsAnew) widget->hide();
  if (becomesOther) widget->setAttribute(Qt::WA_X11NetWmWindowTypeDock, docked);
  setStrut(window, strut);
  if (!appearsAnew) return;
  // One that the person has just taken from its edge comes before the others. The toolkit remembers
  // that it was shown quietly before.
  widget->setAttribute(Qt::WA_ShowWithoutActivating, docked);
  widget->windowHandle()->setProperty("_q_showWithoutActivating", docked);
  widget->show();
  if (!docked) widget->activateWindow();
}

// The strip is kept free on each of the host's desktops, so the bar is there too.
void showOnAllDesktops(HWND window) {
  const QWidget* const widget = widgetOf(window);
  if (!widget) return;
  constexpr std::uint32_t all = 0xFFFFFFFF, fromProgram = 1;
  askHost(static_cast<std::uint32_t>(widget->winId()), "_NET_WM_DESKTOP", all, fromProgram);
}

}  // namespace

void reserveOnHost(HWND window, UINT edge, const RECT& area) {
  postToScreen([=] {
    if (!widgetOf(window)) expectedDocks().insert(window);
    setDocked(window, true, strutOf(edge, area));
    showOnAllDesktops(window);
  });
}

void releaseOnHost(HWND window) {
  postToScreen([window] {
    expectedDocks().erase(window);
    setDocked(window, false, std::nullopt);
  });
}

void beginDocked(HWND window, QWidget& view) {
  if (expectedDocks().erase(window) == 0) return;
  view.winId();  // the toolkit tells the host only of a window that it has made
  view.setAttribute(Qt::WA_X11NetWmWindowTypeDock);
}

}  // namespace platform
