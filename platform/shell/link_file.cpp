#include "platform/shell/link_file.h"

#include <cstring>
#include <stdexcept>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/shell/links.h"

namespace platform::shell {
namespace {

enum Parts : DWORD {
  hasItemList = 0x1,
  hasLocation = 0x2,
  hasDescription = 0x4,
  hasRelativePath = 0x8,
  hasFolder = 0x10,
  hasArguments = 0x20,
  hasIcon = 0x40,
  isWide = 0x80,
};

#pragma pack(push, 1)
struct Header {
  DWORD headerSize = 76;
  GUID kind = CLSID_ShellLink;
  DWORD parts = 0;
  DWORD attributes = 0;
  FILETIME created{}, accessed{}, written{};
  DWORD size = 0;
  LONG iconIndex = 0;
  DWORD show = 1;
  WORD hotkey = 0;
  WORD reserved1 = 0;
  DWORD reserved2 = 0;
  DWORD reserved3 = 0;
};

enum LocationParts : DWORD { onDrive = 1, onNetwork = 2 };
// Offsets count from the start of this record.
struct Location {
  DWORD size = 0;
  DWORD headerSize = 28;
  DWORD parts = onDrive;
  DWORD volume = 28;
  DWORD path = 0;
  DWORD network = 0;
  DWORD pathSuffix = 0;
};
struct Volume {
  DWORD size = 17;
  DWORD driveType = 3;
  DWORD serialNumber = 0;
  DWORD label = 16;
  char text = '\0';
};
struct Network {
  DWORD size;
  DWORD parts;
  DWORD share;
  DWORD device;
  DWORD provider;
};
#pragma pack(pop)
static_assert(sizeof(Header) == 76);
static_assert(sizeof(Location) == 28);
static_assert(sizeof(Volume) == 17);
static_assert(sizeof(Network) == 20);

template <class Record>
std::string_view bytesOf(const Record& record) {
  return {reinterpret_cast<const char*>(&record), sizeof record};
}

std::string counted(const std::string& text) {
  const std::size_t size = std::min<std::size_t>(text.size(), 0xFFFF);
  const WORD stored = static_cast<WORD>(size);
  return std::string(bytesOf(stored)) + text.substr(0, size);
}

std::string locationOf(const Link& link) {
  Volume volume;
  volume.driveType = link.driveType;
  volume.serialNumber = link.driveNumber;
  Location location;
  location.path = sizeof location + sizeof volume;
  location.pathSuffix = location.path + static_cast<DWORD>(link.target.size()) + 1;
  location.size = location.pathSuffix + 1;
  return std::string(bytesOf(location)).append(bytesOf(volume)) + link.target +
         std::string(2, '\0');
}

// Whatever lies outside the bytes ends the reading.
struct Damaged : std::runtime_error {
  Damaged() : std::runtime_error("damaged link") {}
};

class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  std::string_view take(std::size_t size) {
    if (size > rest_.size()) throw Damaged();
    const std::string_view taken = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return taken;
  }
  template <class Record>
  Record record() {
    Record result;
    std::memcpy(&result, take(sizeof result).data(), sizeof result);
    return result;
  }
  std::string text(bool wide) {
    const std::size_t count = record<WORD>();
    if (!wide) return std::string(take(count));
    const std::string_view bytes = take(count * 2);
    std::u16string result(bytes.size() / 2, u'\0');
    std::memcpy(result.data(), bytes.data(), result.size() * 2);
    return fromUtf16(result);
  }

 private:
  std::string_view rest_;
};

std::string_view textAt(std::string_view bytes, DWORD offset) {
  if (offset == 0 || offset >= bytes.size()) return {};
  const std::string_view text = bytes.substr(offset);
  return text.substr(0, text.find('\0'));
}

std::string targetOf(std::string_view bytes) {
  const auto location = Reader(bytes).record<Location>();
  const std::string suffix(textAt(bytes, location.pathSuffix));
  std::string path;
  if (location.parts & onDrive) {
    path = textAt(bytes, location.path);
  } else if (location.parts & onNetwork && location.network < bytes.size()) {
    const std::string_view place = bytes.substr(location.network);
    path = textAt(place, Reader(place).record<Network>().share);
  }
  if (!path.empty() && !suffix.empty() && !path.ends_with('\\')) path += '\\';
  return path + suffix;
}

// A link without a location names its target item by item: the drive, then folders and the file.
std::string targetOfItems(std::string_view bytes) {
  constexpr std::size_t nameInFileItem = 12;
  std::string path;
  Reader items(bytes);
  for (std::size_t size = items.record<WORD>(); size >= 2; size = items.record<WORD>()) {
    const std::string_view item = items.take(size - 2);
    const int kind = item.empty() ? 0 : item[0] & 0x70;
    if (kind == 0x20) path = textAt(item, 1);
    if (kind != 0x30 || item.size() <= nameInFileItem) continue;
    if (!path.ends_with('\\')) path += '\\';
    path += textAt(item, nameInFileItem);
  }
  return path;
}

}  // namespace

std::string writeLink(const Link& link) {
  const struct {
    DWORD part;
    const std::string& text;
  } texts[] = {{hasDescription, link.description},
               {hasRelativePath, link.relativePath},
               {hasFolder, link.folder},
               {hasArguments, link.arguments},
               {hasIcon, link.iconFile}};
  Header header;
  header.attributes = link.attributes;
  header.created = link.created;
  header.accessed = link.accessed;
  header.written = link.written;
  header.size = link.size;
  header.iconIndex = link.iconIndex;
  header.show = static_cast<DWORD>(link.show);
  header.hotkey = link.hotkey;
  std::string content;
  if (!link.target.empty()) {
    header.parts |= hasLocation;
    content += locationOf(link);
  }
  for (const auto& [part, text] : texts) {
    if (text.empty()) continue;
    header.parts |= part;
    content += counted(text);
  }
  constexpr DWORD noMore = 0;
  return std::string(bytesOf(header)) + content + std::string(bytesOf(noMore));
}

std::optional<Link> readLink(std::string_view bytes) try {
  Reader reader(bytes);
  const auto header = reader.record<Header>();
  if (header.headerSize != sizeof header || header.kind != CLSID_ShellLink) return {};
  Link link;
  link.attributes = header.attributes;
  link.created = header.created;
  link.accessed = header.accessed;
  link.written = header.written;
  link.size = header.size;
  link.iconIndex = header.iconIndex;
  link.show = static_cast<int>(header.show);
  link.hotkey = header.hotkey;
  if (header.parts & hasItemList) link.target = targetOfItems(reader.take(reader.record<WORD>()));
  if (header.parts & hasLocation) {
    const DWORD size = Reader(reader).record<DWORD>();
    if (size < sizeof(Location)) return {};
    const std::string target = targetOf(reader.take(size));
    if (!target.empty()) link.target = target;
  }
  const struct {
    DWORD part;
    std::string& text;
  } texts[] = {{hasDescription, link.description},
               {hasRelativePath, link.relativePath},
               {hasFolder, link.folder},
               {hasArguments, link.arguments},
               {hasIcon, link.iconFile}};
  for (const auto& [part, text] : texts) {
    if (header.parts & part) text = reader.text(header.parts & isWide);
  }
  return link;
} catch (const Damaged&) {
  return {};
}

}  // namespace platform::shell
