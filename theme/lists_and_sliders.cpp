#include "theme/drawing.h"
#include "theme/pictures.h"

namespace {

constexpr int thumb = 20;
constexpr int channelCell = 24;

QImage turned(const QImage& image) {
  return image.transformed(QTransform(0, 1, 1, 0, 0, 0));  // what was right is below
}

// The thumb, then the beginning, the middle and the end of the channel.
QImage drawSlider(const Colors& colors, bool upright) {
  QImage picture = emptyCell({thumb + 3 * channelCell, thumb});
  QPainter painter(&picture);
  const Box knob{colors["line"], colors["button"], colors["button-low"], 2.5};
  drawBox(painter, {5, 1, 10, 18}, knob);
  painter.fillRect(9, 6, 2, 8, colors["accent"]);

  painter.setClipRect(thumb, 0, 3 * channelCell, thumb);
  drawBox(painter, {thumb, 8, 3 * channelCell, 4},
          {colors["line"], colors["faint-line"], colors["field"], 2});
  painter.end();
  if (upright) picture = turned(picture);
  Strip strip(picture.size(), markerColor, colors["face"]);
  strip.put(0, 0, picture);
  return strip.image();
}

}  // namespace

// An item under the mouse, at rest and selected; the ground, its upper and its lower edge; then, in
// the top row behind a gap, the three colours of the items' texts.
QImage drawListBox(const Colors& colors) {
  constexpr int width = 40, height = 20;
  const QColor field = colors["field"], line = colors["line"];
  Strip strip({6 * width + 6, height}, markerColor, field);
  for (int cell = 0; cell < 6; ++cell) {
    QImage picture = emptyCell({width, height});
    picture.fill(field);
    QPainter painter(&picture);
    if (cell == 0) painter.fillRect(2, 0, width - 4, height, colors["hover-low"]);
    if (cell == 2) painter.fillRect(2, 0, width - 4, height, colors["accent"]);
    painter.fillRect(0, 0, 1, height, line);
    painter.fillRect(width - 1, 0, 1, height, line);
    if (cell == 4) painter.fillRect(0, 0, width, 1, line);
    if (cell == 5) painter.fillRect(0, height - 1, width, 1, line);
    painter.end();
    strip.put(cell * width, 0, picture);
  }
  const char* const texts[] = {"text", "text", "field"};
  for (int i = 0; i < 3; ++i) strip.set(6 * width + 2 + i, 0, colors[texts[i]]);
  return strip.image();
}

QImage drawHorizontalSlider(const Colors& colors) { return drawSlider(colors, false); }
QImage drawVerticalSlider(const Colors& colors) { return drawSlider(colors, true); }
