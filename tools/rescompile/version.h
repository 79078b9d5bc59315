// Version records as programs of every maker carry them.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace rescompile {

using VersionNumber = std::array<std::uint16_t, 4>;

struct FixedVersion {
  VersionNumber file{};
  VersionNumber product{};
  std::uint32_t flagsMask = 0x3F;
  std::uint32_t flags = 0;
  std::uint32_t system = 0x40004;  // 32-bit Windows
  std::uint32_t type = 0;          // 1 a program, 2 a library
  std::uint32_t subtype = 0;
};

// One block with its key: a value of text or of bytes, then the blocks inside it.
struct VersionBlock {
  std::string key;
  bool isText = false;
  std::string value;
  std::vector<VersionBlock> children;
};

std::string encodeVersion(const FixedVersion& fixed, std::vector<VersionBlock> blocks);

// What the build knows of a module.
struct ModuleVersion {
  std::string fileName;
  std::string version;  // "5.0.0.1"
  std::string description;
  bool isProgram = false;
};
std::string makeVersion(const ModuleVersion& module);

}  // namespace rescompile
