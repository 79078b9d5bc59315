// Formats, events and messages of rich edits.
#include "platform/windows/controls/edit/rich_edit.h"

#include <cstring>

#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"
#include "platform/windows/controls/edit/rich_edit_box.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/input/clipboard.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

// Keeps a text whose letters and paragraphs carry numbered formats. Messages enter through handle,
// which lets the parent filter them and links take them, then sends the rich ones to richMessage
// and the rest to EditBox. Setting a format walks the runs in text_, changes a copy of each
// stretch's format and stores the number of an equal or new entry. The tables formats_ and
// text_.letterFormats run in parallel, as do the two for paragraphs, so an entry must join both at
// the same index. Events go back to the parent as WM_NOTIFY, gated by the bits of events_.
constexpr int twipsOfPixel = 15;
constexpr UINT usualLimit = 0x7FFF;
constexpr std::size_t manySteps = 100;
constexpr int bulletRoom = 16;

// Cuts toward zero: 44 twips give 2 pixels, 14 give none. Heights of letters are rounded in
// lettersFor instead.
int pixels(LONG twips) { return twips / twipsOfPixel; }

// Describes a GDI font as a letter format with every field in its mask; no font gives the system's
// default GUI font. Colors start as automatic, so crTextColor and crBackColor mean nothing until
// change clears those effects.
CHARFORMAT2 formatOf(HFONT font) {
  LOGFONT log{};
  GetObject(font ? HGDIOBJ(font) : GetStockObject(DEFAULT_GUI_FONT), sizeof log, &log);
  CHARFORMAT2 format{};
  format.cbSize = sizeof format;
  format.dwMask = CFM_ALL | CFM_BACKCOLOR;
  format.dwEffects = CFE_AUTOCOLOR | CFE_AUTOBACKCOLOR | (log.lfWeight >= FW_BOLD ? CFE_BOLD : 0) |
                     (log.lfItalic ? CFE_ITALIC : 0) | (log.lfUnderline ? CFE_UNDERLINE : 0) |
                     (log.lfStrikeOut ? CFE_STRIKEOUT : 0);
  // The sign of lfHeight is dropped: -13 becomes 195 twips, and lettersFor turns 195 back into
  // -13.
  format.yHeight = std::abs(log.lfHeight) * twipsOfPixel;
  format.bCharSet = log.lfCharSet;
  format.bPitchAndFamily = log.lfPitchAndFamily;
  std::memcpy(format.szFaceName, log.lfFaceName, LF_FACESIZE);
  return format;
}

// Copies into the format just the fields that the other's mask names. The format's own cbSize and
// dwMask stay as they are, so entries of the table keep full masks and isSame can find equal ones.
void change(CHARFORMAT2& format, const CHARFORMAT& by) {
  // The size tells which of the two structures the caller passed; the fields of CHARFORMAT2 may be
  // read only when it is large enough.
  const bool second = by.cbSize >= sizeof(CHARFORMAT2);
  constexpr DWORD effects =
      CFM_BOLD | CFM_ITALIC | CFM_UNDERLINE | CFM_STRIKEOUT | CFM_PROTECTED | CFM_LINK | CFM_COLOR;
  const DWORD mask = (by.dwMask & effects) | (second ? by.dwMask & CFM_BACKCOLOR : 0);
  // Works for colors too, as CFM_COLOR and CFE_AUTOCOLOR are the same bit: naming a color without
  // the automatic effect switches automatic off. Bold set by mask 1 and effects 0 is cleared,
  // while italic outside the mask stays.
  format.dwEffects = (format.dwEffects & ~mask) | (by.dwEffects & mask);
  if (by.dwMask & CFM_SIZE) format.yHeight = by.yHeight;
  if (by.dwMask & CFM_OFFSET) format.yOffset = by.yOffset;
  if (by.dwMask & CFM_COLOR) format.crTextColor = by.crTextColor;
  if (by.dwMask & CFM_CHARSET) format.bCharSet = by.bCharSet;
  if (by.dwMask & CFM_FACE) {
    format.bPitchAndFamily = by.bPitchAndFamily;
    // The rest of the name must be zero, since isSame compares bytes: leftovers of a longer name
    // would make equal formats look different.
    std::memset(format.szFaceName, 0, LF_FACESIZE);
    lstrcpyn(format.szFaceName, by.szFaceName, LF_FACESIZE);
  }
  if (mask & CFM_BACKCOLOR) format.crBackColor = static_cast<const CHARFORMAT2&>(by).crBackColor;
}

// Leaves in the mask only what both have in common.
void keepCommon(CHARFORMAT2& format, const CHARFORMAT2& other) {
  // An effect and its mask bit have the same value, so the differing effects can be taken straight
  // out of the mask. Bold against bold italic differs in 2, which drops CFM_ITALIC and leaves
  // CFM_BOLD.
  const DWORD differing = format.dwEffects ^ other.dwEffects;
  format.dwMask &= ~(differing & (CFM_EFFECTS | CFM_BACKCOLOR));
  const auto drop = [&](bool same, DWORD bit) {
    if (!same) format.dwMask &= ~bit;
  };
  drop(format.yHeight == other.yHeight, CFM_SIZE);
  drop(format.yOffset == other.yOffset, CFM_OFFSET);
  drop(format.crTextColor == other.crTextColor, CFM_COLOR);
  drop(format.bCharSet == other.bCharSet, CFM_CHARSET);
  drop(std::strcmp(format.szFaceName, other.szFaceName) == 0, CFM_FACE);
}

