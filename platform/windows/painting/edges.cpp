// The three-dimensional look: edges, and the small parts of standard controls.
#include <array>
#include <cmath>
#include <cstring>
#include <span>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/shaded_box.h"

namespace {

using platform::painting::Canvas;
using platform::painting::DeviceContext;
using platform::painting::drawShadedBox;
using platform::painting::Mask;
using platform::painting::mixed;
using platform::painting::ShadedBox;

// Right and bottom lie just outside the area, as usual for a RECT. Brushes from GetSysColorBrush
// belong to the system, so nothing is deleted here.
void fill(HDC context, int left, int top, int right, int bottom, int color) {
  const RECT rect{left, top, right, bottom};
  if (!IsRectEmpty(&rect)) FillRect(context, &rect, GetSysColorBrush(color));
}

// One line of an edge: the colour on the lit sides and on the others.
struct Ring {
  int topLeft;
  int bottomRight;
};

constexpr int none = -1;

// BF_MONO is asked before BF_FLAT, so it wins when both are set. EDGE_SUNKEN and EDGE_RAISED are
// pairs of bits and are compared whole: an etched edge has one bit of each pair, so it fails both
// tests and ends at the faint line.
Ring outerRing(UINT edge, UINT flags) {
  if (flags & BF_MONO) return {COLOR_WINDOWFRAME, COLOR_WINDOWFRAME};
  if (flags & BF_FLAT) return {COLOR_BTNSHADOW, COLOR_BTNSHADOW};
  // A field has one line around it, which stands off from what is beside it.
  if ((edge & EDGE_SUNKEN) == EDGE_SUNKEN) return {COLOR_BTNFACE, COLOR_BTNFACE};
  if ((edge & EDGE_RAISED) == EDGE_RAISED) return {COLOR_BTNSHADOW, COLOR_BTNSHADOW};
  // What only divides is one faint line.
  if (edge & BDR_OUTER) return {COLOR_3DDKSHADOW, COLOR_3DDKSHADOW};
  return {none, none};
}

// An etched or bumped edge has an outer bit too, so its inner line takes the face colour and only
// the outer one shows. With an inner bit alone this line has to show by itself.
Ring innerRing(UINT edge, UINT flags) {
  if (flags & BF_MONO) return {COLOR_WINDOW, COLOR_WINDOW};
  if (flags & BF_FLAT) return {COLOR_BTNFACE, COLOR_BTNFACE};
  if ((edge & EDGE_SUNKEN) == EDGE_SUNKEN) return {COLOR_BTNSHADOW, COLOR_BTNSHADOW};
  if ((edge & EDGE_RAISED) == EDGE_RAISED) return {COLOR_BTNHIGHLIGHT, COLOR_BTNFACE};
  if (edge & BDR_OUTER) return {COLOR_BTNFACE, COLOR_BTNFACE};
  if (edge & BDR_INNER) return {COLOR_3DDKSHADOW, COLOR_3DDKSHADOW};
  return {none, none};
}

// The lower and right sides run through the corners.
void drawRing(const DeviceContext& context, Canvas& canvas, RECT& rect, const Ring& ring,
              UINT flags) {
  if (ring.topLeft == none) return;
  const auto side = [&](const RECT& line, int color) {
    if (IsRectEmpty(&line)) return;
    const platform::painting::Ink ink(platform::painting::pixelOf(GetSysColor(color)));
    canvas.fill(context.deviceRect(line.left, line.top, line.right, line.bottom), ink,
                platform::painting::rasterCode(PATCOPY));
  };
  // Each side is taken from the old rectangle in its full length, while `rect` shrinks by one on
  // the sides that are drawn. From 0,0,10,10 the top line is 0,0,10,1 and the bottom one
  // 0,9,10,10; with all four flags 1,1,9,9 is left for the next ring.
  const RECT all = rect;
  if (flags & BF_TOP) side({all.left, all.top, all.right, ++rect.top}, ring.topLeft);
  if (flags & BF_LEFT) side({all.left, all.top, ++rect.left, all.bottom}, ring.topLeft);
  if (flags & BF_BOTTOM) side({all.left, --rect.bottom, all.right, all.bottom}, ring.bottomRight);
  if (flags & BF_RIGHT) side({--rect.right, all.top, all.right, all.bottom}, ring.bottomRight);
}

// ---- Small pictures, drawn as rows of letters: each letter is a colour ---------------------

using Picture = std::span<const char* const>;

// Needs at least one row, so an empty Picture has to be turned away before this is called. The
// first row speaks for all: they must be equally long.
int widthOf(Picture rows) { return static_cast<int>(std::strlen(rows[0])); }

// One byte for each letter, row after row. Several letters can share a mask, as "sw" does for the
// whole disc of a radio button.
Mask maskOf(Picture rows, std::string_view letters) {
  Mask mask{widthOf(rows), static_cast<int>(rows.size()), {}, {}};
  for (const char* const row : rows)
    for (int column = 0; column < mask.width; ++column)
      mask.bits.push_back(letters.find(row[column]) == letters.npos ? 0 : 255);
  return mask;
}

// With more dots for each pixel: upright edges stay as they are, slanted ones lose their steps.
Mask inDots(const Mask& mask, int dots) {
  const auto at = [&](int x, int y) {
    const bool inside = x >= 0 && y >= 0 && x < mask.width && y < mask.height;
    return inside && mask.bits[static_cast<std::size_t>(y * mask.width + x)] ? 1.0 : 0.0;
  };
  Mask fine{mask.width * dots, mask.height * dots, {}, {}};
  for (int row = 0; row < fine.height; ++row)
    for (int column = 0; column < fine.width; ++column) {
      // Between the middles of the four pixels around the dot.
      const double x = (column + 0.5) / dots - 0.5, y = (row + 0.5) / dots - 0.5;
      // Has to be floor and not a cast: with two dots for a pixel the first one lies at 0.5 / 2 -
      // 0.5 = -0.25, between pixels -1 and 0, and a cast would give 0.
      const int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
      const double upper = std::lerp(at(left, top), at(left + 1, top), x - left);
      const double lower = std::lerp(at(left, top + 1), at(left + 1, top + 1), x - left);
      // Stretching the blend around one half by `dots` sharpens it. With two dots, the one just
      // inside an upright edge blends to 0.75 and becomes (0.75 - 0.5) * 2 + 0.5 = 1; the one just
      // outside has 0.25 and becomes 0. At an outer corner 0.75 * 0.75 = 0.5625 becomes 0.625, so
      // the corner is softened.
      const double cover = (std::lerp(upper, lower, y - top) - 0.5) * dots + 0.5;
      fine.bits.push_back(static_cast<BYTE>(std::lround(std::clamp(cover, 0.0, 1.0) * 255)));
    }
  return fine;
}

// Paints twice where the canvas has a fine layer: the picture itself in pixels, then a smoothed
// copy in dots with its place multiplied to match. A handle without a context draws nothing.
void drawInColor(HDC handle, int x, int y, Picture rows, std::string_view letters, COLORREF color) {
  const auto context = platform::painting::findContext(handle);
  if (!context) return;
  const platform::painting::Pixel pixel = context->pixelOf(color);
  // Only the place goes through the mapping. The mask keeps its size in device pixels, so symbols
  // don't grow with the scale of the context.
  const QPoint place = context->devicePoint(x, y);
  const Mask mask = maskOf(rows, letters);
  const QRect bounds(place, QSize(mask.width, mask.height));
  Canvas canvas(*context);
  canvas.stamp(mask, place.x(), place.y(), pixel, bounds);
  if (!canvas.isFine()) return;
  const int dots = platform::dotsPerPixel();
  canvas.stampFine(inDots(mask, dots), place.x() * dots, place.y() * dots, pixel, bounds);
}
void drawPicture(HDC context, int x, int y, Picture rows, std::string_view letters, int color) {
  drawInColor(context, x, y, rows, letters, GetSysColor(color));
}

// In the middle of a rectangle; grey with a light edge when disabled.
void drawSymbol(HDC context, const RECT& rect, Picture rows, UINT state) {
  const int pushed = state & DFCS_PUSHED ? 1 : 0;
  const int x = rect.left + (rect.right - rect.left - widthOf(rows)) / 2 + pushed;
  const int y = rect.top + (rect.bottom - rect.top - static_cast<int>(rows.size())) / 2 + pushed;
  const bool disabled = state & DFCS_INACTIVE;
  // The light copy has to come first, since the dark symbol must cover all of it but the edge at
  // the lower right.
  if (disabled) drawPicture(context, x + 1, y + 1, rows, "#", COLOR_BTNHIGHLIGHT);
  drawPicture(context, x, y, rows, "#", disabled ? COLOR_BTNSHADOW : COLOR_BTNTEXT);
}

constexpr std::array closeSymbol = {"##....##", ".##..##.", "..####..", "...##...",
                                    "..####..", ".##..##.", "##....##"};
// Empty rows count in the centring: the six above hold the bar near the bottom of the button.
constexpr std::array minimizeSymbol = {"........", "........", "........", "........",
                                       "........", "........", "######..", "######.."};
constexpr std::array maximizeSymbol = {"#########", "#########", "#.......#",
                                       "#.......#", "#.......#", "#.......#",
                                       "#.......#", "#.......#", "#########"};
constexpr std::array restoreSymbol = {"..######", "..######", "..#....#", "######.#", "######.#",
                                      "#....###", "#....#..", "#....#..", "######.."};
constexpr std::array helpSymbol = {".####.", "##..##", "##..##", "...##.", "..##..",
                                   "..##..", "......", "..##..", "..##.."};
constexpr std::array upSymbol = {"...#...", "..###..", ".#####.", "#######"};
constexpr std::array downSymbol = {"#######", ".#####.", "..###..", "...#..."};
constexpr std::array leftSymbol = {"...#", "..##", ".###", "####", ".###", "..##", "...#"};
constexpr std::array rightSymbol = {"#...", "##..", "###.", "####", "###.", "##..", "#..."};
constexpr std::array checkSymbol = {"......#", ".....##", "#...###", "##.###.",
                                    "#####..", ".###...", "..#...."};
constexpr std::array bulletSymbol = {".####.", "######", "######", "######", "######", ".####."};

// The low byte of the state is the index, so the order has to be that of DFCS_CAPTIONCLOSE, MIN,
// MAX, RESTORE and HELP, 0 to 4.
constexpr std::array<Picture, 5> captionSymbols = {Picture(closeSymbol), Picture(minimizeSymbol),
                                                   Picture(maximizeSymbol), Picture(restoreSymbol),
                                                   Picture(helpSymbol)};

// s line, w inside
constexpr std::array radioSymbol = {"....ssss....", "..sswwwwss..", ".swwwwwwwws.", ".swwwwwwwws.",
                                    "swwwwwwwwwws", "swwwwwwwwwws", "swwwwwwwwwws", "swwwwwwwwwws",
                                    ".swwwwwwwws.", ".swwwwwwwws.", "..sswwwwss..", "....ssss...."};

// Every second pixel is light.
void fillChecked(HDC context, const RECT& rect) {
  static constexpr std::array<WORD, 8> rows = {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};
  const HBITMAP pattern = CreateBitmap(8, 8, 1, 1, rows.data());
  const HBRUSH brush = CreatePatternBrush(pattern);
  // A brush from a one-bit bitmap takes its two colours from the text and background colours of
  // the context when it paints. They are set for this one FillRect and then put back, so the
  // caller's colours survive.
  const COLORREF text = SetTextColor(context, GetSysColor(COLOR_BTNFACE));
  const COLORREF back = SetBkColor(context, GetSysColor(COLOR_BTNHIGHLIGHT));
  FillRect(context, &rect, brush);
  SetTextColor(context, text);
  SetBkColor(context, back);
  // Deleting a pattern brush leaves its bitmap alive, so both need a call.
  DeleteObject(brush);
  DeleteObject(pattern);
}

// White above, a little darker than the face below; pressed in the colour of selections.
ShadedBox buttonFace(bool pressed) {
  const COLORREF light = GetSysColor(COLOR_BTNHIGHLIGHT), face = GetSysColor(COLOR_BTNFACE);
  if (!pressed) {
    const COLORREF line = GetSysColor(COLOR_BTNSHADOW);
    return {line, light, mixed(face, line, 15)};
  }
  const COLORREF chosen = GetSysColor(COLOR_HIGHLIGHT);
  // The shading is turned round: the top has 40 percent of the selection colour and the bottom 25,
  // so the button seems to sink.
  return {GetSysColor(COLOR_HOTLIGHT), mixed(light, chosen, 40), mixed(light, chosen, 25)};
}

// Leaves `rect` as the inside in both cases, two smaller on each side: DrawEdge takes off its two
// rings through BF_ADJUST, the other branch uses InflateRect.
void drawButtonFace(HDC context, RECT& rect, UINT state) {
  if (state & (DFCS_FLAT | DFCS_MONO)) {
    DrawEdge(context, &rect, EDGE_RAISED, BF_RECT | BF_MIDDLE | BF_ADJUST | BF_FLAT);
    if ((state & DFCS_CHECKED) && !(state & DFCS_PUSHED)) fillChecked(context, rect);
  } else {
    drawShadedBox(context, rect, buttonFace(state & (DFCS_PUSHED | DFCS_CHECKED)));
    InflateRect(&rect, -2, -2);
  }
}

void drawCheckBox(HDC context, const RECT& rect, UINT state) {
  constexpr int size = 13;
  const int x = rect.left + (rect.right - rect.left - size) / 2;
  const int y = rect.top + (rect.bottom - rect.top - size) / 2;
  // drawButton lets only DFCS_BUTTONCHECK, which is 0, and DFCS_BUTTON3STATE come here, so this
  // one bit tells them apart.
  const bool third = state & DFCS_BUTTON3STATE;
  const bool grey = (state & (DFCS_INACTIVE | DFCS_PUSHED)) || (third && (state & DFCS_CHECKED));
  const COLORREF inside = GetSysColor(grey ? COLOR_BTNFACE : COLOR_WINDOW);
  const int line = state & DFCS_INACTIVE ? COLOR_3DDKSHADOW : COLOR_BTNSHADOW;
  drawShadedBox(context, {x, y, x + size, y + size}, {GetSysColor(line), inside, inside});
  if (!(state & DFCS_CHECKED)) return;
  const bool pale = (state & DFCS_INACTIVE) || third;
  drawPicture(context, x + 3, y + 3, checkSymbol, "#", pale ? COLOR_BTNSHADOW : COLOR_HOTLIGHT);
}

void drawRadioButton(HDC context, const RECT& rect, UINT state) {
  const int x = rect.left + (rect.right - rect.left - 12) / 2;
  const int y = rect.top + (rect.bottom - rect.top - 12) / 2;
  const bool off = state & DFCS_INACTIVE;
  const int inside = off || (state & DFCS_PUSHED) ? COLOR_BTNFACE : COLOR_WINDOW;
  // First the whole disc in the colour of the line, then the inside on top of it; what stays
  // visible of the first is the ring.
  drawPicture(context, x, y, radioSymbol, "sw", off ? COLOR_3DDKSHADOW : COLOR_BTNSHADOW);
  drawPicture(context, x, y, radioSymbol, "w", inside);
  if (!(state & DFCS_CHECKED)) return;
  const int mark = off ? COLOR_BTNSHADOW : COLOR_HOTLIGHT;
  // Two crossing bars, 6 by 4 and 4 by 6, together make a spot 6 wide without its corners. It
  // starts 3 in from a disc of 12, so it is in the middle.
  fill(context, x + 3, y + 4, x + 9, y + 8, mark);
  fill(context, x + 4, y + 3, x + 8, y + 9, mark);
}

bool drawButton(HDC context, RECT& rect, UINT state) {
  switch (state & 0xFF) {
    case DFCS_BUTTONPUSH:
      drawButtonFace(context, rect, state);
      return true;
    case DFCS_BUTTONCHECK:
    case DFCS_BUTTON3STATE:
      drawCheckBox(context, rect, state);
      return true;
    case DFCS_BUTTONRADIO:
    case DFCS_BUTTONRADIOIMAGE:
    case DFCS_BUTTONRADIOMASK:
      drawRadioButton(context, rect, state);
      return true;
    default:
      return false;
  }
}

// Outside a caption, as in the menu bar.
bool drawCaptionPart(HDC context, RECT& rect, UINT state) {
  if ((state & 0xFF) >= std::size(captionSymbols)) return false;
  FillRect(context, &rect, GetSysColorBrush(COLOR_BTNFACE));
  if (state & DFCS_PUSHED) drawShadedBox(context, rect, platform::painting::barButtonFace(true));
  // Without the pushed bit drawSymbol leaves the sign in the middle: here the shaded box alone
  // shows that it is pressed.
  drawSymbol(context, rect, captionSymbols[state & 0xFF], state & ~UINT{DFCS_PUSHED});
  InflateRect(&rect, -2, -2);
  return true;
}

// Lines slant from the bottom up to the right edge. Their lengths are 1, 2, 3, then 5, 6, 7, then
// 9, 10, 11; the third of each group is light, and the missing 4 and 8 leave gaps in the colour of
// the face.
void drawSizeGrip(HDC context, const RECT& rect) {
  for (int stripe = 0; stripe < 3; ++stripe) {
    for (int line = 0; line < 3; ++line) {
      const int length = stripe * 4 + line + 1;
      const int color = line == 2 ? COLOR_BTNHIGHLIGHT : COLOR_BTNSHADOW;
      for (int i = 0; i < length; ++i) {
        SetPixelV(context, rect.right - length + i, rect.bottom - 1 - i, GetSysColor(color));
      }
    }
  }
}

bool drawScrollPart(HDC context, RECT& rect, UINT state) {
  const UINT kind = state & 0xFF;
  if (kind == DFCS_SCROLLSIZEGRIP || kind == DFCS_SCROLLSIZEGRIPRIGHT) {
    FillRect(context, &rect, GetSysColorBrush(COLOR_BTNFACE));
    drawSizeGrip(context, rect);
    return true;
  }
  // Indexed by kind. Slot 4 belongs to no kind and holds an empty Picture, which is refused below;
  // the arrow of a combo box is 5 and looks like the one for down.
  static constexpr std::array<Picture, 6> symbols = {Picture(upSymbol),   Picture(downSymbol),
                                                     Picture(leftSymbol), Picture(rightSymbol),
                                                     Picture(),           Picture(downSymbol)};
  if (kind >= symbols.size() || symbols[kind].empty()) return false;
  const bool inField = kind == DFCS_SCROLLCOMBOBOX && !(state & DFCS_INACTIVE);
  FillRect(context, &rect, GetSysColorBrush(inField ? COLOR_WINDOW : COLOR_SCROLLBAR));
  // Flat ones show their box only while they are pressed.
  if (!(state & DFCS_FLAT) || (state & DFCS_PUSHED))
    drawShadedBox(context, rect, buttonFace(state & DFCS_PUSHED));
  drawSymbol(context, rect, symbols[kind], state);
  return true;
}

// An empty Picture means an unknown kind, which callers have to catch before they ask for its
// width.
Picture menuSymbol(UINT kind) {
  // The kinds are flags with gaps between them, so they are searched for and not used as an index.
  // DFCS_MENUARROWRIGHT is the arrow of menus that open to the left, hence leftSymbol.
  static constexpr std::pair<UINT, Picture> symbols[] = {
      {DFCS_MENUARROW, rightSymbol},   {DFCS_MENUCHECK, checkSymbol},
      {DFCS_MENUBULLET, bulletSymbol}, {DFCS_MENUARROWRIGHT, leftSymbol},
      {DFCS_MENUARROWUP, upSymbol},    {DFCS_MENUARROWDOWN, downSymbol}};
  const auto* const found = std::ranges::find(symbols, kind, &std::pair<UINT, Picture>::first);
  return found == std::end(symbols) ? Picture() : found->second;
}

// Black on white, for use as a mask.
bool drawMenuPart(HDC context, const RECT& rect, UINT state) {
  if (menuSymbol(state & 0xFF).empty()) return false;
  FillRect(context, &rect, HBRUSH(GetStockObject(WHITE_BRUSH)));
  platform::painting::drawMenuSign(context, rect, state & 0xFF, RGB(0, 0, 0));
  return true;
}

}  // namespace

