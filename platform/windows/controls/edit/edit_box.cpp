/*
 * Keeps the text of an edit field in step with its formats, layout, undo history, scroll position
 * and picture. Changes go through replace(), which checks them, notes how to take them back and
 * leaves the work on bytes, formats and layout to apply(); undo() and redo() get there through
 * swap(), while setText() starts afresh without a history. Positions are byte offsets, and
 * topLine_ and scrollX_ turn places in the layout into places in the window. The parent may
 * destroy the window while it is being told something, so IsWindow() is asked before work goes on.
 */
#include "platform/windows/controls/edit/edit_box.h"

#include <cstring>

#include "platform/kernel/characters.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"
#include "platform/windows/controls/scrolling.h"
#include "platform/windows/manager/dialogs/button_control.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {
// Pixels left free on each side before the margins are taken off: a client area 100 wide without
// margins leaves 98 for text.
constexpr int areaInset = 1;
}

// ---- The text -----------------------------------------------------------------------------

void EditBox::tell(UINT code) { tellCommand(window_, static_cast<int>(code)); }

// New text looks like the letter before it: at position 5 it takes the format of byte 4. At 0
// there is none before, so the format at 0 serves.
int EditBox::formatForInsertion(int position) const {
  return text_.letters.at(std::max(0, position - 1));
}

// Replaces everything and gives the whole new text the formats that stood at position 0. Neither
// the limit nor read-only is looked at, and the change can't be undone.
void EditBox::setText(const std::string& text, bool tells) {
  const int format = text_.letters.at(0);
  const int paragraph = text_.paragraphs.at(0);
  const int before = size();
  text_.bytes = text;
  text_.letters = FormatRuns();
  text_.letters.set(0, size(), format, size());
  text_.paragraphs = FormatRuns();
  text_.paragraphs.set(0, size(), paragraph, size());
  history_.clear();
  // This has to come before layOut(), which looks up the line of the caret: an old position could
  // lie behind the end of a shorter text.
  anchor_ = caret_ = topLine_ = scrollX_ = 0;
  wantedX_ = -1;
  // What a program completes while a person writes still counts as written.
  if (!telling_) modified_ = false;
  layOut();
  textChanged(0, before, size());
  invalidate();
  if (!tells) return;
  tell(EN_UPDATE);
  if (IsWindow(window_)) tell(EN_CHANGE);
}

// Changes bytes, formats and layout, in this order, since the format runs are given the new size.
// Selection, history and notifications are left to the caller, and the range must lie within the
// text.
void EditBox::apply(Range range, const std::string& text, int format) {
  invalidateText(selection());  // it moves with every change
  const int removed = range.to - range.from, added = static_cast<int>(text.size());
  const int lines = layout_.count(), height = layout_.height();
  const int paragraph = text_.paragraphs.at(range.from);
  text_.bytes.replace(static_cast<std::size_t>(range.from), static_cast<std::size_t>(removed),
                      text);
  text_.letters.replaced(range.from, removed, added, format, size());
  text_.paragraphs.replaced(range.from, removed, added, paragraph, size());
  const TextLayout::Span span = layout_.changed(range.from, removed, added);
  // If the number of lines or the height has changed, all that lies below has moved and is painted
  // again; otherwise the lines laid out anew are enough.
  const bool moved = lines != layout_.count() || height != layout_.height();
  // A deletion can leave the top line behind the end, where there is no line to look up. With 4
  // lines left, a top line of 9 becomes 3.
  if (topLine_ >= layout_.count()) {
    topLine_ = layout_.count() - 1;
    invalidate();
  }
  invalidateLines(span.first, moved ? -1 : span.end);
  textChanged(range.from, removed, added);
}

// Whether the text has room in an edit that doesn't scroll by itself.
bool EditBox::fits() const {
  // A field of many lines counts as at least one line high: with an area of 10 and lines of 16,
  // one line still fits and two don't.
  const RECT area = textArea();
  if (isMultiline())
    return (style() & (ES_AUTOVSCROLL | WS_VSCROLL)) || wantedBars_ ||
           layout_.height() <= std::max(heightOf(area), layout_.line(0).height);
  return (style() & ES_AUTOHSCROLL) || layout_.width() <= widthOf(area);
}

