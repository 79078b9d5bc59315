// The letters of a text one after the other, in its order, with the room that each takes.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "platform/windows/controls/edit/edit_runs.h"
#include "platform/windows/painting/gdi.h"

namespace platform {

namespace painting {
class FontFace;
}

struct LetterFormat {
  HFONT font;
  int ascent = 0;
  int descent = 0;
  int average = 0;
  std::array<int, 128> widths{};  // of the letters of ASCII
  std::shared_ptr<const painting::FontFace> face;
  COLORREF color = CLR_INVALID;  // CLR_INVALID: the text's own colour
  COLORREF back = CLR_INVALID;
  int raised = 0;  // pixels above the line
};
LetterFormat measureFont(HFONT font);

struct ParagraphFormat {
  UINT align = DT_LEFT;  // DT_LEFT, DT_CENTER, DT_RIGHT
  int firstIndent = 0;
  int indent = 0;  // of the lines after the first
  int rightIndent = 0;
  bool bullet = false;
  std::vector<int> tabs;  // ascending
};

struct FormattedText {
  std::string bytes;
  FormatRuns letters;
  FormatRuns paragraphs;
  std::vector<LetterFormat> letterFormats{1};
  std::vector<ParagraphFormat> paragraphFormats{1};
  int size() const { return static_cast<int>(bytes.size()); }
};

struct Letter {
  int start = 0;
  int end = 0;
  int width = 0;          // nothing is said of tabs
  bool joined = false;    // part of a word that is drawn as one
  bool goesOn = false;    // and not its first letter
  bool runsLeft = false;  // of a script that does
};

class LetterReader {
 public:
  // `password` stands in place of each letter, unless it is empty.
  LetterReader(const FormattedText& text, int position, const std::string& password)
      : text_(text), password_(password), position_(position) {}

  // Before the end of the text.
  Letter next() {
    if (position_ >= runEnd_) takeFormat();
    if (waiting_ < word_.size()) return step(word_[waiting_++]);
    const char byte = at(position_);
    if (password_.empty() && byte >= 0 && at(position_ + 1) >= 0)
      return step({position_, position_ + 1, format_->widths[static_cast<std::size_t>(byte)]});
    readWord();
    return step(word_[waiting_++]);
  }
  const LetterFormat& format() const { return *format_; }  // of the last letter

 private:
  char at(int position) const {  // a zero behind the end
    return text_.bytes.c_str()[position];
  }
  Letter step(const Letter& letter) {
    position_ = letter.end;
    return letter;
  }
  void takeFormat();
  void readWord();

  const FormattedText& text_;
  const std::string& password_;
  int position_;
  int runEnd_ = -1;
  const LetterFormat* format_ = nullptr;
  std::vector<Letter> word_;
  std::size_t waiting_ = 0;
};

}  // namespace platform
