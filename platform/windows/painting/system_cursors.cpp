// The usual mouse pointers as pictures, for programs that draw them. On the screen the host shows
// its own.
#include <QPainter>

#include "platform/windows/painting/icon_objects.h"

namespace platform::painting {
namespace {

// Leaves its pen and brush set on the painter. drawHand counts on that for the lines between the
// fingers.
void outline(QPainter& painter, const QPolygonF& shape) {
  painter.setPen(QPen(Qt::black, 1));
  painter.setBrush(Qt::white);
  painter.drawPolygon(shape);
}

// The tip is at (0, 0), which is also the hotspot in the table below. The pictures that add
// something to the arrow keep that hotspot.
void drawArrow(QPainter& painter) {
  outline(painter, {{0, 0}, {0, 16}, {4, 13}, {7, 19}, {9, 18}, {6, 12}, {11, 11}});
}

// The stem fills column 15 from row 7 to 23. The short bars above and below leave that column
// free, so each end looks forked.
void drawBeam(QPainter& painter) {
  painter.fillRect(15, 7, 1, 17, Qt::black);
  for (const int y : {6, 24}) {
    painter.fillRect(12, y, 3, 1, Qt::black);
    painter.fillRect(16, y, 3, 1, Qt::black);
  }
}

// Takes up 13 x 20 pixels from `corner`, which lets drawStarting put it beside the arrow. The bars
// and the sand come after the outline because they cover parts of it.
void drawHourglass(QPainter& painter, const QPointF& corner) {
  const QPolygonF glass(
      {{1, 2}, {11, 2}, {11, 5}, {7, 10}, {11, 15}, {11, 18}, {1, 18}, {1, 15}, {5, 10}, {1, 5}});
  outline(painter, glass.translated(corner));
  for (const int y : {0, 18})
    painter.fillRect(QRectF(corner + QPointF(0, y), QSizeF(13, 2)), Qt::black);
  painter.fillRect(QRectF(corner + QPointF(3, 15), QSizeF(7, 3)), Qt::black);
}
void drawWait(QPainter& painter) { drawHourglass(painter, {10, 6}); }

// Both lines are 21 pixels long, from 5 to 25, and meet at the hotspot (15, 15).
void drawCross(QPainter& painter) {
  painter.fillRect(5, 15, 21, 1, Qt::black);
  painter.fillRect(15, 5, 1, 21, Qt::black);
}

void drawUpArrow(QPainter& painter) {
  outline(painter, {{15, 5}, {20, 11}, {17, 11}, {17, 25}, {13, 25}, {13, 11}, {10, 11}});
}

// The double arrow is drawn around (0, 0) and then turned. 15.5 is the middle of pixel 15, so the
// hotspot (15, 15) stays in the centre at any angle. Since y grows downwards, 45 degrees turns the
// right end to the lower right. Without save and restore the second arrow of drawSizeAll would be
// moved and turned on top of the first.
void drawSizes(QPainter& painter, double degrees) {
  painter.save();
  painter.translate(15.5, 15.5);
  painter.rotate(degrees);
  outline(
      painter,
      {{-11, 0}, {-6, -5}, {-6, -2}, {6, -2}, {6, -5}, {11, 0}, {6, 5}, {6, 2}, {-6, 2}, {-6, 5}});
  painter.restore();
}
void drawSizeWE(QPainter& painter) { drawSizes(painter, 0); }
void drawSizeNS(QPainter& painter) { drawSizes(painter, 90); }
void drawSizeNWSE(QPainter& painter) { drawSizes(painter, 45); }
void drawSizeNESW(QPainter& painter) { drawSizes(painter, -45); }
void drawSizeAll(QPainter& painter) {
  drawSizes(painter, 0);
  drawSizes(painter, 90);
  // Covers the outlines where the two arrows cross, so that they look like one shape.
  painter.fillRect(12, 14, 8, 4, Qt::white);
}

// Sets no brush, and a new painter has none, so the ring stays transparent inside.
void drawNo(QPainter& painter) {
  painter.setPen(QPen(Qt::black, 3));
  painter.drawEllipse(QRectF(7, 7, 17, 17));
  painter.drawLine(10, 10, 21, 21);
}

void drawHand(QPainter& painter) {
  outline(painter, {{12, 6},
                    {14, 6},
                    {14, 13},
                    {23, 15},
                    {23, 21},
                    {21, 26},
                    {12, 26},
                    {7, 19},
                    {7, 17},
                    {9, 17},
                    {12, 20}});
  for (const int x : {17, 20}) painter.drawLine(x, 14, x, 18);
}

void drawStarting(QPainter& painter) {
  drawArrow(painter);
  drawHourglass(painter, {14, 6});
}

void drawHelp(QPainter& painter) {
  drawArrow(painter);
  // The first five pieces make the hook of a question mark beside the arrow, the last one its dot.
  for (const QRect& part : {QRect(16, 4, 2, 3), QRect(17, 2, 6, 2), QRect(22, 3, 2, 5),
                            QRect(20, 7, 2, 3), QRect(19, 9, 2, 4), QRect(19, 15, 2, 2)})
    painter.fillRect(part, Qt::black);
}

struct SystemCursor {
  int number;
  // Has to match what `draw` paints: the up arrow has its tip at (15, 5), and the hand's fingertip
  // spans 12 to 14 in row 6, with the hotspot at 13.
  POINT hotspot;
  void (*draw)(QPainter& painter);
};
constexpr SystemCursor cursors[] = {
    {32512, {0, 0}, drawArrow},      {32513, {15, 15}, drawBeam},   {32514, {16, 15}, drawWait},
    {32515, {15, 15}, drawCross},    {32516, {15, 5}, drawUpArrow}, {32642, {15, 15}, drawSizeNWSE},
    {32643, {15, 15}, drawSizeNESW}, {32644, {15, 15}, drawSizeWE}, {32645, {15, 15}, drawSizeNS},
    {32646, {15, 15}, drawSizeAll},  {32648, {15, 15}, drawNo},     {32649, {13, 6}, drawHand},
    {32650, {0, 0}, drawStarting},   {32651, {0, 0}, drawHelp}};

}  // namespace

// An unknown number gives an Icon as it is by default, without a picture from here.
Icon systemCursor(int number) {
  Icon icon;
  for (const SystemCursor& cursor : cursors) {
    if (cursor.number != number) continue;
    QImage image(32, 32, QImage::Format_ARGB32);
    // A new QImage has undefined contents, so the background must be cleared before drawing.
    image.fill(Qt::transparent);
    QPainter painter(&image);
    cursor.draw(painter);
    // Finishes the drawing before the image is read.
    painter.end();
    icon.picture = fromImage(image);
    icon.isCursor = true;
    icon.hotspot = cursor.hotspot;
    icon.systemCursor = number;
  }
  return icon;
}

}  // namespace platform::painting
