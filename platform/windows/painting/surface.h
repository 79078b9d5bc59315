// The seam between device contexts and what they paint on. The window manager makes a context
// for a window by handing over the top-level window's image, the place of the window in it and
// the part that may be painted; memory contexts paint on the bitmap selected into them.
#pragma once

#include <QImage>
#include <QRegion>
#include <functional>
#include <memory>
#include <mutex>

#include "platform/kernel/types.h"

namespace platform {

// One image for each top-level window. Threads paint under the lock; `painted` tells the
// screen which part changed (called with the lock held; must only take a note).
struct Surface {
  std::mutex lock;
  QImage image;  // Format_RGB32
  std::function<void(const QRect&)> painted;
};

struct DrawingTarget {
  std::shared_ptr<Surface> surface;
  POINT origin{};     // where (0,0) of the context lies in the image
  QRegion visible;    // in image coordinates
  HWND window;        // for WindowFromDC
};

HDC createWindowContext(const DrawingTarget& target);
void deleteWindowContext(HDC context);

// Regions and pictures cross to Qt through these two.
QRegion regionOf(HRGN region);
HRGN createRegion(const QRegion& region);

}  // namespace platform