// Gives false when the change was refused or taken back, true when there was nothing to do or it
// was made, even if the window is gone afterwards. Changes by the program pass by mayChange() and
// the limit. A negative format means that of the neighbouring letter.
bool EditBox::replace(Range range, std::string text, Source source, int format) {
  if (range.empty() && text.empty()) return true;
  const bool limited = source != Source::program;
  if (limited && !mayChange(range)) return false;
  const std::size_t kept = text_.bytes.size() - static_cast<std::size_t>(range.to - range.from);
  bool full = limited && kept + text.size() > limit_;
  if (full) {
    // With a limit of 10, a text of 8 and 3 bytes selected, 5 are kept and at most 5 of the new
    // ones go in. The sizes are unsigned, so the difference is only taken when the limit is
    // larger; a program may have set a text beyond it.
    text = cutToSize(text, limit_ > kept ? limit_ - kept : 0);
    if (text.empty()) {
      tell(EN_MAXTEXT);
      return false;
    }
  }
  if (format < 0) format = formatForInsertion(range.from);
  // All that is needed to go back is gathered before apply(), which overwrites the old bytes and
  // formats.
  EditChange change;
  change.from = range.from;
  change.added = static_cast<int>(text.size());
  change.removed = text_.bytes.substr(static_cast<std::size_t>(range.from),
                                      static_cast<std::size_t>(range.to - range.from));
  if (!range.empty()) change.removedFormats = text_.letters.copy(range.from, range.to);
  change.typing = source == Source::typing;
  change.anchor = anchor_;
  change.caret = caret_;
  apply(range, text, format);
  const bool byHand = source == Source::typing || source == Source::pasting;
  // Only the finished layout tells whether the text fits, so the change is made first and swapped
  // back if it doesn't. A change that doesn't lengthen the text is let through, so an overfull
  // field can still be shortened. Up to here the history and the caret haven't been touched.
  if (byHand && change.added > range.to - range.from && !fits()) {
    EditChange ignored;
    swap(change, ignored);
    tell(EN_MAXTEXT);
    return false;
  }
  history_.add(std::move(change));
  anchor_ = caret_ = range.from + static_cast<int>(text.size());
  wantedX_ = -1;
  modified_ = true;
  tell(EN_UPDATE);
  if (!IsWindow(window_)) return true;
  updateBars();
  showCaret(true);
  selectionMoved();
  // While EN_CHANGE is being handled, a setText() from the parent leaves modified_ as it is, so a
  // completed entry still counts as changed.
  telling_ = true;
  if (IsWindow(window_)) tell(EN_CHANGE);
  telling_ = false;
  if (full && IsWindow(window_)) tell(EN_MAXTEXT);
  return true;
}

// Upper and lower case are forced on the new bytes alone, whatever their source; text already in
// the field stays as it is.
void EditBox::replaceSelection(const std::string& text, Source source) {
  std::string bytes = text;
  if (!isRich() && (style() & ES_UPPERCASE))
    CharUpperBuff(bytes.data(), static_cast<DWORD>(bytes.size()));
  if (!isRich() && (style() & ES_LOWERCASE))
    CharLowerBuff(bytes.data(), static_cast<DWORD>(bytes.size()));
  replace(selection(), std::move(bytes), source);
}

// Takes a change back and tells how to make it again.
void EditBox::swap(const EditChange& change, EditChange& inverse) {
  // If "abc" was typed over "xy" at 4, bytes 4 to 7 give way to "xy", and the inverse notes 2
  // bytes added and "abc" removed. Swapping the inverse brings "abc" back.
  const Range range{change.from, change.from + change.added};
  inverse.from = change.from;
  inverse.anchor = anchor_;
  inverse.caret = caret_;
  inverse.added = static_cast<int>(change.removed.size());
  inverse.removed = text_.bytes.substr(static_cast<std::size_t>(range.from),
                                       static_cast<std::size_t>(change.added));
  if (!range.empty()) inverse.removedFormats = text_.letters.copy(range.from, range.to);
  apply(range, change.removed, formatForInsertion(range.from));
  if (change.removed.empty()) return;
  // apply() gave the text one single format, so the noted ones are laid over it. They can change
  // widths and heights, hence the second layout of the same bytes, with as many removed as added.
  text_.letters.paste(change.from, inverse.added, change.removedFormats, size());
  const TextLayout::Span span = layout_.changed(change.from, inverse.added, inverse.added);
  invalidateLines(span.first, -1);
}

