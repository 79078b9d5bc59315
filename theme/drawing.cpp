/*
 * Draws the parts of a theme's pictures and gathers them in strips. Places in a strip are given in
 * pixels, each of which covers dotsPerPixel by dotsPerPixel dots, while cells hold dots. A cell is
 * painted on a transparent ground and then laid over the strip's ground colour by put; marks are
 * written afterwards in exact colours.
 */
#include "theme/drawing.h"

#include <QLinearGradient>

void drawBox(QPainter& painter, const QRect& rect, const Box& box) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  QLinearGradient shade(0, rect.top(), 0, rect.bottom());
  shade.setColorAt(0, box.top);
  shade.setColorAt(1, box.bottom);
  painter.setBrush(shade);
  painter.setPen(QPen(box.line, 1));
  // Half a pixel inwards on each side puts the line, one wide, fully inside the rectangle and on
  // whole pixels.
  painter.drawRoundedRect(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5), box.radius, box.radius);
  painter.restore();
}

QColor mixed(const QColor& first, const QColor& second, double shareOfSecond) {
  // With a share of 0.25, 100 and 200 give 125.
  const auto part = [&](int a, int b) { return qRound(a + (b - a) * shareOfSecond); };
  return QColor(part(first.red(), second.red()), part(first.green(), second.green()),
                part(first.blue(), second.blue()));
}

Strip::Strip(QSize size, QRgb empty, const QColor& ground)
    : image_(size * dotsPerPixel, QImage::Format_RGB32), empty_(empty), ground_(ground) {
  image_.fill(empty);
}

void Strip::put(int left, int top, const QImage& cell) {
  for (int y = 0; y < cell.height(); ++y) {
    for (int x = 0; x < cell.width(); ++x) {
      const QColor color = cell.pixelColor(x, y);
      // Nearly transparent dots keep the strip's empty colour.
      if (color.alpha() < 16) continue;
      QRgb pixel = mixed(ground_, color, color.alphaF()).rgb();
      // Flips the lowest bit of each channel, a change too small to see: FF00FF would become
      // FE01FE.
      if (pixel == empty_ || pixel == markerColor) pixel ^= 0x010101;  // else it would be a mark
      image_.setPixel(left * dotsPerPixel + x, top * dotsPerPixel + y, pixel);
    }
  }
}

void Strip::set(int x, int y, const QColor& color) {
  // Walks the dots of one pixel row by row: with two dots per pixel, 0 to 3 are (0,0), (1,0),
  // (0,1) and (1,1).
  for (int dot = 0; dot < dotsPerPixel * dotsPerPixel; ++dot)
    image_.setPixel(x * dotsPerPixel + dot % dotsPerPixel, y * dotsPerPixel + dot / dotsPerPixel,
                    color.rgb());
}

// Marks the area by its top row and right column only. QRect's right and bottom still belong to
// the area, hence the <=.
void Strip::markText(const QRect& area, const QColor& text) {
  for (int x = area.left(); x <= area.right(); ++x) set(x, area.top(), text);
  for (int y = area.top(); y <= area.bottom(); ++y) set(area.right(), y, text);
}

QImage emptyCell(QSize size) {
  QImage cell(size * dotsPerPixel, QImage::Format_ARGB32);
  // Lets a painter work in pixels while the image holds dots.
  cell.setDevicePixelRatio(dotsPerPixel);
  cell.fill(Qt::transparent);
  return cell;
}

// Scales without smoothing, Qt's default, so each pixel becomes a block of equal dots.
QImage inDots(const QImage& pixels) { return pixels.scaled(pixels.size() * dotsPerPixel); }
