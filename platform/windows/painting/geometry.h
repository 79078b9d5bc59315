// Shapes as sets of pixels. Everything that is drawn with a pen or filled with a brush becomes a
// region first, so each pixel is painted once whatever the raster operation.
#pragma once

#include <QPainterPath>
#include <QRegion>
#include <vector>

#include "platform/windows/painting/gdi.h"

namespace platform::painting {

// The box's right and bottom edges belong to the shape.
QRegion ellipseRegion(const QRect& box);
QRegion roundRectRegion(const QRect& box, int width, int height);
QRegion pathRegion(const QPainterPath& path);  // pixels whose centre lies inside

// The pixels of a shape that touch what lies outside.
QRegion edgeOf(const QRegion& shape);

// A line one pixel wide, without its end point.
std::vector<QPoint> linePoints(QPoint from, QPoint to);

// A line of a wide pen with that pen's ends.
QRegion wideLine(const std::vector<QPoint>& points, int width, UINT style, bool closed);

}  // namespace platform::painting