namespace platform::painting {

// Works on red, green and blue separately. From 200 to 100 with 15 percent: 200 + (-100 * 15) /
// 100 = 185. 0 gives the first colour and 100 the second exactly; beyond that range a part can
// leave 0 to 255.
COLORREF mixed(COLORREF first, COLORREF second, int percentOfSecond) {
  const auto part = [percentOfSecond](int a, int b) { return a + (b - a) * percentOfSecond / 100; };
  return RGB(part(GetRValue(first), GetRValue(second)), part(GetGValue(first), GetGValue(second)),
             part(GetBValue(first), GetBValue(second)));
}

ShadedBox barButtonFace(bool down) {
  const COLORREF light = GetSysColor(COLOR_BTNHIGHLIGHT), chosen = GetSysColor(COLOR_HIGHLIGHT);
  if (down) return {mixed(light, chosen, 80), mixed(light, chosen, 35), mixed(light, chosen, 20)};
  return {mixed(light, chosen, 50), mixed(light, chosen, 5), mixed(light, chosen, 20)};
}

void drawGripper(HDC context, const RECT& rect) {
  constexpr int dot = 2, step = 4, most = 5;
  const int width = rect.right - rect.left, height = rect.bottom - rect.top;
  const bool upright = height > width;
  // The last dot needs no gap after it, hence `- dot`. A height of 22 gives 5 dots and a length of
  // 18, which leaves 2 above and 2 below. Under one step the count is 0 and nothing is drawn.
  const int count = std::min((upright ? height : width) / step, most), length = count * step - dot;
  int x = rect.left + (width - (upright ? dot : length)) / 2;
  int y = rect.top + (height - (upright ? length : dot)) / 2;
  for (int i = 0; i < count; ++i) {
    fill(context, x, y, x + dot, y + dot, COLOR_3DDKSHADOW);
    (upright ? y : x) += step;
  }
}

void drawMenuSign(HDC context, const RECT& rect, UINT kind, COLORREF color) {
  const Picture rows = menuSymbol(kind);
  if (rows.empty()) return;
  drawInColor(context, rect.left + (rect.right - rect.left - widthOf(rows)) / 2,
              rect.top + (rect.bottom - rect.top - static_cast<int>(rows.size())) / 2, rows, "#",
              color);
}

void drawShadedBox(HDC handle, const RECT& rect, const ShadedBox& box) {
  const auto context = findContext(handle);
  if (!context || IsRectEmpty(&rect)) return;
  Canvas canvas(*context);  // one for all lines
  // In boxes only one or two pixels wide or high some of the lines below come out empty or
  // reversed; they are dropped here.
  const auto fill = [&](int left, int top, int right, int bottom, COLORREF color) {
    if (left < right && top < bottom)
      canvas.fill(context->deviceRect(left, top, right, bottom), Ink(context->pixelOf(color)),
                  rasterCode(PATCOPY));
  };
  const auto [left, top, right, bottom] = rect;
  // The corners are round.
  fill(left + 1, top, right - 1, top + 1, box.line);
  fill(left + 1, bottom - 1, right - 1, bottom, box.line);
  fill(left, top + 1, left + 1, bottom - 1, box.line);
  fill(right - 1, top + 1, right, bottom - 1, box.line);
  // In a box 20 high the first row inside has 5 percent and the last one 90. The divisor is above
  // 0, as empty rectangles have left already.
  const auto shade = [&](int y) {
    return mixed(box.top, box.bottom, 100 * (y - top) / (bottom - top));
  };
  // Rows of one colour are filled together: `next` runs on to the first row that differs. A box
  // 300 high changes its percentage only every third row, so at least two fills out of three are
  // saved.
  for (int y = top + 1, next; y < bottom - 1; y = next) {
    for (next = y + 1; next < bottom - 1 && shade(next) == shade(y);) ++next;
    fill(left + 1, y, right - 1, next, shade(y));
  }
}

// Only a sign on the caption; while it is pressed, on a darker ground.
void drawCaptionButton(HDC context, const RECT& rect, UINT state, bool active) {
  const COLORREF body = GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION);
  const COLORREF text = GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT);
  // Created here, so it has to be deleted after use, unlike the system brushes elsewhere.
  const HBRUSH ground =
      CreateSolidBrush(state & DFCS_PUSHED ? mixed(body, RGB(0, 0, 0), 30) : body);
  FillRect(context, &rect, ground);
  DeleteObject(ground);
  if ((state & 0xFF) >= std::size(captionSymbols)) return;
  const Picture rows = captionSymbols[state & 0xFF];
  const int x = rect.left + (rect.right - rect.left - widthOf(rows)) / 2;
  const int y = rect.top + (rect.bottom - rect.top - static_cast<int>(rows.size())) / 2;
  drawInColor(context, x, y, rows, "#", state & DFCS_INACTIVE ? mixed(body, text, 50) : text);
}

}  // namespace platform::painting

