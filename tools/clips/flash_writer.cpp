/*
 * Builds an uncompressed Flash file in memory, as strings of bytes that are joined at the end.
 * Shapes, pictures, sounds and clips are each written as a tag into one common list and get their
 * numbers from one counter; the number returned is what a timeline places or plays. A timeline
 * gathers its own tags and counts its frames, and it is copied when it is made a clip or handed to
 * file(), so it must be complete by then. What a clip uses has to be added before the clip itself.
 * Below that, Bits packs fields that don't end at whole bytes, and Edges turns Qt's paths into
 * such fields.
 */
#include "tools/clips/flash_writer.h"

#include <QByteArray>
#include <algorithm>
#include <cmath>

namespace makeclip {

namespace {

constexpr double twips = 20;  // of a pixel
// The format describes a gradient in a square with this side, in twips, whose middle is at zero.
constexpr double gradientSize = 32768;

// The low byte comes first: number(0x1234, 2) gives the bytes 34 12. Bytes above the given size
// are dropped.
std::string number(std::uint32_t value, int size) {
  std::string bytes;
  for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> (8 * i));
  return bytes;
}
// Keeps the low 16 bits, so a negative sample goes in as its two's complement: -1 becomes FF FF.
std::string word(int value) { return number(static_cast<std::uint32_t>(value), 2); }

// The code stands above the low six bits. All of these set mean that the length follows in four
// bytes; that form is used for short bodies, too, so an end tag is 3F 00 and four zero bytes.
std::string tag(int code, const std::string& body) {
  return word(code << 6 | 0x3F) + number(static_cast<std::uint32_t>(body.size()), 4) + body;
}

std::string color(const QColor& value, bool withAlpha = true) {
  std::string bytes = {static_cast<char>(value.red()), static_cast<char>(value.green()),
                       static_cast<char>(value.blue())};
  if (withAlpha) bytes += static_cast<char>(value.alpha());
  return bytes;
}

// Bit fields, the high bit first; a field of signed numbers is as wide as its widest one.
class Bits {
 public:
  // Fills each byte from its high bit down: add(5, 3) on an empty object gives 10100000. A byte is
  // begun only when a bit needs it, so the end is padded with zeros and never has a byte too many.
  void add(std::uint32_t value, int count) {
    for (int i = count; i-- > 0;) {
      if (used_ == 0) bytes_ += '\0';
      bytes_.back() = static_cast<char>(bytes_.back() | (value >> i & 1) << (7 - used_));
      used_ = (used_ + 1) % 8;
    }
  }
  // Only the low bits of the two's complement are kept, so count must be at least what widthOf
  // gives for the value.
  void addSigned(int value, int count) { add(static_cast<std::uint32_t>(value), count); }
  // Counts the sign bit: 3 and -4 need 3 bits, 4 needs 4, and 0 still takes one.
  static int widthOf(std::initializer_list<int> values) {
    int width = 1;
    for (const int value : values)
      while (value < -(1 << (width - 1)) || value >= 1 << (width - 1)) ++width;
    return width;
  }
  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
  // Bits taken in the last byte; 0 means that the next bit begins a new one.
  int used_ = 0;
};

// Sixteen bits behind the point: 1.5 becomes 98304.
int fixed(double value) { return static_cast<int>(std::lround(value * 65536)); }
int toTwips(double pixels) { return static_cast<int>(std::lround(pixels * twips)); }

// The format wants left, right, top, bottom. For 100 by 50 pixels the largest number is 2000,
// which takes 12 bits, so 5 + 4 * 12 = 53 bits fill 7 bytes.
std::string rectangle(const QRectF& area) {
  const int left = toTwips(area.left()), right = toTwips(area.right());
  const int top = toTwips(area.top()), bottom = toTwips(area.bottom());
  const int width = Bits::widthOf({left, right, top, bottom});
  Bits bits;
  bits.add(static_cast<std::uint32_t>(width), 5);
  for (const int value : {left, right, top, bottom}) bits.addSigned(value, width);
  return bits.bytes();
}

// Scale and skew each follow a bit that tells whether they are there; the offset always is. Only
// the offset is turned into twips, the factors stay as they are.
std::string matrix(const QTransform& value) {
  Bits bits;
  const auto addPair = [&](int first, int second, bool isNeeded) {
    bits.add(isNeeded, 1);
    if (!isNeeded) return;
    const int width = Bits::widthOf({first, second});
    bits.add(static_cast<std::uint32_t>(width), 5);
    bits.addSigned(first, width);
    bits.addSigned(second, width);
  };
  addPair(fixed(value.m11()), fixed(value.m22()), value.m11() != 1 || value.m22() != 1);
  addPair(fixed(value.m12()), fixed(value.m21()), value.m12() != 0 || value.m21() != 0);
  const int x = toTwips(value.dx()), y = toTwips(value.dy());
  const int width = Bits::widthOf({x, y});
  bits.add(static_cast<std::uint32_t>(width), 5);
  bits.addSigned(x, width);
  bits.addSigned(y, width);
  return bits.bytes();
}

// A factor of 1 is written as 256, which as a signed number needs 10 bits, since 9 end at 255. An
// alpha of 0.5 becomes 128.
std::string fade(double alpha) {
  constexpr int width = 10;
  Bits bits;
  bits.add(1, 2);  // it multiplies and adds nothing
  bits.add(width, 4);
  for (const double factor : {1.0, 1.0, 1.0, alpha})
    bits.addSigned(static_cast<int>(std::lround(factor * 256)), width);
  return bits.bytes();
}

// --- Drawings ---

class Edges {
 public:
  // Holds only a reference, so that the areas of a shape go one after another into the same bits,
  // without padding between them.
  explicit Edges(Bits& bits) : bits_(bits) {}

