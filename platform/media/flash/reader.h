// Numbers, bit fields and texts of a Flash file. Files come from outside: behind the end of its
// bytes everything reads as nothing.
#pragma once

#include <QTransform>
#include <algorithm>
#include <span>
#include <string>

#include "platform/kernel/types.h"

namespace platform::flash {

inline constexpr double twips = 20;  // of a pixel

class Reader {
 public:
  explicit Reader(std::span<const BYTE> bytes) : bytes_(bytes) {}

  // False once something was read that isn't there.
  bool ok() const { return !failed_; }
  bool atEnd() const { return place_ >= bytes_.size(); }

  // Whole bytes, the low one first. They begin at the next byte when bits were read before.
  DWORD number(int size) {
    DWORD value = 0;
    for (int i = 0; i < size; ++i) value |= static_cast<DWORD>(byte()) << (8 * i);
    return value;
  }
  BYTE byte() {
    left_ = 0;
    return nextByte();
  }
  WORD word() { return static_cast<WORD>(number(2)); }
  std::string text() {  // up to a zero
    std::string result;
    for (BYTE next = byte(); next && ok(); next = byte()) result += static_cast<char>(next);
    return result;
  }
  std::span<const BYTE> take(std::size_t size) {
    left_ = 0;
    if (size > bytes_.size() - place_) {
      failed_ = true;
      size = bytes_.size() - place_;
    }
    place_ += size;
    return bytes_.subspan(place_ - size, size);
  }
  std::span<const BYTE> rest() { return take(bytes_.size() - place_); }

  // The high bit first.
  DWORD bits(int count) {
    DWORD value = 0;
    for (; count > 0; --count) {
      if (left_ == 0) {
        current_ = nextByte();
        left_ = 8;
      }
      value = value << 1 | (current_ >> --left_ & 1u);
    }
    return value;
  }
  bool flag() { return bits(1) != 0; }
  int signedBits(int count) {
    const DWORD value = bits(count);
    const int unused = 32 - count;
    return count == 0 ? 0 : static_cast<int>(value << unused) >> unused;
  }
  double fixedBits(int count) { return signedBits(count) / 65536.0; }

  // In pixels.
  QRectF rectangle() {
    left_ = 0;
    const int size = static_cast<int>(bits(5));
    const double left = signedBits(size), right = signedBits(size);
    const double top = signedBits(size), bottom = signedBits(size);
    return QRectF(QPointF(left, top) / twips, QPointF(right, bottom) / twips);
  }
  QTransform matrix() {
    left_ = 0;
    double scaleX = 1, scaleY = 1, skewX = 0, skewY = 0;
    if (flag()) {
      const int size = static_cast<int>(bits(5));
      scaleX = fixedBits(size);
      scaleY = fixedBits(size);
    }
    if (flag()) {
      const int size = static_cast<int>(bits(5));
      skewX = fixedBits(size);
      skewY = fixedBits(size);
    }
    const int size = static_cast<int>(bits(5));
    const double x = signedBits(size), y = signedBits(size);
    return {scaleX, skewX, skewY, scaleY, x / twips, y / twips};
  }

 private:
  BYTE nextByte() {
    if (place_ < bytes_.size()) return bytes_[place_++];
    failed_ = true;
    return 0;
  }

  std::span<const BYTE> bytes_;
  std::size_t place_ = 0;
  BYTE current_ = 0;
  int left_ = 0;  // bits of the current byte
  bool failed_ = false;
};

}  // namespace platform::flash
