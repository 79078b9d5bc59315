// Text in a rectangle: lines, alignment, shortcut marks, tabs and ellipses.
#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "platform/kernel/characters.h"
#include "platform/windows/painting/context.h"
#include "platform/windows/painting/fonts.h"

using namespace platform::painting;

namespace {

// One line as shown: without shortcut marks, perhaps cut.
struct Line {
  std::string text;
  std::vector<std::size_t> marked;  // letters to underline
  std::size_t end = 0;              // where the next line begins in the caller's text
  bool isWhole = true;              // up to the end of the paragraph
};

class TextBox {
 public:
  TextBox(HDC handle, UINT format, const DRAWTEXTPARAMS* parameters)
      : handle_(handle), format_(format) {
    GetTextMetrics(handle, &metrics_);
    int letters = 8;
    if (parameters) {
      leftMargin_ = parameters->iLeftMargin;
      rightMargin_ = parameters->iRightMargin;
      if (parameters->iTabLength > 0) letters = parameters->iTabLength;
    } else if ((format & DT_TABSTOP) && (format >> 8 & 0xFF) > 0) {
      letters = static_cast<int>(format >> 8 & 0xFF);
      format_ &= ~0xFF00u;  // these bits were the tab length
    }
    tab_ = std::max(1, letters * metrics_.tmAveCharWidth);
  }

  bool has(UINT flag) const { return format_ & flag; }
  int lineHeight() const {
    return metrics_.tmHeight + (has(DT_EXTERNALLEADING) ? metrics_.tmExternalLeading : 0);
  }
  int margins() const { return leftMargin_ + rightMargin_; }

  int width(std::string_view text) const {
    int x = 0;
    forParts(text, [&](std::string_view part, int at) { x = at + plainWidth(part); });
    return x;
  }

  // Cuts the text into lines that fit `room` pixels, as far as the format asks for it.
  std::vector<Line> lines(std::string_view text, int room) const {
    std::vector<Line> result;
    std::size_t next = 0;
    do {
      Line line = has(DT_WORDBREAK) && !has(DT_SINGLELINE) ? readWrapped(text, next, room)
                                                           : readLine(text, next);
      next = line.end;
      result.push_back(std::move(line));
    } while (next < text.size());
    return result;
  }

  // Replaces what doesn't fit by dots; true when something was cut.
  bool shorten(Line& line, int room) const {
    if (!has(DT_END_ELLIPSIS | DT_PATH_ELLIPSIS | DT_WORD_ELLIPSIS)) return false;
    if (width(line.text) <= room) return false;
    const std::size_t slash = has(DT_PATH_ELLIPSIS) ? line.text.rfind('\\') : std::string::npos;
    if (slash != std::string::npos) {
      const std::string tail = line.text.substr(slash);
      const std::size_t kept = mostThatFit(line.text, slash, room, [&](std::size_t count) {
        return width(std::string(platform::cutToSize(line.text, count)) + dots + tail);
      });
      line.text = line.text.substr(0, kept) + dots + tail;
      keepMarks(line, kept);
      if (width(line.text) <= room || !has(DT_END_ELLIPSIS | DT_WORD_ELLIPSIS)) return true;
    }
    const std::size_t fits = mostThatFit(line.text, line.text.size(), room, [&](std::size_t count) {
      return width(std::string(platform::cutToSize(line.text, count)) + dots);
    });
    const std::size_t kept = std::max(fits, platform::nextCharacter(line.text, 0));
    line.text = line.text.substr(0, kept) + dots;
    keepMarks(line, kept);
    return true;
  }

  void draw(const Line& line, int left, int right, int top) const {
    left += leftMargin_;
    right -= rightMargin_;
    const int needed = width(line.text);
    if (has(DT_CENTER)) {
      left = left + (right - left - needed) / 2;
    } else if (has(DT_RIGHT)) {
      left = right - needed;
    }
    forParts(line.text, [&](std::string_view part, int at) {
      TextOut(handle_, left + at, top, part.data(), static_cast<int>(part.size()));
    });
    if (has(DT_HIDEPREFIX)) return;
    const HBRUSH brush = CreateSolidBrush(GetTextColor(handle_));
    for (const std::size_t place : line.marked) {
      const int x = left + width(std::string_view(line.text).substr(0, place));
      const int y = top + metrics_.tmAscent + 1;
      const std::size_t end = platform::nextCharacter(line.text, place);
      const std::string_view letter = std::string_view(line.text).substr(place, end - place);
      const RECT under{x, y, x + plainWidth(letter), y + 1};
      FillRect(handle_, &under, brush);
    }
    DeleteObject(brush);
  }

