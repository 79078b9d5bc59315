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
  QImage fine;   // the same with more dots, for a host that scales its screen; else null
  std::function<void(const QRect&)> painted;
};

struct DrawingTarget {
  std::shared_ptr<Surface> surface;  // null: painting has no effect, as on a hidden window
  POINT origin{};                    // where (0,0) of the context lies in the image
  QRegion visible;                   // in image coordinates
  HWND window;                       // for WindowFromDC
  POINT screen{};        // where (0,0) of the context lies on the screen, for GetDCOrgEx
  int resolution = 96;   // dots per inch
  bool printer = false;  // for GetDeviceCaps(TECHNOLOGY)
};

HDC createWindowContext(const DrawingTarget& target);
// For a context that lives on while its window moves, is resized or uncovered.
bool retargetWindowContext(HDC context, const DrawingTarget& target);
void deleteWindowContext(HDC context);

// How many dots of the host's screen a pixel has across and down. Pictures that are made from now
// on keep their letters in these dots.
void setDotsPerPixel(int count);
int dotsPerPixel();
// Soft edges of letters and icons. Tests do without, so that their pictures are exact.
void smoothText(bool on);
bool isTextSmooth();

// What GetDeviceCaps answers for the screen (HORZRES, VERTRES). 1024 x 768 until told otherwise.
void setScreenSize(int width, int height);

// Regions and pictures cross to Qt through these.
QRegion regionOf(HRGN region);
HRGN createRegion(const QRegion& region);
QImage imageOf(HBITMAP bitmap);  // Format_RGB32
// 32 bits. `fine` is the same picture with dotsPerPixel() dots for each pixel, if there is one.
HBITMAP createBitmap(const QImage& image, const QImage& fine = {});
QImage imageOf(HICON icon, int size = 0);  // Format_ARGB32; 0: in its own size
inline constexpr int hostIconSize = 64;    // for the host, which makes it smaller as it needs
POINT hotspotOf(HCURSOR cursor);
// The number of the system's own cursor (32512 the arrow, 32513 the I-beam …), else 0.
int systemCursorOf(HCURSOR cursor);

// The picture that follows the mouse, told to the screen at each change.
struct DragImage {
  QImage image;  // null: none
  POINT hotspot{};
  HWND window;  // the position is in its window coordinates; null: the screen's
  POINT position{};
  bool shown = false;
};
void watchDragImage(std::function<void(const DragImage&)> changed);

}  // namespace platform