// Works from the outside in: the outer ring shrinks `inner`, the inner ring runs along what is
// left, and the middle fills the rest. The caller's rectangle changes only with BF_ADJUST; with
// all sides and both rings it loses 2 on each.
BOOL DrawEdge(HDC context, LPRECT rect, UINT edge, UINT flags) {
  const auto target = platform::painting::findContext(context);
  if (!rect || !target) return FALSE;
  RECT inner = *rect;
  {
    Canvas canvas(*target);  // one for all eight lines
    if (edge & BDR_OUTER) drawRing(*target, canvas, inner, outerRing(edge, flags), flags);
    if (edge & BDR_INNER) drawRing(*target, canvas, inner, innerRing(edge, flags), flags);
  }
  if (flags & BF_MIDDLE) {
    FillRect(context, &inner, GetSysColorBrush(flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE));
  }
  if (flags & BF_ADJUST) *rect = inner;
  return TRUE;
}

// Hands the parts a copy, since some of them shrink it to their inside; it goes back only with
// DFCS_ADJUSTRECT. GetObjectType is 0 for a handle that names no object, and such a call fails
// before it paints.
BOOL DrawFrameControl(HDC context, LPRECT rect, UINT type, UINT state) {
  if (!rect || GetObjectType(context) == 0) return FALSE;
  RECT inner = *rect;
  BOOL drawn = FALSE;
  switch (type) {
    case DFC_BUTTON:
      drawn = drawButton(context, inner, state);
      break;
    case DFC_CAPTION:
      drawn = drawCaptionPart(context, inner, state);
      break;
    case DFC_SCROLL:
      drawn = drawScrollPart(context, inner, state);
      break;
    case DFC_MENU:
      drawn = drawMenuPart(context, inner, state);
      break;
    default:
      break;
  }
  if (state & DFCS_ADJUSTRECT) *rect = inner;
  return drawn;
}
