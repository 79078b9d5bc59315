// The window frame: the caption with its buttons, and the borders of dialogs and pages.
#include <QPainterPath>

#include "theme/drawing.h"
#include "theme/pictures.h"

namespace {

constexpr int captionHeight = 24;
constexpr int pieceWidth = 48;  // a caption is its left half, the middle repeated, its right half
constexpr int borderWidth = 4;
constexpr int buttonSize = 16;
constexpr int buttonTop = 4;
constexpr int buttonStride = buttonSize + 2;
constexpr int indent = 8;  // of the icon and the title

using DrawShape = void (*)(QPainter&, const QColor&);

// A window with a thicker upper edge.
void drawWindow(QPainter& painter, const QRect& rect, const QColor& color) {
  painter.fillRect(rect.left(), rect.top(), rect.width(), 2, color);
  painter.fillRect(rect.left(), rect.bottom(), rect.width(), 1, color);
  painter.fillRect(rect.left(), rect.top(), 1, rect.height(), color);
  painter.fillRect(rect.right(), rect.top(), 1, rect.height(), color);
}

void drawClose(QPainter& painter, const QColor& color) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(color, 1.75, Qt::SolidLine, Qt::FlatCap));
  painter.drawLine(QPointF(4, 4), QPointF(12, 12));
  painter.drawLine(QPointF(4, 12), QPointF(12, 4));
}
void drawRestore(QPainter& painter, const QColor& color) {
  drawWindow(painter, {4, 7, 6, 5}, color);
  painter.fillRect(6, 4, 6, 2, color);
  painter.fillRect(11, 4, 1, 5, color);
}
void drawMaximize(QPainter& painter, const QColor& color) {
  drawWindow(painter, {4, 4, 8, 8}, color);
}
void drawMinimize(QPainter& painter, const QColor& color) { painter.fillRect(4, 10, 8, 2, color); }
void drawHelp(QPainter& painter, const QColor& color) {
  QPainterPath hook;
  const QRectF bow(5.5, 4, 5, 4.5);
  hook.arcMoveTo(bow, 170);
  hook.arcTo(bow, 170, -230);
  hook.lineTo(8, 10);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(color, 1.75, Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin));
  painter.drawPath(hook);
  painter.fillRect(QRectF(7, 11, 2, 2), color);
}
constexpr DrawShape shapes[] = {drawClose, drawRestore, drawMaximize, drawMinimize, drawHelp};

struct FrameColors {
  QColor body, light, dark, text;
  FrameColors(const Colors& colors, const std::string& name)
      : body(colors[name]),
        light(colors[name + "-light"]),
        dark(colors[name + "-dark"]),
        text(colors[name + "-text"]) {}
};

// Plain between the rows 4 and 21: that is where a title stands, and the picture tells it by the
// colour of its fifth column.
QColor captionRow(const FrameColors& frame, int y) {
  if (y == 0 || y == captionHeight - 1) return frame.dark;
  if (y < 4) return mixed(frame.light, frame.body, (y - 1) / 3.0);
  return y == captionHeight - 2 ? mixed(frame.body, frame.dark, 0.4) : frame.body;
}

QColor borderColumn(const FrameColors& frame, int fromOutside) {
  return fromOutside == 0 || fromOutside == borderWidth - 1 ? frame.dark : frame.body;
}

void drawCaptionPiece(Strip& strip, int left, const FrameColors& frame) {
  for (int y = 0; y < captionHeight; ++y)
    for (int x = 0; x < pieceWidth; ++x) {
      const bool outline = x == 0 || x == pieceWidth - 1;
      strip.set(left + x, y, outline ? frame.dark : captionRow(frame, y));
    }
}

// Only the sign at rest; pressed, its ground, too.
QImage drawCaptionButton(DrawShape drawShape, const QColor& ground, const QColor& sign) {
  QImage cell = emptyCell({buttonSize, buttonSize});
  QPainter painter(&cell);
  painter.fillRect(0, 0, buttonSize, buttonSize, ground);
  drawShape(painter, sign);
  return cell;
}

QImage drawBorder(const QColor& face, int cell, const std::vector<QColor>& fromOutside) {
  QImage image(3 * cell, 3 * cell, QImage::Format_RGB32);
  image.fill(face);
  const int last = 3 * cell - 1;
  for (int y = 0; y <= last; ++y)
    for (int x = 0; x <= last; ++x) {
      const int distance = std::min(std::min(x, last - x), std::min(y, last - y));
      if (distance < static_cast<int>(fromOutside.size()))
        image.setPixelColor(x, y, fromOutside[static_cast<std::size_t>(distance)]);
    }
  return inDots(image);
}

}  // namespace

// From left to right, with gaps in the marker's colour: the caption of an active window; the five
// buttons, each at rest, pressed, disabled and in an idle window; the two colours of the title; the
// caption of an idle window; both captions of a document's window. Below the captions a dot in the
// bottom row tells the indent.
QImage drawCaptionBar(const Colors& colors) {
  const FrameColors active(colors, "frame"), idle(colors, "idle-frame");
  const int buttons = pieceWidth + 2;
  const int titleColors = buttons + 5 * 4 * buttonStride;
  const int idlePiece = titleColors + 3;
  const int childPiece = idlePiece + pieceWidth + 2;
  const int idleChildPiece = childPiece + pieceWidth + 2;
  Strip strip({idleChildPiece + pieceWidth, captionHeight + 2}, markerColor, active.body);

  drawCaptionPiece(strip, 0, active);
  int x = buttons;
  for (const DrawShape shape : shapes) {
    const QColor pressed = shape == drawClose ? colors["close"] : active.dark;
    const std::pair<QColor, QColor> looks[] = {{active.body, active.text},
                                               {pressed, active.text},
                                               {active.body, mixed(active.body, active.text, 0.5)},
                                               {idle.body, idle.text}};
    for (const auto& [ground, sign] : looks) {
      strip.put(x, buttonTop, drawCaptionButton(shape, ground, sign));
      x += buttonStride;
    }
  }
  strip.set(titleColors, buttonTop, active.text);
  strip.set(titleColors + 1, buttonTop, idle.text);
  drawCaptionPiece(strip, idlePiece, idle);
  drawCaptionPiece(strip, childPiece, active);
  drawCaptionPiece(strip, idleChildPiece, idle);
  strip.set(indent, captionHeight + 1, active.text);
  return strip.image();
}

// Nine cells: corners, edges, and the face in the middle.
QImage drawDialogBorder(const Colors& colors) {
  const FrameColors frame(colors, "frame");
  std::vector<QColor> columns;
  for (int i = 0; i < borderWidth; ++i) columns.push_back(borderColumn(frame, i));
  return drawBorder(colors["face"], borderWidth, columns);
}

QImage drawPageBorder(const Colors& colors) {
  return drawBorder(colors["face"], 3, {colors["line"]});
}
