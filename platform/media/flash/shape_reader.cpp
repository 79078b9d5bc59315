/*
 * Turns a shape's bit-packed records into painter paths with brushes and line widths. ShapeReader
 * reads the styles, then follows a pen through the records and files each edge under the fills and
 * the line chosen at that moment. When new styles arrive or the shape ends, finishStyles() joins
 * the gathered edges into paths and adds them to the shape. Coordinates stay in twips until the
 * paths are built, so the ends of edges can be compared exactly.
 */
#include "platform/media/flash/shape_reader.h"

namespace platform::flash {

namespace {

// 819.2 pixels: gradients are laid out from minus this to plus this, and their matrix then fits
// them to the shape.
constexpr double gradientHalf = 16384 / twips;  // its square, in pixels

struct LineStyle {
  double width = 0;
  QColor color;
};

struct Edge {
  QPointF from, control, to;  // in twips, so that ends which meet are equal
  bool isCurve = false;

  Edge reversed() const { return {to, control, from, isCurve}; }
};

// Joins edges that follow each other; each closed line is an area's border.
QPainterPath joined(const std::vector<Edge>& edges, bool closes) {
  const auto keyOf = [](const QPointF& point) { return std::pair(point.x(), point.y()); };
  // Unused edges by their starting point. An edge is erased when drawn, so none is drawn twice and
  // the walk must end.
  std::multimap<std::pair<double, double>, std::size_t> byStart;
  for (std::size_t i = 0; i < edges.size(); ++i) byStart.emplace(keyOf(edges[i].from), i);
  QPainterPath path;
  path.setFillRule(Qt::OddEvenFill);
  for (std::size_t first = 0; first < edges.size(); ++first) {
    // May find another edge that starts at the same point. That one is drawn now, and a later turn
    // of the loop picks up what remains, so none is lost.
    auto next = byStart.find(keyOf(edges[first].from));
    if (next == byStart.end()) continue;
    path.moveTo(edges[first].from / twips);
    while (next != byStart.end()) {
      const Edge& edge = edges[next->second];
      byStart.erase(next);
      if (edge.isCurve)
        path.quadTo(edge.control / twips, edge.to / twips);
      else
        path.lineTo(edge.to / twips);
      // Follows on while some unused edge begins where this one ended; otherwise the line is done
      // and the outer loop starts the next.
      next = byStart.find(keyOf(edge.to));
    }
    if (closes) path.closeSubpath();
  }
  return path;
}

class ShapeReader {
 public:
  ShapeReader(Reader& reader, int version, const std::map<int, Character>& pictures, int& room)
      : reader_(reader), version_(version), pictures_(pictures), room_(room) {}

  Shape read() {
    readStyles();
    while (goesOn()) {
      // A set flag is an edge. Otherwise five bits tell what changes, and five zeros end the
      // shape.
      if (reader_.flag()) {
        readEdge();
      } else if (const DWORD changes = reader_.bits(5)) {
        readChange(changes);
      } else {
        break;
      }
    }
    finishStyles();
    return std::move(shape_);
  }

 private:
  // Takes one from the room for each style and record. The room is shared with the caller, and
  // when it runs out the shape ends with what it has.
  bool goesOn() { return reader_.ok() && room_ > 0 && room_--; }

  int readCount() {
    const int count = reader_.byte();
    // From version 2 on 0xFF means that the count follows as a word; in version 1 it is simply
    // 255.
    return count == 0xFF && version_ >= 2 ? reader_.word() : count;
  }

  void readStyles() {
    fills_.clear();
    for (int count = readCount(); count > 0 && goesOn(); --count) fills_.push_back(readFill());
    lines_.clear();
    for (int count = readCount(); count > 0 && goesOn(); --count) {
      const double width = reader_.word() / twips;
      // At least one twip wide, because a width of 0 marks a Part as an area.
      lines_.push_back({std::max(width, 1 / twips), readColor(reader_, version_ >= 3)});
    }
    // Sized by the styles really read, which may be fewer than announced; readEdge() checks its
    // numbers against these sizes.
    areas_.assign(fills_.size(), {});
    strokes_.assign(lines_.size(), {});
    fillBits_ = static_cast<int>(reader_.bits(4));
    lineBits_ = static_cast<int>(reader_.bits(4));
    fill0_ = fill1_ = line_ = 0;
  }

  QBrush readFill() {
    const BYTE kind = reader_.byte();
    if (kind == 0) return readColor(reader_, version_ >= 3);
    // From 0x40 on the fill is a picture. Of the rest 0x10 is a linear gradient and others are
    // drawn as radial ones.
    if (kind >= 0x40) return readTexture();
    const QTransform place = reader_.matrix();
    QLinearGradient linear(-gradientHalf, 0, gradientHalf, 0);
    QRadialGradient radial(0, 0, gradientHalf);
    const bool isRadial = kind != 0x10;
    QGradient& gradient = isRadial ? static_cast<QGradient&>(radial) : linear;
    for (int count = reader_.byte() & 0xF; count > 0; --count) {
      const double at = reader_.byte() / 255.0;
      gradient.setColorAt(at, readColor(reader_, version_ >= 3));
    }
    QBrush brush(gradient);
    brush.setTransform(place);
    return brush;
  }

