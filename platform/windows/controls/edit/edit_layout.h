// A text with formats, divided into lines: where each letter stands, which letter is at a point,
// and how a line is drawn. A change lays out only the lines that it touches.
#pragma once

#include <string>
#include <vector>

#include "platform/windows/controls/edit/edit_letters.h"

namespace platform {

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
    bool turns = false;    // some of its letters run to the left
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
  int wrapWidth = 0;     // 0: lines are as long as they are
  int areaWidth = 0;     // for centred and right-aligned lines
  int tabWidth = 0;      // between stops that no format names
  std::string password;  // shown in place of each letter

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
  int lastGapOf(int line) const;
  int letterAt(int line, int x) const;  // the letter under the point, -1: none

  // `x` is where the text's left edge lies, `y` the line's top. Only what lies between `left` and
  // `right` is drawn; the ground is there already.
  void draw(HDC context, const Line& line, int x, int y, int left, int right, int selectionStart,
            int selectionEnd, const Colors& colors) const;

 private:
  Line layOut(int start) const;
  bool beginsParagraph(int position) const;
  const ParagraphFormat& paragraphAt(int position) const;
  int tabAfter(int x, const ParagraphFormat& paragraph) const;
  struct PlacedLetter : Letter {
    int left = 0;
    BYTE level = 0;  // letters of one level that follow each other stand side by side
    int right() const { return left + width; }
  };
  struct Piece;  // letters that are drawn at once

  // Calls visit(letter) for each letter in the order of the text until it answers false.
  template <class Visit>
  void walk(const Line& line, const Visit& visit) const;
  template <class Visit>
  void walkFromLeft(const Line& line, const Visit& visit) const;
  std::vector<PlacedLetter> turnedLetters(const Line& line) const;
  int gapAt(const Line& line, int x) const;
  void draw(HDC context, const Line& line, int y, const Piece& piece, const Colors& colors) const;

  const FormattedText& text_;
  std::vector<Line> lines_{1};
};

bool isLineBreak(char character);

}  // namespace platform
