/*
 * Translates rows between the memory layouts of bitmaps and plain 0x00RRGGBB pixels, and combines
 * such rows by raster operations. A caller reads a target row through a PixelView, lets combine
 * change it, and writes it back, so the operations need not know the depth. Colours pass through
 * the channel masks at 16 and 32 bits, and through a colour table or a black and white decision at
 * 8 bits and less. Nothing here checks coordinates or takes a lock: the caller keeps the rows
 * inside the bitmap and its memory valid.
 */
#include "platform/windows/painting/pixels.h"

#include <bit>
#include <cstring>

namespace platform::painting {
namespace {

constexpr Pixel colorBits = 0xFFFFFF;

// The weights add up to 100, so the result runs from 0 to 25500 for white.
int brightness(Pixel pixel) {
  return static_cast<int>(((pixel >> 16) & 0xFF) * 30 + ((pixel >> 8) & 0xFF) * 59 +
                          (pixel & 0xFF) * 11);
}

// Widens a field of any width to eight bits, so that all ones stay white.
Pixel widen(DWORD value, DWORD mask) {
  // An absent channel reads as 0; going on would shift by 32 and divide by zero.
  if (mask == 0) return 0;
  const int shift = std::countr_zero(mask);
  const DWORD maximum = mask >> shift;
  const std::uint64_t field = (value & mask) >> shift;
  // Scales with rounding: in the mask 0x7C00 the maximum is 31, so field 16 gives (4080 + 15) / 31
  // = 132, and 31 gives 255. The 64-bit field keeps the product from overflowing under wide masks.
  return static_cast<Pixel>((field * 255 + maximum / 2) / maximum);
}

DWORD narrow(Pixel value, DWORD mask) {
  if (mask == 0) return 0;
  const int shift = std::countr_zero(mask);
  const int width = std::popcount(mask);
  // The count of set bits serves as the field's width, so the mask must be one unbroken run.
  // Narrowing cuts off low bits without rounding: 132 under 0x7C00 becomes 132 >> 3 = 16, the
  // field that widen turned into 132.
  const DWORD field = width >= 8 ? value << (width - 8) : value >> (8 - width);
  return (field << shift) & mask;
}

Pixel fromMasks(DWORD value, const ColorMasks& masks) {
  return (widen(value, masks.red) << 16) | (widen(value, masks.green) << 8) |
         widen(value, masks.blue);
}

DWORD toMasks(Pixel pixel, const ColorMasks& masks) {
  return narrow((pixel >> 16) & 0xFF, masks.red) | narrow((pixel >> 8) & 0xFF, masks.green) |
         narrow(pixel & 0xFF, masks.blue);
}

Pixel blend(Pixel below, Pixel color, Pixel part) {
  Pixel result = 0;
  for (const int shift : {0, 8, 16}) {
    const Pixel a = (below >> shift) & 0xFF, b = (color >> shift) & 0xFF;
    // Mixes each channel by itself and rounds: 0 below, 255 above and a part of 128 give (32640 +
    // 127) / 255 = 128. The top byte of the result is zero.
    result |= (a * (255 - part) + b * part + 127) / 255 << shift;
  }
  return result;
}

template <class Number>
Number load(const BYTE* bytes) {
  Number number;
  // Copied bytewise because a row's address need not be aligned for Number.
  std::memcpy(&number, bytes, sizeof number);
  return number;
}

template <class Number>
void store(BYTE* bytes, Number number) {
  std::memcpy(bytes, &number, sizeof number);
}

}  // namespace

// Finds the smallest squared distance over the three channels. Among equals the lowest index wins,
// and a count of 0 yields index 0.
int nearestColor(const Pixel* colors, int count, Pixel wanted) {
  int best = 0;
  int bestDistance = 0x7FFFFFFF;
  for (int i = 0; i < count; ++i) {
    const int red =
        static_cast<int>((colors[i] >> 16) & 0xFF) - static_cast<int>((wanted >> 16) & 0xFF);
    const int green =
        static_cast<int>((colors[i] >> 8) & 0xFF) - static_cast<int>((wanted >> 8) & 0xFF);
    const int blue = static_cast<int>(colors[i] & 0xFF) - static_cast<int>(wanted & 0xFF);
    const int distance = red * red + green * green + blue * blue;
    if (distance < bestDistance) {
      best = i;
      bestDistance = distance;
      if (distance == 0) break;
    }
  }
  return best;
}

void PixelView::read(int x, int y, int count, Pixel* target) const {
  // Works for bottom-up rows too: the stride is then negative and leads from the upper row to
  // lower addresses.
  const BYTE* row = top + stride * y;
  switch (depth) {
    case 32:
      std::memcpy(target, row + std::ptrdiff_t{x} * 4, static_cast<std::size_t>(count) * 4);
      // The usual layout needs only its top byte cleared; other layouts are converted in place
      // after the copy.
      if (masks == masks888) {
        for (int i = 0; i < count; ++i) target[i] &= colorBits;
      } else {
        for (int i = 0; i < count; ++i) target[i] = fromMasks(target[i], masks);
      }
      break;
    case 24:
      row += std::ptrdiff_t{x} * 3;
      for (int i = 0; i < count; ++i, row += 3) {
        // The bytes lie in the order blue, green, red.
        target[i] = row[0] | (static_cast<Pixel>(row[1]) << 8) | (static_cast<Pixel>(row[2]) << 16);
      }
      break;
    case 16:
      row += std::ptrdiff_t{x} * 2;
      for (int i = 0; i < count; ++i) target[i] = fromMasks(load<WORD>(row + i * 2), masks);
      break;
    case 8:
      for (int i = 0; i < count; ++i) target[i] = colors[row[x + i]];
      break;
    case 4:
      for (int i = 0; i < count; ++i) {
        const int at = x + i;
        // Even columns sit in the high half of the byte: column 3 is the low half of byte 1.
        target[i] = colors[(row[at / 2] >> (at % 2 == 0 ? 4 : 0)) & 0xF];
      }
      break;
    default:
      for (int i = 0; i < count; ++i) {
        const int at = x + i;
        // The leftmost pixel is the highest bit: column 10 is bit 5 of byte 1.
        const int bit = (row[at / 8] >> (7 - at % 8)) & 1;
        // A monochrome view never touches `colors`, which may then be null.
        target[i] = monochrome ? (bit ? white : black) : colors[bit];
      }
  }
}

void PixelView::write(int x, int y, int count, const Pixel* source) const {
  BYTE* row = top + stride * y;
  if (depth == 32) {
    row += std::ptrdiff_t{x} * 4;
    const auto put = [&](auto pixelOf) {
      const Pixel alpha = opaque;
      for (int i = 0; i < count; ++i)
        store<Pixel>(row + std::ptrdiff_t{i} * 4, pixelOf(source[i]) | alpha);
    };
    if (masks == masks888)
      put([](Pixel pixel) { return pixel & colorBits; });
    else
      put([this](Pixel pixel) { return toMasks(pixel, masks); });
    return;
  }
  if (depth == 24) {
    row += std::ptrdiff_t{x} * 3;
    for (int i = 0; i < count; ++i, row += 3) {
      row[0] = static_cast<BYTE>(source[i]);
      row[1] = static_cast<BYTE>(source[i] >> 8);
      row[2] = static_cast<BYTE>(source[i] >> 16);
    }
    return;
  }
  if (depth == 16) {
    row += std::ptrdiff_t{x} * 2;
    for (int i = 0; i < count; ++i) {
      store<WORD>(row + i * 2, static_cast<WORD>(toMasks(source[i], masks)));
    }
    return;
  }
  // No 0x00RRGGBB pixel equals this value, so the first one is always looked up. After that a run
  // of one colour costs a single search.
  Pixel last = ~Pixel{0};
  int index = 0;
  for (int i = 0; i < count; ++i) {
    if (source[i] != last) {
      last = source[i];
      // 12750 is half of white's 25500, so monochrome pixels from middle brightness up become 1.
      index = monochrome ? brightness(last) >= 12750 : nearestColor(colors, 1 << depth, last);
    }
    const int at = x + i;
    if (depth == 8) {
      row[at] = static_cast<BYTE>(index);
    } else if (depth == 4) {
      const int shift = at % 2 == 0 ? 4 : 0;
      // Only this pixel's half of the byte is replaced; the neighbour sharing it must survive.
      // Column 5 with index 9 changes the low half of byte 2.
      row[at / 2] = static_cast<BYTE>((row[at / 2] & ~(0xF << shift)) | (index << shift));
    } else {
      const int shift = 7 - at % 8;
      row[at / 8] = static_cast<BYTE>((row[at / 8] & ~(1 << shift)) | (index << shift));
    }
  }
}

void PixelView::writeAround(Pixel hole, int x, int y, int count, const Pixel* source) const {
  // The other layouts go through write one pixel at a time, which leaves holes untouched. The hole
  // is compared as a whole 32-bit value, so both it and the source need a zero top byte.
  if (depth != 32 || masks != masks888) {
    for (int i = 0; i < count; ++i)
      if (source[i] != hole) write(x + i, y, 1, source + i);
    return;
  }
  BYTE* const row = top + stride * y + std::ptrdiff_t{x} * 4;
  const Pixel alpha = opaque;
  for (int i = 0; i < count; ++i) {
    BYTE* const place = row + std::ptrdiff_t{i} * 4;
    const Pixel old = load<Pixel>(place), pixel = source[i];
    // A hole gets its old value stored back, top byte included, so its memory is written even
    // though it does not change.
    store<Pixel>(place, pixel == hole ? old : (pixel & colorBits) | alpha);
  }
}

void PixelView::stamp(int x, int y, int count, const BYTE* mask, Pixel color) const {
  constexpr BYTE half = 128;
  // Outside the usual 32-bit layout nothing is blended: coverage of 128 or more paints the full
  // colour, less paints nothing.
  if (depth != 32 || masks != masks888) {
    for (int i = 0; i < count; ++i)
      if (mask[i] >= half) write(x + i, y, 1, &color);
    return;
  }
  BYTE* const row = top + stride * y + std::ptrdiff_t{x} * 4;
  for (int i = 0; i < count; ++i) {
    if (mask[i] == 0) continue;
    BYTE* const place = row + std::ptrdiff_t{i} * 4;
    const Pixel pixel = mask[i] == 255 ? color : blend(load<Pixel>(place), color, mask[i]);
    // Blending leaves the top byte at zero, so the opaque bits must be put back.
    store<Pixel>(place, pixel | opaque);
  }
}

BYTE rasterCodeOfPen(int operation) {
  // Operations count from 1. Number 7 gives the table 0110: the result is 1 where pen and target
  // differ. Spread over the eight combinations this sets bits 1, 3, 4 and 6, which is 0x5A, the
  // code that combine treats as pattern ^ target. Bit 1 of the index, the source, is ignored.
  const int table = operation - 1;  // bit 2 * pen + target holds the result
  int code = 0;
  for (int bits = 0; bits < 8; ++bits) {
    const int pen = bits >> 2;
    const int target = bits & 1;
    if ((table >> (pen * 2 + target)) & 1) code |= 1 << bits;
  }
  return static_cast<BYTE>(code);
}

void combine(BYTE code, const Pixel* pattern, const Pixel* source, Pixel* target, int count) {
  const auto each = [&](auto operation) {
    // The mask clears the top byte, which an inverting operation would otherwise leave set.
    for (int i = 0; i < count; ++i) target[i] = operation(i) & colorBits;
  };
  switch (code) {  // the ones that matter for speed
    case 0x00:
      return each([](int) { return black; });
    case 0xFF:
      return each([](int) { return white; });
    case 0xAA:
      return;
    case 0x55:
      return each([&](int i) { return ~target[i]; });
    case 0xCC:
      return each([&](int i) { return source[i]; });
    case 0x88:
      return each([&](int i) { return source[i] & target[i]; });
    case 0xEE:
      return each([&](int i) { return source[i] | target[i]; });
    case 0x66:
      return each([&](int i) { return source[i] ^ target[i]; });
    case 0xF0:
      return each([&](int i) { return pattern[i]; });
    case 0x5A:
      return each([&](int i) { return pattern[i] ^ target[i]; });
    default:
      break;
  }
  // Rows the code does not depend on are not read, so their pointers may be null.
  const bool hasPattern = usesPattern(code);
  const bool hasSource = usesSource(code);
  each([&](int i) {
    const Pixel p = hasPattern ? pattern[i] : 0;
    const Pixel s = hasSource ? source[i] : 0;
    const Pixel t = target[i];
    Pixel result = 0;
    for (int bits = 0; bits < 8; ++bits) {
      if (!((code >> bits) & 1)) continue;
      // Each set bit of the code adds one combination of pattern (4), source (2) and target (1),
      // worked out for all bits of a pixel at once. Code 0xC0 has bits 6 and 7: p & s & ~t
      // together with p & s & t, which is p & s.
      result |= (bits & 4 ? p : ~p) & (bits & 2 ? s : ~s) & (bits & 1 ? t : ~t);
    }
    return result;
  });
}

}  // namespace platform::painting
