/*
 * Breaks the text into lines, finds the place of a letter and the letter at a place, and draws
 * lines. layOutAll fills lines_ from scratch, and changed renews it after an edit, from shortly
 * before the change until old and new breaks meet again; the searches need it sorted by start and
 * top. Letter places are not stored: walk works them out at every question, so drawing and xOf
 * agree. Lines with letters that run to the left go through turnedLetters, where text order and
 * order on screen differ.
 */
#include "platform/windows/controls/edit/edit_layout.h"

#include <algorithm>
#include <climits>

#include "platform/kernel/characters.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/painting/signs.h"

namespace platform {

namespace {

constexpr int bulletRadius = 2;

int breakLength(const std::string& text, int position) {
  const auto at = static_cast<std::size_t>(position);
  // CR CR LF is a break that EM_FMTLINES put in.
  if (text.compare(at, 3, "\r\r\n") == 0) return 3;
  return text.compare(at, 2, "\r\n") == 0 ? 2 : 1;
}

}  // namespace

bool isLineBreak(char character) { return character == '\r' || character == '\n'; }

const ParagraphFormat& TextLayout::paragraphAt(int position) const {
  return text_.paragraphFormats[static_cast<std::size_t>(text_.paragraphs.at(position))];
}

bool TextLayout::beginsParagraph(int position) const {
  return position == 0 || isLineBreak(text_.bytes[static_cast<std::size_t>(position) - 1]);
}

int TextLayout::tabAfter(int x, const ParagraphFormat& paragraph) const {
  // A stop exactly at x does not count, so a tab is never without width. Behind the paragraph's
  // own stops come even steps: with a tabWidth of 32, x 64 and x 70 both go to 96.
  const auto stop = std::upper_bound(paragraph.tabs.begin(), paragraph.tabs.end(), x);
  if (stop != paragraph.tabs.end()) return *stop;
  const int step = std::max(1, tabWidth);
  return (x / step + 1) * step;
}

// Takes letters until a line break, the end of the text or the end of the room, and remembers the
// last place where the line may end. With letters and blanks 10 wide and room for 40, "ab cd"
// notes a break at 3 with ink 20; d would reach 50, so the line ends at 3 and is 20 wide.
TextLayout::Line TextLayout::layOut(int start) const {
  Line line;
  line.start = start;
  const ParagraphFormat& paragraph = paragraphAt(start);
  const int indent = beginsParagraph(start) ? paragraph.firstIndent : paragraph.indent;
  const int room = wrapWidth - paragraph.rightIndent;
  const int size = text_.size();
  int x = indent, ink = indent;  // `ink`: without the blanks at the end
  int lastBreak = -1, inkAtBreak = 0, descent = 0;
  const LetterFormat* format = nullptr;
  const auto use = [&](const LetterFormat& next) {
    if (&next == format) return;
    format = &next;
    line.ascent = std::max(line.ascent, format->ascent + std::max(0, format->raised));
    descent = std::max(descent, format->descent + std::max(0, -format->raised));
  };
  LetterReader reader(text_, start, password);
  int position = start;
  char before = 0;
  while (position < size) {
    const Letter letter = reader.next();
    use(reader.format());
    const char byte = text_.bytes[static_cast<std::size_t>(position)];
    if (manyLines && isLineBreak(byte)) {
      line.hard = true;
      break;
    }
    const bool blank = byte == ' ' || byte == '\t';
    const int width = byte == '\t' && password.empty() ? tabAfter(x, paragraph) - x : letter.width;
    // Asked only where a letter beyond ASCII stands: the text may be long.
    const bool mayBreak = wrapWidth > 0 && position > start && ((byte | before) & 0x80);
    before = byte;
    if (mayBreak && breaksWithoutBlank(text_.bytes, static_cast<std::size_t>(position))) {
      lastBreak = position;
      inkAtBreak = ink;
    }
    // Blanks may hang over the edge and never force a break. The first letter is taken even if it
    // is too wide, since an empty line would start again at the same place forever.
    if (wrapWidth > 0 && !blank && x + width > room && position > start) {
      line.midWord = lastBreak < 0;
      line.end = line.next = line.midWord ? position : lastBreak;
      line.width = line.midWord ? x : inkAtBreak;
      line.height = line.ascent + descent;
      return line;
    }
    line.turns = line.turns || letter.runsLeft;
    x += width;
    if (!blank) ink = x;
    position = letter.end;
    if (blank || byte == '-') {
      lastBreak = position;
      inkAtBreak = ink;
    }
  }
  // Only a line without letters gets here without a format. Its height comes from the format at
  // that place or, at the end of the text, from that of the last letter.
  if (!format)
    use(text_.letterFormats[static_cast<std::size_t>(
        text_.letters.at(std::max(0, std::min(position, size - 1))))]);
  line.end = position;
  line.next = line.hard ? position + breakLength(text_.bytes, position) : position;
  line.width = x;
  line.height = line.ascent + descent;
  return line;
}

void TextLayout::layOutAll() {
  lines_.clear();
  int start = 0, top = 0;
  // Runs at least once, so an empty text has one line. After a line break another line follows
  // even at the end: "a\r\n" gives 0 to 1 and an empty line at 3.
  do {
    Line line = layOut(start);
    line.top = top;
    top += line.height;
    start = line.next;
    lines_.push_back(line);
  } while (lines_.back().hard || start < text_.size());
}

TextLayout::Span TextLayout::changed(int from, int removed, int added) {
  // Expects text_ to hold the new text while lines_ still has the old positions; delta turns one
  // into the other behind the change. The result names the lines made anew, its end not included.
  const int delta = added - removed;
  // A word may move up to the line before, and a line feed may join a carriage return there.
  int first = lineOf(from);
  if (first > 0) --first;
  while (first > 0 && line(first - 1).midWord) --first;
  std::vector<Line> made;
  auto old = static_cast<std::size_t>(first);
  int start = line(first).start, top = line(first).top;
  for (;;) {
    while (old < lines_.size() && lines_[old].start + delta < start) ++old;
    // The old lines are right again where a new line starts at an old start, behind both the added
    // and the removed text. The line before must end in the same way too, since a hard break
    // decides between firstIndent and indent.
    const bool same = !made.empty() && old > 0 && old < lines_.size() && start >= from + added &&
                      lines_[old].start + delta == start && lines_[old].start >= from + removed &&
                      lines_[old - 1].hard == made.back().hard;
    if (same) break;
    Line next = layOut(start);
    next.top = top;
    top += next.height;
    start = next.next;
    made.push_back(next);
    if (!next.hard && start >= text_.size()) {
      old = lines_.size();
      break;
    }
  }
  const int moved = old < lines_.size() ? top - lines_[old].top : 0;
  if (delta != 0 || moved != 0) {
    for (std::size_t i = old; i < lines_.size(); ++i) {
      Line& each = lines_[i];
      each.start += delta;
      each.end += delta;
      each.next += delta;
      each.top += moved;
    }
  }
  const auto begin = lines_.begin() + first;
  const auto end = lines_.begin() + static_cast<long>(old);
  const auto kept = std::min(made.size(), static_cast<std::size_t>(end - begin));
  std::copy(made.begin(), made.begin() + static_cast<long>(kept), begin);
  if (kept < made.size())
    lines_.insert(end, made.begin() + static_cast<long>(kept), made.end());
  else
    lines_.erase(begin + static_cast<long>(kept), end);
  return {first, first + static_cast<int>(made.size())};
}

int TextLayout::width() const {
  int widest = 0;
  for (const Line& each : lines_) widest = std::max(widest, each.width);
  return widest;
}

int TextLayout::lineOf(int position) const {
  const auto after =
      std::upper_bound(lines_.begin(), lines_.end(), position,
                       [](int wanted, const Line& each) { return wanted < each.start; });
  return std::max(0, static_cast<int>(after - lines_.begin()) - 1);
}

int TextLayout::lineAt(int y) const {
  const auto after =
      std::upper_bound(lines_.begin(), lines_.end(), y,
                       [](int wanted, const Line& each) { return wanted < each.top; });
  return std::max(0, static_cast<int>(after - lines_.begin()) - 1);
}

int TextLayout::leftOf(const Line& wanted) const {
  const ParagraphFormat& paragraph = paragraphAt(wanted.start);
  const int indent = beginsParagraph(wanted.start) ? paragraph.firstIndent : paragraph.indent;
  const int room = areaWidth - paragraph.rightIndent - wanted.width;
  if (paragraph.align == DT_CENTER) return std::max(0, room / 2) + indent;
  if (paragraph.align == DT_RIGHT) return std::max(0, room) + indent;
  return indent;
}

template <class Visit>
void TextLayout::walkFromLeft(const Line& wanted, const Visit& visit) const {
  const ParagraphFormat& paragraph = paragraphAt(wanted.start);
  PlacedLetter letter;
  letter.left = leftOf(wanted);
  // layOut measured tabs from the paragraph's edge. Centred and right-aligned lines are shifted,
  // so the shift is taken out before tabAfter and put back, or tabs would differ in width from the
  // layout.
  const int tabOrigin =
      letter.left - (beginsParagraph(wanted.start) ? paragraph.firstIndent : paragraph.indent);
  LetterReader reader(text_, wanted.start, password);
  for (letter.end = wanted.start; letter.end < wanted.end; letter.left += letter.width) {
    static_cast<Letter&>(letter) = reader.next();
    if (text_.bytes[static_cast<std::size_t>(letter.start)] == '\t' && password.empty())
      letter.width = tabAfter(letter.left - tabOrigin, paragraph) + tabOrigin - letter.left;
    if (!visit(letter)) return;
  }
}

std::vector<TextLayout::PlacedLetter> TextLayout::turnedLetters(const Line& wanted) const {
  std::vector<PlacedLetter> letters;
  // The first pass from left to right gives the widths, tabs included. Then each letter gets its
  // run's level, and the visual order deals out the left edges anew. The list itself stays in text
  // order.
  walkFromLeft(wanted, [&](const PlacedLetter& letter) {
    letters.push_back(letter);
    return true;
  });
  const auto start = static_cast<std::size_t>(wanted.start);
  const auto signs = painting::signsOf(
      std::string_view(text_.bytes).substr(start, static_cast<std::size_t>(wanted.end) - start));
  std::vector<BYTE> levels;
  auto sign = signs.begin();
  for (PlacedLetter& letter : letters) {
    while (sign + 1 < signs.end() && start + sign->end <= static_cast<std::size_t>(letter.start))
      ++sign;
    letter.level = sign->level;
    letter.runsLeft = sign->runsLeft();
    levels.push_back(letter.level);
  }
  int left = leftOf(wanted);
  for (const int number : painting::visualOrder(levels)) {
    PlacedLetter& letter = letters[static_cast<std::size_t>(number)];
    letter.left = left;
    left += letter.width;
  }
  return letters;
}

template <class Visit>
void TextLayout::walk(const Line& wanted, const Visit& visit) const {
  // Letters come in text order both ways. Only in a line that does not turn do their left edges go
  // steadily to the right, so only there may a visitor stop at the first letter beyond an edge.
  if (!wanted.turns) {
    walkFromLeft(wanted, visit);
    return;
  }
  for (const PlacedLetter& letter : turnedLetters(wanted))
    if (!visit(letter)) return;
}

int TextLayout::xOf(int index, int position) const {
  const Line& wanted = line(index);
  int result = leftOf(wanted);
  walk(wanted, [&](const PlacedLetter& letter) {
    // A letter before the position puts the result at its far side, the one behind at its near
    // side; for letters that run to the left the sides are swapped. The walk ends at the first
    // letter not before the position.
    const bool isBefore = letter.start < position;
    // In a line that turns, a gap has two sides: the letter behind it counts.
    if (isBefore || wanted.turns)
      result = isBefore != letter.runsLeft ? letter.right() : letter.left;
    return isBefore;
  });
  return result;
}

int TextLayout::gapAt(const Line& wanted, int x) const {
  int result = wanted.end;
  if (!wanted.turns) {
    walkFromLeft(wanted, [&](const PlacedLetter& letter) {
      // The half where x falls decides: a letter 10 wide at 0 takes 0 to 4 as before it and 5 on
      // as behind it.
      if (x >= letter.left + (letter.width + 1) / 2) return true;
      result = letter.start;
      return false;
    });
    return result;
  }
  int nearest = INT_MAX;
  for (const PlacedLetter& letter : turnedLetters(wanted)) {
    const int distance = std::max({0, letter.left - x, x - letter.right() + 1});
    if (distance >= nearest) continue;
    nearest = distance;
    const bool isRightHalf = x >= letter.left + (letter.width + 1) / 2;
    result = isRightHalf != letter.runsLeft ? letter.end : letter.start;
  }
  return result;
}

int TextLayout::positionAt(int index, int x) const {
  return std::min(gapAt(line(index), x), lastGapOf(index));
}

// The gap after a line's last blank belongs to the next line.
int TextLayout::lastGapOf(int index) const {
  const Line& wanted = line(index);
  // The end of a wrapped line is the next line's start, and lineOf would put the caret there. For
  // "ab " from 0 to 3 the last gap is 2; hard lines and the last line keep their end.
  if (wanted.hard || wanted.end >= text_.size() || wanted.end == wanted.start) return wanted.end;
  return static_cast<int>(previousCharacter(text_.bytes, static_cast<std::size_t>(wanted.end)));
}

int TextLayout::letterAt(int index, int x) const {
  int result = -1;
  const bool turns = line(index).turns;
  walk(line(index), [&](const PlacedLetter& letter) {
    if (x >= letter.left && x < letter.right()) result = letter.start;
    return result < 0 && (turns || x >= letter.left);
  });
  return result;
}

// ---- Drawing ------------------------------------------------------------------------------

struct TextLayout::Piece {
  int start = -1;
  int end = -1;
  BYTE level = 0;
  std::string text;
  int left = INT_MAX, right = 0;
  int selectedLeft = INT_MAX, selectedRight = 0;

