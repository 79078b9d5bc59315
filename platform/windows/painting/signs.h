// What a text is drawn of. A sign is one letter with its marks or, in scripts whose letters join, a
// whole word.
#pragma once

#include <string_view>
#include <vector>

#include "platform/kernel/types.h"

namespace platform::painting {

struct Sign {
  std::size_t begin = 0;  // in the text
  std::size_t end = 0;
  BYTE level = 0;  // odd ones run from right to left
  bool runsLeft() const { return level & 1; }
};

// In the order of the text. A text whose first letter is of a script that runs to the left does so
// as a whole, and always with `fromRight`.
std::vector<Sign> signsOf(std::string_view text, bool fromRight = false);

// Numbers of the signs from left to right, as they stand on the screen. With levels that are all 0
// that is their own order.
std::vector<int> visualOrder(const std::vector<BYTE>& levels);

// Whether the host may have a coloured picture for it.
bool isPicture(std::string_view sign);

// Whether it is nothing to be seen: a place where a word may be broken, and the like.
bool isUnseen(std::string_view sign);

// The sign as it is written from right to left: a bracket opens to the other side.
std::string_view mirrored(std::string_view sign);

}  // namespace platform::painting
