#include <QPainterPath>

#include "theme/drawing.h"
#include "theme/pictures.h"

// What setup covers the screen with. It is stretched to any size, so nothing in it has a shape or
// an edge that would suffer: only broad, soft waves.
QImage drawSetupScreen(const Colors& colors) {
  constexpr int width = 1024, height = 768;
  QImage screen(width, height, QImage::Format_RGB888);
  QPainter painter(&screen);
  QLinearGradient sky(0, 0, 0, height);
  sky.setColorAt(0, colors["frame"]);
  sky.setColorAt(1, mixed(colors["frame-dark"], Qt::black, 0.25));
  painter.fillRect(screen.rect(), sky);

  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  constexpr int waves = 4;
  for (int i = 0; i < waves; ++i) {
    const double top = height * (0.45 + 0.12 * i), swing = height * (0.30 - 0.05 * i);
    QPainterPath wave(QPointF(0, top));
    wave.cubicTo(width * 0.35, top - swing, width * 0.6, top + swing, width, top - swing * 0.4);
    wave.lineTo(width, height);
    wave.lineTo(0, height);
    QColor shine = colors["frame-light"];
    QLinearGradient light(0, top - swing, 0, height);
    shine.setAlphaF(0.2);
    light.setColorAt(0, shine);
    shine.setAlphaF(0);
    light.setColorAt(1, shine);
    painter.setBrush(light);
    painter.drawPath(wave);
  }
  return screen;
}