  // The style counts from 1 in the shape's list of fills, and styleBits must be the width that the
  // shape has announced. Each part of the path is closed, also where the path itself leaves it
  // open.
  void add(const QPainterPath& path, std::uint32_t style, int styleBits) {
    for (int i = 0; i < path.elementCount(); ++i) {
      const QPainterPath::Element element = path.elementAt(i);
      if (element.isMoveTo()) {
        // Before the first part this writes nothing, as start and place are both still zero.
        close();
        moveTo(element, style, styleBits);
      } else if (element.isLineTo()) {
        lineTo(element);
      } else {
        // Qt keeps such a curve as three elements, two handles and the end, so two more are used
        // up here.
        curveTo(element, path.elementAt(i + 1), path.elementAt(i + 2));
        i += 2;
      }
    }
    close();
  }

 private:
  void moveTo(QPointF target, std::uint32_t style, int styleBits) {
    // The place is rounded as the file has it, and later offsets start from it, so rounding errors
    // don't add up. The exact point is kept for splitting curves.
    place_ = start_ = QPoint(toTwips(target.x()), toTwips(target.y()));
    exact_ = target;
    const int width = Bits::widthOf({place_.x(), place_.y()});
    bits_.add(0b000101, 6);  // another place and another area to the right
    bits_.add(static_cast<std::uint32_t>(width), 5);
    bits_.addSigned(place_.x(), width);
    bits_.addSigned(place_.y(), width);
    bits_.add(style, styleBits);
  }
  void close() { line(start_); }
  void lineTo(QPointF target) {
    line({toTwips(target.x()), toTwips(target.y())});
    exact_ = target;
  }
  void line(QPoint target) {
    const QPoint offset = target - place_;
    // An edge without length is left out; this is also how a part that already ends at its start
    // gets no closing line.
    if (offset.isNull()) return;
    // The file holds the width less 2 in four bits, so it lies between 2 and 17. An offset of (20,
    // 0) needs 6 bits and is written as 4.
    const int width = std::max(2, Bits::widthOf({offset.x(), offset.y()}));
    bits_.add(0b11, 2);
    bits_.add(static_cast<std::uint32_t>(width - 2), 4);
    // Says that both offsets follow, not just one for a level or upright line.
    bits_.add(1, 1);
    bits_.addSigned(offset.x(), width);
    bits_.addSigned(offset.y(), width);
    place_ = target;
  }
  // These curves have two handles, those of the file one: each becomes a few short ones.
  void curveTo(QPointF first, QPointF second, QPointF end) {
    constexpr int pieces = 4;
    QPointF points[] = {exact_, first, second, end};
    // Each round cuts the first piece off what is left: a quarter, then a third, a half and all of
    // it, which makes four equal steps along the original curve.
    for (int left = pieces; left > 0; --left) {
      const double t = 1.0 / left;
      const auto between = [t](QPointF a, QPointF b) { return a + (b - a) * t; };
      const QPointF a = between(points[0], points[1]), b = between(points[1], points[2]),
                    c = between(points[2], points[3]), d = between(a, b), e = between(b, c),
                    middle = between(d, e);
      // The one handle that comes closest to the piece's two. With points at 0, 1, 2 and 3 on a
      // line it is (3 * 3 - 0 - 3) / 4 = 1.5, the middle.
      curve((3 * (a + d) - points[0] - middle) / 4, middle);
      points[0] = middle;
      points[1] = e;
      points[2] = c;
    }
    exact_ = end;
  }
  void curve(QPointF handle, QPointF end) {
    const QPoint control(toTwips(handle.x()), toTwips(handle.y())),
        target(toTwips(end.x()), toTwips(end.y()));
    // The second offset starts at the handle, not at the beginning of the curve.
    const QPoint first = control - place_, second = target - control;
    const int width = std::max(2, Bits::widthOf({first.x(), first.y(), second.x(), second.y()}));
    bits_.add(0b10, 2);
    bits_.add(static_cast<std::uint32_t>(width - 2), 4);
    for (const int value : {first.x(), first.y(), second.x(), second.y()})
      bits_.addSigned(value, width);
    place_ = target;
  }

