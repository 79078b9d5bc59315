// GetFileVersionInfo and VerQueryValue. The record comes from files that anybody may have made, so
// every offset is checked. The caller's block gets a tree of our own with 8-bit texts, which
// VerQueryValue can point into.
#include "platform/kernel/errors.h"
#include "platform/kernel/files/expanded_file.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/elf.h"
#include "platform/kernel/unicode.h"

namespace platform {
namespace {

constexpr DWORD fixedSignature = 0xFEEF04BD;
// Sizes come from the file, so this bounds the memory that one read asks for: 1048576 bytes.
constexpr std::size_t largestRecord = 1 << 20;

// Reads numbers and records at any place of a file; what lies outside is missing.
class Reader {
 public:
  explicit Reader(const ExpandedFile& file) : file_(file) {}

  template <class Record>
  std::optional<Record> at(std::uint64_t offset) const {
    // The limit keeps the offset positive as a signed number. A record cut off by the file's end
    // counts as missing, not as half filled.
    Record record;
    const bool whole = offset < 0x7FFFFFFFFFFF &&
                       file_.readAt(static_cast<std::int64_t>(offset), &record, sizeof record) ==
                           static_cast<std::int64_t>(sizeof record);
    return whole ? std::optional(record) : std::nullopt;
  }
  std::string bytes(std::uint64_t offset, std::uint64_t size) const {
    if (size > largestRecord || offset > 0x7FFFFFFFFFFF) return {};
    std::string result(size, '\0');
    const auto got = file_.readAt(static_cast<std::int64_t>(offset), result.data(), size);
    return got == static_cast<std::int64_t>(size) ? result : std::string();
  }

 private:
  const ExpandedFile& file_;
};

#pragma pack(push, 1)
// The signature, the file header of 20 bytes and the first field of the optional header, 26 bytes
// in a row. Without the packing the size would round up to 28.
struct PeHeader {
  DWORD signature;
  WORD machine;
  WORD sections;
  DWORD date;
  DWORD symbols;
  DWORD symbolCount;
  WORD optionalSize;
  WORD flags;
  WORD optionalKind;
};
struct PeSection {
  char name[8];
  DWORD virtualSize;
  DWORD address;
  DWORD size;
  DWORD offset;
  BYTE rest[16];
};
struct ResourceDirectory {
  BYTE start[12];
  WORD named;
  WORD numbered;
};
struct ResourceEntry {
  DWORD name;
  DWORD offset;  // highest bit: another directory
};
// The address belongs to the loaded image and needs toOffset, while the offsets in the directories
// count from the root directory.
struct ResourceData {
  DWORD address;
  DWORD size;
  DWORD codePage;
  DWORD reserved;
};
#pragma pack(pop)
static_assert(sizeof(PeHeader) == 26 && sizeof(PeSection) == 40 && sizeof(ResourceDirectory) == 16);

class PeFile {
 public:
  explicit PeFile(const Reader& reader) : reader_(reader) {}

  std::string versionRecord() {
    const auto start = reader_.at<DWORD>(0x3C);
    const auto header = start ? reader_.at<PeHeader>(*start) : std::nullopt;
    if (!header || header->signature != 0x00004550) return {};
    // The optional header follows the signature and the file header, 4 + 20 bytes, and the section
    // table follows it. The sections must be read before toOffset can answer.
    const std::uint64_t optional = std::uint64_t{*start} + 24;
    readSections(optional + header->optionalSize, header->sections);
    // The resources are the third entry of the data directories.
    const bool wide = header->optionalKind == 0x20B;
    // The data directories begin 96 bytes into the optional header, or 112 in the wide form, and
    // two entries of 8 bytes precede the third. With the signature at 128, the narrow form gives
    // 128 + 24 + 96 + 16 = 264.
    const auto address = reader_.at<DWORD>(optional + (wide ? 112 : 96) + 16);
    const auto root = address && *address ? toOffset(*address) : std::nullopt;
    return root ? recordBelow(*root) : std::string();
  }

 private:
  void readSections(std::uint64_t offset, WORD count) {
    for (WORD i = 0; i < count; ++i)
      if (const auto section = reader_.at<PeSection>(offset + i * sizeof(PeSection)))
        sections_.push_back(*section);
  }

  // Turns an address of the loaded image into a place in the file. A section at address 0x5000
  // with 0x800 bytes at offset 0x2400 sends 0x5010 to 0x2410; an address outside the sections'
  // file bytes gives nothing. The lower bound is tested first, so the subtraction cannot wrap.
  std::optional<std::uint64_t> toOffset(DWORD address) const {
    for (const PeSection& section : sections_)
      if (address >= section.address && address - section.address < section.size)
        return std::uint64_t{section.offset} + (address - section.address);
    return {};
  }

