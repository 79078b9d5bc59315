// The block of resources that tools/rescompile writes and the layer reads: in a module's section
// ".qv.resources" or as a file of its own. A header, a table of entries in the order in which they
// are listed (named ones first, then by number), their names and their data.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/kernel/modules/resources.h"

namespace platform {

inline constexpr char resourceMagic[4] = {'Q', 'V', 'R', '1'};
inline constexpr const char* resourceSection = ".qv.resources";

struct ResourceHeader {
  char magic[4];
  std::uint32_t size;  // of the whole block
  std::uint32_t count;
};
static_assert(sizeof(ResourceHeader) == 12);

struct ResourceEntry {
  // A number, or with the highest bit the place of a text: a 16-bit length and its bytes.
  std::uint32_t type;
  std::uint32_t name;
  std::uint32_t offset;
  std::uint32_t size;
};
static_assert(sizeof(ResourceEntry) == 16);
inline constexpr std::uint32_t resourceTextMark = 0x80000000;

// One resource in memory; a text type or name has number 0.
struct ResourceItem {
  std::uint16_t type = 0;
  std::uint16_t name = 0;
  std::string typeText;
  std::string nameText;
  std::span<const BYTE> data;
};

// A picture's file begins with a head that its packed form lacks. The data are laid down so that
// the packed form is aligned.
inline constexpr std::uint16_t bitmapType = 2;
inline constexpr std::size_t bitmapFileHead = 14;

// The number behind a type: group types stand for the plain ones, as a picture's file is kept
// whole.
std::uint16_t plainResourceType(int type);

std::string writeResources(std::vector<ResourceItem> items);
// Nothing when the block is damaged anywhere. The data point into `block`.
std::optional<std::vector<ResourceItem>> readResources(std::span<const BYTE> block);

// The records of the typed readers.
std::string encode(const DialogTemplate& dialog);
std::string encode(const MenuTemplate& menu);
std::string encode(const std::vector<AcceleratorTemplate>& accelerators);
bool decode(std::span<const BYTE> data, DialogTemplate& dialog);
bool decode(std::span<const BYTE> data, MenuTemplate& menu);
bool decode(std::span<const BYTE> data, std::vector<AcceleratorTemplate>& accelerators);

}  // namespace platform
