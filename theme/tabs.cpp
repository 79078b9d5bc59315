// Tabs, and the small arrow buttons.
#include "theme/drawing.h"
#include "theme/pictures.h"

namespace {

// Also the height of the arrow pictures that stand beside tabs, so that both lines meet in the
// same row.
constexpr int tabHeight = 22;
constexpr int arrowWidth = 18;

// A tab without its lower end, which runs into the line or the page below.
void drawTab(QPainter& painter, const QRect& rect, const Box& box) {
  // Keeps the clipping from the caller, who goes on painting outside the tab.
  painter.save();
  painter.setClipRect(rect);
  // The box is 6 pixels higher than what shows, so its lower corners and line are cut off. The
  // shading is cut, too: of a tab 20 high one sees the first 20 of 26 rows.
  drawBox(painter, rect.adjusted(0, 0, 0, 6), box);
  painter.restore();
}

// The order is that of the angles in drawArrow, which are looked up by these values.
enum class Arrow { left, right, up, down };

void drawArrow(QPainter& painter, QPointF center, Arrow direction, const QColor& color) {
  QPolygonF shape({{-2, -4}, {2, 0}, {-2, 4}});  // to the right
  // In degrees, clockwise as y grows downwards: -90 takes the tip from (2, 0) to (0, -2), which is
  // up.
  const double turns[] = {180, 0, -90, 90};
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  // Moved first, then turned: the arrow turns around its own centre. The other way round, it would
  // swing around the picture's corner.
  painter.translate(center);
  painter.rotate(turns[static_cast<int>(direction)]);
  painter.setPen(QPen(color, 2, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
  painter.drawPolyline(shape);
  painter.restore();
}

// At rest, pressed, under the mouse, disabled. Beside tabs they stand on the tabs' line.
QImage drawArrows(const Colors& colors, Arrow direction, bool besideTabs) {
  const int height = besideTabs ? tabHeight : arrowWidth;
  // No radius is given, so the boxes have the default one.
  const struct {
    Box box;
    const char* sign;
  } states[] = {{{colors["line"], colors["button"], colors["button-low"]}, "text"},
                {{colors["accent-dark"], colors["press"], colors["press-low"]}, "text"},
                {{colors["accent"], colors["hover"], colors["hover-low"]}, "accent-dark"},
                {{colors["faint-line"], colors["face"], colors["face"]}, "faint-line"}};
  // Unlike in the tabs' strip, what stays empty gets the face colour and not the marker's.
  Strip strip({4 * arrowWidth, height}, colors["face"].rgb(), colors["face"]);
  int x = 0;
  for (const auto& state : states) {
    QImage picture = emptyCell({arrowWidth, height});
    QPainter painter(&picture);
    // The button is 18 high in both cases. Beside tabs it takes the rows 2 to 19, row 20 stays
    // free and row 21 holds the line.
    const QRect button(0, besideTabs ? 2 : 0, arrowWidth, besideTabs ? height - 4 : height);
    drawBox(painter, button, state.box);
    // A QRect would round its centre to whole pixels, here to (8, 10) beside tabs; as a QRectF it
    // gives the true (9, 11).
    drawArrow(painter, QRectF(button).center(), direction, colors[state.sign]);
    if (besideTabs) painter.fillRect(0, height - 1, arrowWidth, 1, colors["line"]);
    painter.end();
    strip.put(x, 0, picture);
    x += arrowWidth;
  }
  return strip.image();
}

}  // namespace

// The selected tab, the others, what is right of the last one, a disabled tab.
QImage drawTabs(const Colors& colors) {
  constexpr int width = 24;
  const QColor face = colors["face"], line = colors["line"];
  const QColor low = mixed(face, line, 0.25);
  // The upper half holds the pictures, the lower one the marks for the texts.
  Strip strip({4 * width, 2 * tabHeight}, markerColor, face);
  for (int state = 0; state < 4; ++state) {
    QImage picture = emptyCell({width, tabHeight});
    picture.fill(face);
    QPainter painter(&picture);
    const bool selected = state == 0;
    if (selected) {
      drawTab(painter, {0, 0, width, tabHeight}, {line, face, face, 3});
      // Drawn after the tab, to cover its outline. The upper row is shorter by one pixel at each
      // end and so follows the round corners.
      painter.fillRect(2, 0, width - 4, 1, colors["accent"]);
      painter.fillRect(1, 1, width - 2, 1, colors["accent"]);
    } else {
      if (state != 2) {
        // These tabs begin two rows lower than the selected one, and a disabled one has no
        // shading.
        const Box box{colors["faint-line"], face, state == 3 ? face : low, 3};
        drawTab(painter, {0, 2, width, tabHeight - 2}, box);
      }
      // The selected tab goes without this line and so is open to the page below.
      painter.fillRect(0, tabHeight - 1, width, 1, line);
    }
    painter.end();
    strip.put(state * width, 0, picture);
    // Ten pixels stay free on each side of the text, which leaves 4 of 24. The selected tab's text
    // begins one row higher than the others'.
    strip.markText({state * width + 10, tabHeight + (selected ? 1 : 2), width - 20, tabHeight - 4},
                   colors[state == 3 ? "disabled-text" : "text"]);
  }
  return strip.image();
}

QImage drawScrollLeft(const Colors& colors) { return drawArrows(colors, Arrow::left, true); }
QImage drawScrollRight(const Colors& colors) { return drawArrows(colors, Arrow::right, true); }
QImage drawUpArrows(const Colors& colors) { return drawArrows(colors, Arrow::up, false); }
QImage drawDownArrows(const Colors& colors) { return drawArrows(colors, Arrow::down, false); }