 private:
  static constexpr const char* dots = "...";

  int plainWidth(std::string_view text) const {
    SIZE size{};
    GetTextExtentPoint32(handle_, text.data(), static_cast<int>(text.size()), &size);
    return size.cx;
  }

  template <class Use>
  void forParts(std::string_view text, const Use& use) const {
    int x = 0;
    while (true) {
      const std::size_t tab = has(DT_EXPANDTABS) ? text.find('\t') : std::string_view::npos;
      const std::string_view part = text.substr(0, tab);
      use(part, x);
      if (tab == std::string_view::npos) return;
      x = ((x + plainWidth(part)) / tab_ + 1) * tab_;
      text.remove_prefix(tab + 1);
    }
  }

  // How many bytes of whole letters, up to `most`: the more they are, the wider. A text may have
  // millions.
  template <class WidthOf>
  static std::size_t mostThatFit(std::string_view text, std::size_t most, int room,
                                 const WidthOf& widthOf) {
    std::size_t fits = 0;
    while (fits < most) {
      const std::size_t middle = fits + (most - fits + 1) / 2;
      if (widthOf(middle) <= room)
        fits = middle;
      else
        most = middle - 1;
    }
    return platform::cutToSize(text, fits).size();
  }

  static void keepMarks(Line& line, std::size_t length) {
    std::erase_if(line.marked, [&](std::size_t place) { return place >= length; });
  }

  // Up to the end of the line in the caller's text, or as many bytes as are asked for.
  Line readLine(std::string_view text, std::size_t start,
                std::size_t most = std::string_view::npos) const {
    Line line;
    std::size_t at = start;
    while (at < text.size()) {
      if (line.text.size() >= most && (text[at] & 0xC0) != 0x80) {
        line.isWhole = false;
        break;
      }
      const char character = text[at++];
      if (!has(DT_SINGLELINE) && (character == '\r' || character == '\n')) {
        if (character == '\r' && at < text.size() && text[at] == '\n') ++at;
        break;
      }
      if (character == '&' && !has(DT_NOPREFIX)) {
        if (at == text.size()) break;
        if (text[at] != '&') line.marked.push_back(line.text.size());
        line.text += text[at++];
        continue;
      }
      line.text += character;
    }
    line.end = at;
    return line;
  }

  // Where the byte number `count` of a line lies in the caller's text.
  std::size_t sourceOf(std::string_view text, std::size_t start, std::size_t count) const {
    std::size_t at = start;
    for (std::size_t i = 0; i < count && at < text.size(); ++i) {
      if (text[at] == '&' && !has(DT_NOPREFIX)) ++at;
      ++at;
    }
    return at;
  }

  // A paragraph may be long: each of its lines looks only at the letters that it needs.
  Line readWrapped(std::string_view text, std::size_t start, int room) const {
    for (std::size_t most = 200;; most *= 4) {
      Line line = readLine(text, start, most);
      if (wrap(line, text, start, room)) return line;
    }
  }

  // Breaks after the last word that fits. A word wider than the room stays whole, unless the
  // text is laid out as an edit control does it. False: more letters are needed.
  bool wrap(Line& line, std::string_view text, std::size_t start, int room) const {
    if (line.text.empty() || width(line.text) <= room) return line.isWhole;
    const std::size_t fits = mostThatFit(
        line.text, line.text.size() - 1, room,
        [&](std::size_t count) { return width(platform::cutToSize(line.text, count)); });
    std::size_t cut = fits;
    if (line.text[cut] != ' ') {
      while (cut > 0 && line.text[cut - 1] != ' ' && !platform::breaksWithoutBlank(line.text, cut))
        --cut;
    }
    if (cut == 0) {
      cut = has(DT_EDITCONTROL) ? std::max(fits, platform::nextCharacter(line.text, 0))
                                : std::min(line.text.find(' ', fits), line.text.size());
    }
    std::size_t next = cut;
    while (next < line.text.size() && line.text[next] == ' ') ++next;
    if (next >= line.text.size() && !line.isWhole) return false;
    if (next >= line.text.size()) {  // only blanks follow: the line ends as it did
      line.text.resize(cut);
    } else {
      line.end = sourceOf(text, start, next);
      while (cut > 0 && line.text[cut - 1] == ' ') --cut;
      line.text.resize(cut);
    }
    keepMarks(line, line.text.size());
    return true;
  }

