#include "platform/windows/controls/edit/edit_layout.h"

#include <algorithm>

#include "platform/windows/manager/paint.h"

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

LetterFormat measureFont(HFONT font) {
  LetterFormat format;
  format.font = font;
  const HDC screen = GetDC(nullptr);
  const HGDIOBJ before = SelectObject(screen, font ? HGDIOBJ(font) : GetStockObject(SYSTEM_FONT));
  TEXTMETRIC metrics{};
  if (!GetTextMetrics(screen, &metrics)) {  // a deleted font
    SelectObject(screen, GetStockObject(SYSTEM_FONT));
    GetTextMetrics(screen, &metrics);
  }
  GetCharWidth32(screen, 0, 255, format.widths.data());
  format.ascent = metrics.tmAscent;
  format.descent = metrics.tmDescent;
  format.average = metrics.tmAveCharWidth;
  SelectObject(screen, before);
  ReleaseDC(nullptr, screen);
  return format;
}

const ParagraphFormat& TextLayout::paragraphAt(int position) const {
  return text_.paragraphFormats[static_cast<std::size_t>(text_.paragraphs.at(position))];
}

bool TextLayout::beginsParagraph(int position) const {
  return position == 0 || isLineBreak(text_.bytes[static_cast<std::size_t>(position) - 1]);
}

int TextLayout::tabAfter(int x, const ParagraphFormat& paragraph) const {
  const auto stop = std::upper_bound(paragraph.tabs.begin(), paragraph.tabs.end(), x);
  if (stop != paragraph.tabs.end()) return *stop;
  const int step = std::max(1, tabWidth);
  return (x / step + 1) * step;
}

TextLayout::Line TextLayout::layOut(int start) const {
  Line line;
  line.start = start;
  const ParagraphFormat& paragraph = paragraphAt(start);
  const int indent = beginsParagraph(start) ? paragraph.firstIndent : paragraph.indent;
  const int room = wrapWidth - paragraph.rightIndent;
  const char* const bytes = text_.bytes.data();
  const int size = text_.size();
  int x = indent, ink = indent;  // `ink`: without the blanks at the end
  int lastBreak = -1, inkAtBreak = 0, descent = 0;
  const LetterFormat* format = nullptr;
  const auto takeFormat = [&](int position) {
    format = &text_.letterFormats[static_cast<std::size_t>(text_.letters.at(position))];
    line.ascent = std::max(line.ascent, format->ascent + std::max(0, format->raised));
    descent = std::max(descent, format->descent + std::max(0, -format->raised));
  };
  int position = start, runEnd = start;
  for (; position < size; ++position) {
    if (position == runEnd) {
      takeFormat(position);
      runEnd = text_.letters.endOf(position, size);
    }
    const char letter = bytes[position];
    if (manyLines && isLineBreak(letter)) {
      line.hard = true;
      break;
    }
    const bool blank = letter == ' ' || letter == '\t';
    const int width = password         ? format->widths[static_cast<unsigned char>(password)]
                      : letter == '\t' ? tabAfter(x, paragraph) - x
                                       : format->widths[static_cast<unsigned char>(letter)];
    if (wrapWidth > 0 && !blank && x + width > room && position > start) {
      line.midWord = lastBreak < 0;
      line.end = line.next = line.midWord ? position : lastBreak;
      line.width = line.midWord ? x : inkAtBreak;
      line.height = line.ascent + descent;
      return line;
    }
    x += width;
    if (!blank) ink = x;
    if (blank || letter == '-') {
      lastBreak = position + 1;
      inkAtBreak = ink;
    }
  }
  if (!format) takeFormat(std::max(0, std::min(position, size - 1)));
  line.end = position;
  line.next = line.hard ? position + breakLength(text_.bytes, position) : position;
  line.width = x;
  line.height = line.ascent + descent;
  return line;
}

void TextLayout::layOutAll() {
  lines_.clear();
  int start = 0, top = 0;
  do {
    Line line = layOut(start);
    line.top = top;
    top += line.height;
    start = line.next;
    lines_.push_back(line);
  } while (lines_.back().hard || start < text_.size());
}

