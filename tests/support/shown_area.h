#pragma once

#include <QImage>

#include "platform/windows/manager/test.h"

// Whether a control shows anything there, be it a text or a picture.
inline bool showsSomething(HWND control, const QRect& area) {
  const QImage shown = platform::test::screenshot(control).copy(area);
  QImage bare = shown;
  bare.fill(shown.pixel(0, 0));
  return shown != bare;
}
