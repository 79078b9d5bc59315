// Layer-internal: the bytes of a shortcut file.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/kernel/types.h"

namespace platform::shell {

struct Link {
  std::string target;
  std::string description;
  std::string relativePath;
  std::string folder;
  std::string arguments;
  std::string iconFile;
  int iconIndex = 0;
  int show = 1;
  WORD hotkey = 0;
  // Of the target, as it was when the link was made.
  DWORD attributes = 0;
  FILETIME created{}, accessed{}, written{};
  DWORD size = 0;
  DWORD driveType = 3;
  DWORD driveNumber = 0;
};

std::string writeLink(const Link& link);
// Nothing when the bytes are no link or end too early.
std::optional<Link> readLink(std::string_view bytes);

}  // namespace platform::shell
