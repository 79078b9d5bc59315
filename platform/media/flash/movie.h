// A Flash file in memory: what can be shown, and when. Read once; players only look at it.
#pragma once

#include <QBrush>
#include <QImage>
#include <QPainterPath>
#include <map>
#include <optional>
#include <variant>
#include <vector>

#include "platform/media/flash/reader.h"

namespace platform::flash {

// How a character's colours are changed where it is placed, from red to alpha.
struct ColorChange {
  double factor[4] = {1, 1, 1, 1};
  double added[4] = {0, 0, 0, 0};

  QColor operator()(const QColor& color) const;
  ColorChange operator*(const ColorChange& inner) const;  // the inner one first
  bool isPlain() const { return *this == ColorChange(); }
  bool operator==(const ColorChange&) const = default;
};

// Areas and lines from below to above.
struct Shape {
  struct Part {
    QPainterPath path;
    QBrush brush;          // textures and gradients with their place
    double lineWidth = 0;  // 0: an area
  };
  std::vector<Part> parts;
};

struct SoundData {
  std::vector<BYTE> file;  // as a sound file has it; empty: of a kind that isn't known
};

struct Placement {
  int depth = 0;
  std::optional<int> character;  // none: what is there is changed
  std::optional<QTransform> matrix;
  std::optional<ColorChange> color;
};
struct Removal {
  int depth = 0;
};
struct SoundStart {
  int character = 0;
  bool stops = false;
};
struct Action {
  enum Kind { play, stop, next, previous, goToFrame } kind;
  int frame = 0;
};
struct Frame {
  std::vector<std::variant<Placement, Removal, SoundStart>> changes;
  std::vector<Action> actions;
};
using Timeline = std::vector<Frame>;

using Character = std::variant<Shape, Timeline, QImage, SoundData>;

struct Movie {
  QRectF stage;      // in pixels
  double rate = 12;  // frames in a second
  QColor background = Qt::white;
  std::map<int, Character> characters;
  Timeline frames;

  // Nothing for what isn't a movie. What it has that isn't known is left out; a damaged one ends
  // where the damage begins.
  static std::optional<Movie> read(std::span<const BYTE> file);
};

}  // namespace platform::flash