  QBrush readTexture() {
    const auto found = pictures_.find(reader_.word());
    // A picture's point is as large as a twip; the matrix brings it to its size.
    QTransform place = reader_.matrix();
    // Only the scale and skew are divided, as Reader::matrix() already gives the offset in pixels.
    // A scale of 20 thus shows a picture's point as one pixel.
    place = QTransform(place.m11() / twips, place.m12() / twips, place.m21() / twips,
                       place.m22() / twips, place.dx(), place.dy());
    const QImage* const picture =
        found == pictures_.end() ? nullptr : std::get_if<QImage>(&found->second);
    // Decided after the matrix was read, so that the next style begins at the right place. The
    // empty brush still takes up its number in the list.
    if (!picture) return Qt::NoBrush;
    QBrush brush(*picture);
    brush.setTransform(place);
    return brush;
  }

  void readChange(DWORD changes) {
    enum { move = 1, fill0 = 2, fill1 = 4, line = 8, newStyles = 16 };
    if (changes & move) {
      const int size = static_cast<int>(reader_.bits(5));
      const int x = reader_.signedBits(size), y = reader_.signedBits(size);
      // The pen is set to this point, not moved by it.
      place_ = QPointF(x, y);
    }
    if (changes & fill0) fill0_ = reader_.bits(fillBits_);
    if (changes & fill1) fill1_ = reader_.bits(fillBits_);
    if (changes & line) line_ = reader_.bits(lineBits_);
    if (changes & newStyles) {
      // Must come before readStyles(), which clears the gathered edges and the styles they belong
      // to.
      finishStyles();
      readStyles();
    }
  }

  void readEdge() {
    const bool isStraight = reader_.flag();
    // Four bits give 0 to 15, so the offsets are 2 to 17 bits wide.
    const int size = static_cast<int>(reader_.bits(4)) + 2;
    const auto offset = [&] {
      const int x = reader_.signedBits(size), y = reader_.signedBits(size);
      return QPointF(x, y);
    };
    Edge edge{place_, place_, place_, !isStraight};
    if (!isStraight) {
      // The control point is relative to the start and the end relative to the control point. From
      // (0, 0), offsets (20, 0) and (0, 20) give control (20, 0) and end (20, 20), one pixel each
      // way.
      edge.control = place_ + offset();
      edge.to = edge.control + offset();
    } else if (reader_.flag()) {
      edge.to += offset();
    } else {
      const bool isVertical = reader_.flag();
      const double length = reader_.signedBits(size);
      edge.to += isVertical ? QPointF(0, length) : QPointF(length, 0);
    }
    place_ = edge.to;
    // The number 0 is no style.
    if (fill0_ > 0 && fill0_ <= areas_.size()) areas_[fill0_ - 1].push_back(edge.reversed());
    // fill0_ and fill1_ lie on opposite sides of an edge. Turning the edge round for fill0_ keeps
    // an area on the same side of its edges, so they join end to start.
    if (fill1_ > 0 && fill1_ <= areas_.size()) areas_[fill1_ - 1].push_back(edge);
    if (line_ > 0 && line_ <= strokes_.size()) strokes_[line_ - 1].push_back(edge);
  }

  void finishStyles() {
    // Areas go in before lines because later parts lie above earlier ones.
    for (std::size_t i = 0; i < areas_.size(); ++i)
      if (!areas_[i].empty()) shape_.parts.push_back({joined(areas_[i], true), fills_[i]});
    for (std::size_t i = 0; i < strokes_.size(); ++i)
      if (!strokes_[i].empty())
        shape_.parts.push_back({joined(strokes_[i], false), lines_[i].color, lines_[i].width});
  }

  Reader& reader_;
  const int version_;
  const std::map<int, Character>& pictures_;
  int& room_;
  Shape shape_;
  std::vector<QBrush> fills_;
  std::vector<LineStyle> lines_;
  std::vector<std::vector<Edge>> areas_, strokes_;  // by style
  int fillBits_ = 0;
  int lineBits_ = 0;
  DWORD fill0_ = 0, fill1_ = 0, line_ = 0;
  QPointF place_;
};

}  // namespace

QColor readColor(Reader& reader, bool withAlpha) {
  // Separate declarations fix the order of reading, which arguments of a single call would leave
  // open.
  const int red = reader.byte(), green = reader.byte(), blue = reader.byte();
  return QColor(red, green, blue, withAlpha ? reader.byte() : 255);
}

Shape readShape(Reader& reader, int version, const std::map<int, Character>& pictures, int& room) {
  return ShapeReader(reader, version, pictures, room).read();
}

}  // namespace platform::flash
