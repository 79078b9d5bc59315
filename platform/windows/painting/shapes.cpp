// Lines, rectangles, curves and fills, drawn with the selected pen and brush.
#include <cmath>
#include <span>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/geometry.h"

using namespace platform::painting;

namespace {

// Lengths of strokes and gaps, as the documented styles look.
std::vector<int> dashes(int style) {
  // Even places are strokes and odd ones gaps, which thinLine reads from `part % 2`. The lists
  // have even lengths so that a pattern starts again with a stroke. Styles without a list, such as
  // PS_SOLID, are drawn unbroken.
  switch (style) {
    case PS_DASH:
      return {18, 6};
    case PS_DOT:
      return {3, 3};
    case PS_DASHDOT:
      return {9, 6, 3, 6};
    case PS_DASHDOTDOT:
      return {9, 3, 3, 3, 3, 3};
    case PS_ALTERNATE:
      return {1, 1};
    default:
      return {};
  }
}

// Draws with the context's pen, brush and raster operation.
class ShapePainter {
 public:
  // With a bad handle `context` stays null and the rest keeps its defaults. Callers must test the
  // painter before they draw, since the drawing methods follow `context` without asking.
  explicit ShapePainter(HDC handle) : context(findContext(handle)) {
    if (!context) return;
    const Pen& pen = *context->state.pen.object;
    style_ = static_cast<int>(pen.log.lopnStyle);
    line_ = style_ & PS_STYLE_MASK;
    // Pen widths are logical and grow with the mapping: at two device pixels per unit, a width of
    // 3 becomes 6. The next line keeps pens of width 0 or 1 at one pixel whatever the scale,
    // unless they are geometric.
    width_ = std::max(1, context->state.mapping.deviceWidth(std::abs(pen.log.lopnWidth.x)));
    if (pen.log.lopnWidth.x <= 1 && !(style_ & PS_GEOMETRIC)) width_ = 1;
    color_ = context->pixelOf(pen.log.lopnColor);
    code_ = rasterCodeOfPen(context->state.penOperation);
  }
  explicit operator bool() const { return context != nullptr; }
  bool hasPen() const { return line_ != PS_NULL; }

  // An open line leaves out its last point, a closed one returns to its first.
  void line(const std::vector<QPoint>& points, bool closed) {
    if (!hasPen() || points.size() < 2) return;
    if (width_ > 1) return stroke(wideLine(points, width_, static_cast<UINT>(style_), closed));
    std::vector<QPoint> pixels;
    // Four points make three segments when open and four when closed. The modulo below leads the
    // last segment of a closed line back to point 0.
    const std::size_t segments = points.size() - (closed ? 0 : 1);
    for (std::size_t i = 0; i < segments; ++i) {
      const auto part = linePoints(points[i], points[(i + 1) % points.size()]);
      pixels.insert(pixels.end(), part.begin(), part.end());
    }
    // The pixels of all segments are drawn in one go, so a dash pattern runs on around corners
    // instead of starting anew at each.
    thinLine(pixels);
  }

  // Fills with the brush, but under the raster operation set for the pen.
  void fill(const QRegion& shape) {
    const Ink ink(*context, *context->state.brush.object);
    Canvas(*context).fill(shape, ink, code_);
  }

  // A closed shape that `make` gives for any box, with its outline along the box's edge.
  template <class Make>
  void shape(QRect box, const Make& make) {
    // Without a pen the shape loses a pixel at the right and at the bottom: a box of 10 x 10 fills
    // 9 x 9.
    if (!hasPen()) {
      fill(make(box.adjusted(0, 0, -1, -1)));
      return;
    }
    // The outline straddles the edge of the box. A width of 5 gives 2 pixels outside and 3 inside,
    // because the outer box grows by 2 and the inner one is 5 smaller on each side. With
    // PS_INSIDEFRAME nothing goes outside.
    const int outside = line_ == PS_INSIDEFRAME ? 0 : width_ / 2;
    const QRect outer = box.adjusted(-outside, -outside, outside, outside);
    const QRegion whole = make(outer);
    const QRegion inner = width_ == 1 ? whole - edgeOf(whole)
                                      : make(outer.adjusted(width_, width_, -width_, -width_));
    // Inside and outline share no pixel. Under an operation that mixes with what is there, such as
    // XOR, painting a pixel twice would spoil it.
    fill(inner);
    stroke(whole - inner);
  }

  void stroke(const QRegion& shape) {
    if (hasPen()) Canvas(*context).fill(shape, Ink(color_), code_);
  }

  // Only for lines one pixel wide, since these go through thinLine, which applies the pattern.
  bool isDashed() const { return width_ == 1 && !dashes(line_).empty(); }

