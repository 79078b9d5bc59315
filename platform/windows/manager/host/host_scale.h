// Hosts that scale their screens. Programs go on counting in pixels of 96 to the inch; the toolkit
// enlarges their windows, and their pictures have as many dots as the screen.
#pragma once

#include <QRect>

namespace platform {

// Around the toolkit's start: it follows the host only where that scales on purpose.
class HostScale {
 public:
  HostScale();
  void started();  // the screens are known now

 private:
  bool ignored_ = false;
};

QRect inHostDots(const QRect& area);  // as the X server counts

}  // namespace platform
