#include "platform/kernel/elf.h"

#include <elf.h>

#include <cstring>
#include <optional>

namespace platform {
namespace {

std::span<const BYTE> part(std::span<const BYTE> file, std::uint64_t offset, std::uint64_t size) {
  if (offset > file.size() || size > file.size() - offset) return {};
  return file.subspan(offset, size);
}

template <class Record>
std::optional<Record> readRecord(std::span<const BYTE> file, std::uint64_t offset) {
  const auto bytes = part(file, offset, sizeof(Record));
  if (bytes.empty()) return {};
  Record record;
  std::memcpy(&record, bytes.data(), sizeof record);
  return record;
}

}  // namespace

bool isElf(std::span<const BYTE> file) {
  return file.size() >= SELFMAG && std::memcmp(file.data(), ELFMAG, SELFMAG) == 0;
}

std::span<const BYTE> findElfSection(std::span<const BYTE> file, std::string_view name) {
  const auto header = readRecord<Elf64_Ehdr>(file, 0);
  if (!header || !isElf(file) || header->e_ident[EI_CLASS] != ELFCLASS64) return {};
  const auto section = [&](std::uint64_t index) {
    return readRecord<Elf64_Shdr>(file, header->e_shoff + index * sizeof(Elf64_Shdr));
  };
  const auto names = section(header->e_shstrndx);
  if (!names) return {};
  const auto texts = part(file, names->sh_offset, names->sh_size);
  for (unsigned index = 0; index < header->e_shnum; ++index) {
    const auto candidate = section(index);
    if (!candidate) return {};
    if (candidate->sh_type == SHT_NOBITS || candidate->sh_name >= texts.size()) continue;
    const auto rest = texts.subspan(candidate->sh_name);
    if (rest.size() > name.size() && rest[name.size()] == 0 &&
        std::memcmp(rest.data(), name.data(), name.size()) == 0)
      return part(file, candidate->sh_offset, candidate->sh_size);
  }
  return {};
}

}  // namespace platform
