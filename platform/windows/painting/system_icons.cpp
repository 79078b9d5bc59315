// The pictures of message boxes and of programs without an icon of their own, drawn here.
#include <QPainter>
#include <QPainterPath>

#include "platform/windows/painting/icon_objects.h"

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
  painter.fillRect(14, 10, 4, 9, blue);
  painter.fillRect(12, 19, 8, 2, blue);
}

void drawWarning(QPainter& painter) {
  painter.setPen(QPen(Qt::black, 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(QColor(255, 255, 0));
  painter.drawPolygon(QPolygonF({{15.5, 1}, {30, 29}, {1, 29}}));
  painter.fillRect(14, 10, 4, 10, Qt::black);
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

// At 16 pixels every dot counts, so these are set by hand.
constexpr int smallSize = 16;
using Dots = const char* const[smallSize];
constexpr Dots smallError = {
    ".....RRRRRR.....", "...RRrrrrrrRR...", "..RrrrrrrrrrrR..", ".RrrrrrrrrrrrrR.",
    ".RrrwwrrrrwwrrR.", "RrrrwwwrrwwwrrrR", "RrrrrwwwwwwrrrrR", "RrrrrrwwwwrrrrrR",
    "RrrrrrwwwwrrrrrR", "RrrrrwwwwwwrrrrR", "RrrrwwwrrwwwrrrR", ".RrrwwrrrrwwrrR.",
    ".RrrrrrrrrrrrrR.", "..RrrrrrrrrrrR..", "...RRrrrrrrRR...", ".....RRRRRR....."};
constexpr Dots smallQuestion = {
    "....kkkkkkkk....", "..kkwwwwwwwwkk..", ".kwwwbbbbbwwwwk.", ".kwwbbwwwbbwwwk.",
    "kwwwwwwwwbbwwwwk", "kwwwwwwwbbwwwwwk", "kwwwwwwbbwwwwwwk", "kwwwwwwwwwwwwwwk",
    ".kwwwwwbbwwwwwk.", ".kwwwwwbbwwwwwk.", "..kkwwwwwwwwkk..", "....kkkwwkkk....",
    "......kwwk......", ".......kwk......", "........kk......", "................"};
constexpr Dots smallInformation = {
    "....kkkkkkkk....", "..kkwwwwwwwwkk..", ".kwwwwwbbwwwwwk.", ".kwwwwwbbwwwwwk.",
    "kwwwwwwwwwwwwwwk", "kwwwwwbbbwwwwwwk", "kwwwwwwbbwwwwwwk", "kwwwwwwbbwwwwwwk",
    ".kwwwwwbbwwwwwk.", ".kwwwwbbbbwwwwk.", "..kkwwwwwwwwkk..", "....kkkwwkkk....",
    "......kwwk......", ".......kwk......", "........kk......", "................"};
constexpr Dots smallWarning = {
    ".......kk.......", "......kyyk......", "......kyyk......", ".....kyyyyk.....",
    ".....kykkyk.....", "....kyykkyyk....", "....kyykkyyk....", "...kyyykkyyyk...",
    "...kyyykkyyyk...", "..kyyyykkyyyyk..", "..kyyyyyyyyyyk..", ".kyyyyykkyyyyyk.",
    ".kyyyyykkyyyyyk.", "kyyyyyyyyyyyyyyk", "kkkkkkkkkkkkkkkk", "................"};
constexpr Dots smallApplication = {
    "................", "kkkkkkkkkkkkkkkk", "knnnnnnnnnngnngk", "knnnnnnnnnnnnnnk",
    "kkkkkkkkkkkkkkkk", "kwwwwwwwwwwwwwwk", "kwwwwwwwwwwwwwwk", "kwwwwwwwwwwwwwwk",
    "kwwwwwwwwwwwwwwk", "kwwwwwwwwwwwwwwk", "kwwwwwwwwwwwwwwk", "kwwwwwwwwwwwwwwk",
    "kwwwwwwwwwwwwwwk", "kwwwwwwwwwwwwwwk", "kkkkkkkkkkkkkkkk", "................"};

QRgb colorOf(char dot) {
  switch (dot) {
    case 'k':
      return qRgb(0, 0, 0);
    case 'w':
      return qRgb(255, 255, 255);
    case 'b':
      return qRgb(0, 0, 200);
    case 'n':
      return qRgb(0, 0, 128);
    case 'r':
      return qRgb(255, 0, 0);
    case 'R':
      return qRgb(128, 0, 0);
    case 'y':
      return qRgb(255, 255, 0);
    case 'g':
      return qRgb(192, 192, 192);
    default:
      return qRgba(0, 0, 0, 0);
  }
}

struct SystemIcon {
  int number;
  void (*draw)(QPainter& painter);
  const Dots& small;
};
constexpr SystemIcon pictures[] = {
    {32512, drawApplication, smallApplication}, {32513, drawError, smallError},
    {32514, drawQuestion, smallQuestion},       {32515, drawWarning, smallWarning},
    {32516, drawInformation, smallInformation}, {32517, drawApplication, smallApplication}};

}  // namespace

MaskedPicture smallSystemIcon(int number) {
  for (const SystemIcon& picture : pictures) {
    if (picture.number != number) continue;
    QImage image(smallSize, smallSize, QImage::Format_ARGB32);
    for (int y = 0; y < smallSize; ++y)
      for (int x = 0; x < smallSize; ++x) image.setPixel(x, y, colorOf(picture.small[y][x]));
    return fromImage(image);
  }
  return {};
}

MaskedPicture systemIcon(int number) {
  for (const SystemIcon& picture : pictures) {
    if (picture.number != number) continue;
    QImage image(32, 32, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    picture.draw(painter);
    painter.end();
    return fromImage(image);
  }
  return {};
}

}  // namespace platform::painting