// The common end of undo() and redo(). The text counts as modified even when undo has brought back
// what was there at first.
void EditBox::tellRestored() {
  modified_ = true;
  tell(EN_UPDATE);
  if (!IsWindow(window_)) return;
  updateBars();
  showCaret(true);
  selectionMoved();
  tell(EN_CHANGE);
}

bool EditBox::undo() {
  const auto change = history_.takeUndo();
  if (!change) return false;
  EditChange inverse;
  swap(*change, inverse);
  // Set only after swap(), which notes the present anchor and caret in the inverse.
  anchor_ = change->anchor;
  caret_ = change->caret;
  history_.undone(std::move(inverse));
  tellRestored();
  return true;
}

bool EditBox::redo() {
  const auto change = history_.takeRedo();
  if (!change) return false;
  EditChange inverse;
  swap(*change, inverse);
  // Here inverse.added is the length of the text put in again: "abc" typed at 4, undone and redone
  // leaves the caret at 7.
  anchor_ = caret_ = change->from + inverse.added;
  history_.redone(std::move(inverse));
  tellRestored();
  return true;
}

// With EM_FMTLINES the breaks of wrapped lines are part of the text that is handed out.
std::string EditBox::textToGive() const {
  if (!formatsLines_) return text_.bytes;
  std::string text;
  for (const TextLayout::Line& line : layout_.lines()) {
    text.append(text_.bytes, static_cast<std::size_t>(line.start),
                static_cast<std::size_t>(line.next - line.start));
    // A hard break is already among the bytes of its line. "ab cd" wrapped behind the blank is
    // given as "ab ", CR CR LF, "cd".
    if (!line.hard && line.next < size()) text += "\r\r\n";
  }
  return text;
}

// ---- Selection and places -----------------------------------------------------------------

void EditBox::select(int anchor, int caret, bool show) {
  // The anchor stays put while the caret moves, and may lie on either side of it. Positions
  // outside the text are moved to its nearest end.
  const Range before = selection();
  anchor_ = wholeLetter(std::clamp(anchor, 0, size()));
  caret_ = wholeLetter(std::clamp(caret, 0, size()));
  const Range after = selection();
  history_.stopTyping();
  wantedX_ = -1;
  if (before.from != after.from || before.to != after.to) {
    // Only text between an old and a new end looks different: going from 2..5 to 2..9 repaints the
    // lines of 5..9, and the empty range at the other end is ignored.
    invalidateText({std::min(before.from, after.from), std::max(before.from, after.from)});
    invalidateText({std::min(before.to, after.to), std::max(before.to, after.to)});
  }
  showCaret(show);
  if (before.from != after.from || before.to != after.to) selectionMoved();
}

void EditBox::moveCaret(int position, bool extend) {
  select(extend ? anchor_ : position, position);
}

// Programs count bytes, and may mean a place within a letter.
int EditBox::wholeLetter(int position) const {
  const auto at = static_cast<std::size_t>(position);
  // In UTF-8 the bytes 10xxxxxx continue a letter. A two-byte letter at 0 makes position 1 a place
  // inside it, and the answer is 0. The end of the text is a valid position but has no byte to
  // look at.
  const bool inside = position < size() && (text_.bytes[at] & 0xC0) == 0x80;
  return inside ? static_cast<int>(characterStart(text_.bytes, at)) : position;
}