  // Type, name and language: three directories one below the other. Any name and language will do.
  std::string recordBelow(std::uint64_t root) const {
    constexpr DWORD subdirectory = 0x80000000;
    constexpr DWORD versionType = 16;
    std::uint64_t directory = root;
    for (int level = 0; level < 3; ++level) {
      const auto entry =
          findEntry(directory, level == 0 ? std::optional(versionType) : std::nullopt);
      const bool isData = entry && !(entry->offset & subdirectory);
      // The first two levels must lead to a directory and the third to data. The fixed number of
      // steps also ends the walk when directories point back at each other.
      if (!entry || isData != (level == 2)) return {};
      directory = root + (entry->offset & ~subdirectory);
    }
    const auto data = reader_.at<ResourceData>(directory);
    const auto offset = data ? toOffset(data->address) : std::nullopt;
    return offset ? reader_.bytes(*offset, data->size) : std::string();
  }

  std::optional<ResourceEntry> findEntry(std::uint64_t directory, std::optional<DWORD> name) const {
    const auto head = reader_.at<ResourceDirectory>(directory);
    const int count = head ? head->named + head->numbered : 0;
    for (int i = 0; i < count; ++i) {
      const auto entry = reader_.at<ResourceEntry>(
          directory + sizeof *head + static_cast<unsigned>(i) * sizeof(ResourceEntry));
      // Without a name the first entry will do. An unreadable entry ends the search with nothing.
      if (!entry || !name || entry->name == *name) return entry;
    }
    return {};
  }

  const Reader& reader_;
  std::vector<PeSection> sections_;
};

std::string elfVersionRecord(const Reader& reader) {
  const auto section = findElfSection(
      [&](std::uint64_t offset, void* buffer, std::size_t size) {
        const std::string bytes = reader.bytes(offset, size);
        std::memcpy(buffer, bytes.data(), bytes.size());
        return bytes.size() == size;
      },
      ".qv.version");
  return section ? reader.bytes(section->offset, section->size) : std::string();
}

// One node of the record as it stands in a file: sizes, a UTF-16 name, a value, and nodes below.
struct Node {
  std::u16string name;
  std::string value;
  bool text = false;
  std::string_view below;
};

std::size_t aligned(std::size_t offset) { return (offset + 3) & ~std::size_t{3}; }

std::optional<Node> readNode(std::string_view bytes) {
  WORD head[3];  // size, value's size, kind of value
  if (bytes.size() < sizeof head) return {};
  std::memcpy(head, bytes.data(), sizeof head);
  // Cut to the node's own size, so that its name, value and children cannot reach into the next
  // node. A size smaller than the head fails at the search for the name's zero.
  bytes = bytes.substr(0, head[0]);
  Node node;
  node.text = head[2] == 1;
  std::size_t position = sizeof head;
  for (;; position += 2) {
    char16_t character;
    if (position + 2 > bytes.size()) return {};
    std::memcpy(&character, bytes.data() + position, 2);
    if (character == 0) break;
    node.name += character;
  }
  // For "FileVersion" the zero stands at 6 + 22 = 28, so the value begins at 30 rounded up to 32.
  // The bound keeps the subtraction below from wrapping when the node ends early.
  position = std::min(aligned(position + 2), bytes.size());
  // A text's size counts characters.
  const std::size_t size =
      std::min<std::size_t>(head[1] * (node.text ? 2u : 1u), bytes.size() - position);
  node.value = bytes.substr(position, size);
  node.below = bytes.substr(std::min(aligned(position + size), bytes.size()));
  return node;
}

// Ends at the first zero and adds exactly one, so an empty value still takes one byte. An odd last
// byte is dropped.
std::string textValue(const std::string& value) {
  std::u16string text(value.size() / 2, u'\0');
  std::memcpy(text.data(), value.data(), text.size() * 2);
  return fromUtf16(text.substr(0, text.find(u'\0'))) + '\0';
}

// The node in the caller's block: this head, the name with its zero, the value, the nodes below;
// each part begins at a multiple of four.
struct BlockNode {
  DWORD mark;
  DWORD size;
  DWORD nameSize;
  DWORD valueSize;
};
constexpr DWORD blockMark = 0x52565651;  // "QVVR"

void pad(std::string& text) { text.resize(aligned(text.size())); }

// Rebuilds a node and those below it, down to depth 4. Each block's size is a multiple of four, so
// children stay aligned when appended. The name "Ab" with the text "1.0" takes 16 + 3, padded to
// 20, then 4 more: 24.
std::string blockFor(std::string_view bytes, int depth) {
  const auto node = readNode(bytes);
  if (!node) return {};
  const std::string name = fromUtf16(node->name) + '\0';
  const std::string value = node->text ? textValue(node->value) : node->value;
  std::string block(sizeof(BlockNode), '\0');
  block += name;
  pad(block);
  block += value;
  pad(block);
  for (std::string_view below = node->below; depth < 4 && below.size() >= 6;) {
    WORD size;
    std::memcpy(&size, below.data(), 2);
    // A size of 0 would leave the loop where it is; whatever is shorter than a head ends it.
    if (size < 6) break;
    block += blockFor(below, depth + 1);
    below.remove_prefix(std::min(aligned(size), below.size()));
  }
  // Written last, as the size is known once the children are in the block.
  const BlockNode head{blockMark, static_cast<DWORD>(block.size()), static_cast<DWORD>(name.size()),
                       static_cast<DWORD>(value.size())};
  std::memcpy(block.data(), &head, sizeof head);
  return block;
}

// Empty: sets the last error.
std::string versionBlock(LPCSTR name) {
  LONG error = 0;
  const auto file = ExpandedFile::open(
      name,
      {GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, OPEN_EXISTING, 0},
      error);
  if (!file) return {};
  const Reader reader(*file);
  // A file shorter than four bytes gives an empty text here, matches neither kind and ends in the
  // error below, like a file without a record.
  const std::string start = reader.bytes(0, 4);
  std::string record;
  if (start.starts_with("MZ")) record = PeFile(reader).versionRecord();
  if (isElf({reinterpret_cast<const BYTE*>(start.data()), start.size()}))
    record = elfVersionRecord(reader);
  std::string block = blockFor(record, 0);
  if (block.empty()) SetLastError(ERROR_RESOURCE_TYPE_NOT_FOUND);
  return block;
}

// A node of the caller's block, and a way to those below it.
class Cursor {
 public:
  // A block without the mark may be as short as that.
  explicit Cursor(const char* place) : place_(place), head_{} {
    std::memcpy(&head_.mark, place, sizeof head_.mark);
    if (valid()) std::memcpy(&head_, place, sizeof head_);
  }

