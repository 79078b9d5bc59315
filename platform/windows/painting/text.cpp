// Measuring and writing text at a place.
#include <QPainterPath>
#include <QTransform>
#include <cmath>
#include <cstring>
#include <numbers>
#include <numeric>

#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"
#include "platform/windows/painting/context.h"
#include "platform/windows/painting/fonts.h"
#include "platform/windows/painting/geometry.h"
#include "platform/windows/painting/host_text.h"
#include "platform/windows/painting/signs.h"

using namespace platform::painting;

namespace {

// A negative length means text that ends at its null byte; null gives an empty view whatever the
// length. The view owns nothing, so the caller's bytes must outlive it.
std::string_view textOf(LPCSTR text, int length) {
  if (!text) return {};
  return {text, length < 0 ? std::strlen(text) : static_cast<std::size_t>(length)};
}

// A row of signs from left to right, with the distance from each to the next in device pixels.
struct Run {
  struct Part {
    std::string_view text;
    int step;
  };
  std::vector<Part> parts;
  int width = 0;

  void add(std::string_view text, int step) {
    parts.push_back({text, step});
    width += step;
  }
};

// Cuts the text into signs, puts them in the order in which they appear from left to right and
// gives each its step. Offsets stay those of the original bytes, so that `widths`, which has one
// entry for each byte, still matches after reordering.
Run layOut(const DeviceContext& context, const FontFace& face, std::string_view text,
           const INT* widths, bool fromRight) {
  const Mapping& mapping = context.state.mapping;
  const int extra = mapping.deviceWidth(context.state.characterExtra);
  const auto stepOf = [&](std::size_t begin, std::size_t end) {
    const std::string_view sign = text.substr(begin, end - begin);
    // The entries of a sign are added before the conversion, so rounding happens once for the
    // sign: bytes with 5 and 3 make one step of 8 logical units. Given widths replace both the
    // advance and the extra space.
    if (widths) return mapping.deviceWidth(std::accumulate(widths + begin, widths + end, 0));
    return face.advance(sign) + (extra ? extra * static_cast<int>(face.letters(sign).size()) : 0);
  };
  Run run;
  run.parts.reserve(text.size());
  if (!fromRight && platform::isAscii(text)) {
    for (std::size_t i = 0; i < text.size(); ++i) run.add(text.substr(i, 1), stepOf(i, i + 1));
    return run;
  }
  const std::vector<Sign> signs = signsOf(text, fromRight);
  std::vector<BYTE> levels;
  for (const Sign& sign : signs) levels.push_back(sign.level);
  for (const int number : visualOrder(levels)) {
    const Sign& sign = signs[static_cast<std::size_t>(number)];
    const std::string_view part = text.substr(sign.begin, sign.end - sign.begin);
    run.add(sign.runsLeft() ? mirrored(part) : part, stepOf(sign.begin, sign.end));
  }
  return run;
}

// Soft letters are narrower or wider than their places. Words keep theirs, and what the letters of
// a word leave of its width is spread evenly. But each stays within a pixel of the middle of its
// place, where the caret and the mouse look for it. The face and `left` count in `parts` of a
// pixel.
template <class Stamp>
void writeEvenly(const FontFace& face, const Run& run, int left, int parts, const Stamp& stamp) {
  const bool soft = platform::isTextSmooth();
  for (auto start = run.parts.begin(); start != run.parts.end();) {
    const auto blank = std::find_if(start, run.parts.end(),
                                    [](const Run::Part& part) { return part.text == " "; });
    const auto end = blank == run.parts.end() ? blank : blank + 1;
    const int count = static_cast<int>(end - start);
    int width = 0, natural = 0;
    for (auto part = start; part != end; ++part) {
      width += part->step * parts;
      natural += face.glyph(part->text, soft).advance;
    }
    int x = left;
    for (auto part = start; part != end; ++part) {
      const int advance = face.glyph(part->text, soft).advance;
      const int middle = left + (part->step * parts - advance) / 2;
      // The letter's share of the spare width, taken at its middle: of 8 spare parts in a stretch
      // of two letters the first moves by 8 * 1/4 = 2 and the second by 8 * 3/4 = 6.
      const double share = (2.0 * static_cast<double>(part - start) + 1) / (2.0 * count);
      const int even = x + static_cast<int>(std::lround((width - natural) * share));
      stamp(part->text, std::clamp(even, middle - parts, middle + parts));
      // `x` adds up the natural advances and not the clamped places, so one clamped letter does
      // not push the following ones; `left` goes by the steps and hands the next word its exact
      // start.
      x += advance;
      left += part->step * parts;
    }
    start = end;
  }
}

void writeStraight(Canvas& canvas, const FontFace& face, const Run& run, QPoint baseline,
                   Pixel color, const QRect& bounds) {
  if (const auto fine = canvas.isFine() ? face.inDots() : nullptr) {
    const int dots = platform::dotsPerPixel();
    writeEvenly(*fine, run, baseline.x() * dots, dots, [&](std::string_view sign, int x) {
      const Glyph& glyph = fine->glyph(sign, platform::isTextSmooth());
      canvas.stampFine(glyph.mask, x + glyph.left, baseline.y() * dots + glyph.top, color, bounds);
    });
  }
  const auto stamp = [&](const Glyph& glyph, int x) {
    canvas.stamp(glyph.mask, x + glyph.left, baseline.y() + glyph.top, color, bounds);
  };
  if (platform::isTextSmooth()) {
    const auto fine = face.inParts();
    return writeEvenly(*fine, run, 0, partsOfPixel, [&](std::string_view sign, int x) {
      // Splits x into whole pixels and a remainder, which picks the glyph for that shift. The mask
      // needs partsOfPixel to be a power of two and keeps the remainder from going negative left
      // of zero: with 4 parts, -3 gives part 1 of pixel -1.
      const int part = x & (partsOfPixel - 1);
      stamp(fine->glyphAt(sign, part), baseline.x() + (x - part) / partsOfPixel);
    });
  }
  int x = baseline.x();
  for (const Run::Part& part : run.parts) {
    stamp(face.glyph(part.text), x);
    x += part.step;
  }
}

// Lines under and through the text.
void writeLines(Canvas& canvas, const FontFace& face, const LOGFONT& log, const Run& run,
                QPoint baseline, Pixel color, const QRect& bounds) {
  // The sizes follow the height of the face: at 40 the lines are 40 / 16 = 2 thick, the underline
  // lies 3 below the baseline and the strike-out 12 above it.
  const int thick = std::max(1, face.emHeight() / 16);
  const auto line = [&](int y) {
    canvas.fill(QRect(baseline.x(), y, run.width, thick) & bounds, Ink(color), 0xF0);
  };
  if (log.lfUnderline) line(baseline.y() + std::max(1, face.emHeight() / 12));
  if (log.lfStrikeOut) line(baseline.y() - face.emHeight() * 3 / 10);
}

// Builds the whole row as outlines along a level baseline at the origin and turns it at once, so
// the steps stay those of upright text. A face that is not complete draws nothing.
void writeTurned(Canvas& canvas, const FontFace& face, const Run& run, QPoint baseline,
                 double degrees, Pixel color, const QRect& bounds) {
  if (!face.isComplete()) return;
  QFont font = face.font();
  font.setHintingPreference(QFont::PreferNoHinting);  // hints only suit upright letters
  QPainterPath letters;
  int x = 0;
  for (const Run::Part& part : run.parts) {
    letters.addText(x, 0, font, platform::hostText(part.text));
    x += part.step;
  }
  // With the default odd-even rule, places where two outlines overlap would stay empty.
  letters.setFillRule(Qt::WindingFill);
  QTransform turn;
  // Qt applies the later call to the points first: the row turns about the origin and then moves
  // to the baseline. The angle is negated because Qt's positive angles go clockwise with y
  // pointing down.
  turn.translate(baseline.x(), baseline.y());
  turn.rotate(-degrees);
  canvas.fill(pathRegion(turn.map(letters)) & bounds, Ink(color), 0xF0);
}

}  // namespace

