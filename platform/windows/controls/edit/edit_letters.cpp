#include "platform/windows/controls/edit/edit_letters.h"

#include <algorithm>

#include "platform/kernel/characters.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/painting/fonts.h"
#include "platform/windows/painting/signs.h"

namespace platform {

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
  GetCharWidth32(screen, 0, 127, format.widths.data());
  format.face = painting::faceOf(*painting::findContext(screen));
  format.ascent = metrics.tmAscent;
  format.descent = metrics.tmDescent;
  format.average = metrics.tmAveCharWidth;
  SelectObject(screen, before);
  ReleaseDC(nullptr, screen);
  return format;
}

void LetterReader::takeFormat() {
  format_ = &text_.letterFormats[static_cast<std::size_t>(text_.letters.at(position_))];
  runEnd_ = text_.letters.endOf(position_, text_.size());
}

// From a letter beyond ASCII, or one with a mark on it, to the next plain one.
void LetterReader::readWord() {
  constexpr int longest = 400;  // Chinese has no blanks, and its letters need no neighbours
  word_.clear();
  waiting_ = 0;
  const std::string_view bytes = text_.bytes;
  const int last = std::min({runEnd_, text_.size(), position_ + longest});
  int end = position_ + 1;
  while (end < last && at(end) < 0) ++end;
  const auto start = static_cast<std::size_t>(position_);
  if (end == position_ + longest)
    end = static_cast<int>(std::max(characterStart(bytes, static_cast<std::size_t>(end)),
                                    nextCharacter(bytes, start)));
  const std::string_view word = bytes.substr(start, static_cast<std::size_t>(end) - start);
  if (!password_.empty()) {
    for (std::size_t at = 0; at < word.size();) {
      const std::size_t next = nextCharacter(word, at);
      word_.push_back({static_cast<int>(start + at), static_cast<int>(start + next),
                       format_->face->advance(password_)});
      at = next;
    }
    return;
  }
  for (const painting::Sign& sign : painting::signsOf(word)) {
    const auto& letters = format_->face->letters(word.substr(sign.begin, sign.end - sign.begin));
    int at = static_cast<int>(start + sign.begin);
    for (const auto& [size, width] : letters) {
      const bool isFirst = &size == &letters.front().bytes;
      word_.push_back({at, at + size, width, letters.size() > 1, !isFirst, sign.runsLeft()});
      at += size;
    }
  }
}

}  // namespace platform