  Bits& bits_;
  // In twips, as written; the exact point below is in pixels.
  QPoint start_, place_;
  QPointF exact_;
};

// One colour if the lower one isn't valid, otherwise a gradient with two stops, at 0 and 255.
std::string fill(const Area& area) {
  if (!area.lower.isValid()) return '\0' + color(area.upper);
  const QRectF bounds = area.path.boundingRect();
  const double height = bounds.height() * twips / gradientSize,
               width = bounds.width() * twips / gradientSize;
  // The gradient runs from left to right in its square, so the axes are swapped to make it run
  // down. For 100 pixels the factor is 2000 / 32768; half the square, 16384, becomes 1000 twips,
  // which are the 50 pixels from the centre to the edge.
  const QTransform downwards(0, height, width, 0, bounds.center().x(), bounds.center().y());
  return '\x10' + matrix(downwards) + '\x02' + '\0' + color(area.upper) + '\xFF' +
         color(area.lower);
}

}  // namespace

int FlashWriter::addShape(const std::vector<Area>& areas) {
  QRectF bounds;
  std::string styles(1, static_cast<char>(areas.size()));
  // Wide enough for the number of areas itself, as 0 stands for no fill: 3 areas take 2 bits, 4
  // take 3.
  int styleBits = 1;
  while (areas.size() >= 1u << styleBits) ++styleBits;
  Bits edges;
  edges.add(static_cast<std::uint32_t>(styleBits), 4);
  edges.add(0, 4);  // there are no lines
  std::uint32_t style = 0;
  for (const Area& area : areas) {
    bounds |= area.path.boundingRect();
    styles += fill(area);
    Edges(edges).add(area.path, ++style, styleBits);
  }
  // Six zero bits end the list of edges.
  edges.add(0, 6);
  tags_ += tag(32, word(++last_) + rectangle(bounds) + styles + '\0' + edges.bytes());
  return last_;
}