int EditBox::stepLeft(int position) const {
  if (position <= 0) return 0;
  const auto at = static_cast<std::size_t>(position);
  // The three bytes of a wrapped line's break are passed in one step, from 8 to 5, so the caret
  // never stops between them. stepRight() does the same the other way.
  if (position >= 3 && text_.bytes.compare(at - 3, 3, "\r\r\n") == 0) return position - 3;
  return static_cast<int>(previousCharacter(text_.bytes, at));
}

int EditBox::stepRight(int position) const {
  if (position >= size()) return size();
  const auto at = static_cast<std::size_t>(position);
  if (text_.bytes.compare(at, 3, "\r\r\n") == 0) return position + 3;
  return static_cast<int>(nextCharacter(text_.bytes, at));
}

// Blanks must be 0 and all else more than 0, because the word functions tell blanks from words
// that way; -1 stands for a line break or an end of the text.
int EditBox::letterClass(char32_t letter) const { return letter == ' ' || letter == '\t' ? 0 : 1; }

int EditBox::classBehind(int position) const {
  auto at = static_cast<std::size_t>(position);
  if (position >= size() || isLineBreak(text_.bytes[at])) return -1;
  return letterClass(nextCode(text_.bytes, at));
}

int EditBox::classBefore(int position) const {
  return position > 0 ? classBehind(stepLeft(position)) : -1;
}

// A password counts as one word, so the caret doesn't show where its blanks are. Otherwise a line
// break is a step of its own; then blanks are passed, then letters of one class. In "one two" with
// two blanks behind it, 9 leads over 7 to 4.
int EditBox::wordLeft(int position) const {
  if (password_) return 0;
  if (wordBreak_)
    return wordBreak_(const_cast<char*>(text_.bytes.c_str()), position, size(), WB_LEFT);
  if (position > 0 && classBefore(position) < 0) return stepLeft(position);
  while (classBefore(position) == 0) position = stepLeft(position);
  const int kind = classBefore(position);
  while (kind > 0 && classBefore(position) == kind) position = stepLeft(position);
  return position;
}

int EditBox::wordRight(int position) const {
  if (password_) return size();
  if (wordBreak_)
    return wordBreak_(const_cast<char*>(text_.bytes.c_str()), position, size(), WB_RIGHT);
  // Goes to the start of the next word, not to the end of this one: in "one  two", with two
  // blanks, 0 leads over 3 to 5.
  const int kind = classBehind(position);
  if (kind < 0) return stepRight(position);
  while (classBehind(position) == kind) position = stepRight(position);
  while (classBehind(position) == 0) position = stepRight(position);
  return position;
}

EditBox::Range EditBox::wordAt(int position) const {
  // One step to the right first, or the start of a word would lead to the word before. In "one
  // two", 4 becomes 5, then goes back to 4, and the word is 4..7. Blanks behind a word belong to
  // it.
  const int from = wordLeft(classBehind(position) >= 0 ? stepRight(position) : position);
  return {from, std::max(position, wordRight(from))};
}

int EditBox::positionAt(POINT client) const {
  const RECT area = textArea();
  // From the window to the layout: with the area at 1 and the top line at 48, a y of 20 is 67 in
  // the layout. placeOf() goes the opposite way, and its answer may lie outside the area.
  const int line = layout_.lineAt(client.y - area.top + layout_.line(topLine_).top);
  return layout_.positionAt(line, client.x - area.left + scrollX_);
}

POINT EditBox::placeOf(int position) const {
  const RECT area = textArea();
  const int line = layout_.lineOf(position);
  return {area.left + layout_.xOf(line, position) - scrollX_,
          area.top + layout_.line(line).top - layout_.line(topLine_).top};
}

// ---- Layout and scrolling -----------------------------------------------------------------

bool EditBox::wraps() const {
  // Whatever lets the text scroll sideways turns wrapping off. updateBars() and showCaret()
  // therefore leave the horizontal position alone while lines wrap.
  return isMultiline() && !wrapOff_ && !(style() & (ES_AUTOHSCROLL | WS_HSCROLL)) &&
         !(wantedBars_ & WS_HSCROLL);
}

