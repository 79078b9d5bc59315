// The three-dimensional look: edges, and the small parts of standard controls.
#include <array>
#include <span>

#include "platform/windows/painting/context.h"
#include "platform/windows/painting/gdi.h"

namespace {

using platform::painting::Canvas;
using platform::painting::DeviceContext;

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

Ring outerRing(UINT edge, UINT flags) {
  if (flags & BF_MONO) return {COLOR_WINDOWFRAME, COLOR_WINDOWFRAME};
  if (flags & BF_FLAT) return {COLOR_BTNSHADOW, COLOR_BTNSHADOW};
  const bool soft = flags & BF_SOFT;
  if (edge & BDR_RAISEDOUTER) {
    return {soft ? COLOR_BTNHIGHLIGHT : COLOR_3DLIGHT, COLOR_3DDKSHADOW};
  }
  if (edge & BDR_SUNKENOUTER) {
    return {soft ? COLOR_3DDKSHADOW : COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT};
  }
  return {none, none};
}

Ring innerRing(UINT edge, UINT flags) {
  if (flags & BF_MONO) return {COLOR_WINDOW, COLOR_WINDOW};
  if (flags & BF_FLAT) return {COLOR_BTNFACE, COLOR_BTNFACE};
  const bool soft = flags & BF_SOFT;
  if (edge & BDR_RAISEDINNER) {
    return {soft ? COLOR_3DLIGHT : COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW};
  }
  if (edge & BDR_SUNKENINNER) {
    return {soft ? COLOR_BTNSHADOW : COLOR_3DDKSHADOW, COLOR_3DLIGHT};
  }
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
  const RECT all = rect;
  if (flags & BF_TOP) side({all.left, all.top, all.right, ++rect.top}, ring.topLeft);
  if (flags & BF_LEFT) side({all.left, all.top, ++rect.left, all.bottom}, ring.topLeft);
  if (flags & BF_BOTTOM) side({all.left, --rect.bottom, all.right, all.bottom}, ring.bottomRight);
  if (flags & BF_RIGHT) side({--rect.right, all.top, all.right, all.bottom}, ring.bottomRight);
}

// ---- Small pictures, drawn as rows of letters: each letter is a colour ---------------------

using Picture = std::span<const char* const>;

void drawPicture(HDC context, int x, int y, Picture rows, char letter, int color) {
  for (const char* row : rows) {
    for (int column = 0; row[column]; ++column) {
      if (row[column] == letter) SetPixelV(context, x + column, y, GetSysColor(color));
    }
    ++y;
  }
}

int widthOf(Picture rows) {
  int width = 0;
  while (rows[0][width]) ++width;
  return width;
}

// In the middle of a rectangle; grey with a light edge when disabled.
void drawSymbol(HDC context, const RECT& rect, Picture rows, UINT state) {
  const int pushed = state & DFCS_PUSHED ? 1 : 0;
  const int x = rect.left + (rect.right - rect.left - widthOf(rows)) / 2 + pushed;
  const int y = rect.top + (rect.bottom - rect.top - static_cast<int>(rows.size())) / 2 + pushed;
  const bool disabled = state & DFCS_INACTIVE;
  if (disabled) drawPicture(context, x + 1, y + 1, rows, '#', COLOR_BTNHIGHLIGHT);
  drawPicture(context, x, y, rows, '#', disabled ? COLOR_BTNSHADOW : COLOR_BTNTEXT);
}

constexpr std::array closeSymbol = {"##....##", ".##..##.", "..####..", "...##...",
                                    "..####..", ".##..##.", "##....##"};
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

// s shadow, d dark shadow, l light, h highlight, w inside, # mark
constexpr std::array radioSymbol = {"....ssss....", "..ssddddss..", ".sddwwwwddh.", ".sdwwwwwwlh.",
                                    "sdwwwwwwwwlh", "sdwwwwwwwwlh", "sdwwwwwwwwlh", "sdwwwwwwwwlh",
                                    ".sdwwwwwwlh.", ".sllwwwwllh.", "..hhllllhh..", "....hhhh...."};

// Every second pixel is light.
void fillChecked(HDC context, const RECT& rect) {
  static constexpr std::array<WORD, 8> rows = {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};
  const HBITMAP pattern = CreateBitmap(8, 8, 1, 1, rows.data());
  const HBRUSH brush = CreatePatternBrush(pattern);
  const COLORREF text = SetTextColor(context, GetSysColor(COLOR_BTNFACE));
  const COLORREF back = SetBkColor(context, GetSysColor(COLOR_BTNHIGHLIGHT));
  FillRect(context, &rect, brush);
  SetTextColor(context, text);
  SetBkColor(context, back);
  DeleteObject(brush);
  DeleteObject(pattern);
}

void drawButtonFace(HDC context, RECT& rect, UINT state) {
  UINT flags = BF_RECT | BF_MIDDLE | BF_ADJUST;
  if (state & (DFCS_FLAT | DFCS_MONO)) flags |= BF_FLAT;
  const bool sunken = state & (DFCS_PUSHED | DFCS_CHECKED);
  DrawEdge(context, &rect, sunken ? EDGE_SUNKEN : EDGE_RAISED, flags | BF_SOFT);
  if ((state & DFCS_CHECKED) && !(state & DFCS_PUSHED)) {
    fillChecked(context, rect);
  }
}

void drawCheckBox(HDC context, const RECT& rect, UINT state) {
  constexpr int size = 13;
  const int x = rect.left + (rect.right - rect.left - size) / 2;
  const int y = rect.top + (rect.bottom - rect.top - size) / 2;
  RECT box{x, y, x + size, y + size};
  const bool flat = state & (DFCS_FLAT | DFCS_MONO);
  DrawEdge(context, &box, EDGE_SUNKEN, BF_RECT | BF_ADJUST | (flat ? UINT{BF_FLAT} : 0));
  const bool third = state & DFCS_BUTTON3STATE;
  const bool grey = (state & (DFCS_INACTIVE | DFCS_PUSHED)) || (third && (state & DFCS_CHECKED));
  FillRect(context, &box, GetSysColorBrush(grey ? COLOR_BTNFACE : COLOR_WINDOW));
  if (!(state & DFCS_CHECKED)) return;
  const bool pale = (state & DFCS_INACTIVE) || third;
  drawPicture(context, box.left + 1, box.top + 1, checkSymbol, '#',
              pale ? COLOR_BTNSHADOW : COLOR_WINDOWTEXT);
}

void drawRadioButton(HDC context, const RECT& rect, UINT state) {
  const int x = rect.left + (rect.right - rect.left - 12) / 2;
  const int y = rect.top + (rect.bottom - rect.top - 12) / 2;
  const bool flat = state & (DFCS_FLAT | DFCS_MONO);
  const bool grey = state & (DFCS_INACTIVE | DFCS_PUSHED);
  const int inside = grey ? COLOR_BTNFACE : COLOR_WINDOW;
  drawPicture(context, x, y, radioSymbol, 's', COLOR_BTNSHADOW);
  drawPicture(context, x, y, radioSymbol, 'd', flat ? inside : COLOR_3DDKSHADOW);
  drawPicture(context, x, y, radioSymbol, 'l', flat ? inside : COLOR_3DLIGHT);
  drawPicture(context, x, y, radioSymbol, 'h', flat ? COLOR_BTNSHADOW : COLOR_BTNHIGHLIGHT);
  drawPicture(context, x, y, radioSymbol, 'w', inside);
  if (!(state & DFCS_CHECKED)) return;
  const int mark = state & DFCS_INACTIVE ? COLOR_BTNSHADOW : COLOR_WINDOWTEXT;
  fill(context, x + 4, y + 5, x + 8, y + 7, mark);
  fill(context, x + 5, y + 4, x + 7, y + 8, mark);
}

BOOL drawButton(HDC context, RECT& rect, UINT state) {
  switch (state & 0xFF) {
    case DFCS_BUTTONPUSH:
      drawButtonFace(context, rect, state);
      return TRUE;
    case DFCS_BUTTONCHECK:
    case DFCS_BUTTON3STATE:
      drawCheckBox(context, rect, state);
      return TRUE;
    case DFCS_BUTTONRADIO:
    case DFCS_BUTTONRADIOIMAGE:
    case DFCS_BUTTONRADIOMASK:
      drawRadioButton(context, rect, state);
      return TRUE;
    default:
      return FALSE;
  }
}

BOOL drawCaptionButton(HDC context, RECT& rect, UINT state) {
  static constexpr std::array<Picture, 5> symbols = {Picture(closeSymbol), Picture(minimizeSymbol),
                                                     Picture(maximizeSymbol),
                                                     Picture(restoreSymbol), Picture(helpSymbol)};
  const UINT kind = state & 0xFF;
  if (kind >= symbols.size()) return FALSE;
  drawButtonFace(context, rect, state);
  drawSymbol(context, rect, symbols[kind], state);
  return TRUE;
}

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

BOOL drawScrollPart(HDC context, RECT& rect, UINT state) {
  const UINT kind = state & 0xFF;
  if (kind == DFCS_SCROLLSIZEGRIP || kind == DFCS_SCROLLSIZEGRIPRIGHT) {
    FillRect(context, &rect, GetSysColorBrush(COLOR_BTNFACE));
    drawSizeGrip(context, rect);
    return TRUE;
  }
  static constexpr std::array<Picture, 6> symbols = {Picture(upSymbol),   Picture(downSymbol),
                                                     Picture(leftSymbol), Picture(rightSymbol),
                                                     Picture(),           Picture(downSymbol)};
  if (kind >= symbols.size() || symbols[kind].empty()) return FALSE;
  const bool flat = state & (DFCS_FLAT | DFCS_PUSHED);
  const UINT flags = BF_RECT | BF_MIDDLE | BF_ADJUST | (flat ? UINT{BF_FLAT} : 0);
  DrawEdge(context, &rect, EDGE_RAISED, flags);
  drawSymbol(context, rect, symbols[kind], state);
  return TRUE;
}

// Black on white, for use as a mask.
BOOL drawMenuPart(HDC context, const RECT& rect, UINT state) {
  static constexpr std::pair<UINT, Picture> symbols[] = {
      {DFCS_MENUARROW, rightSymbol},   {DFCS_MENUCHECK, checkSymbol},
      {DFCS_MENUBULLET, bulletSymbol}, {DFCS_MENUARROWRIGHT, leftSymbol},
      {DFCS_MENUARROWUP, upSymbol},    {DFCS_MENUARROWDOWN, downSymbol}};
  const auto* const found =
      std::ranges::find(symbols, state & 0xFF, &std::pair<UINT, Picture>::first);
  if (found == std::end(symbols)) return FALSE;
  const Picture symbol = found->second;
  FillRect(context, &rect, HBRUSH(GetStockObject(WHITE_BRUSH)));
  const int x = rect.left + (rect.right - rect.left - widthOf(symbol)) / 2;
  const int y = rect.top + (rect.bottom - rect.top - static_cast<int>(symbol.size())) / 2;
  for (int row = 0; row < static_cast<int>(symbol.size()); ++row) {
    const char* letters = symbol[static_cast<std::size_t>(row)];
    for (int column = 0; letters[column]; ++column) {
      if (letters[column] == '#') SetPixelV(context, x + column, y + row, RGB(0, 0, 0));
    }
  }
  return TRUE;
}

}  // namespace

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

BOOL DrawFrameControl(HDC context, LPRECT rect, UINT type, UINT state) {
  if (!rect || GetObjectType(context) == 0) return FALSE;
  RECT inner = *rect;
  BOOL drawn = FALSE;
  switch (type) {
    case DFC_BUTTON:
      drawn = drawButton(context, inner, state);
      break;
    case DFC_CAPTION:
      drawn = drawCaptionButton(context, inner, state);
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
