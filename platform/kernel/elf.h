// Finds what the build laid into our binaries, without running them.
#pragma once

#include <span>
#include <string_view>

#include "platform/kernel/types.h"

namespace platform {

bool isElf(std::span<const BYTE> file);
// Empty when there is no such section or the file is damaged.
std::span<const BYTE> findElfSection(std::span<const BYTE> file, std::string_view name);

}  // namespace platform
