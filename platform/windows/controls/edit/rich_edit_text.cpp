// How text gets into a rich edit and out of it: streams, clipboard, ranges, searching.
#include <cstring>

#include "platform/kernel/letters.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/system.h"
#include "platform/windows/controls/edit/rich_edit_box.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/input/clipboard.h"

namespace platform {

namespace {

// Bytes asked for or offered in one call of a stream's callback.
constexpr LONG pieceSize = 4096;

UINT rtfFormat() {
  static const UINT format = RegisterClipboardFormat("Rich Text Format");
  return format;
}

}  // namespace

// A negative start means the caret, a negative end the end of the text. With 10 bytes, {2, -1}
// becomes 2 to 10 and {8, 50} becomes 8 to 10; ends in the wrong order are swapped.
EditBox::Range RichEditBox::rangeOf(const CHARRANGE& range) const {
  if (range.cpMin < 0) return {caret_, caret_};
  const int from = std::min(range.cpMin, size());
  const int to = range.cpMax < 0 ? size() : std::min(range.cpMax, size());
  return {std::min(from, to), std::max(from, to)};
}

// ---- Rich text ----------------------------------------------------------------------------

RichText RichEditBox::copyRich(Range range) const {
  RichText text;
  text.bytes = text_.bytes.substr(static_cast<std::size_t>(range.from),
                                  static_cast<std::size_t>(range.to - range.from));
  // The numbers are replaced by the formats themselves, because they mean something only within
  // this control.
  for (const FormatRuns::Run& run : text_.letters.copy(range.from, range.to))
    text.letters.push_back({run.start, formats_[static_cast<std::size_t>(run.format)]});
  for (const FormatRuns::Run& run : text_.paragraphs.copy(range.from, range.to))
    text.paragraphs.push_back({run.start, paragraphFormats_[static_cast<std::size_t>(run.format)]});
  return text;
}

void RichEditBox::insertRich(Range range, const RichText& text) {
  // The text goes in first: the runs are laid over the new bytes, and size() below must already
  // count them. If the change doesn't happen, the formats stay untouched as well.
  if (!replace(range, text.bytes, Source::program)) return;
  const int length = static_cast<int>(text.bytes.size());
  std::vector<FormatRuns::Run> letters, paragraphs;
  // Finds this control's own number for each format that comes in.
  for (const auto& part : text.letters) letters.push_back({part.start, numberOf(part.format)});
  for (const auto& part : text.paragraphs)
    paragraphs.push_back({part.start, paragraphNumber(part.format)});
  text_.letters.paste(range.from, length, letters, size());
  text_.paragraphs.paste(range.from, length, paragraphs, size());
  reformatted({range.from, range.from + length});
}

void RichEditBox::addToClipboard(Range range) {
  giveToClipboard(rtfFormat(), writeRtf(copyRich(range)));
}

std::string RichEditBox::formattedClipboard() { return takeFromClipboard(rtfFormat()); }

bool RichEditBox::pasteFormatted(const std::string& rtf) {
  const Range range = selection();
  const RichText text = readRtf(rtf, formats_[0]);
  // What stays once the selection is gone: 100 bytes with 20 to 50 selected keep 70, and the
  // pasted bytes must fit in beside them.
  const auto kept = static_cast<std::size_t>(size() - (range.to - range.from));
  if (!isMultiline() || kept + text.bytes.size() > limit_) return false;  // as plain text
  // A refused change still answers true, or the same paste would be tried again as plain text.
  if (mayChange(range)) insertRich(range, text);
  return true;
}

// ---- Streams ------------------------------------------------------------------------------

LRESULT RichEditBox::streamIn(UINT format, EDITSTREAM& stream) {
  std::string bytes;
  BYTE piece[pieceSize];
  for (;;) {
    LONG read = 0;
    // An error ends the reading, but the bytes that came before it are still used, unless RTF was
    // asked for and they don't begin like it.
    stream.dwError = stream.pfnCallback(stream.dwCookie, piece, pieceSize, &read);
    if (stream.dwError != 0 || read <= 0) break;
    // The callback's count is cut to the size of the buffer, so no more than was there to fill is
    // copied.
    bytes.append(reinterpret_cast<const char*>(piece),
                 static_cast<std::size_t>(std::min(read, pieceSize)));
  }
  const Range range = format & SFF_SELECTION ? selection() : Range{0, size()};
  const bool rtf = (format & 3) == SF_RTF;
  // Leaves the text as it was. An error that the callback gave itself is kept.
  if (rtf && !looksLikeRtf(bytes)) {
    if (stream.dwError == 0) stream.dwError = ERROR_INVALID_DATA;
    return 0;
  }
  if (rtf) {
    insertRich(range, readRtf(bytes, formats_[0]));
  } else {
    replace(range, bytes, Source::program, format & SFF_SELECTION ? -1 : 0);
  }
  // Replacing the whole text counts as loading: nothing to undo, caret at the start, not modified.
  // Streaming into the selection is an ordinary change and skips this.
  if (!(format & SFF_SELECTION)) {
    history_.clear();
    select(0, 0);
    modified_ = false;
  }
  // Counts the bytes read from the stream, which for RTF is not the length of the text.
  return static_cast<LRESULT>(bytes.size());
}

LRESULT RichEditBox::streamOut(UINT format, EDITSTREAM& stream) {
  const Range range = format & SFF_SELECTION ? selection() : Range{0, size()};
  std::string bytes = (format & 3) == SF_RTF || (format & 3) == SF_RTFNOOBJS
                          ? writeRtf(copyRich(range))
                          : text_.bytes.substr(static_cast<std::size_t>(range.from),
                                               static_cast<std::size_t>(range.to - range.from));
  std::size_t done = 0;
  stream.dwError = 0;
  while (done < bytes.size()) {
    // The callback may take less than offered; the next call goes on from there. If it takes
    // everything, 10000 bytes go out as 4096, 4096 and 1808.
    const LONG wanted = static_cast<LONG>(std::min<std::size_t>(bytes.size() - done, pieceSize));
    LONG written = 0;
    stream.dwError = stream.pfnCallback(
        stream.dwCookie, reinterpret_cast<BYTE*>(bytes.data() + done), wanted, &written);
    // Stopping when nothing was taken keeps the loop from running forever.
    if (stream.dwError != 0 || written <= 0) break;
    // Never counts more than was offered, so done cannot pass the end and make the subtraction
    // above wrap.
    done += static_cast<std::size_t>(std::min(written, wanted));
  }
  return static_cast<LRESULT>(done);
}

// ---- Searching ----------------------------------------------------------------------------

bool RichEditBox::isWholeWord(int from, int to) const {
  // Class 1 is a letter of a word. A place with such letters on both sides lies inside a word:
  // "cat" in "concat" fails at its start, in "a cat." it passes at both ends.
  const auto goesThrough = [&](int at) { return classBefore(at) == 1 && classBehind(at) == 1; };
  return !goesThrough(from) && !goesThrough(to);
}

// The first edition knows one direction only.
int RichEditBox::findText(DWORD flags, const CHARRANGE& range, const std::string& wanted) const {
  const bool down = !second_ || (flags & FR_DOWN);
  const int length = static_cast<int>(wanted.size());
  if (length == 0) return -1;
  // An open end means the end of the text when going down and its start when going up.
  const int end = range.cpMax < 0 ? (down ? size() : 0) : std::min(range.cpMax, size());
  const int start = std::clamp(range.cpMin, 0, size());
  // Going up, the start lies above the end. Only the bytes between them are searched, so a match
  // must lie wholly inside.
  const int low = std::min(start, end), high = std::max(start, end);
  std::string bytes =
      text_.bytes.substr(static_cast<std::size_t>(low), static_cast<std::size_t>(high - low));
  std::string text = wanted;
  if (!(flags & FR_MATCHCASE)) {
    bytes = foldCase(bytes);
    text = foldCase(text);
  }
  std::size_t found = down ? bytes.find(text) : bytes.rfind(text);
  while (found != std::string::npos) {
    const int from = low + static_cast<int>(found);
    if (!(flags & FR_WHOLEWORD) || isWholeWord(from, from + length)) return from;
    // Subtracting 1 from 0 would wrap round and start the search from the end again.
    if (!down && found == 0) break;
    // Moves on by one byte, not by the length of the match, so overlapping places are tried too.
    found = down ? bytes.find(text, found + 1) : bytes.rfind(text, found - 1);
  }
  return -1;
}

LRESULT RichEditBox::findWordBreak(int code, int position) const {
  switch (code) {
    case WB_CLASSIFY:
      // A negative class is given out as 0.
      return std::max(0, classBehind(position));
    case WB_ISDELIMITER:
      return classBehind(position) != 1;
    case WB_LEFT:
    case WB_MOVEWORDLEFT:
      return wordLeft(position);
    case WB_RIGHT:
    case WB_MOVEWORDRIGHT:
      return wordRight(position);
    // Goes to the start of the word around the position, and stays if no word letter comes before
    // it.
    case WB_LEFTBREAK:
      while (classBefore(position) == 1) position = stepLeft(position);
      return position;
    case WB_RIGHTBREAK:
      while (classBehind(position) == 1) position = stepRight(position);
      return position;
    default:
      return 0;
  }
}

}  // namespace platform