  HDC handle_;
  UINT format_;
  TEXTMETRIC metrics_{};
  int leftMargin_ = 0;
  int rightMargin_ = 0;
  int tab_ = 1;
};

// DrawText's own clipping and alignment, undone at the end.
class DrawingGuard {
 public:
  DrawingGuard(HDC handle, const RECT* clip) : handle_(handle) {
    SaveDC(handle);
    SetTextAlign(handle, TA_LEFT | TA_TOP);
    if (clip) IntersectClipRect(handle, clip->left, clip->top, clip->right, clip->bottom);
  }
  ~DrawingGuard() { RestoreDC(handle_, -1); }
  DrawingGuard(const DrawingGuard&) = delete;
  DrawingGuard& operator=(const DrawingGuard&) = delete;

 private:
  HDC handle_;
};

int drawText(HDC handle, LPSTR changeable, std::string_view text, RECT& rect, UINT format,
             DRAWTEXTPARAMS* parameters) {
  const TextBox box(handle, format, parameters);
  const bool measures = format & DT_CALCRECT;
  const int room = rect.right - rect.left - box.margins();
  std::vector<Line> lines = box.lines(text, room);
  const int height = box.lineHeight() * static_cast<int>(lines.size());
  const bool single = format & DT_SINGLELINE;

  std::string shown;
  bool cut = false;
  if (!measures || (format & DT_MODIFYSTRING)) {
    for (std::size_t i = 0; i < lines.size(); ++i) {
      cut |= box.shorten(lines[i], room);
      shown += (i > 0 ? "\r\n" : "") + lines[i].text;
    }
  }
  if (parameters) parameters->uiLengthDrawn = static_cast<UINT>(text.size());
  int result = height;
  if (measures) {
    int widest = 0;
    for (const Line& line : lines) widest = std::max(widest, box.width(line.text));
    rect.right = rect.left + widest + box.margins();
    rect.bottom = rect.top + height;
  } else {
    int top = rect.top;
    if (single && (format & DT_VCENTER)) top += (rect.bottom - rect.top - height) / 2;
    if (single && !(format & DT_VCENTER) && (format & DT_BOTTOM)) top = rect.bottom - height;
    result = top + height - rect.top;
    const DrawingGuard guard(handle, format & DT_NOCLIP ? nullptr : &rect);
    for (const Line& line : lines) {
      if (top >= rect.bottom && !(format & DT_NOCLIP)) break;
      box.draw(line, rect.left, rect.right, top);
      top += box.lineHeight();
    }
  }
  // The caller promised room for the dots, but for no more than that.
  if (cut && changeable && (format & DT_MODIFYSTRING)) {
    platform::copyToBuffer(shown, changeable, text.size() + 4);
  }
  return result;
}

}  // namespace

int DrawTextEx(HDC handle, LPSTR text, int length, LPRECT rect, UINT format,
               LPDRAWTEXTPARAMS parameters) {
  if (!findContext(handle) || !rect || !text) return 0;
  const std::size_t size = length < 0 ? std::strlen(text) : static_cast<std::size_t>(length);
  if (size == 0 && !(format & DT_CALCRECT)) return 0;
  // The text may be changed below, so the layout works on a copy.
  return drawText(handle, text, std::string(text, size), *rect, format, parameters);
}

int DrawText(HDC context, LPCSTR text, int length, LPRECT rect, UINT format) {
  // Only DT_MODIFYSTRING writes, and then the caller's text is a buffer of its own.
  return DrawTextEx(context, const_cast<LPSTR>(text), length, rect, format, nullptr);
}
