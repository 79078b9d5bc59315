// The pictures of an AVI film, uncompressed or run-length encoded (8 bits). Files come from
// outside: whatever they claim about sizes is checked against the bytes that are there.
#pragma once

#include <span>
#include <vector>

#include "platform/windows/painting/gdi.h"

namespace platform {

class AviClip {
 public:
  // False: no film that can be shown.
  bool open(std::vector<BYTE> file);
  bool isOpen() const { return !frames_.empty(); }
  int count() const { return static_cast<int>(frames_.size()); }
  int width() const { return width_; }
  int height() const { return height_; }
  UINT period() const { return period_; }  // milliseconds
  // The picture as rows of RGB bytes (blue first), the lowest row first, each padded to 4 bytes.
  // Films build one picture on the one before, so going back begins anew.
  const std::vector<BYTE>& frame(int index);

 private:
  void readChunks(std::span<const BYTE> data, int depth);
  bool readFormat(std::span<const BYTE> format);
  void decode(std::span<const BYTE> data);
  void decodeRuns(std::span<const BYTE> data);

  std::vector<BYTE> file_;
  std::vector<std::span<const BYTE>> frames_;
  std::vector<RGBQUAD> palette_;
  int width_ = 0;
  int height_ = 0;
  int bits_ = 0;
  bool runs_ = false;
  UINT period_ = 100;
  int shown_ = -1;
  std::vector<BYTE> indexes_;  // of 8-bit films
  std::vector<BYTE> picture_;
};

}  // namespace platform