  std::shared_ptr<DeviceContext> context;

 private:
  // Walks the pixels in order and gathers neighbours on one row into a rectangle, so that a level
  // line takes few fills. `left` counts the pixels that remain of the current stroke or gap: with
  // PS_DOT, pixels 0 to 2 are stroke, 3 to 5 gap, and 6 is stroke again.
  void thinLine(const std::vector<QPoint>& pixels) {
    const std::vector<int> pattern = dashes(line_);
    const bool fillGaps = context->state.backMode == OPAQUE;
    const Ink ink(color_);
    const Ink back(context->backPixel());
    Canvas canvas(*context);
    std::size_t part = 0;
    int left = pattern.empty() ? 0 : pattern[0];
    QRect run;
    bool runIsGap = false;
    const auto flush = [&] {
      // Gaps take the background colour in OPAQUE mode and are otherwise left as they are.
      if (!run.isEmpty() && (!runIsGap || fillGaps)) canvas.fill(run, runIsGap ? back : ink, code_);
      run = {};
    };
    for (const QPoint& pixel : pixels) {
      const bool gap = part % 2 != 0;
      // A pixel joins if it is of the same kind and touches the run at its right or left end, so
      // lines may go either way. QRect::right() is the last pixel inside, hence the + 1. A steep
      // line starts a new run at each row.
      const bool joins = !run.isEmpty() && gap == runIsGap && run.height() == 1 &&
                         pixel.y() == run.y() &&
                         (pixel.x() == run.right() + 1 || pixel.x() == run.x() - 1);
      if (joins) {
        run |= QRect(pixel, QSize(1, 1));
      } else {
        flush();
        run = QRect(pixel, QSize(1, 1));
        runIsGap = gap;
      }
      if (!pattern.empty() && --left == 0) {
        part = (part + 1) % pattern.size();
        left = pattern[part];
      }
    }
    // The last run is still waiting when the pixels end.
    flush();
  }

  int style_ = 0;
  int line_ = PS_SOLID;
  int width_ = 1;
  Pixel color_ = black;
  BYTE code_ = 0xF0;
};

std::vector<QPoint> devicePoints(const DeviceContext& context, const POINT* points, int count) {
  std::vector<QPoint> result;
  for (int i = 0; i < count; ++i) result.push_back(context.devicePoint(points[i].x, points[i].y));
  return result;
}

}  // namespace

BOOL MoveToEx(HDC handle, int x, int y, LPPOINT old) {
  const auto context = findContext(handle);
  if (!context) return FALSE;
  if (old) *old = context->state.position;
  // Kept in logical units, because PolylineTo passes it to Polyline, which converts all its
  // points.
  context->state.position = {x, y};
  return TRUE;
}

BOOL LineTo(HDC handle, int x, int y) {
  const POINT end{x, y};
  return PolylineTo(handle, &end, 1);
}

BOOL PolylineTo(HDC handle, const POINT* points, DWORD count) {
  const auto context = findContext(handle);
  if (!context || !points || count == 0) return FALSE;
  // The current position becomes the first point, so even a single given point makes the two that
  // Polyline asks for.
  std::vector<POINT> all{context->state.position};
  all.insert(all.end(), points, points + count);
  context->state.position = all.back();
  return Polyline(handle, all.data(), static_cast<int>(all.size()));
}

// Neither uses nor moves the current position. With a null pen it still succeeds and draws
// nothing.
BOOL Polyline(HDC handle, const POINT* points, int count) {
  ShapePainter painter(handle);
  if (!painter || !points || count < 2) return FALSE;
  painter.line(devicePoints(*painter.context, points, count), false);
  return TRUE;
}

BOOL Rectangle(HDC handle, int left, int top, int right, int bottom) {
  ShapePainter painter(handle);
  if (!painter) return FALSE;
  const QRect box = painter.context->deviceRect(left, top, right, bottom);
  if (box.isEmpty()) return TRUE;
  // The outline that shape() paints is a region and can't carry a pattern. So the inside is filled
  // one pixel smaller all round, and the edge is drawn as a closed line. QRect's corners are the
  // last pixels inside, which keeps that line within the box.
  if (painter.isDashed()) {
    painter.fill(box.adjusted(1, 1, -1, -1));
    painter.line({box.topLeft(), box.topRight(), box.bottomRight(), box.bottomLeft()}, true);
  } else {
    painter.shape(box, [](const QRect& area) { return QRegion(area); });
  }
  return TRUE;
}

BOOL Ellipse(HDC handle, int left, int top, int right, int bottom) {
  ShapePainter painter(handle);
  if (!painter) return FALSE;
  painter.shape(painter.context->deviceRect(left, top, right, bottom), ellipseRegion);
  return TRUE;
}

