#include "platform/windows/manager/host/host_work_area.h"

#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>
#include <iterator>

#include "platform/windows/manager/host/host_events.h"

namespace platform {
namespace {

// "Left, right, top, bottom", then the first and last pixel of each strip.
std::vector<Strip> stripsOf(const std::vector<int>& strut, const QSize& desktop) {
  constexpr std::size_t complete = 12;
  if (strut.size() != complete) return {};
  const int width = desktop.width(), height = desktop.height();
  return {
      {Qt::LeftEdge, QRect(QPoint(0, strut[4]), QPoint(strut[0] - 1, strut[5]))},
      {Qt::RightEdge, QRect(QPoint(width - strut[1], strut[6]), QPoint(width - 1, strut[7]))},
      {Qt::TopEdge, QRect(QPoint(strut[8], 0), QPoint(strut[9], strut[2] - 1))},
      {Qt::BottomEdge, QRect(QPoint(strut[10], height - strut[3]), QPoint(strut[11], height - 1))}};
}

// What is left of all screens together. When one has left, Qt 6.4 says of the other one that
// nothing lies before it.
QRect commonWorkArea(xcb_window_t root) {
  const std::vector<int> told = hostProperty(root, "_NET_WORKAREA", XCB_ATOM_CARDINAL);
  return told.size() < 4 ? QRect() : QRect(told[0], told[1], told[2], told[3]);
}

}  // namespace

QRect besideStrips(QRect monitor, const std::vector<Strip>& strips) {
  const QRect whole = monitor;
  for (const auto& [edge, area] : strips) {
    // One that covers most of the monitor belongs to a panel on the next.
    const QRect common = area & whole;
    if (common.isEmpty() ||
        (common.width() > whole.width() / 2 && common.height() > whole.height() / 2))
      continue;
    if (edge == Qt::LeftEdge) monitor.setLeft(std::max(monitor.left(), area.right() + 1));
    if (edge == Qt::RightEdge) monitor.setRight(std::min(monitor.right(), area.left() - 1));
    if (edge == Qt::TopEdge) monitor.setTop(std::max(monitor.top(), area.bottom() + 1));
    if (edge == Qt::BottomEdge) monitor.setBottom(std::min(monitor.bottom(), area.top() - 1));
  }
  return monitor;
}

// Where the host's panels and our own bars tell of themselves, no host is late with their strips.
static QRect besideWindows(const QScreen& screen, xcb_window_t root, bool ownToo) {
  std::vector<Strip> strips;
  for (const int window : hostProperty(root, "_NET_CLIENT_LIST", XCB_ATOM_WINDOW)) {
    const auto client = static_cast<xcb_window_t>(window);
    if (!ownToo && !hostProperty(client, ownBarMark, XCB_ATOM_CARDINAL).empty()) continue;
    const std::vector<int> strut = hostProperty(client, "_NET_WM_STRUT_PARTIAL", XCB_ATOM_CARDINAL);
    std::ranges::copy(stripsOf(strut, screen.virtualSize()), std::back_inserter(strips));
  }
  return besideStrips(screen.geometry(), strips);
}

// Our own bars are counted elsewhere.
QRect workAreaOf(const QScreen& screen) {
  if (!hostConnection() || screen.devicePixelRatio() != 1) return screen.availableGeometry();
  const xcb_window_t root = hostRoot();
  const bool isOnly = QGuiApplication::screens().size() < 2;
  const QRect common = commonWorkArea(root), here = common & screen.geometry();
  const bool isTold = isOnly && !here.isEmpty() && here == common;
  // Some hosts say it of each screen, also in the moment when another one leaves.
  const std::vector<int> told = hostProperty(root, "_GTK_WORKAREAS_D0", XCB_ATOM_CARDINAL);
  if (isTold && !told.empty()) return here;
  for (std::size_t i = 0; i + 3 < told.size(); i += 4) {
    const QRect area(told[i], told[i + 1], told[i + 2], told[i + 3]);
    if (screen.geometry().contains(area)) return area;
  }
  // Panels of some window managers are no windows of their own.
  if (isTold && here != besideWindows(screen, root, true)) return here;
  return besideWindows(screen, root, false);
}

}  // namespace platform