BOOL ExtTextOut(HDC handle, int x, int y, UINT options, LPCRECT rect, LPCSTR text, UINT length,
                const INT* widths) {
  const auto context = findContext(handle);
  if (!context || (!text && length > 0)) return FALSE;
  ContextState& state = context->state;
  const auto face = faceOf(*context);
  const Run run = layOut(*context, *face, textOf(text, static_cast<int>(length)), widths,
                         options & ETO_RTLREADING);
  const LOGFONT& log = state.font.object->log;

  const bool moves = state.textAlign & TA_UPDATECP;
  QPoint place =
      moves ? context->devicePoint(state.position.x, state.position.y) : context->devicePoint(x, y);
  // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM. They serve as masks
  // here, and the results must be compared as whole values.
  const UINT across = state.textAlign & TA_CENTER;
  const UINT down = state.textAlign & TA_BASELINE;
  const double angle = log.lfEscapement / 10.0;
  const double turn = angle * std::numbers::pi / 180;
  const int back = across == TA_CENTER ? run.width / 2 : across == TA_RIGHT ? run.width : 0;
  const int drop = down == TA_BASELINE ? 0 : down == TA_BOTTOM ? -face->descent() : face->ascent();
  // `back` and `drop` are offsets along and across the row and turn with it. At an escapement of
  // 900, that is 90 degrees, a drop of 10 moves the baseline 10 to the right and not down.
  const QPoint baseline =
      log.lfEscapement == 0
          ? place + QPoint(-back, drop)
          : place +
                QPoint(
                    static_cast<int>(std::lround(drop * std::sin(turn) - back * std::cos(turn))),
                    static_cast<int>(std::lround(drop * std::cos(turn) + back * std::sin(turn))));
  // `place` was taken before this change, so it affects the next output. Centred text leaves the
  // position where it is.
  if (moves && across != TA_CENTER) {
    state.position.x += state.mapping.logicalWidth(across == TA_RIGHT ? -run.width : run.width);
  }

  const QRect area =
      rect ? context->deviceRect(rect->left, rect->top, rect->right, rect->bottom) : QRect();
  const Pixel color = context->textPixel();
  const Ink background(context->backPixel());
  Canvas canvas(*context);
  const QRect bounds = rect && (options & ETO_CLIPPED) ? area : canvas.bounds();
  // A filled rectangle takes the place of the background behind the letters; turned text gets a
  // background from such a rectangle alone.
  if (rect && (options & ETO_OPAQUE)) {
    canvas.fill(area, background, 0xF0);
  } else if (state.backMode == OPAQUE && log.lfEscapement == 0) {
    const QRect cell(baseline.x(), baseline.y() - face->ascent(), run.width, face->height());
    canvas.fill(cell & bounds, background, 0xF0);
  }
  if (log.lfEscapement != 0) {
    writeTurned(canvas, *face, run, baseline, angle, color, bounds);
  } else {
    writeStraight(canvas, *face, run, baseline, color, bounds);
    writeLines(canvas, *face, log, run, baseline, color, bounds);
  }
  return TRUE;
}

