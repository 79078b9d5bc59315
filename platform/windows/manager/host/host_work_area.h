// What the host's panels leave free of each of several monitors. The toolkit knows only what they
// leave of all together.
#pragma once

#include <QRect>
#include <vector>

class QScreen;

namespace platform {

QRect workAreaOf(const QScreen& screen);
// The property of a window that is a bar of one of our programs.
constexpr char ownBarMark[] = "_QUORVANTA_BAR";

// The part of a monitor beside the strips that are reserved at the desktop's edges.
struct Strip {
  Qt::Edge edge;
  QRect area;
};
QRect besideStrips(QRect monitor, const std::vector<Strip>& strips);

}  // namespace platform