TextLayout::Span TextLayout::changed(int from, int removed, int added) {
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
void TextLayout::walk(const Line& wanted, const Visit& visit) const {
  const ParagraphFormat& paragraph = paragraphAt(wanted.start);
  int x = leftOf(wanted);
  const int tabOrigin =
      x - (beginsParagraph(wanted.start) ? paragraph.firstIndent : paragraph.indent);
  int runEnd = wanted.start;
  const LetterFormat* format = nullptr;
  for (int position = wanted.start; position < wanted.end; ++position) {
    if (position == runEnd) {
      format = &text_.letterFormats[static_cast<std::size_t>(text_.letters.at(position))];
      runEnd = text_.letters.endOf(position, text_.size());
    }
    const char letter = password ? password : text_.bytes[static_cast<std::size_t>(position)];
    const int width = letter == '\t' && !password
                          ? tabAfter(x - tabOrigin, paragraph) + tabOrigin - x
                          : format->widths[static_cast<unsigned char>(letter)];
    if (!visit(position, x, width)) return;
    x += width;
  }
}

int TextLayout::xOf(int index, int position) const {
  const Line& wanted = line(index);
  int result = leftOf(wanted);
  walk(wanted, [&](int each, int x, int width) {
    if (each >= position) return false;
    result = x + width;
    return true;
  });
  return result;
}

int TextLayout::positionAt(int index, int x) const {
  const Line& wanted = line(index);
  int result = wanted.end;
  walk(wanted, [&](int each, int left, int width) {
    if (x >= left + (width + 1) / 2) return true;
    result = each;
    return false;
  });
  // The gap after a line's last blank belongs to the next line.
  if (result == wanted.end && !wanted.hard && wanted.end < text_.size() && result > wanted.start)
    --result;
  return result;
}

int TextLayout::letterAt(int index, int x) const {
  int result = -1;
  walk(line(index), [&](int each, int left, int width) {
    if (x >= left && x < left + width) result = each;
    return result < 0 && x >= left;
  });
  return result;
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
  std::string part;
  int partStart = -1, partLeft = 0, partRight = 0;
  const auto flush = [&] {
    if (partStart < 0) return;
    const LetterFormat& format =
        text_.letterFormats[static_cast<std::size_t>(text_.letters.at(partStart))];
    const bool selected = partStart >= selectionStart && partStart < selectionEnd;
    const COLORREF back = selected                     ? colors.selectedBack
                          : format.back != CLR_INVALID ? format.back
                                                       : colors.back;
    const RECT area{partLeft, y, partRight, y + wanted.height};
    SetTextColor(context, selected                      ? colors.selectedText
                          : format.color != CLR_INVALID ? format.color
                                                        : colors.text);
    if (back != CLR_INVALID) SetBkColor(context, back);
    SelectObject(context, format.font ? HGDIOBJ(format.font) : GetStockObject(SYSTEM_FONT));
    ExtTextOut(context, partLeft, y + wanted.ascent - format.ascent - format.raised,
               back != CLR_INVALID ? UINT{ETO_OPAQUE} : 0, back != CLR_INVALID ? &area : nullptr,
               part.data(), static_cast<UINT>(part.size()), nullptr);
    part.clear();
    partStart = -1;
  };
  int runEnd = -1;
  SetBkMode(context, TRANSPARENT);
  walk(wanted, [&](int position, int at, int width) {
    if (x + at >= right) return false;
    if (x + at + width <= left) return true;
    const char letter = password ? password : text_.bytes[static_cast<std::size_t>(position)];
    const bool tab = letter == '\t';
    if (position >= runEnd || position == selectionStart || position == selectionEnd || tab) {
      flush();
      runEnd = text_.letters.endOf(position, text_.size());
    }
    if (partStart < 0) {
      partStart = position;
      partLeft = x + at;
    }
    partRight = x + at + width;
    if (!tab) part += letter;
    if (tab) flush();
    return true;
  });
  flush();
}

}  // namespace platform