PARAFORMAT usualParagraph() {
  PARAFORMAT format{};
  format.cbSize = sizeof format;
  format.dwMask =
      PFM_ALIGNMENT | PFM_STARTINDENT | PFM_OFFSET | PFM_RIGHTINDENT | PFM_TABSTOPS | PFM_NUMBERING;
  format.wAlignment = PFA_LEFT;
  return format;
}

// Turns twips into the pixels that the layout works with. The offset counts from the first line's
// indent, and a bullet pushes the text of the first line to the right.
ParagraphFormat layoutOf(const PARAFORMAT& format) {
  ParagraphFormat layout;
  layout.align = format.wAlignment == PFA_CENTER  ? DT_CENTER
                 : format.wAlignment == PFA_RIGHT ? DT_RIGHT
                                                  : DT_LEFT;
  layout.bullet = format.wNumbering == PFN_BULLET;
  // A bullet takes the offset as its room, but at least bulletRoom. With a start of 300 and an
  // offset of 360 twips the room is 24 pixels, so the first line begins at 20 + 24 = 44 and the
  // others at 660 / 15 = 44 as well.
  const int bullet = layout.bullet ? std::max(bulletRoom, pixels(format.dxOffset)) : 0;
  layout.firstIndent = std::max(0, pixels(format.dxStartIndent)) + bullet;
  // Without an offset the bullet's room is added here too, or the following lines would begin
  // under the bullet: a start of 300 gives 20 + 16 = 36 for both.
  layout.indent =
      std::max(0, pixels(format.dxStartIndent + format.dxOffset)) + (format.dxOffset ? 0 : bullet);
  layout.rightIndent = std::max(0, pixels(format.dxRightIndent));
  // The count comes from the caller's structure; the clamp keeps the loop inside the array, and a
  // negative count means no stops. The low 24 bits of an entry are its place.
  for (int i = 0; i < std::clamp<int>(format.cTabCount, 0, MAX_TAB_STOPS); ++i)
    layout.tabs.push_back(pixels(format.rgxTabs[i] & 0xFFFFFF));
  std::sort(layout.tabs.begin(), layout.tabs.end());
  return layout;
}

