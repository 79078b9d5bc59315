// Lets a dialog be enlarged. It comes back in the size that the person gave it.
#pragma once

#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

// What becomes of a control when its dialog grows: it moves or grows with it, across or down.
struct Growth {
  int id;
  bool movesRight = false;
  bool movesDown = false;
  bool widens = false;
  bool heightens = false;
};

// The dialog is never smaller than now. `name` stands for it among the sizes that are kept.
void makeSizable(HWND dialog, const std::string& name, SIZE usual, std::vector<Growth> controls);

}  // namespace platform
