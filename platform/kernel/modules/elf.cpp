#include "platform/kernel/modules/elf.h"

#include <elf.h>

#include <cstring>
#include <string>

namespace platform {
namespace {

template <class Record>
std::optional<Record> readRecord(const ReadAt& read, std::uint64_t offset) {
  Record record;
  return read(offset, &record, sizeof record) ? std::optional(record) : std::nullopt;
}

}  // namespace

bool isElf(std::span<const BYTE> start) {
  return start.size() >= SELFMAG && std::memcmp(start.data(), ELFMAG, SELFMAG) == 0;
}

std::optional<ElfSection> findElfSection(const ReadAt& read, std::string_view name) {
  const auto header = readRecord<Elf64_Ehdr>(read, 0);
  if (!header || !isElf(header->e_ident) || header->e_ident[EI_CLASS] != ELFCLASS64) return {};
  const auto section = [&](std::uint64_t index) {
    return readRecord<Elf64_Shdr>(read, header->e_shoff + index * sizeof(Elf64_Shdr));
  };
  const auto names = section(header->e_shstrndx);
  const std::string wanted(name);
  std::string found(wanted.size() + 1, '\0');
  for (unsigned index = 0; names && index < header->e_shnum; ++index) {
    const auto candidate = section(index);
    if (!candidate) return {};
    if (candidate->sh_type != SHT_NOBITS &&
        read(names->sh_offset + candidate->sh_name, found.data(), found.size()) &&
        found.c_str() == wanted)
      return ElfSection{candidate->sh_offset, candidate->sh_size};
  }
  return {};
}

}  // namespace platform