// Uses two numbers, one for the bitmap and one for a rectangle filled with it. The rectangle's is
// returned, as only that can be placed with its middle at zero.
int FlashWriter::addPicture(const QImage& picture) {
  // The format wants colours already multiplied by alpha, four bytes a pixel with alpha first.
  const QImage image = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
  QByteArray pixels;
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x) {
      const QRgb pixel = reinterpret_cast<const QRgb*>(image.constScanLine(y))[x];
      for (const int part : {qAlpha(pixel), qRed(pixel), qGreen(pixel), qBlue(pixel)})
        pixels += static_cast<char>(part);
    }
  const int bitmap = ++last_;
  // Behind the length that Qt puts first.
  const std::string packed = qCompress(pixels, 9).mid(4).toStdString();
  tags_ += tag(36, word(bitmap) + '\x05' + word(image.width()) + word(image.height()) + packed);

  // Centred on zero, so that a timeline's matrix turns and scales the picture around its middle.
  const QRectF area(-picture.width() / 2.0, -picture.height() / 2.0, picture.width(),
                    picture.height());
  Bits edges;
  edges.add(1, 4);
  edges.add(0, 4);
  QPainterPath path;
  path.addRect(area);
  Edges(edges).add(path, 1, 1);
  edges.add(0, 6);
  // A bitmap's pixel counts as one twip by itself, so it is enlarged 20 times to fill a pixel. The
  // offset is the upper left corner, as the bitmap starts there.
  const std::string texture =
      '\x41' + word(bitmap) + matrix({twips, 0, 0, twips, area.left(), area.top()});
  tags_ += tag(32, word(++last_) + rectangle(area) + '\x01' + texture + '\0' + edges.bytes());
  return last_;
}

int FlashWriter::addSound(const std::vector<std::int16_t>& samples) {
  constexpr char kind = 0x3A;  // plain samples, the low byte first, 22 kHz, 16 bits, one side
  std::string body = word(++last_) + kind + number(static_cast<std::uint32_t>(samples.size()), 4);
  for (const std::int16_t sample : samples) body += word(sample);
  tags_ += tag(14, body);
  return last_;
}

// The clip's tags end with an end tag of their own, inside its body; the frame count is the number
// of showFrame calls so far.
int FlashWriter::addClip(const Timeline& timeline) {
  tags_ += tag(39, word(++last_) + word(timeline.frames_) + timeline.tags_ + tag(0, ""));
  return last_;
}

std::string FlashWriter::file(const Timeline& main, QSize size, double rate,
                              const QColor& background) const {
  // The rate has eight bits behind the point: 12.5 becomes 3200. The definitions stand before the
  // main timeline, because a character must be known when it is placed.
  const std::string body = rectangle(QRectF(QPointF(), size)) +
                           word(static_cast<int>(std::lround(rate * 256))) + word(main.frames_) +
                           tag(9, color(background, false)) + tags_ + main.tags_ + tag(0, "");
  // Not packed: the size is read from the file's beginning.
  return "FWS\x06" + number(static_cast<std::uint32_t>(body.size() + 8), 4) + body;
}

// --- Frames ---

void FlashWriter::Timeline::place(int depth, int character, const QTransform& place, double alpha) {
  // The flags say that a character, a matrix and a colour change follow. The depth must be free.
  tags_ += tag(26, '\x0E' + word(depth) + word(character) + matrix(place) + fade(alpha));
}
void FlashWriter::Timeline::move(int depth, const QTransform& place, double alpha) {
  // Changes what already stands at this depth; the flags name no character, so it stays the same.
  tags_ += tag(26, '\x0D' + word(depth) + matrix(place) + fade(alpha));
}
void FlashWriter::Timeline::remove(int depth) { tags_ += tag(28, word(depth)); }
void FlashWriter::Timeline::startSound(int character) { tags_ += tag(15, word(character) + '\0'); }
// The zero byte ends the actions, so callers pass them without it.
void FlashWriter::Timeline::act(const std::string& actions) { tags_ += tag(12, actions + '\0'); }
void FlashWriter::Timeline::stop() { act("\x07"); }
// Frames count from 0. The jump alone would leave the timeline standing, so an action to play
// follows it.
void FlashWriter::Timeline::goTo(int frame) { act('\x81' + word(2) + word(frame) + '\x06'); }
// Closes a frame: what was placed, moved or removed since the last call shows now. The count goes
// into the file, so frames must be ended only here.
void FlashWriter::Timeline::showFrame() {
  tags_ += tag(1, "");
  ++frames_;
}

}  // namespace makeclip
