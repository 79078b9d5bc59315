// A text with formats, divided into lines: where each letter stands, which letter is at a point,
// and how a line is drawn. A change lays out only the lines that it touches.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "platform/windows/controls/edit/edit_runs.h"
#include "platform/windows/painting/gdi.h"

namespace platform {

struct LetterFormat {
  HFONT font;
  int ascent = 0;
  int descent = 0;
  int average = 0;
  std::array<int, 256> widths{};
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

class TextLayout {
 public:
  struct Line {
    int start = 0;
    int end = 0;   // of what is shown
    int next = 0;  // where the next line begins
    int width = 0;
    int top = 0;
    int height = 0;
    int ascent = 0;
    bool hard = false;     // ends in a line break of the text
    bool midWord = false;  // a word too long for the line was cut
  };
  struct Colors {
    COLORREF text;
    COLORREF selectedText;
    COLORREF selectedBack;
    COLORREF back = CLR_INVALID;  // behind letters without a colour of their own
  };
  struct Span {
    int first;
    int end;
  };

  explicit TextLayout(const FormattedText& text) : text_(text) {}

  bool manyLines = false;
  int wrapWidth = 0;  // 0: lines are as long as they are
  int areaWidth = 0;  // for centred and right-aligned lines
  int tabWidth = 0;   // between stops that no format names
  char password = 0;

  void layOutAll();
  Span changed(int from, int removed, int added);  // the lines that were laid out again

  const std::vector<Line>& lines() const { return lines_; }
  const Line& line(int index) const { return lines_[static_cast<std::size_t>(index)]; }
  int count() const { return static_cast<int>(lines_.size()); }
  int height() const { return lines_.back().top + lines_.back().height; }
  int width() const;
  int lineOf(int position) const;
  int lineAt(int y) const;
  int leftOf(const Line& line) const;
  int xOf(int line, int position) const;
  int positionAt(int line, int x) const;  // the nearest gap between letters
  int letterAt(int line, int x) const;    // the letter under the point, -1: none

  // `x` is where the text's left edge lies, `y` the line's top. Only what lies between `left` and
  // `right` is drawn; the ground is there already.
  void draw(HDC context, const Line& line, int x, int y, int left, int right, int selectionStart,
            int selectionEnd, const Colors& colors) const;

 private:
  Line layOut(int start) const;
  bool beginsParagraph(int position) const;
  const ParagraphFormat& paragraphAt(int position) const;
  int tabAfter(int x, const ParagraphFormat& paragraph) const;
  // Calls visit(position, x, width) for each letter until it answers false.
  template <class Visit>
  void walk(const Line& line, const Visit& visit) const;

  const FormattedText& text_;
  std::vector<Line> lines_{1};
};

bool isLineBreak(char character);

}  // namespace platform
