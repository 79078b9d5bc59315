/*
 * Reads the headers of 64-bit ELF files through a ReadAt, which refuses what isn't there. codeIn
 * checks that a file reaches as far as its section table and its segments say. findElfSection
 * walks the section table and looks up each section's name in the table of names.
 */
#include "platform/kernel/modules/elf.h"

#include <elf.h>

#include <array>
#include <cstring>
#include <fstream>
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

Code codeIn(const std::string& hostFile) {
  std::ifstream file(hostFile, std::ios::binary | std::ios::ate);
  // For a file that can't be opened tellg gives -1, so it counts as empty and ends as Code::none.
  const auto size = static_cast<std::uint64_t>(std::max<std::streamoff>(0, file.tellg()));
  const ReadAt read = [&](std::uint64_t offset, void* buffer, std::size_t length) {
    // Asked in this order, the subtraction can't wrap. Reading beyond the end would also leave the
    // stream failed, and later reads with it.
    return offset <= size && length <= size - offset &&
           file.seekg(static_cast<std::streamoff>(offset))
               .read(static_cast<char*>(buffer), static_cast<std::streamsize>(length));
  };
  std::array<BYTE, SELFMAG> start{};
  if (!read(0, start.data(), start.size()) || !isElf(start)) return Code::none;
  const auto header = readRecord<Elf64_Ehdr>(read, 0);
  if (!header) return Code::cutOff;
  // The 32-bit form is laid out differently, so its parts are not looked at.
  if (header->e_ident[EI_CLASS] != ELFCLASS64) return Code::whole;
  const auto isThere = [size](std::uint64_t offset, std::uint64_t length) {
    return offset <= size && length <= size - offset;
  };
  if (!isThere(header->e_shoff, header->e_shnum * sizeof(Elf64_Shdr))) return Code::cutOff;
  for (unsigned index = 0; index < header->e_phnum; ++index) {
    const auto part = readRecord<Elf64_Phdr>(read, header->e_phoff + index * sizeof(Elf64_Phdr));
    // p_filesz, not p_memsz: zeros that the loader adds needn't be in the file.
    if (!part || !isThere(part->p_offset, part->p_filesz)) return Code::cutOff;
  }
  return Code::whole;
}

std::optional<ElfSection> findElfSection(const ReadAt& read, std::string_view name) {
  const auto header = readRecord<Elf64_Ehdr>(read, 0);
  if (!header || !isElf(header->e_ident) || header->e_ident[EI_CLASS] != ELFCLASS64) return {};
  const auto section = [&](std::uint64_t index) {
    return readRecord<Elf64_Shdr>(read, header->e_shoff + index * sizeof(Elf64_Shdr));
  };
  const auto names = section(header->e_shstrndx);
  const std::string wanted(name);
  // One byte more than the name, so that its end is compared too: for ".abc" five bytes are read,
  // and ".abcd" doesn't pass.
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