RECT EditBox::textArea() const {
  // An area the program has set is taken as it is, without inset or margins, and counts only with
  // many lines.
  if (ownArea_ && isMultiline()) return *ownArea_;
  RECT area;
  GetClientRect(window_, &area);
  InflateRect(&area, -areaInset, -areaInset);
  area.left += leftMargin_;
  area.right = std::max(area.left, area.right - rightMargin_);
  // A field that is too low for its letters shows their middle.
  const int missing =
      text_.letterFormats[0].ascent + text_.letterFormats[0].descent - heightOf(area);
  // Letters 16 high in an area of 10 lack 6, so the top moves up by 3 and as much is cut off above
  // as below.
  if (!isMultiline() && missing > 0) area.top -= (missing + 1) / 2;
  area.bottom = std::max(area.top, area.bottom);
  return area;
}

void EditBox::setFont(HFONT font) {
  text_.letterFormats[0] = measureFont(font);
  layOut();
  if (focused_) makeCaret();
  invalidate();
}

void EditBox::layOut() {
  const RECT area = textArea();
  const DWORD now = style();
  const int average = text_.letterFormats[0].average;
  layout_.manyLines = now & ES_MULTILINE;
  layout_.areaWidth = widthOf(area);
  // 0 means no wrapping, so a wrapping field without any width has to pass 1.
  layout_.wrapWidth = wraps() ? std::max(1, widthOf(area)) : 0;
  // Tab units are quarters of the average letter width: 32 units with an average of 6 make 48
  // pixels.
  layout_.tabWidth = std::max(1, tabUnits_ * average / 4);
  layout_.password = password_ ? cleanUtf8({&password_, 1}) : std::string();
  if (!isRich())
    text_.paragraphFormats[0].align = now & ES_CENTER  ? DT_CENTER
                                      : now & ES_RIGHT ? DT_RIGHT
                                                       : DT_LEFT;
  layout_.layOutAll();
  topLine_ = std::min(topLine_, lastTopLine());
  updateBars();
  showCaret(false);
}

// Counts whole lines from the top one on, and the room below the last as lines too, so that the
// page of the bar fits the field. Three lines of 16 in an area of 100 give 3 + 52 / 16 = 6.
int EditBox::visibleLines() const {
  const int bottom = layout_.line(topLine_).top + heightOf(textArea());
  int line = topLine_;
  while (line < layout_.count() && layout_.line(line).top + layout_.line(line).height <= bottom)
    ++line;
  // Below the end there is room for more.
  if (line == layout_.count())
    line += (bottom - layout_.height()) / std::max(1, layout_.line(line - 1).height);
  return std::max(1, line - topLine_);
}

int EditBox::lastTopLine() const {
  const int room = std::max(heightOf(textArea()), layout_.lines().back().height);
  int line = layout_.count() - 1;
  while (line > 0 && layout_.height() - layout_.line(line - 1).top <= room) --line;
  return line;
}

void EditBox::setBar(int bar, int maximum, int page, int position) {
  const DWORD bit = bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
  if (!((isRich() ? wantedBars_ : style()) & bit)) return;
  SCROLLINFO info{sizeof(SCROLLINFO),
                  SIF_RANGE | SIF_PAGE | SIF_POS,
                  0,
                  maximum,
                  static_cast<UINT>(page),
                  position,
                  0};
  if (!isRich() || (style() & 0x2000)) info.fMask |= SIF_DISABLENOSCROLL;
  // Setting the same values again would only paint the bar once more. SCROLLINFO has no gaps
  // between its fields, so comparing the bytes compares the values.
  if (std::memcmp(&info, &shownBars_[bar], sizeof info) == 0) return;
  shownBars_[bar] = info;
  SetScrollInfo(window_, bar, &info, TRUE);
}