BOOL TextOut(HDC context, int x, int y, LPCSTR text, int length) {
  const std::string_view bytes = textOf(text, length);
  return ExtTextOut(context, x, y, 0, nullptr, bytes.data(), static_cast<UINT>(bytes.size()),
                    nullptr);
}

// One walk measures the whole text for `size` and notes how many bytes fit. Without `fit` there is
// no limit, so `maxExtent` is ignored and `extents` needs room for every byte.
BOOL GetTextExtentExPoint(HDC handle, LPCSTR text, int length, int maxExtent, int* fit,
                          int* extents, LPSIZE size) {
  const auto context = findContext(handle);
  if (!context || !size) return FALSE;
  const auto face = faceOf(*context);
  const Mapping& mapping = context->state.mapping;
  const int extra = mapping.deviceWidth(context->state.characterExtra);
  int width = 0, place = 0;
  bool fits = true;
  if (fit) *fit = 0;
  // Only a whole letter takes room and can fit: that of its last byte.
  const auto addLetter = [&](int bytes, int step) {
    // Converts the running total instead of adding converted steps, so rounding errors don't pile
    // up.
    const int before = std::abs(mapping.logicalWidth(width));
    width += step;
    const int extent = std::abs(mapping.logicalWidth(width));
    fits = fits && (!fit || extent <= maxExtent);
    if (fits && extents) {
      // With an extent of 7 before a letter of two bytes and 13 after it, the two entries are 7
      // and 13.
      std::fill_n(extents + place, bytes - 1, before);
      extents[place + bytes - 1] = extent;
    }
    place += bytes;
    if (fits && fit) *fit = place;
  };
  const std::string_view shown = textOf(text, length);
  if (platform::isAscii(shown)) {
    for (std::size_t i = 0; i < shown.size(); ++i)
      addLetter(1, face->advance(shown.substr(i, 1)) + extra);
  } else {
    for (const Sign& sign : signsOf(shown))
      for (const auto& [bytes, step] :
           face->letters(shown.substr(sign.begin, sign.end - sign.begin)))
        addLetter(bytes, step + extra);
  }
  *size = {std::abs(mapping.logicalWidth(width)), std::abs(mapping.logicalHeight(face->height()))};
  return TRUE;
}

