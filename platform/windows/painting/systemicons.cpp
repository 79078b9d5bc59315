// The pictures of message boxes and of programs without an icon of their own, drawn here.
#include <QPainter>
#include <QPainterPath>

#include "platform/windows/painting/iconobjects.h"

namespace platform::painting {
namespace {

constexpr QRectF face(1, 1, 29, 29);

void drawError(QPainter& painter) {
  painter.setPen(QPen(QColor(128, 0, 0), 1));
  painter.setBrush(QColor(255, 0, 0));
  painter.drawEllipse(face);
  painter.setPen(QPen(Qt::white, 4, Qt::SolidLine, Qt::FlatCap));
  painter.drawLine(10, 10, 21, 21);
  painter.drawLine(21, 10, 10, 21);
}

// The tail's upper side at y 22 lies inside the ellipse, which reaches down to 25. Joining both
// shapes before drawing gives one outline, where two separate ones would leave lines across the
// neck of the tail.
void drawBalloon(QPainter& painter) {
  QPainterPath balloon;
  balloon.addEllipse(QRectF(1, 1, 29, 24));
  QPainterPath tail;
  tail.addPolygon(QPolygonF({{14, 22}, {21, 30}, {21, 22}}));
  painter.setPen(QPen(Qt::black, 1));
  painter.setBrush(Qt::white);
  painter.drawPath(balloon.united(tail));
}

void drawQuestion(QPainter& painter) {
  drawBalloon(painter);
  QPainterPath mark(QPointF(11, 10));
  // Starts at (11, 9), at the left of the ellipse, and turns clockwise by 230 degrees over the top
  // to the lower right, from where the line leads towards the dot.
  mark.arcTo(QRectF(11, 5, 9, 8), 180, -230);
  mark.lineTo(15.5, 16);
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(QColor(0, 0, 200), 3, Qt::SolidLine, Qt::FlatCap));
  painter.drawPath(mark);
  painter.fillRect(14, 18, 3, 3, QColor(0, 0, 200));
}

void drawInformation(QPainter& painter) {
  drawBalloon(painter);
  const QColor blue(0, 0, 200);
  painter.fillRect(14, 5, 4, 3, blue);
  painter.fillRect(12, 10, 6, 2, blue);
  // The stem starts level with the bar at 10 and ends at 19, where the foot begins, so the three
  // pieces join without a gap.
  painter.fillRect(14, 10, 4, 9, blue);
  painter.fillRect(12, 19, 8, 2, blue);
}

void drawWarning(QPainter& painter) {
  painter.setPen(QPen(Qt::black, 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(QColor(255, 255, 0));
  painter.drawPolygon(QPolygonF({{15.5, 1}, {30, 29}, {1, 29}}));
  painter.fillRect(14, 10, 4, 10, Qt::black);
  // Two pixels wide and centred under the bar of four, this row tapers its lower end.
  painter.fillRect(15, 20, 2, 1, Qt::black);
  painter.fillRect(14, 23, 4, 3, Qt::black);
}

void drawApplication(QPainter& painter) {
  painter.fillRect(3, 5, 26, 22, Qt::black);
  painter.fillRect(4, 6, 24, 20, QColor(192, 192, 192));
  painter.fillRect(5, 7, 22, 4, QColor(0, 0, 128));
  painter.fillRect(5, 12, 22, 13, Qt::white);
  painter.fillRect(24, 8, 2, 2, QColor(192, 192, 192));
}

struct SystemIcon {
  int number;
  void (*draw)(QPainter& painter);
};
constexpr SystemIcon pictures[] = {{32512, drawApplication}, {32513, drawError},
                                   {32514, drawQuestion},    {32515, drawWarning},
                                   {32516, drawInformation}, {32517, drawApplication}};

}  // namespace

// The picture is drawn at its own size, without scaling or antialiasing, and fromImage makes the
// result of it. An unknown number gives a default MaskedPicture.
MaskedPicture systemIcon(int number) {
  for (const SystemIcon& picture : pictures) {
    if (picture.number != number) continue;
    QImage image(32, 32, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    picture.draw(painter);
    // Painting must be over before the image is handed on.
    painter.end();
    return fromImage(image);
  }
  return {};
}

}  // namespace platform::painting
