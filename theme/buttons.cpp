// Push buttons, check boxes and radio buttons. Above the pictures of a control's states, below
// them the marks that tell where its text goes and in which colour.
#include "theme/drawing.h"
#include "theme/pictures.h"

namespace {

// Check boxes and radio buttons are drawn in their upper left corner, which is a third of the cell.
constexpr int mark = 13;
constexpr int corner = 16;
constexpr int textIndent = 19;

struct MarkState {
  const char* top;
  const char* bottom;
  const char* line;
  const char* sign;  // null: not checked
  const char* text;
};
constexpr MarkState markStates[] = {
    {"field", "field", "line", nullptr, "text"},
    {"field", "field", "line", "accent-dark", "text"},
    {"hover", "hover-low", "accent", nullptr, "text"},
    {"face", "face", "faint-line", nullptr, "disabled-text"},
    {"hover", "hover-low", "accent", "accent-dark", "text"},
    {"face", "face", "faint-line", "disabled-text", "disabled-text"}};

void drawCheckMark(QPainter& painter, const QColor& color) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(color, 2, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
  painter.drawPolyline(QPolygonF({{3, 7.5}, {5.5, 10}, {10, 4}}));
}

void drawDot(QPainter& painter, const QColor& color) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawEllipse(QPointF(mark / 2.0, mark / 2.0 + 1), 3, 3);
}

QImage drawMarks(const Colors& colors, double radius, void (*drawSign)(QPainter&, const QColor&)) {
  const int cell = 3 * corner;
  Strip strip({6 * cell, 2 * cell}, markerColor, colors["face"]);
  int x = 0;
  for (const MarkState& state : markStates) {
    QImage picture = emptyCell({cell, cell});
    QPainter painter(&picture);
    drawBox(painter, {0, 1, mark, mark},
            {colors[state.line], colors[state.top], colors[state.bottom], radius});
    if (state.sign) drawSign(painter, colors[state.sign]);
    painter.end();
    strip.put(x, 0, picture);
    strip.markText({x + textIndent, cell, cell - textIndent, cell}, colors[state.text]);
    x += cell;
  }
  return strip.image();
}

}  // namespace

// At rest, pressed, under the mouse, disabled.
QImage drawPushButtons(const Colors& colors) {
  constexpr int cell = 24;
  const struct {
    Box box;
    const char* text;
    int shift;  // of the text
  } states[] = {{{colors["line"], colors["button"], colors["button-low"]}, "text", 0},
                {{colors["accent-dark"], colors["press"], colors["press-low"]}, "text", 1},
                {{colors["accent"], colors["hover"], colors["hover-low"]}, "text", 0},
                {{colors["faint-line"], colors["face"], colors["face"]}, "disabled-text", 0}};
  Strip strip({4 * cell, 2 * cell}, markerColor, colors["face"]);
  int x = 0;
  for (const auto& state : states) {
    QImage picture = emptyCell({cell, cell});
    QPainter painter(&picture);
    drawBox(painter, {0, 0, cell, cell}, state.box);
    painter.end();
    strip.put(x, 0, picture);
    strip.markText({x + 6 + state.shift, cell + 4 + state.shift, 12, 16}, colors[state.text]);
    x += cell;
  }
  return strip.image();
}

QImage drawCheckBoxes(const Colors& colors) { return drawMarks(colors, 1.5, drawCheckMark); }
QImage drawRadioButtons(const Colors& colors) { return drawMarks(colors, mark / 2.0, drawDot); }
