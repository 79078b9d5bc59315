// How a program is started and ends: what CreateProcess tells the child, and the order of the end.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

// Travels in the child's environment, as the host cuts arguments and knows no show command.
struct StartNote {
  std::string commandLine;
  std::optional<int> showCommand;
  bool isFromHost = false;  // and not from another program of the layer

  std::vector<std::string> variables() const;
  static bool isPartOf(const std::string& variable);
  // As this program got it; without a note it is made from the arguments.
  static const StartNote& own();
};

// Before the other programs learn that this one has ended, the last job first. Not when it dies.
void atProgramEnd(std::function<void()> job);

// Nothing of the program runs any more.
[[noreturn]] void endProcessNow(DWORD exitCode);

}  // namespace platform
