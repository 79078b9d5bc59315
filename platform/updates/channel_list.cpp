/*
 * Reads a channel's list from INI text and writes such text for local files. read() takes the
 * serial number and properties from [Channel], has fileFrom() split each line of [Files], and
 * passes every name through Names, which refuses those that could leave the folder or collide. One
 * bad line makes the whole list unreadable, so callers never get a part of it.
 */
#include "platform/updates/channel_list.h"

#include <charconv>
#include <set>

#include "platform/kernel/files/paths.h"
#include "platform/kernel/initialization_text.h"

namespace updates {
namespace {

constexpr std::size_t mostFiles = 20'000;
constexpr std::size_t longestName = 200;
constexpr std::int64_t largestChannel = 100'000'000'000;

// The whole text must be a number from 0 up: "", "12x" and "-1" all give nothing.
std::optional<std::int64_t> numberFrom(std::string_view text) {
  std::int64_t number = -1;
  const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
  return error == std::errc() && end == text.end() && number >= 0 ? std::optional(number)
                                                                  : std::nullopt;
}

bool isHash(std::string_view text) {
  return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

// Windows ignores blanks and dots at the end of a name, so "a." would mean the file "a". The rule
// about dots also refuses "." and "..", and the colon is barred because of drives and streams.
bool isPartOfName(const std::string& part) {
  const auto isAllowed = [](char c) {
    return c >= ' ' && c <= '~' &&
           std::string_view(":*?\"<>|=[];").find(c) == std::string_view::npos;
  };
  return !part.empty() && part.front() != ' ' && part.back() != ' ' && part.back() != '.' &&
         !platform::isDeviceName(part) && std::ranges::all_of(part, isAllowed);
}

// Sees to it that no name stands for a place outside, or for that of another file.
class Names {
 public:
  bool add(const std::string& name) {
    if (name.size() > longestName || isOwnFile(name)) return false;
    for (std::size_t begin = 0;;) {
      const std::size_t end = name.find('\\', begin);
      if (!isPartOfName(name.substr(begin, end - begin))) return false;
      if (end == std::string::npos) break;
      // "a\b\c.txt" records the folders "a" and "a\b". An empty part, as from a leading or double
      // backslash, was refused above.
      folders_.insert(name.substr(0, end));
      begin = end + 1;
    }
    return files_.insert(name).second;
  }
  // Ask only after all names are added, since a file "a" may come before or after "a\b", which
  // needs "a" to be a folder.
  bool fit() const {
    return std::ranges::none_of(files_, [&](const auto& name) { return folders_.contains(name); });
  }

 private:
  std::set<std::string, platform::IgnoringCase> files_, folders_;
};

std::optional<ChannelFile> fileFrom(const std::string& line) {
  // Only the first two blanks separate hash, size and name, so the name itself may contain blanks.
  const std::size_t first = line.find(' '), second = line.find(' ', first + 1);
  if (first == std::string::npos || second == std::string::npos) return {};
  ChannelFile file{line.substr(second + 1), line.substr(0, first)};
  const auto size = numberFrom(std::string_view(line).substr(first + 1, second - first - 1));
  // Lists separate folders with a slash, so a backslash is refused before slashes are turned into
  // backslashes. The limit for a single size keeps the sum in size() from overflowing: 20,000
  // files of 100,000,000,000 bytes make 2 * 10^15, far below the limit of 64 bits.
  if (!size || *size > largestChannel || !isHash(file.hash) ||
      file.name.find('\\') != std::string::npos)
    return {};
  file.size = *size;
  std::ranges::replace(file.name, '/', '\\');
  return file;
}

}  // namespace

bool isOwnFile(const std::string& name) {
  return std::ranges::any_of(
      std::initializer_list<std::string_view>{listName, signatureName, certificateName},
      [&](auto own) { return platform::equalIgnoringCase(name, own); });
}

// Writes the lines that fileFrom() reads, with slashes again. Serial 0 is the lowest that read()
// accepts.
std::string ChannelList::textOf(const std::vector<ChannelFile>& files) {
  std::string text = "[Channel]\nSerial=0\n[Files]\n";
  for (const ChannelFile& file : files) {
    std::string name = file.name;
    std::ranges::replace(name, '\\', '/');
    text += file.hash + " " + std::to_string(file.size) + " " + name + "\n";
  }
  return text;
}

std::int64_t ChannelList::size() const {
  std::int64_t sum = 0;
  for (const ChannelFile& file : files) sum += file.size;
  return sum;
}

const ChannelFile* ChannelList::find(const std::string& name) const {
  const auto file = std::ranges::find_if(
      files, [&](const auto& each) { return platform::equalIgnoringCase(each.name, name); });
  return file == files.end() ? nullptr : &*file;
}

std::optional<ChannelList> ChannelList::read(const std::string& text) {
  const platform::IniText content(text);
  const std::vector<std::string> lines = content.lines("Files");
  // A missing serial number becomes an empty text, which numberFrom() refuses like a malformed
  // one.
  const auto serial = numberFrom(content.value("Channel", "Serial").value_or(""));
  if (!serial || lines.empty() || lines.size() > mostFiles) return {};
  ChannelList list;
  list.serial = *serial;
  for (const std::string& key : content.keys("Channel"))
    list.properties[key] = content.value("Channel", key).value_or("");
  Names names;
  for (const std::string& line : lines) {
    auto file = fileFrom(line);
    if (!file || !names.add(file->name)) return {};
    list.files.push_back(std::move(*file));
  }
  if (!names.fit() || list.size() > largestChannel) return {};
  return list;
}

}  // namespace updates