void EditBox::updateBars() {
  // A bar that comes or goes changes the size, which leads here again.
  if (!isMultiline() || updatingBars_ || !IsWindow(window_)) return;
  updatingBars_ = true;
  // The vertical bar counts lines, the horizontal one pixels. Ten lines with 3 visible give a
  // maximum of 9 and a page of 3, so the thumb ends at 9 - 3 + 1 = 7, the last top line.
  setBar(SB_VERT, layout_.count() - 1, visibleLines(), topLine_);
  if (!wraps()) setBar(SB_HORZ, layout_.width() + 1, widthOf(textArea()), scrollX_);
  updatingBars_ = false;
}

void EditBox::scrollTo(int line, int x) {
  // The line is kept within the text, but x has no upper bound here; scrollBar() sets one for
  // itself.
  line = std::clamp(line, 0, lastTopLine());
  x = std::max(0, x);
  if (line == topLine_ && x == scrollX_) return;
  topLine_ = line;
  scrollX_ = x;
  invalidate();
  updateBars();
  showCaret(false);
}

// With `scroll` the view first follows the caret; without it the caret is only put where it
// belongs in the present view, so scrolling doesn't jump back to it.
void EditBox::showCaret(bool scroll) {
  const RECT area = textArea();
  const int line = layout_.lineOf(caret_);
  if (scroll) {
    int top = topLine_;
    const int bottom = layout_.line(line).top + layout_.line(line).height;
    if (line < top) top = line;
    while (top < line && bottom - layout_.line(top).top > heightOf(area)) ++top;
    int x = scrollX_;
    if (!wraps()) {
      const int at = layout_.xOf(line, caret_), width = widthOf(area);
      // Some letters more than needed, so that the text doesn't move with each of them.
      if (at < x) x = std::max(0, at - width / 3);
      // With a width of 90 and no scrolling yet, a caret at 100 gives 11 at the end of a single
      // line, and 41 when more letters follow.
      if (at > x + width - 1)
        x = at - width + 1 + (isMultiline() || at < layout_.line(line).width ? width / 3 : 0);
      if (layout_.line(line).width <= width && !isMultiline()) x = 0;
    }
    if (top != topLine_ || x != scrollX_) {
      topLine_ = top;
      scrollX_ = x;
      invalidate();
      updateBars();
    }
  }
  if (!focused_) return;
  // The height of a system caret is fixed when it is created, so a line of another height needs a
  // new one. makeCaret() comes back here with equal heights, which ends the round.
  if (layout_.line(line).height != caretHeight_) {
    makeCaret();
    return;
  }
  const POINT place = placeOf(caret_);
  const bool visible = place.x >= area.left - 1 && place.x <= area.right &&
                       place.y + caretHeight_ > area.top && place.y < area.bottom;
  // Out of sight the caret is moved away instead of hidden, because HideCaret and ShowCaret calls
  // add up and would have to be kept in balance.
  SetCaretPos(visible ? std::min(place.x, area.right - 1) : -100, place.y);
}

void EditBox::makeCaret() {
  caretHeight_ = layout_.line(layout_.lineOf(caret_)).height;
  // A new caret takes the place of the old one and starts hidden; it is put in place before
  // ShowCaret() lets it be seen.
  CreateCaret(window_, nullptr, 1, caretHeight_);
  takeWords(!password_ && !isReadOnly() && (isRich() || !(style() & ES_NUMBER)));
  showCaret(false);
  ShowCaret(window_);
}

LRESULT EditBox::scrollBy(int code) {
  // A page is one line less than is visible, so one line stays in sight for the reader. Told is
  // how far the text really moved: from 6, with 7 as the last top line, a page down gives 1.
  const int before = topLine_, page = std::max(1, visibleLines() - 1);
  const int lines = code == SB_LINEUP     ? -1
                    : code == SB_LINEDOWN ? 1
                    : code == SB_PAGEUP   ? -page
                    : code == SB_PAGEDOWN ? page
                                          : 0;
  if (lines == 0) return 0;
  scrollTo(topLine_ + lines, scrollX_);
  return MAKELONG(topLine_ - before, TRUE);
}