template <class Format>
bool isSame(const Format& a, const Format& b) {
  // Compares raw bytes, including fields that have no effect on the look and padding. This is why
  // formats are built from zeroed structures and changed as copies.
  return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

// The fonts in text_.letterFormats belong to this control, as lettersFor creates a new one for
// each entry. The font given by WM_SETFONT is not among them and is left alone.
RichEditBox::~RichEditBox() {
  for (const LetterFormat& each : text_.letterFormats)
    if (each.font) DeleteObject(each.font);
  if (brush_) DeleteObject(brush_);
}

// Sets up the first entries of all four tables, to which the number 0 of fresh runs refers. It
// runs right after EditBox has handled WM_NCCREATE, since it replaces the letter and paragraph
// formats found at index 0.
void RichEditBox::start(const CREATESTRUCT& creation) {
  char name[32] = {};
  GetClassName(window_, name, sizeof name);
  // One C++ class serves both window classes, so the name decides the behavior: RICHEDIT_CLASS
  // gets 100 undo steps and redo, the other a single step.
  second_ = lstrcmpi(name, RICHEDIT_CLASS) == 0;
  history_.bothWays = second_;
  history_.limit = second_ ? manySteps : 1;
  limit_ = usualLimit;
  if (creation.style & static_cast<LONG>(ES_SUNKEN))
    SetWindowLong(window_, GWL_EXSTYLE,
                  GetWindowLong(window_, GWL_EXSTYLE) | static_cast<LONG>(WS_EX_CLIENTEDGE));
  formats_.push_back(formatOf(nullptr));
  // The font at index 0 must go before the entry is overwritten, as nothing else holds its handle.
  if (text_.letterFormats[0].font) DeleteObject(text_.letterFormats[0].font);
  text_.letterFormats[0] = lettersFor(formats_[0]);
  paragraphFormats_.push_back(usualParagraph());
  if (creation.style & static_cast<LONG>(ES_CENTER)) paragraphFormats_[0].wAlignment = PFA_CENTER;
  if (creation.style & static_cast<LONG>(ES_RIGHT)) paragraphFormats_[0].wAlignment = PFA_RIGHT;
  text_.paragraphFormats[0] = layoutOf(paragraphFormats_[0]);
}

// ---- Formats of letters -------------------------------------------------------------------

LetterFormat RichEditBox::lettersFor(const CHARFORMAT2& format) const {
  // Zeroed, so that copying one byte less than the whole face name below still leaves it
  // terminated.
  LOGFONT log{};
  const bool link = format.dwEffects & CFE_LINK;
  // Rounds to the nearest pixel and never reaches 0, which GDI would take as a default height. The
  // minus asks for the height of the letters without internal leading: 200 twips give (200 + 7) /
  // 15 = 13, so -13.
  log.lfHeight = -std::max(1, (format.yHeight + twipsOfPixel / 2) / twipsOfPixel);
  log.lfWeight = format.dwEffects & CFE_BOLD ? FW_BOLD : FW_NORMAL;
  log.lfItalic = (format.dwEffects & CFE_ITALIC) != 0;
  log.lfUnderline = (format.dwEffects & CFE_UNDERLINE) || link;
  log.lfStrikeOut = (format.dwEffects & CFE_STRIKEOUT) != 0;
  log.lfCharSet = format.bCharSet;
  log.lfPitchAndFamily = format.bPitchAndFamily;
  std::memcpy(log.lfFaceName, format.szFaceName, LF_FACESIZE - 1);
  LetterFormat letters = measureFont(CreateFontIndirect(&log));
  // A link's blue wins over a color of its own, and the underline above is added for the look
  // only: the format itself keeps its effects, so they return when the link ends.
  if (link)
    letters.color = RGB(0, 0, 255);
  else if (!(format.dwEffects & CFE_AUTOCOLOR))
    letters.color = format.crTextColor;
  if (!(format.dwEffects & CFE_AUTOBACKCOLOR)) letters.back = format.crBackColor;
  letters.raised = pixels(format.yOffset);
  return letters;
}

// Gives equal formats one number and so one font. Entries are not removed here, which keeps the
// numbers held by runs valid. The push may move formats_, so a reference from formatAt must not be
// used after this call.
int RichEditBox::numberOf(const CHARFORMAT2& format) {
  for (std::size_t i = 0; i < formats_.size(); ++i)
    if (isSame(formats_[i], format)) return static_cast<int>(i);
  formats_.push_back(format);
  text_.letterFormats.push_back(lettersFor(format));
  return static_cast<int>(formats_.size()) - 1;
}

const CHARFORMAT2& RichEditBox::formatAt(int position) const {
  return formats_[static_cast<std::size_t>(text_.letters.at(position))];
}

int RichEditBox::formatForInsertion(int position) const {
  // A format chosen with nothing selected waits in typingFormat_ for the next insertion; -1 means
  // none, and the text around the place decides.
  return typingFormat_ >= 0 ? typingFormat_ : EditBox::formatForInsertion(position);
}

// Text in the default format changes with it.
void RichEditBox::setDefault(const CHARFORMAT2& format) {
  // The number stays 0 and its meaning changes, so the runs need no edit. Text that was given an
  // equal format shares this number through numberOf and follows too.
  formats_[0] = format;
  if (text_.letterFormats[0].font) DeleteObject(text_.letterFormats[0].font);
  text_.letterFormats[0] = lettersFor(format);
  layOut();
  invalidate();
}

// Lays the range out again after a change of format. The text keeps its length, so the layout is
// told that as many bytes came as went.
void RichEditBox::reformatted(Range range) {
  const int height = layout_.height();
  const TextLayout::Span span =
      layout_.changed(range.from, range.to - range.from, range.to - range.from);
  // When the height changed, the lines below have moved as well, so the painting cannot stop at
  // the last changed line and -1 is passed as the end.
  invalidateLines(span.first, height != layout_.height() ? -1 : span.end);
  updateBars();
  showCaret(false);
}

// Goes stretch by stretch, so that making a mixed range bold keeps its sizes and colors. With a
// new format at 5, the range 2 to 10 is handled as 2 to 5 and 5 to 10. Protection is not asked
// about here; that is up to the caller.
void RichEditBox::formatRange(Range range, const CHARFORMAT& by) {
  for (int from = range.from; from < range.to;) {
    // Taken before set, which may split or join runs; the loop goes on from this place, not from a
    // run.
    const int end = std::min(range.to, text_.letters.endOf(from, size()));
    CHARFORMAT2 format = formatAt(from);
    change(format, by);
    text_.letters.set(from, end, numberOf(format), size());
    from = end;
  }
  if (!range.empty()) reformatted(range);
}

LRESULT RichEditBox::setLetterFormat(WPARAM where, const CHARFORMAT& by) {
  // The size is checked first because change reads the fields of the larger structure on its word.
  if (by.cbSize != sizeof(CHARFORMAT) && by.cbSize != sizeof(CHARFORMAT2)) return FALSE;
  // SCF_DEFAULT is 0 and cannot be tested as a bit, so it has to match exactly.
  if (where == SCF_DEFAULT) {
    CHARFORMAT2 format = formats_[0];
    change(format, by);
    setDefault(format);
    return TRUE;
  }
  Range range = selection();
  if (where & SCF_ALL) range = {0, size()};
  if ((where & SCF_WORD) && range.empty()) range = wordAt(caret_);
  // Also reached with SCF_ALL on an empty text. No letters can take the format, so it is kept for
  // typing until selectionMoved drops it.
  if (range.empty()) {
    CHARFORMAT2 format = formats_[static_cast<std::size_t>(formatForInsertion(caret_))];
    change(format, by);
    typingFormat_ = numberOf(format);
    return TRUE;
  }
  if (!mayChange(range)) return FALSE;
  formatRange(range, by);
  return TRUE;
}

LRESULT RichEditBox::getLetterFormat(bool ofSelection, CHARFORMAT& target) const {
  CHARFORMAT2 format = formats_[0];
  if (ofSelection) {
    const Range range = selection();
    format = range.empty() ? formats_[static_cast<std::size_t>(formatForInsertion(caret_))]
                           : formatAt(range.from);
    // Begins with everything in the mask and lets each further stretch take away what differs. The
    // values stay those of the first stretch. For an empty range the loop does not run.
    format.dwMask = CFM_ALL | CFM_BACKCOLOR;
    for (int from = range.from; from < range.to; from = text_.letters.endOf(from, size()))
      keepCommon(format, formatAt(from));
  }
  // Read before the copy below overwrites it. It limits how many bytes the caller's structure can
  // take and is put back afterwards.
  const UINT room = target.cbSize;
  if (room != sizeof(CHARFORMAT) && room != sizeof(CHARFORMAT2)) return 0;
  std::memcpy(static_cast<void*>(&target), &format, room);
  target.cbSize = room;
  // The short structure has no crBackColor, so its mask must not claim one.
  if (room == sizeof(CHARFORMAT)) target.dwMask &= ~CFM_BACKCOLOR;
  return static_cast<LRESULT>(target.dwMask);
}

// ---- Formats of paragraphs ----------------------------------------------------------------

int RichEditBox::paragraphNumber(const PARAFORMAT& format) {
  // Same scheme as numberOf: equal paragraphs share a number, and a new one enters both tables
  // together.
  for (std::size_t i = 0; i < paragraphFormats_.size(); ++i)
    if (isSame(paragraphFormats_[i], format)) return static_cast<int>(i);
  paragraphFormats_.push_back(format);
  text_.paragraphFormats.push_back(layoutOf(format));
  return static_cast<int>(paragraphFormats_.size()) - 1;
}

// Widens a range to whole paragraphs. A line that is not hard was merely wrapped, so the search
// goes up until the line before is hard and down until the last one is.
EditBox::Range RichEditBox::paragraphsOf(Range range) const {
  int first = layout_.lineOf(range.from), last = layout_.lineOf(range.to);
  while (first > 0 && !layout_.line(first - 1).hard) --first;
  while (!layout_.line(last).hard && last + 1 < layout_.count()) ++last;
  return {layout_.line(first).start, layout_.line(last).next};
}

LRESULT RichEditBox::setParagraphFormat(const PARAFORMAT& by) {
  const Range range = paragraphsOf(selection());
  int from = range.from;
  // Runs at least once, so that an empty text or an empty last paragraph, where the range is 0
  // long, still hands its format to set. The step to at least from + 1 then ends the loop.
  do {
    const int end = std::min(range.to, text_.paragraphs.endOf(from, size()));
    PARAFORMAT format = paragraphFormats_[static_cast<std::size_t>(text_.paragraphs.at(from))];
    if (by.dwMask & PFM_ALIGNMENT) format.wAlignment = by.wAlignment;
    // The relative form wins when both bits are set. An indent of 300 and a value of 150 give 450
    // with PFM_OFFSETINDENT, but 150 with PFM_STARTINDENT alone.
    if (by.dwMask & PFM_OFFSETINDENT)
      format.dxStartIndent += by.dxStartIndent;
    else if (by.dwMask & PFM_STARTINDENT)
      format.dxStartIndent = by.dxStartIndent;
    if (by.dwMask & PFM_OFFSET) format.dxOffset = by.dxOffset;
    if (by.dwMask & PFM_RIGHTINDENT) format.dxRightIndent = by.dxRightIndent;
    if (by.dwMask & PFM_NUMBERING) format.wNumbering = by.wNumbering;
    if (by.dwMask & PFM_TABSTOPS) {
      format.cTabCount = std::clamp<SHORT>(by.cTabCount, 0, MAX_TAB_STOPS);
      std::memcpy(format.rgxTabs, by.rgxTabs, sizeof format.rgxTabs);
    }
    text_.paragraphs.set(from, std::max(from, end), paragraphNumber(format), size());
    from = std::max(from + 1, end);
  } while (from < range.to);
  reformatted(range);
  return TRUE;
}

LRESULT RichEditBox::getParagraphFormat(PARAFORMAT& target) const {
  if (target.cbSize != sizeof target) return 0;
  const Range range = paragraphsOf(selection());
  // The first paragraph supplies the values; the loop clears the mask bits of those fields in
  // which a later one differs from it.
  target = paragraphFormats_[static_cast<std::size_t>(text_.paragraphs.at(range.from))];
  for (int from = range.from; from < range.to; from = text_.paragraphs.endOf(from, size())) {
    const PARAFORMAT& other =
        paragraphFormats_[static_cast<std::size_t>(text_.paragraphs.at(from))];
    if (other.wAlignment != target.wAlignment) target.dwMask &= ~PFM_ALIGNMENT;
    if (other.dxStartIndent != target.dxStartIndent) target.dwMask &= ~PFM_STARTINDENT;
    if (other.dxOffset != target.dxOffset) target.dwMask &= ~PFM_OFFSET;
    if (other.dxRightIndent != target.dxRightIndent) target.dwMask &= ~PFM_RIGHTINDENT;
    if (other.wNumbering != target.wNumbering) target.dwMask &= ~PFM_NUMBERING;
  }
  return static_cast<LRESULT>(target.dwMask);
}

// ---- Events -------------------------------------------------------------------------------

LRESULT RichEditBox::notify(UINT code, NMHDR& header) {
  header = {window_, static_cast<UINT_PTR>(GetDlgCtrlID(window_)), code};
  return SendMessage(GetParent(window_), WM_NOTIFY, header.idFrom,
                     reinterpret_cast<LPARAM>(&header));
}

// These come only to who has asked for them.
void RichEditBox::tell(UINT code) {
  const DWORD needed = code == EN_CHANGE                          ? ENM_CHANGE
                       : code == EN_UPDATE                        ? ENM_UPDATE
                       : code == EN_HSCROLL || code == EN_VSCROLL ? ENM_SCROLL
                                                                  : 0;
  if (code == EN_UPDATE) tellSize();
  // Codes without a bit of their own pass unconditionally.
  if (!needed || (events_ & needed)) EditBox::tell(code);
}

void RichEditBox::tellSize() {
  // Speaks up only when the height differs from the one told last, so changes that keep the height
  // stay silent.
  if (!(events_ & ENM_REQUESTRESIZE) || layout_.height() == toldHeight_) return;
  // Stored before the parent is notified: it may resize the control in answer, and coming here
  // again with the same height then ends at once.
  toldHeight_ = layout_.height();
  REQRESIZE request{};
  GetWindowRect(window_, &request.rc);
  MapWindowPoints(nullptr, GetParent(window_), &request.rc);
  RECT client;
  GetClientRect(window_, &client);
  // Changes the outer rectangle by what the client area lacks, which keeps the frame's share. A
  // text of 100 in a client height of 60 adds 100 + 2 - 60 = 42 to the bottom.
  request.rc.bottom += toldHeight_ + 2 - client.bottom;
  notify(EN_REQUESTRESIZE, request.nmhdr);
}

void RichEditBox::selectionMoved() {
  // Has to come before the test of events_: the waiting format belongs to the old place, whether
  // or not the parent wants to hear of the move.
  typingFormat_ = -1;
  if (!(events_ & ENM_SELCHANGE)) return;
  const Range range = selection();
  SELCHANGE told{};
  told.chrg = {range.from, range.to};
  told.seltyp = range.empty()               ? SEL_EMPTY
                : range.to - range.from > 1 ? WORD{SEL_TEXT | SEL_MULTICHAR}
                                            : SEL_TEXT;
  notify(EN_SELCHANGE, told.nmhdr);
}

// Asks whether a range may be changed or, if it is empty, whether text may be inserted there.
// Without ENM_PROTECTED protected text is refused at once; otherwise the parent decides, and 0
// permits.
bool RichEditBox::mayChange(Range range) {
  bool isProtected = false;
  if (range.empty()) {
    // An insertion counts as protected only between two protected letters. If 3 to 6 is protected,
    // typing at 4 is held back, while 3 and 6 are free.
    isProtected =
        range.from > 0 && range.from < size() &&
        (formatAt(range.from - 1).dwEffects & formatAt(range.from).dwEffects & CFE_PROTECTED);
  }
  for (int from = range.from; from < range.to; from = text_.letters.endOf(from, size()))
    isProtected = isProtected || (formatAt(from).dwEffects & CFE_PROTECTED);
  if (!isProtected) return true;
  if (!(events_ & ENM_PROTECTED)) return false;
  // Carries the message being handled, as stored by handle, so the parent can see what caused the
  // change.
  ENPROTECTED asked{{}, message_, wParam_, lParam_, {range.from, range.to}};
  return notify(EN_PROTECTED, asked.nmhdr) == 0;
}

bool RichEditBox::filtered(UINT message, WPARAM& wParam, LPARAM& lParam) {
  const bool key = message >= WM_KEYFIRST && message <= WM_KEYLAST;
  const bool mouse = message >= WM_MOUSEFIRST && message <= WM_MOUSELAST;
  if (!(key && (events_ & ENM_KEYEVENTS)) && !(mouse && (events_ & ENM_MOUSEEVENTS))) return false;
  MSGFILTER asked{{}, message, wParam, lParam};
  const bool taken = notify(EN_MSGFILTER, asked.nmhdr) != 0;
  // The parent may have altered both values in the structure; through the references handle goes
  // on with the altered ones.
  wParam = asked.wParam;
  lParam = asked.lParam;
  return taken;
}

// ---- Links --------------------------------------------------------------------------------

int RichEditBox::linkAt(POINT client) const {
  const RECT area = textArea();
  const int y = client.y - area.top + layout_.line(topLine_).top;
  if (!contains(area, client) || y >= layout_.height()) return -1;
  const int letter = layout_.letterAt(layout_.lineAt(y), client.x - area.left + scrollX_);
  return letter >= 0 && (formatAt(letter).dwEffects & CFE_LINK) ? letter : -1;
}

bool RichEditBox::linkTakes(UINT message, WPARAM wParam, LPARAM lParam) {
  // These limits take in presses, releases and double clicks of the left and the right button.
  const bool click = message >= WM_LBUTTONDOWN && message <= WM_RBUTTONDBLCLK;
  if (message != WM_MOUSEMOVE && message != WM_SETCURSOR && !click) return false;
  POINT place = pointOf(lParam);
  // This message carries a hit code in lParam instead of a place, so the cursor itself is asked.
  if (message == WM_SETCURSOR) {
    if (LOWORD(static_cast<DWORD>(lParam)) != HTCLIENT) return false;
    GetCursorPos(&place);
    ScreenToClient(window_, &place);
  }
  const int letter = linkAt(place);
  if (letter < 0) return false;
  // One link can consist of several runs, for example with a bold part, and the parent should get
  // all of it. With a link at 10 to 30 and bold at 15 to 20, letter 17 first gives an end of 20
  // and then widens to 10 and 30.
  int from = letter, to = text_.letters.endOf(letter, size());
  while (from > 0 && (formatAt(from - 1).dwEffects & CFE_LINK)) --from;
  while (to < size() && (formatAt(to).dwEffects & CFE_LINK)) to = text_.letters.endOf(to, size());
  ENLINK told{{}, message, wParam, lParam, {from, to}};
  if ((events_ & ENM_LINK) && notify(EN_LINK, told.nmhdr) != 0) return true;
  // An untaken click or move goes on to the usual handling; only the cursor is settled here, with
  // the hand.
  if (message != WM_SETCURSOR) return false;
  SetCursor(LoadCursor(nullptr, IDC_HAND));
  return true;
}

void RichEditBox::textChanged(int from, int, int added) {
  if (findsAddresses_ && !marking_) markAddresses(from, from + added);
}

// Turns what looks like an address into a link, and back when it no longer does.
void RichEditBox::markAddresses(int from, int to) {
  static constexpr std::string_view beginnings[] = {
      "http://", "https://", "ftp://", "mailto:", "file:", "news:", "www.", "ftp."};
  const std::string& bytes = text_.bytes;
  const auto isGap = [&](int at) {
    // strchr also finds the terminating zero, so a zero byte in the text is a gap too.
    return std::strchr(" \t\r\n<>\"", bytes[static_cast<std::size_t>(at)]) != nullptr;
  };
  // The part is widened to whole words, since one typed letter can complete or spoil the address
  // around it.
  from = std::min(from, size());
  while (from > 0 && !isGap(from - 1)) --from;
  while (to < size() && !isGap(to)) ++to;
  // While this is set, textChanged starts no further search.
  marking_ = true;
  for (int start = from; start < to;) {
    int end = start;
    while (end < to && !isGap(end)) ++end;
    const auto word = std::string_view(bytes).substr(static_cast<std::size_t>(start),
                                                     static_cast<std::size_t>(end - start));
    const bool address =
        std::any_of(std::begin(beginnings), std::end(beginnings), [&](std::string_view each) {
          return word.size() > each.size() && beginsIgnoringCase(word, each);
        });
    int linkEnd = end;
    // Signs at the end belong to the sentence rather than to the address: a word of 12 bytes
    // ending in ")." becomes a link of 10.
    while (linkEnd > start && std::strchr(".,;:!?)", bytes[static_cast<std::size_t>(linkEnd) - 1]))
      --linkEnd;
    CHARFORMAT by{};
    by.cbSize = sizeof by;
    by.dwMask = CFM_LINK;
    // First takes the link off the whole word, then sets it on the address part, so a word that
    // stopped being an address and trimmed signs both lose it. Between two neighboring gaps the
    // word is empty and is skipped.
    if (start < end) formatRange({start, end}, by);
    by.dwEffects = CFE_LINK;
    if (address) formatRange({start, linkEnd}, by);
    start = end + 1;
  }
  marking_ = false;
}

// ---- Painting and letters -----------------------------------------------------------------

HBRUSH RichEditBox::ground(HDC context) {
  SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
  SetBkMode(context, TRANSPARENT);
  return brush_ ? brush_ : GetSysColorBrush(COLOR_WINDOW);
}

int RichEditBox::letterClass(char32_t letter) const {
  // Sorts letters into blanks, letters of words and other signs. The apostrophe counts as part of
  // a word, so "don't" is of one class throughout.
  if (letter == ' ' || letter == '\t') return 0;
  return isLetterOrDigit(letter) || letter == '_' || letter == '\'' ? 1 : 2;
}

// ---- Messages -----------------------------------------------------------------------------

LRESULT RichEditBox::options(UINT operation, DWORD value) {
  // The option bits have the values of the style bits, so they are read from the style and written
  // back to it. The mask keeps the other styles untouched.
  constexpr DWORD known = ECO_AUTOVSCROLL | ECO_AUTOHSCROLL | ECO_NOHIDESEL | ECO_READONLY |
                          ECO_WANTRETURN | ECO_SAVESEL;
  DWORD next = style() & known;
  // An operation of 0 matches none of these and just reads, which is how EM_GETOPTIONS uses it.
  // With 0x840 set, XOR by 0x800 leaves 0x40.
  if (operation == ECOOP_SET) next = value;
  if (operation == ECOOP_OR) next |= value;
  if (operation == ECOOP_AND) next &= value;
  if (operation == ECOOP_XOR) next ^= value;
  next &= known;
  if (next != (style() & known))
    SetWindowLong(window_, GWL_STYLE, static_cast<LONG>((style() & ~known) | next));
  return static_cast<LRESULT>(next);
}

// Answers the messages from EM_CANPASTE to EM_GETTEXTLENGTHEX. Numbers in this span without a case
// get 0 and do not reach EditBox.
LRESULT RichEditBox::richMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  switch (message) {
    case EM_EXGETSEL: {
      const Range range = selection();
      *reinterpret_cast<CHARRANGE*>(lParam) = {range.from, range.to};
      return 0;
    }
    case EM_EXSETSEL: {
      const Range range = rangeOf(*reinterpret_cast<const CHARRANGE*>(lParam));
      select(range.from, range.to, hasFocus() || !hideSelection_);
      return caret_;
    }
    case EM_EXLIMITTEXT:
      // Zero or less means 65536 bytes, not "no limit".
      limit_ = lParam > 0 ? static_cast<UINT>(std::min<LPARAM>(lParam, 0x7FFFFFFE)) : 0x10000;
      return 0;
    case EM_EXLINEFROMCHAR:
      // A negative place asks for the line where the selection begins.
      return layout_.lineOf(lParam < 0 ? selection().from : static_cast<int>(lParam));
    case EM_GETTEXTRANGE: {
      auto& wanted = *reinterpret_cast<TEXTRANGE*>(lParam);
      const Range range = rangeOf(wanted.chrg);
      const auto length = static_cast<std::size_t>(range.to - range.from);
      std::memcpy(wanted.lpstrText, text_.bytes.data() + range.from, length);
      // The caller's buffer must hold one byte more than the range, as no size is passed along.
      wanted.lpstrText[length] = 0;
      return static_cast<LRESULT>(length);
    }
    case EM_GETSELTEXT: {
      const Range range = selection();
      TEXTRANGE wanted{{range.from, range.to}, reinterpret_cast<char*>(lParam)};
      return richMessage(EM_GETTEXTRANGE, 0, reinterpret_cast<LPARAM>(&wanted));
    }
    case EM_FINDTEXT: {
      const auto& wanted = *reinterpret_cast<const FINDTEXT*>(lParam);
      return findText(static_cast<DWORD>(wParam), wanted.chrg, wanted.lpstrText);
    }
    case EM_FINDTEXTEX: {
      auto& wanted = *reinterpret_cast<FINDTEXTEX*>(lParam);
      const int found = findText(static_cast<DWORD>(wParam), wanted.chrg, wanted.lpstrText);
      const int length = static_cast<int>(std::strlen(wanted.lpstrText));
      // The found range is as long as the sought text; a miss gives -1 for both ends as well as
      // for the answer.
      wanted.chrgText = found < 0 ? CHARRANGE{-1, -1} : CHARRANGE{found, found + length};
      return found;
    }
    case EM_FINDWORDBREAK:
      return findWordBreak(number, std::clamp(static_cast<int>(lParam), 0, size()));

    case EM_GETCHARFORMAT:
      return getLetterFormat(wParam != 0, *reinterpret_cast<CHARFORMAT*>(lParam));
    case EM_SETCHARFORMAT:
      return setLetterFormat(wParam, *reinterpret_cast<const CHARFORMAT*>(lParam));
    case EM_GETPARAFORMAT:
      return getParagraphFormat(*reinterpret_cast<PARAFORMAT*>(lParam));
    case EM_SETPARAFORMAT:
      return setParagraphFormat(*reinterpret_cast<const PARAFORMAT*>(lParam));
    case EM_SETBKGNDCOLOR: {
      // CLR_INVALID stands for the system's window color and is translated, so the caller gets a
      // real color back.
      const COLORREF before = background_ == CLR_INVALID ? GetSysColor(COLOR_WINDOW) : background_;
      background_ = wParam ? CLR_INVALID : static_cast<COLORREF>(lParam);
      if (brush_) DeleteObject(brush_);
      brush_ = wParam ? HBRUSH() : CreateSolidBrush(background_);
      invalidate();
      return static_cast<LRESULT>(before);
    }

    case EM_GETEVENTMASK:
      return static_cast<LRESULT>(events_);
    case EM_SETEVENTMASK:
      return static_cast<LRESULT>(std::exchange(events_, static_cast<DWORD>(lParam)));
    case EM_REQUESTRESIZE:
      // No height equals -1, so the request is sent even if nothing has changed, provided
      // ENM_REQUESTRESIZE is set.
      toldHeight_ = -1;
      tellSize();
      return 0;
    case EM_SELECTIONTYPE: {
      const Range range = selection();
      return range.empty()               ? SEL_EMPTY
             : range.to - range.from > 1 ? SEL_TEXT | SEL_MULTICHAR
                                         : SEL_TEXT;
    }
    case EM_HIDESELECTION:
      hideSelection_ = wParam != 0;
      invalidateText(selection());
      return 0;
    case EM_SETTARGETDEVICE:
      // A line width without a device: lines are as long as their text.
      wrapOff_ = wParam == 0 && lParam != 0;
      layOut();
      invalidate();
      return TRUE;
    case EM_SETOPTIONS:
      return options(static_cast<UINT>(wParam), static_cast<DWORD>(lParam));
    case EM_GETOPTIONS:
      return options(0, 0);

    case EM_CANPASTE:
      if (isReadOnly()) return FALSE;
      return IsClipboardFormatAvailable(wParam ? static_cast<UINT>(wParam) : CF_TEXT);
    case EM_PASTESPECIAL:
      paste(wParam != CF_TEXT);
      return 0;
    case EM_STREAMIN:
      return streamIn(static_cast<UINT>(wParam), *reinterpret_cast<EDITSTREAM*>(lParam));
    case EM_STREAMOUT:
      return streamOut(static_cast<UINT>(wParam), *reinterpret_cast<EDITSTREAM*>(lParam));

    case EM_SETUNDOLIMIT:
      history_.limit = wParam;
      // A limit above 1 brings redo to the older class as well. The steps recorded so far are
      // dropped with the change.
      history_.bothWays = second_ || wParam > 1;
      history_.clear();
      return static_cast<LRESULT>(wParam);
    case EM_REDO:
      return !isReadOnly() && redo();
    case EM_CANREDO:
      return history_.canRedo();
    case EM_STOPGROUPTYPING:
      history_.stopTyping();
      return 0;
    case EM_AUTOURLDETECT:
      findsAddresses_ = wParam != 0;
      // Switching on searches the text that is already there; switching off leaves existing links
      // as they are.
      if (findsAddresses_) markAddresses(0, size());
      return 0;
    case EM_GETAUTOURLDETECT:
      return findsAddresses_;
    case EM_GETTEXTLENGTHEX:
      return size();
    default:
      return 0;
  }
}

