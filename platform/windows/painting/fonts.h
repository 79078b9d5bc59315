// Letters as masks of pixels: crisp ones or, for people, with soft edges. A face is one family at
// one size and weight; it is shared by all fonts and threads that ask for it, and draws each letter
// only once. Letters that the family lacks come from the host's other fonts.
#pragma once

#include <QFont>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/windows/painting/context.h"

class QFontMetricsF;

namespace platform::painting {

struct Glyph {
  int left = 0;     // from the pen position
  int top = 0;      // from the baseline, down
  int advance = 0;  // a soft letter's own one, which measures round to whole pixels
  Mask mask;
};

// Soft letters stand at quarters of a pixel: at whole ones their distances would differ visibly.
inline constexpr int partsOfPixel = 4;

// A sign (signs.h) as a face shows it.
struct SignShape {
  struct Letter {
    int bytes;
    int width;
  };
  int advance = 0;
  std::vector<Letter> letters;  // in the order of the text
  mutable std::array<std::once_flag, 2> drawn;
  mutable std::array<Glyph, 2> glyphs;  // crisp and soft
  mutable std::array<std::once_flag, partsOfPixel> placed;
  mutable std::array<Glyph, partsOfPixel> places;  // soft, from each part of a pixel on
};

class FontFace {
 public:
  static std::shared_ptr<const FontFace> find(const LOGFONT& font);
  // A program without a screen has no letters: widths are then estimates and nothing is drawn.
  bool isComplete() const { return complete_; }

  int emHeight() const { return em_; }
  int ascent() const { return ascent_; }
  int descent() const { return descent_; }
  int height() const { return ascent_ + descent_; }
  int averageWidth() const { return average_; }
  int widest() const { return widest_; }
  int advance(std::string_view sign) const { return shape(sign).advance; }
  const Glyph& glyph(std::string_view sign, bool soft = false) const;
  // Of a face in parts: a soft letter in whole pixels, for a pen that is at that part of the first.
  const Glyph& glyphAt(std::string_view sign, int part) const;
  // The widths of its letters one by one: most signs have one.
  const std::vector<SignShape::Letter>& letters(std::string_view sign) const;
  // Keeps so many signs that the next one who asks had better take a fresh one.
  bool isFull() const { return signCount_ > mostSigns; }
  // The same face for the dots of a host that scales its screen.
  std::shared_ptr<const FontFace> inDots() const;
  // The same face with widths in parts of a pixel.
  std::shared_ptr<const FontFace> inParts() const;
  QFont font() const;  // for the calling thread only
  QFont crispFont() const;
  bool isFixed() const { return fixed_; }

  struct Key {
    std::string family;
    int em = 0;
    int width = 0;
    bool bold = false;
    bool italic = false;
    int parts = 1;  // in which widths count, of a pixel
    auto operator<=>(const Key&) const = default;
  };
  explicit FontFace(const Key& key);

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  static constexpr std::size_t asciiSize = 128;
  static constexpr std::size_t mostSigns = 5000;

  static std::shared_ptr<const FontFace> find(const Key& key);
  const SignShape& shape(std::string_view sign) const {
    const bool isAscii = sign.size() == 1 && static_cast<unsigned char>(sign[0]) < asciiSize;
    return isAscii ? ascii_[static_cast<std::size_t>(sign[0])] : otherShape(sign);
  }
  const SignShape& otherShape(std::string_view sign) const;
  void measure(std::string_view sign, const QFontMetricsF& metrics, SignShape& shape) const;
  Glyph draw(std::string_view sign, int advance, bool soft) const;
  QImage paint(std::string_view sign, int advance, bool soft, int margin) const;

  const Key key_;
  bool complete_ = false;
  bool fixed_ = false;
  int em_ = 0;
  int ascent_ = 0;
  int descent_ = 0;
  int average_ = 0;
  int stretch_ = 100;
  int widest_ = 0;
  std::array<SignShape, asciiSize> ascii_;
  mutable std::mutex lock_;
  mutable std::unordered_map<std::string, SignShape, Hash, std::equal_to<>> signs_;
  mutable std::atomic<std::size_t> signCount_ = 0;
};

// The face that a context writes with: the selected font in device pixels.
std::shared_ptr<const FontFace> faceOf(const DeviceContext& context);

}  // namespace platform::painting