// Spreads from the start to the four direct neighbours of each pixel. A list of pixels to do takes
// the place of recursion, so a large area can't exhaust the call stack.
BOOL ExtFloodFill(HDC handle, int x, int y, COLORREF color, UINT kind) {
  const auto context = findContext(handle);
  if (!context) return FALSE;
  const Ink ink(*context, *context->state.brush.object);
  const Pixel wanted = context->pixelOf(color);
  Canvas canvas(*context);
  const QRect area = canvas.clip().boundingRect();
  const QPoint start = context->devicePoint(x, y);
  if (!canvas.clip().contains(start)) return FALSE;
  // Colours are compared in this copy taken beforehand, so the pixels painted on the way don't
  // mislead the search.
  const PixelBlock picture = canvas.get(area);
  std::vector<bool> seen(picture.pixels.size());
  const auto open = [&](QPoint at) {
    if (!area.contains(at)) return false;
    const QPoint in = at - area.topLeft();
    // Rows follow one another: in an area at (10, 20) that is 50 wide, the point (12, 21) is
    // column 2 of row 1 and has place 52.
    const auto place = static_cast<std::size_t>(in.y()) * static_cast<std::size_t>(area.width()) +
                       static_cast<std::size_t>(in.x());
    const bool same = picture.pixels[place] == wanted;
    // With FLOODFILLBORDER a pixel of the given colour stops the spread; otherwise a pixel of a
    // different colour does.
    if (seen[place] || same == (kind == FLOODFILLBORDER)) return false;
    // Marked when found rather than when painted, so that no pixel gets onto the list twice.
    seen[place] = true;
    return true;
  };
  if (!open(start)) return FALSE;
  std::vector<QPoint> todo{start};
  while (!todo.empty()) {
    const QPoint at = todo.back();
    todo.pop_back();
    canvas.fill(QRect(at, QSize(1, 1)), ink, rasterCode(PATCOPY));
    for (const QPoint& step : {QPoint(1, 0), QPoint(-1, 0), QPoint(0, 1), QPoint(0, -1)}) {
      if (open(at + step)) todo.push_back(at + step);
    }
  }
  return TRUE;
}

BOOL FloodFill(HDC context, int x, int y, COLORREF border) {
  return ExtFloodFill(context, x, y, border, FLOODFILLBORDER);
}

// ---- Rectangles with a given brush --------------------------------------------------------

namespace {

bool fillWith(HDC handle, LPCRECT rect, const std::shared_ptr<Brush>& brush, BYTE code,
              bool onlyFrame) {
  const auto context = findContext(handle);
  if (!context || !rect || !brush) return false;
  const QRect area = context->deviceRect(rect->left, rect->top, rect->right, rect->bottom);
  // An empty rectangle counts as success but paints nothing, while a missing context, rectangle or
  // brush is a failure.
  if (IsRectEmpty(rect)) return true;
  const Ink ink(*context, *brush);
  Canvas canvas(*context);
  if (onlyFrame) {
    // The frame is one device pixel wide whatever the mapping. An area at most two pixels high or
    // wide has no inside left and is painted whole.
    canvas.fill(QRegion(area) - area.adjusted(1, 1, -1, -1), ink, code);
  } else {
    canvas.fill(area, ink, code);
  }
  return true;
}

// Every second pixel, white on black.
const std::shared_ptr<Brush>& dottedBrush() {
  // Made at first use and never freed, so it remains usable while the program's other statics are
  // destroyed.
  static const auto* brush = new std::shared_ptr<Brush>([] {
    auto made = std::make_shared<Brush>(LOGBRUSH{BS_DIBPATTERN, 0, 0});
    made->pattern = PixelBlock(2, 2);
    made->pattern.at(0, 0) = made->pattern.at(1, 1) = white;
    return made;
  }());
  return *brush;
}

}  // namespace

int FillRect(HDC context, LPCRECT rect, HBRUSH brush) {
  return fillWith(context, rect, findBrush(brush), rasterCode(PATCOPY), false);
}
int FrameRect(HDC context, LPCRECT rect, HBRUSH brush) {
  return fillWith(context, rect, findBrush(brush), rasterCode(PATCOPY), true);
}
// DSTINVERT doesn't look at the brush. One is passed because fillWith fails without it.
BOOL InvertRect(HDC context, LPCRECT rect) {
  return fillWith(context, rect, dottedBrush(), rasterCode(DSTINVERT), false);
}
// PATINVERT combines brush and picture by XOR, so drawing the same rectangle a second time removes
// it.
BOOL DrawFocusRect(HDC context, LPCRECT rect) {
  return fillWith(context, rect, dottedBrush(), rasterCode(PATINVERT), true);
}
