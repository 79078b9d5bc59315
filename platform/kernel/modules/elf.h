// Finds what the build laid into our binaries, without running them.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/kernel/types.h"

namespace platform {

bool isElf(std::span<const BYTE> start);

// Whether a file of the host holds code, with all that its headers speak of. The host's loader
// doesn't look, and whoever runs into a missing part dies.
enum class Code { none, cutOff, whole };
Code codeIn(const std::string& hostFile);

// Reads a part of a file; false when it isn't all there.
using ReadAt = std::function<bool(std::uint64_t offset, void* buffer, std::size_t size)>;
// As the file says: it may lie.
struct ElfSection {
  std::uint64_t offset = 0;
  std::uint64_t size = 0;
};
// Nothing when there is no such section or the file is damaged.
std::optional<ElfSection> findElfSection(const ReadAt& read, std::string_view name);

}  // namespace platform
