// The pictures of message boxes and of programs without an icon of their own, drawn here.
#include <QPainter>
#include <QPainterPath>

#include "platform/windows/painting/icon_objects.h"

namespace platform::painting {
namespace {

// The colours of the suite's icons.
constexpr QRgb red = 0xFFCC0000, darkRed = 0xFFA40000, blue = 0xFF3465A4, darkBlue = 0xFF204A87,
               orange = 0xFFF57900, darkOrange = 0xFFCE5C00, grey = 0xFFBABDB6;

void drawDisc(QPainter& painter, QRgb line, QRgb filling) {
  painter.setPen(QPen(QColor(line), 1));
  painter.setBrush(QColor(filling));
  painter.drawEllipse(QRectF(1, 1, 29, 29));
}

void drawError(QPainter& painter) {
  drawDisc(painter, darkRed, red);
  painter.setPen(QPen(Qt::white, 4, Qt::SolidLine, Qt::FlatCap));
  painter.drawLine(10, 10, 21, 21);
  painter.drawLine(21, 10, 10, 21);
}

void drawQuestion(QPainter& painter) {
  drawDisc(painter, darkBlue, blue);
  QPainterPath mark(QPointF(11, 12));
  mark.arcTo(QRectF(11, 7, 9, 8), 180, -230);
  mark.lineTo(15.5, 18);
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(Qt::white, 3, Qt::SolidLine, Qt::FlatCap));
  painter.drawPath(mark);
  painter.fillRect(14, 21, 3, 3, Qt::white);
}

void drawInformation(QPainter& painter) {
  drawDisc(painter, darkBlue, blue);
  painter.fillRect(14, 7, 4, 4, Qt::white);
  painter.fillRect(14, 13, 4, 11, Qt::white);
}

void drawWarning(QPainter& painter) {
  painter.setPen(QPen(QColor(darkOrange), 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(QColor(orange));
  painter.drawPolygon(QPolygonF({{15.5, 1}, {30, 29}, {1, 29}}));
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

// At 16 pixels every dot counts, so these are set by hand.
constexpr int smallSize = 16;
using Dots = const char* const[smallSize];
constexpr Dots smallError = {
    ".....RRRRRR.....", "...RRrrrrrrRR...", "..RrrrrrrrrrrR..", ".RrrrrrrrrrrrrR.",
    ".RrrwwrrrrwwrrR.", "RrrrwwwrrwwwrrrR", "RrrrrwwwwwwrrrrR", "RrrrrrwwwwrrrrrR",
    "RrrrrrwwwwrrrrrR", "RrrrrwwwwwwrrrrR", "RrrrwwwrrwwwrrrR", ".RrrwwrrrrwwrrR.",
    ".RrrrrrrrrrrrrR.", "..RrrrrrrrrrrR..", "...RRrrrrrrRR...", ".....RRRRRR....."};
constexpr Dots smallQuestion = {
    ".....BBBBBB.....", "...BBbbbbbbBB...", "..BbbbbbbbbbbB..", ".BbbbbwwwwbbbbB.",
    ".BbbbwwbbwwbbbB.", "BbbbbbbbbwwbbbbB", "BbbbbbbbwwbbbbbB", "BbbbbbbwwbbbbbbB",
    "BbbbbbbwwbbbbbbB", "BbbbbbbbbbbbbbbB", "BbbbbbbwwbbbbbbB", ".BbbbbbwwbbbbbB.",
    ".BbbbbbbbbbbbbB.", "..BbbbbbbbbbbB..", "...BBbbbbbbBB...", ".....BBBBBB....."};
constexpr Dots smallInformation = {
    ".....BBBBBB.....", "...BBbbbbbbBB...", "..BbbbbbbbbbbB..", ".BbbbbbwwbbbbbB.",
    ".BbbbbbwwbbbbbB.", "BbbbbbbbbbbbbbbB", "BbbbbbbwwbbbbbbB", "BbbbbbbwwbbbbbbB",
    "BbbbbbbwwbbbbbbB", "BbbbbbbwwbbbbbbB", "BbbbbbbwwbbbbbbB", ".BbbbbbwwbbbbbB.",
    ".BbbbbbbbbbbbbB.", "..BbbbbbbbbbbB..", "...BBbbbbbbBB...", ".....BBBBBB....."};
constexpr Dots smallWarning = {
    ".......OO.......", "......OyyO......", "......OyyO......", ".....OyyyyO.....",
    ".....OywwyO.....", "....OyywwyyO....", "....OyywwyyO....", "...OyyywwyyyO...",
    "...OyyywwyyyO...", "..OyyyywwyyyyO..", "..OyyyyyyyyyyO..", ".OyyyyywwyyyyyO.",
    ".OyyyyywwyyyyyO.", "OyyyyyyyyyyyyyyO", "OOOOOOOOOOOOOOOO", "................"};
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
      return blue;
    case 'B':
      return darkBlue;
    case 'n':
      return blue;
    case 'r':
      return red;
    case 'R':
      return darkRed;
    case 'y':
      return orange;
    case 'O':
      return darkOrange;
    case 'g':
      return grey;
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
