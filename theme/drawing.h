// What the theme's pictures are drawn with. A cell is drawn with soft edges on nothing; when it
// goes into its strip, the edges melt into the ground and what stayed empty gets the strip's own
// colour, through which the window shows. All places and lengths are in pixels, also where a
// picture for screens that are scaled has more dots.
#pragma once

#include <QImage>
#include <QPainter>

#include "theme/colors.h"

inline constexpr QRgb markerColor = 0xFFFF00FF;
inline int dotsPerPixel = 1;  // of the pictures that are drawn now

// A box with round corners, shaded from top to bottom. The rectangle is in whole pixels.
struct Box {
  QColor line;
  QColor top;
  QColor bottom;
  double radius = 2.5;
};
void drawBox(QPainter& painter, const QRect& rect, const Box& box);

QColor mixed(const QColor& first, const QColor& second, double shareOfSecond);

class Strip {
 public:
  Strip(QSize size, QRgb empty, const QColor& ground);

  void put(int x, int y, const QImage& cell);
  // Where a cell's text goes, and its colours: a corner in the row of marks below the pictures.
  void markText(const QRect& area, const QColor& text);
  void set(int x, int y, const QColor& color);
  const QImage& image() const { return image_; }

 private:
  QImage image_;
  QRgb empty_;
  QColor ground_;
};

QImage emptyCell(QSize size);
QImage inDots(const QImage& pixels);