BOOL GetTextExtentPoint32(HDC context, LPCSTR text, int length, LPSIZE size) {
  return GetTextExtentExPoint(context, text, length, 0, nullptr, nullptr, size);
}

BOOL GetCharWidth32(HDC handle, UINT first, UINT last, int* widths) {
  const auto context = findContext(handle);
  if (!context || !widths || last > 255) return FALSE;
  const auto face = faceOf(*context);
  const Mapping& mapping = context->state.mapping;
  const bool scales = mapping.scales();
  // The codes are those of Windows-1252, both ends included, so `widths` needs last - first + 1
  // entries. If `first` is the greater, nothing is written and the call succeeds.
  for (UINT i = first; i <= last; ++i) {
    std::string letter;
    platform::appendCode(letter, platform::fromWindows1252(static_cast<char>(i)));
    const int width = face->advance(letter);
    *widths++ = scales ? std::abs(mapping.logicalWidth(width)) : width;
  }
  return TRUE;
}

namespace {

// Calls `write(part, x)` for each part between tabs; gives the width from `x` on.
template <class Write>
int forEachTabbed(HDC context, int x, std::string_view text, int tabCount, const INT* tabs,
                  int origin, const Write& write) {
  TEXTMETRIC metrics{};
  GetTextMetrics(context, &metrics);
  // A single positive tab sets the spacing of the regular stops; otherwise they lie eight average
  // letters apart.
  const int regular = tabCount == 1 && tabs && tabs[0] > 0 ? tabs[0] : 8 * metrics.tmAveCharWidth;
  // A stop must lie beyond the text: with stops at 40 and 90, text ending at 40 goes on to 90.
  // Past the last one the regular stops take over: from 100, with a spacing of 64, to 128.
  const auto nextStop = [&](int at) {
    for (int i = 0; tabCount > 1 && tabs && i < tabCount; ++i) {
      if (std::abs(tabs[i]) > at) return std::abs(tabs[i]);
    }
    return (at / regular + 1) * regular;
  };
  const int start = x;
  while (true) {
    const std::size_t tab = text.find('\t');
    const std::string_view part = text.substr(0, tab);
    write(part, x);
    SIZE size{};
    GetTextExtentPoint32(context, part.data(), static_cast<int>(part.size()), &size);
    x += size.cx;
    if (tab == std::string_view::npos) return x - start;
    // Stops count from `origin`, not from where the text began.
    x = origin + nextStop(x - origin);
    text.remove_prefix(tab + 1);
  }
}

LONG extentOf(HDC context, int width) {
  TEXTMETRIC metrics{};
  GetTextMetrics(context, &metrics);
  return MAKELONG(width, metrics.tmHeight);
}

}  // namespace

LONG TabbedTextOut(HDC context, int x, int y, LPCSTR text, int length, int tabCount,
                   const INT* tabs, int tabOrigin) {
  const auto write = [&](std::string_view part, int at) {
    TextOut(context, at, y, part.data(), static_cast<int>(part.size()));
  };
  return extentOf(
      context, forEachTabbed(context, x, textOf(text, length), tabCount, tabs, tabOrigin, write));
}

// Runs the same walk as TabbedTextOut with a writer that does nothing, so both use the same rules
// for tabs.
DWORD GetTabbedTextExtent(HDC context, LPCSTR text, int length, int tabCount, const INT* tabs) {
  const auto ignore = [](std::string_view, int) {};
  return static_cast<DWORD>(extentOf(
      context, forEachTabbed(context, 0, textOf(text, length), tabCount, tabs, 0, ignore)));
}
