// The pictures of message boxes and of programs without an icon of their own, drawn here.
#include <QPainter>
#include <QPainterPath>

#include "platform/windows/painting/icon_objects.h"

namespace platform::painting {
namespace {

// The colours of the suite's icons.
constexpr QRgb red = 0xFFCC0000, darkRed = 0xFFA40000, blue = 0xFF3465A4, darkBlue = 0xFF204A87,
               orange = 0xFFF57900, darkOrange = 0xFFCE5C00, grey = 0xFFBABDB6;

// Draws on a grid of 32 units a side. The ellipse runs from 1.5 to 30.5, so its pen of one unit
// covers 1 to 31 and leaves a margin that keeps the outline from being cut.
void drawDisc(QPainter& painter, QRgb line, QRgb filling) {
  painter.setPen(QPen(QColor(line), 1));
  painter.setBrush(QColor(filling));
  painter.drawEllipse(QRectF(1.5, 1.5, 29, 29));
}

void drawError(QPainter& painter) {
  drawDisc(painter, darkRed, red);
  painter.setPen(QPen(Qt::white, 4, Qt::SolidLine, Qt::FlatCap));
  painter.drawLine(QLineF(10.5, 10.5, 21.5, 21.5));
  painter.drawLine(QLineF(21.5, 10.5, 10.5, 21.5));
}

void drawQuestion(QPainter& painter) {
  drawDisc(painter, darkBlue, blue);
  QPainterPath mark(QPointF(11.5, 12));
  // Angles count counter-clockwise from the right, so the arc starts at the left at (11.5, 11),
  // sweeps clockwise over the top and ends at -50 degrees, at the lower right.
  mark.arcTo(QRectF(11.5, 7, 9, 8), 180, -230);
  mark.lineTo(16, 18);
  // The disc leaves its brush set, and drawPath would fill the open hook with it.
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(Qt::white, 3, Qt::SolidLine, Qt::FlatCap));
  painter.drawPath(mark);
  painter.fillRect(14, 21, 4, 3, Qt::white);
}

void drawInformation(QPainter& painter) {
  drawDisc(painter, darkBlue, blue);
  painter.fillRect(14, 7, 4, 4, Qt::white);
  painter.fillRect(14, 13, 4, 11, Qt::white);
}

void drawWarning(QPainter& painter) {
  painter.setPen(QPen(QColor(darkOrange), 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(QColor(orange));
  painter.drawPolygon(QPolygonF({{16, 1.5}, {30.5, 29.5}, {1.5, 29.5}}));
  painter.fillRect(14, 10, 4, 10, Qt::white);
  painter.fillRect(14, 23, 4, 3, Qt::white);
}

void drawApplication(QPainter& painter) {
  painter.fillRect(3, 5, 26, 22, Qt::black);
  painter.fillRect(4, 6, 24, 20, QColor(grey));
  painter.fillRect(5, 7, 22, 4, QColor(blue));
  painter.fillRect(5, 12, 22, 13, Qt::white);
  painter.fillRect(24, 8, 2, 2, QColor(grey));
}

struct SystemIcon {
  int number;
  void (*draw)(QPainter& painter);
};
constexpr SystemIcon pictures[] = {{32512, drawApplication}, {32513, drawError},
                                   {32514, drawQuestion},    {32515, drawWarning},
                                   {32516, drawInformation}, {32517, drawApplication}};

}  // namespace

// Gives the same picture at 16, 32 and 64 pixels, or an empty list for a number that the table
// lacks.
std::vector<QImage> systemIcon(int number) {
  std::vector<QImage> drawings;
  for (const SystemIcon& picture : pictures) {
    if (picture.number != number) continue;
    for (const int size : {16, 32, 64}) {
      QImage image(size, size, QImage::Format_ARGB32);
      // A new QImage has undefined pixels, so the ground must be cleared before drawing.
      image.fill(Qt::transparent);
      QPainter painter(&image);
      painter.setRenderHint(QPainter::Antialiasing);
      // Fits the grid of 32 units to the image: at 64 pixels the factor is 2 and a bar 4 units
      // wide takes 8 pixels, at 16 it takes 2.
      painter.scale(size / 32.0, size / 32.0);
      picture.draw(painter);
      painter.end();
      drawings.push_back(image);
    }
  }
  return drawings;
}

}  // namespace platform::painting