void EditBox::scrollBar(bool vertical, int code) {
  SCROLLINFO info{sizeof info, SIF_ALL, 0, 0, 0, 0, 0};
  GetScrollInfo(window_, vertical ? SB_VERT : SB_HORZ, &info);
  const int page = static_cast<int>(info.nPage);
  const int step = vertical ? 1 : text_.letterFormats[0].average * 3;
  const ScrollSteps steps{step, std::max(step, page - step), info.nMax};
  // No answer means the code asks for no move, and the parent isn't told. Sideways the position
  // ends at maximum - page + 1: 200 for a maximum of 299 and a page of 100.
  const auto to = scrolledTo(window_, vertical, code, vertical ? topLine_ : scrollX_, steps);
  if (!to) return;
  if (vertical)
    scrollTo(*to, scrollX_);
  else
    scrollTo(topLine_, std::min(*to, std::max(0, info.nMax - page + 1)));
  tell(vertical ? EN_VSCROLL : EN_HSCROLL);
}

// ---- Painting -----------------------------------------------------------------------------

void EditBox::invalidate() { InvalidateRect(window_, nullptr, TRUE); }

// `end` -1: all that lies below, too.
void EditBox::invalidateLines(int first, int end) {
  const RECT area = textArea();
  RECT lines;
  GetClientRect(window_, &lines);
  const int shift = area.top - layout_.line(std::min(topLine_, layout_.count() - 1)).top;
  if (first > 0) lines.top = std::max(lines.top, layout_.line(first).top + shift);
  if (end >= 0 && end < layout_.count())
    lines.bottom = std::min(lines.bottom, layout_.line(end).top + shift);
  if (lines.top < lines.bottom) InvalidateRect(window_, &lines, TRUE);
}

void EditBox::invalidateText(Range range) {
  if (!range.empty()) invalidateLines(layout_.lineOf(range.from), layout_.lineOf(range.to) + 1);
}

HBRUSH EditBox::ground(HDC context) {
  // A field that can't be written in asks its parent for colours as a static text does.
  const bool still = isReadOnly() || !IsWindowEnabled(window_);
  return askColors(window_, still ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT, context);
}

bool EditBox::showsSelection() const {
  return !hideSelection_ && (focused_ || (style() & ES_NOHIDESEL));
}

void EditBox::paint(HDC context, const RECT& area) {
  // Font, clipping and the colours the parent sets are undone at the end, so the caller gets its
  // context back as it was.
  const int saved = SaveDC(context);
  const HFONT font = text_.letterFormats[0].font;
  SelectObject(context, font ? HGDIOBJ(font) : GetStockObject(SYSTEM_FONT));
  FillRect(context, &area, ground(context));
  const RECT text = textArea();
  const TextLayout::Colors colors{GetSysColor(COLOR_GRAYTEXT), GetSysColor(COLOR_HIGHLIGHTTEXT),
                                  GetSysColor(COLOR_HIGHLIGHT),
                                  GetBkMode(context) == OPAQUE ? GetBkColor(context) : CLR_INVALID};
  TextLayout::Colors used = colors;
  // The parent may have set the text colour while ground() asked it, so it is read only after the
  // fill. A disabled field stays gray whatever was set.
  if (IsWindowEnabled(window_)) used.text = GetTextColor(context);
  const Range selected = showsSelection() ? selection() : Range{0, 0};
  IntersectClipRect(context, text.left - 1, text.top, text.right + 1, text.bottom);
  const int shift = text.top - layout_.line(topLine_).top;
  // Lines run downwards, so the first one below the area ends the loop, while those above it are
  // passed over. The top line is drawn even when it is cut off, or a low field would show nothing.
  for (int i = topLine_; i < layout_.count(); ++i) {
    const TextLayout::Line& line = layout_.line(i);
    const int y = line.top + shift;
    if (y >= std::min(text.bottom, area.bottom)) break;
    // A plain edit shows whole lines only.
    if (isMultiline() && !isRich() && i > topLine_ && y + line.height > text.bottom) break;
    if (y + line.height <= area.top) continue;
    layout_.draw(context, line, text.left - scrollX_, y, std::max(text.left, area.left),
                 std::min(text.right, area.right), selected.from, selected.to, used);
  }
  RestoreDC(context, saved);
}

}  // namespace platform