  bool isSelected() const { return selectedLeft < selectedRight; }
  // The selection may end within a word whose letters join.
  bool isWhole() const { return selectedLeft == left && selectedRight == right; }

  void add(const PlacedLetter& letter, int x, std::string_view shown, bool selected) {
    if (start < 0) {
      start = letter.start;
      level = letter.level;
    }
    end = letter.end;
    text += shown;
    left = std::min(left, x);
    right = std::max(right, x + letter.width);
    if (!selected) return;
    selectedLeft = std::min(selectedLeft, x);
    selectedRight = std::max(selectedRight, x + letter.width);
  }
};

void TextLayout::draw(HDC context, const Line& wanted, int y, const Piece& piece,
                      const Colors& colors) const {
  const LetterFormat& format =
      text_.letterFormats[static_cast<std::size_t>(text_.letters.at(piece.start))];
  SelectObject(context, format.font ? HGDIOBJ(format.font) : GetStockObject(SYSTEM_FONT));
  const auto write = [&](COLORREF ink, COLORREF back, const RECT& area, UINT options) {
    SetTextColor(context, ink);
    if (back != CLR_INVALID) {
      SetBkColor(context, back);
      options |= ETO_OPAQUE;
    }
    if (piece.level & 1) options |= ETO_RTLREADING;
    // All formats share one baseline, wanted.ascent below y. With a line ascent of 13, letters of
    // ascent 10 start at y + 3, and raised by 3 at y.
    ExtTextOut(context, piece.left, y + wanted.ascent - format.ascent - format.raised, options,
               options & (ETO_OPAQUE | ETO_CLIPPED) ? &area : nullptr, piece.text.data(),
               static_cast<UINT>(piece.text.size()), nullptr);
  };
  // A partly selected piece is written twice: whole in its own colours, then whole again in the
  // selection's, clipped to the selected part. Joined letters keep their shape that way.
  if (!piece.isSelected() || !piece.isWhole())
    write(format.color != CLR_INVALID ? format.color : colors.text,
          format.back != CLR_INVALID ? format.back : colors.back,
          {piece.left, y, piece.right, y + wanted.height}, 0);
  if (piece.isSelected())
    write(colors.selectedText, colors.selectedBack,
          {piece.selectedLeft, y, piece.selectedRight, y + wanted.height},
          piece.isWhole() ? 0 : UINT{ETO_CLIPPED});
}

void TextLayout::draw(HDC context, const Line& wanted, int x, int y, int left, int right,
                      int selectionStart, int selectionEnd, const Colors& colors) const {
  const ParagraphFormat& paragraph = paragraphAt(wanted.start);
  if (paragraph.bullet && beginsParagraph(wanted.start)) {
    const HGDIOBJ before = SelectObject(context, GetStockObject(BLACK_BRUSH));
    const int middle = x + leftOf(wanted) - 10, height = y + wanted.ascent * 2 / 3;
    Ellipse(context, middle - bulletRadius, height - bulletRadius, middle + bulletRadius + 1,
            height + bulletRadius + 1);
    SelectObject(context, before);
  }
  SetBkMode(context, TRANSPARENT);
  const std::string_view bytes = text_.bytes;
  Piece piece;
  const auto flush = [&] {
    if (piece.start >= 0) draw(context, wanted, y, piece, colors);
    piece = {};
  };
  int runEnd = -1;
  walk(wanted, [&](const PlacedLetter& letter) {
    const int at = x + letter.left;
    // Right of the strip a line that does not turn is done; in one that turns, later letters may
    // still stand within it.
    if (at >= right && !letter.goesOn) return wanted.turns;
    if (at + letter.width <= left && !letter.joined) return true;
    const bool tab = text_.bytes[static_cast<std::size_t>(letter.start)] == '\t';
    const bool selected = letter.start >= selectionStart && letter.start < selectionEnd;
    // A piece goes on only with the next letter of the same format run and level. A change of
    // selection ends it, except at letters with goesOn, and so a piece can be partly selected.
    const bool fits =
        letter.start == piece.end && letter.start < runEnd && !tab && letter.level == piece.level &&
        (letter.goesOn || (selected == piece.isSelected() && (!selected || piece.isWhole())));
    if (!fits) {
      flush();
      runEnd = text_.letters.endOf(letter.start, text_.size());
    }
    const auto size = static_cast<std::size_t>(letter.end - letter.start);
    piece.add(letter, at,
              tab                ? std::string_view()
              : password.empty() ? bytes.substr(static_cast<std::size_t>(letter.start), size)
                                 : password,
              selected);
    // A tab is a piece without text, of which at most the ground is filled; it is written at once,
    // so nothing joins it.
    if (tab) flush();
    return true;
  });
  flush();
}

}  // namespace platform
