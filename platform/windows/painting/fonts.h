// Letters as masks of pixels: crisp ones or, for people, with soft edges. A face is one family at
// one size and weight; it is shared by all fonts and threads that ask for it, and draws each letter
// only once.
#pragma once

#include <QFont>
#include <array>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/windows/painting/context.h"

namespace platform::painting {

struct Glyph {
  int left = 0;  // from the pen position
  int top = 0;   // from the baseline, down
  Mask mask;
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
  int advance(char character) const { return advances_[static_cast<unsigned char>(character)]; }
  int width(std::string_view text) const;
  const Glyph& glyph(char character, bool soft = false) const;
  // The same face for the dots of a host that scales its screen.
  std::shared_ptr<const FontFace> inDots() const;
  QFont font() const;  // for the calling thread only
  bool isFixed() const { return fixed_; }

  struct Key {
    std::string family;
    int em = 0;
    int width = 0;
    bool bold = false;
    bool italic = false;
    auto operator<=>(const Key&) const = default;
  };
  explicit FontFace(const Key& key);

 private:
  struct Letters {
    std::array<std::once_flag, 256> drawn;
    std::array<Glyph, 256> glyphs;
  };
  static std::shared_ptr<const FontFace> find(const Key& key);
  Glyph draw(char character, bool soft) const;

  const Key key_;
  bool complete_ = false;
  bool fixed_ = false;
  int em_ = 0;
  int ascent_ = 0;
  int descent_ = 0;
  int average_ = 0;
  int stretch_ = 100;
  int widest_ = 0;
  std::array<int, 256> advances_{};
  mutable Letters crisp_, soft_;
};

// The face that a context writes with: the selected font in device pixels.
std::shared_ptr<const FontFace> faceOf(const DeviceContext& context);

}  // namespace platform::painting