LRESULT RichEditBox::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  // The window is tested after the parent was asked, since it may have destroyed the control in
  // its answer.
  if (filtered(message, wParam, lParam) || !IsWindow(window_)) return 0;
  if (linkTakes(message, wParam, lParam)) return 1;
  // Kept for mayChange, which reports them in EN_PROTECTED. Stored after filtered, so they include
  // what the parent altered.
  message_ = message;
  wParam_ = wParam;
  lParam_ = lParam;
  switch (message) {
    case WM_NCCREATE: {
      // EditBox goes first, as start builds on the state it leaves.
      const LRESULT result = EditBox::handle(message, wParam, lParam);
      start(*reinterpret_cast<const CREATESTRUCT*>(lParam));
      return result;
    }
    case WM_SETFONT: {
      // Remembered just to answer WM_GETFONT. Painting uses fonts that lettersFor makes from its
      // description.
      givenFont_ = HFONT(wParam);
      setDefault(formatOf(givenFont_));
      return 0;
    }
    case WM_GETFONT:
      return givenFont_.number();
    case WM_SETTEXT:
      // The old runs describe places in the text that is going away. Everything returns to format
      // 0 before EditBox puts in the new text.
      typingFormat_ = -1;
      text_.letters = FormatRuns();
      text_.paragraphs = FormatRuns();
      break;
    case WM_CONTEXTMENU:
      return DefWindowProc(window_, message, wParam, lParam);
    case EM_CANUNDO:
      return history_.canUndo();
    // Both forms of these are in use: with a pointer to a place, and with the place itself.
    case EM_POSFROMCHAR:
      if (wParam <= 0xFFFFFFFF) break;
      *reinterpret_cast<POINT*>(wParam) = placeOf(std::clamp(static_cast<int>(lParam), 0, size()));
      return 0;
    case EM_CHARFROMPOS:
      if (static_cast<std::uintptr_t>(lParam) <= 0xFFFFFFFF) break;
      return positionAt(*reinterpret_cast<const POINT*>(lParam));
    default:
      if (message >= EM_CANPASTE && message <= EM_GETTEXTLENGTHEX)
        return richMessage(message, wParam, lParam);
      break;
  }
  return EditBox::handle(message, wParam, lParam);
}

void registerRichEdit() {
  // CS_DBLCLKS is needed for Windows to send double clicks at all. The names share one class, and
  // start tells them apart.
  for (const char* name : {RICHEDIT_CLASS10, RICHEDIT_CLASS})
    registerControl<RichEditBox>(name, CS_DBLCLKS, ControlCursor::beam);
}

}  // namespace platform