  bool valid() const { return head_.mark == blockMark; }
  // The stored size counts the closing zero, so it must be at least 1, as blockFor writes it.
  std::string_view name() const { return {place_ + sizeof head_, head_.nameSize - 1}; }
  const char* value() const { return place_ + aligned(sizeof head_ + head_.nameSize); }
  DWORD valueSize() const { return head_.valueSize; }

  // Looks at direct children and stops at the node's own end. The first one begins after the
  // padded value, as blockFor laid it out, and each size leads to the next.
  std::optional<Cursor> find(std::string_view wanted) const {
    const char* const end = place_ + head_.size;
    for (const char* below = value() + aligned(head_.valueSize); below < end;) {
      const Cursor node(below);
      if (!node.valid()) return {};
      if (equalIgnoringCase(node.name(), wanted)) return node;
      below += node.head_.size;
    }
    return {};
  }

 private:
  const char* place_;
  BlockNode head_;
};

}  // namespace
}  // namespace platform

using namespace platform;

DWORD GetFileVersionInfoSize(LPCSTR name, LPDWORD ignored) {
  // The whole block is built just to measure it, and GetFileVersionInfo builds it again. A size of
  // 0 means failure.
  if (ignored) *ignored = 0;
  return static_cast<DWORD>(versionBlock(name).size());
}

BOOL GetFileVersionInfo(LPCSTR name, DWORD, DWORD size, LPVOID block) {
  const std::string content = versionBlock(name);
  if (content.empty()) return FALSE;
  if (!block || size < content.size()) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return FALSE;
  }
  content.copy(static_cast<char*>(block), content.size());
  return TRUE;
}

BOOL VerQueryValue(LPCVOID block, LPCSTR query, LPVOID* value, UINT* size) {
  if (size) *size = 0;
  std::optional<Cursor> node =
      block ? std::optional(Cursor(static_cast<const char*>(block))) : std::nullopt;
  if (node && !node->valid()) node.reset();
  std::string_view path = query ? query : "";
  while (node && !path.empty()) {
    // Empty parts are skipped, so a lone backslash stays at the root. "\VarFileInfo\Translation"
    // drops the first backslash, finds the 11 letters of VarFileInfo among the root's children,
    // then Translation below that.
    const std::size_t end = std::min(path.find('\\'), path.size());
    if (end > 0) node = node->find(path.substr(0, end));
    path.remove_prefix(std::min(end + 1, path.size()));
  }
  const bool isRoot = node && node->name() == "VS_VERSION_INFO";
  VS_FIXEDFILEINFO fixed{};
  // A root whose value is too short leaves the zeros, which fail the signature check. Nodes below
  // the root are not checked for it.
  if (isRoot && node->valueSize() >= sizeof fixed) std::memcpy(&fixed, node->value(), sizeof fixed);
  if (!node || (isRoot && fixed.dwSignature != fixedSignature)) {
    SetLastError(ERROR_RESOURCE_TYPE_NOT_FOUND);
    return FALSE;
  }
  // The pointer leads into the caller's block and lasts as long as that does. A text's size counts
  // its closing zero.
  if (value) *value = const_cast<char*>(node->value());
  if (size) *size = node->valueSize();
  return TRUE;
}
