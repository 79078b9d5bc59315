/*
 * Turns ellipses, rounded boxes, paths and pen lines into sets of pixels. Boxes are computed row
 * by row, while a path is painted into a black and white picture whose white runs are then
 * collected. Wide lines go the second way: they are stroked into an outline, which is handed to
 * pathRegion. The functions share no state, and empty input gives an empty result.
 */
#include "platform/windows/painting/geometry.h"

#include <QImage>
#include <QPainter>
#include <cmath>

namespace platform::painting {
namespace {

// How far a row's ends lie inside the box of an ellipse, at the row's centre.
int inset(int row, int width, int height) {
  // y is the row's centre scaled to -1..1, half the ellipse's half width there. For 8 x 8, row 0
  // has y = -0.875 and half = 1.94, so ceil(4 - 1.94 - 0.5) = 2 pixels go at either end and 4
  // remain.
  const double y = (2.0 * row + 1 - height) / height;
  const double half = width / 2.0 * std::sqrt(std::max(0.0, 1 - y * y));
  // The cap leaves at least one pixel in the row, however flat the ellipse is.
  return std::min((width - 1) / 2, static_cast<int>(std::ceil(width / 2.0 - half - 0.5)));
}

}  // namespace

QRegion ellipseRegion(const QRect& box) { return roundRectRegion(box, box.width(), box.height()); }

QRegion roundRectRegion(const QRect& box, int width, int height) {
  if (box.isEmpty()) return {};
  width = std::min(std::abs(width), box.width());
  height = std::min(std::abs(height), box.height());
  QRegion region;
  for (int row = 0; row < box.height(); ++row) {
    // Bottom rows take the inset of the top row they mirror; rows between the corners keep the
    // full width.
    const int fromEdge = std::min(row, box.height() - 1 - row);
    const int cut = height > 0 && fromEdge < height / 2.0 ? inset(fromEdge, width, height) : 0;
    region += QRect(box.x() + cut, box.y() + row, box.width() - 2 * cut, 1);
  }
  return region;
}

QRegion pathRegion(const QPainterPath& path) {
  const QRect box = path.boundingRect().toAlignedRect().adjusted(-1, -1, 1, 1);
  constexpr int most = 16384;
  if (box.isEmpty() || box.width() > most || box.height() > most) return {};
  QImage mask(box.size(), QImage::Format_RGB32);
  mask.fill(Qt::black);
  QPainter painter(&mask);
  painter.translate(-box.topLeft());
  // Without antialiasing a pixel is either black or white, so one colour byte is enough to tell
  // them apart below.
  painter.fillPath(path, Qt::white);
  painter.end();
  QRegion region;
  for (int y = 0; y < mask.height(); ++y) {
    const auto* row = reinterpret_cast<const QRgb*>(mask.constScanLine(y));
    for (int x = 0; x < mask.width();) {
      const int start = x;
      while (x < mask.width() && (row[x] & 0xFF)) ++x;
      if (x > start) region += QRect(box.x() + start, box.y() + y, x - start, 1);
      while (x < mask.width() && !(row[x] & 0xFF)) ++x;
    }
  }
  return region;
}

QRegion edgeOf(const QRegion& shape) {
  // A pixel is inner when its left, right, upper and lower neighbours belong to the shape too. A 3
  // x 3 square has one such pixel, so its edge is the other 8.
  const QRegion inner = shape & shape.translated(1, 0) & shape.translated(-1, 0) &
                        shape.translated(0, 1) & shape.translated(0, -1);
  return shape - inner;
}

std::vector<QPoint> linePoints(QPoint from, QPoint to) {
  const int width = std::abs(to.x() - from.x());
  const int height = std::abs(to.y() - from.y());
  const int stepX = to.x() < from.x() ? -1 : 1;
  const int stepY = to.y() < from.y() ? -1 : 1;
  const int length = std::max(width, height);
  std::vector<QPoint> points;
  constexpr int longest = 1 << 20;  // nothing visible is longer
  points.reserve(static_cast<std::size_t>(std::min(length, longest)));
  const bool steep = height > width;
  // From (0,0) to (4,2) the error starts at 2 and the points are (0,0), (1,0), (2,1), (3,1): the
  // shorter direction moves when the error falls below zero.
  int error = length / 2;
  for (int i = 0; i < std::min(length, longest); ++i) {
    points.push_back(from);
    error -= steep ? width : height;
    const bool aside = error < 0;
    if (aside) error += length;
    if (!steep || aside) from.rx() += stepX;
    if (steep || aside) from.ry() += stepY;
  }
  return points;
}

QRegion wideLine(const std::vector<QPoint>& points, int width, UINT style, bool closed) {
  if (points.size() < 2) return {};
  QPainterPath path;
  const double middle = width % 2 == 0 ? 0 : 0.5;  // an even pen reaches further up and left
  path.moveTo(points.front().x() + middle, points.front().y() + middle);
  for (std::size_t i = 1; i < points.size(); ++i) {
    path.lineTo(points[i].x() + middle, points[i].y() + middle);
  }
  if (closed) path.closeSubpath();
  QPainterPathStroker stroker;
  stroker.setWidth(width);
  const UINT cap = style & 0xF00;
  const UINT join = style & 0xF000;
  // Pens up to 3 wide get square ends and mitred joins where round ones were asked for.
  stroker.setCapStyle(cap == PS_ENDCAP_FLAT                   ? Qt::FlatCap
                      : cap == PS_ENDCAP_SQUARE || width <= 3 ? Qt::SquareCap
                                                              : Qt::RoundCap);
  stroker.setJoinStyle(join == PS_JOIN_BEVEL                 ? Qt::BevelJoin
                       : join == PS_JOIN_MITER || width <= 3 ? Qt::MiterJoin
                                                             : Qt::RoundJoin);
  QPainterPath outline = stroker.createStroke(path);
  // The outline overlaps itself at bends, and the default odd-even rule would turn the overlaps
  // into holes.
  outline.setFillRule(Qt::WindingFill);
  return pathRegion(outline);
}

}  // namespace platform::painting
