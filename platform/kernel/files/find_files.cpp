// Listing folders: FindFirstFile and the C library's _findfirst.
#include <dirent.h>

#include <cerrno>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

// "?" stands for one character, or for none before a dot and at the end. Both texts are folded.
bool matches(std::string_view name, std::string_view pattern) {
  // Walks both texts at once and remembers the last "*". On a mismatch that star takes in one more
  // character of the name and the comparison starts again behind it; earlier stars need no second
  // try. With "a.b.c" and "*.c" the star first takes "a", fails at "b", grows to "a.b", and the
  // rest matches.
  std::size_t n = 0, p = 0;
  std::size_t starPattern = std::string_view::npos, starName = 0;
  for (;;) {
    if (p < pattern.size() && pattern[p] == '*') {
      starPattern = ++p;
      starName = n;
    } else if (p < pattern.size() && pattern[p] == '?') {
      if (n < name.size() && name[n] != '.') n = nextCharacter(name, n);
      ++p;
    } else if (n < name.size() && p < pattern.size() && pattern[p] == name[n]) {
      ++n;
      ++p;
    } else if (n == name.size() && p == pattern.size()) {
      return true;
    } else if (starPattern != std::string_view::npos && starName < name.size()) {
      n = starName = nextCharacter(name, starName);
      p = starPattern;
    } else {
      return false;
    }
  }
}

// A name without a dot counts as one with an empty extension: "*.*" finds every file, "*." those
// without an extension.
bool isWanted(std::string_view entry, std::string_view wanted) {
  // "readme" fails against "*.*" at first and matches as "readme."; "a.txt" has a dot already and
  // gets no second try, so "*." passes it over.
  const std::string name = foldCase(entry), pattern = foldCase(wanted);
  return matches(name, pattern) ||
         (name.find('.') == std::string::npos && matches(name + ".", pattern));
}

// False for a link out of the drive, which can't be opened either.
bool leadsToPlace(FullPath folder, const std::string& name) {
  folder.parts.push_back(name);
  return findPlace(folder).has_value();
}

// Keeps the names from a single reading of the folder, already filtered and sorted; next() only
// moves forward through them and asks for size and times when it comes to an entry.
class Find : public KernelObject {
 public:
  // Null: sets the last error.
  static std::shared_ptr<Find> start(LPCSTR path);
  bool next(WIN32_FIND_DATA& data);

 private:
  struct Entry {
    std::string name;
    std::string host;
  };
  bool list(const Place& folder, const FullPath& path, const std::string& pattern);

  std::vector<Entry> entries_;
  std::size_t position_ = 0;
};

std::shared_ptr<Find> Find::start(LPCSTR path) {
  const std::string text = path ? path : "";
  // Nothing found gives npos, which wraps to 0 with the 1 added. "C:\Temp\*.txt" is cut at 8, into
  // "C:\Temp\" and "*.txt".
  const std::size_t cut = text.find_last_of("\\/:") + 1;  // 0 for a bare pattern
  const std::string pattern = text.substr(cut);
  if (pattern.empty()) {
    SetLastError(ERROR_FILE_NOT_FOUND);
    return nullptr;
  }
  // The dot makes a bare pattern mean the current folder, and "C:*.txt" the current folder of that
  // drive.
  const auto full = fullPath(text.substr(0, cut) + ".");
  const auto folder = full ? findPlace(*full) : std::nullopt;
  if (!folder) return nullptr;
  if (!folder->isFolder()) {
    SetLastError(folder->exists ? ERROR_DIRECTORY : ERROR_PATH_NOT_FOUND);
    return nullptr;
  }
  const auto find = std::make_shared<Find>();
  if (find->list(*folder, *full, pattern)) return find;
  SetLastError(ERROR_ACCESS_DENIED);
  return nullptr;
}

// False only when the folder can't be opened. Finding no match is a success with an empty list,
// which FindFirstFile turns into ERROR_FILE_NOT_FOUND.
bool Find::list(const Place& folder, const FullPath& path, const std::string& pattern) {
  const std::unique_ptr<DIR, int (*)(DIR*)> content(opendir(folder.host.c_str()), closedir);
  if (!content) return false;
  while (const dirent* entry = readdir(content.get())) {
    const std::string host = entry->d_name;
    // The host's own dot entries are skipped here and put in front after sorting, so that a
    // drive's root has none.
    if (host == "." || host == ".." || host.starts_with(draftPrefix)) continue;
    const std::string name = nameForWindows(host);
    // cFileName has MAX_PATH bytes with the closing zero, so a longer name could not be handed
    // over whole.
    if (name.size() >= MAX_PATH || !isWanted(name, pattern)) continue;
    if (entry->d_type == DT_LNK && !leadsToPlace(path, name)) continue;
    if (folder.host + "/" + host == desktopsFolder()) continue;
    entries_.push_back({name, folder.host + "/" + host});
  }
  // Names that differ in case only compare as equal; the host's path then settles their order.
  std::sort(entries_.begin(), entries_.end(), [](const Entry& a, const Entry& b) {
    const int order = compareIgnoringCase(a.name, b.name);
    return order ? order < 0 : a.host < b.host;
  });
  if (path.isRoot()) return true;
  std::vector<Entry> dots;
  for (const char* name : {".", ".."})
    if (isWanted(name, pattern)) dots.push_back({name, folder.host});
  entries_.insert(entries_.begin(), dots.begin(), dots.end());
  return true;
}

bool Find::next(WIN32_FIND_DATA& data) {
  while (position_ < entries_.size()) {
    const Entry& entry = entries_[position_++];
    struct stat status;
    // Deleted meanwhile, or nothing that Windows programs know: passed over.
    if (stat(entry.host.c_str(), &status) != 0) continue;
    if (!S_ISREG(status.st_mode) && !S_ISDIR(status.st_mode)) continue;
    const FileFacts facts = factsOf(entry.host, status);
    data = {};
    data.dwFileAttributes = facts.attributes;
    data.ftCreationTime = facts.created;
    data.ftLastAccessTime = facts.accessed;
    data.ftLastWriteTime = facts.written;
    // A size of 5 GiB, 0x140000000, becomes 1 in the high half and 0x40000000 in the low one.
    data.nFileSizeHigh = static_cast<DWORD>(facts.size >> 32);
    data.nFileSizeLow = static_cast<DWORD>(facts.size);
    copyToBuffer(entry.name, data.cFileName, MAX_PATH);
    return true;
  }
  return false;
}

}  // namespace
}  // namespace platform

using namespace platform;

HANDLE FindFirstFile(LPCSTR pattern, LPWIN32_FIND_DATA data) {
  const auto find = Find::start(pattern);
  if (!find) return INVALID_HANDLE_VALUE;
  // Only a search with a first result gets a handle; otherwise the object goes when `find` does.
  if (find->next(*data)) return addObject(find);
  SetLastError(ERROR_FILE_NOT_FOUND);
  return INVALID_HANDLE_VALUE;
}

BOOL FindNextFile(HANDLE handle, LPWIN32_FIND_DATA data) {
  const auto find = findObject<Find>(handle);
  if (find && find->next(*data)) return TRUE;
  SetLastError(find ? ERROR_NO_MORE_FILES : ERROR_INVALID_HANDLE);
  return FALSE;
}

BOOL FindClose(HANDLE handle) {
  if (findObject<Find>(handle) && removeObject(handle)) return TRUE;
  SetLastError(ERROR_INVALID_HANDLE);
  return FALSE;
}
