#include "platform/kernel/files/paths.h"

#include <stdlib.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/folder_names.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/settings.h"
#include "platform/kernel/unicode.h"

namespace platform {
namespace {

bool isSlash(char character) { return character == '\\' || character == '/'; }

std::nullopt_t fail(DWORD code) {
  SetLastError(code);
  return std::nullopt;
}

bool isForbidden(char character) {
  return static_cast<unsigned char>(character) < 0x20 || std::strchr("<>:\"/\\|?*", character);
}

constexpr std::size_t escapedLength = 5;

std::string escaped(char character) {
  char text[8];
  std::snprintf(text, sizeof text, "~%04X", static_cast<unsigned char>(character));
  return text;
}

// Drive letter to current folder, and which drive is the current one.
struct CurrentFolders {
  std::mutex lock;
  char drive = 'C';
  std::map<char, std::vector<std::string>> folders;

  static CurrentFolders& instance() {
    static CurrentFolders& folders = *new CurrentFolders;
    return folders;
  }

 private:
  // A program starts in the folder that its parent had, when that lies on a drive.
  CurrentFolders() {
    const std::unique_ptr<char, void (*)(void*)> folder(getcwd(nullptr, 0), free);
    const std::string path = folder ? windowsPath(folder.get()) : "";
    if (path.empty()) return;
    drive = path[0];
    for (std::size_t begin = 3; begin < path.size();) {
      const std::size_t end = std::min(path.find('\\', begin), path.size());
      folders[drive].push_back(path.substr(begin, end - begin));
      begin = end + 1;
    }
  }
};

// Dots and blanks at the end of a name don't count on Windows.
std::string_view withoutTail(std::string_view name) {
  return name.substr(0, name.find_last_not_of(" .") + 1);
}

bool addParts(FullPath& path, std::string_view text) {
  while (!text.empty()) {
    const std::size_t end = std::min(text.find_first_of("\\/"), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (part.empty() || part == ".") continue;
    if (part == "..") {
      if (!path.parts.empty()) path.parts.pop_back();
      continue;
    }
    const std::string_view name = withoutTail(part);
    if (name.empty()) return false;
    path.parts.emplace_back(name);
  }
  return true;
}

bool isWithin(const std::string& path, const std::string& folder) {
  if (folder == "/") return path.starts_with('/');
  return path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/');
}

std::string joined(const std::string& folder, const std::string& name) {
  return folder.ends_with('/') ? folder + name : folder + "/" + name;
}

// Goes on to the entry that the name means: spelled just so, else in other letter case. The result
// is the host's error when there is none.
int enter(Place& place, const std::string& name) {
  const std::string folder = place.host;
  place.host = joined(folder, name);
  place.exists = lstat(place.host.c_str(), &place.status) == 0;
  if (place.exists) return 0;
  const int error = errno;
  const std::string found = findInFolder(folder, name);
  place.host = joined(folder, found.empty() ? cleanUtf8(nameForHost(name)) : found);
  if (found.empty()) return error;
  place.exists = lstat(place.host.c_str(), &place.status) == 0;
  return place.exists ? 0 : errno;
}

struct Root {
  std::string host;
  std::size_t depth = 0;  // parts of the path that it stands for
};

Root rootFor(const FullPath& path, const DriveTable& table, const Drive& drive) {
  Root root{drive.hostFolder};
  for (const ShownFolder& shown : table.shown) {
    FullPath at;
    if (shown.path.empty() || upperCase(shown.path[0]) != path.drive) continue;
    addParts(at, std::string_view(shown.path).substr(2));
    if (at.parts.size() <= root.depth || at.parts.size() > path.parts.size()) continue;
    if (std::equal(at.parts.begin(), at.parts.end(), path.parts.begin(), equalIgnoringCase))
      root = {shown.hostFolder, at.parts.size()};
  }
  return root;
}

// A link counts as what it leads to, as long as that lies on the same drive.
bool followLink(std::string& host, const std::string& root) {
  const std::unique_ptr<char, void (*)(void*)> real(realpath(host.c_str(), nullptr), free);
  if (!real || !isWithin(real.get(), root)) return false;
  host = real.get();
  return true;
}

// The drives of a desktop lie among its files; others don't lead there.
bool isClosed(const std::string& host, const Root& root) {
  return isWithin(host, desktopsFolder()) &&
         (root.host == desktopsFolder() || !isWithin(root.host, desktopsFolder()));
}

bool isLink(const struct stat& status) { return S_ISLNK(status.st_mode); }

}  // namespace

DWORD checkName(const std::string& name) {
  if (std::any_of(name.begin(), name.end(),
                  [](char c) { return isForbidden(static_cast<unsigned char>(c)); }))
    return ERROR_INVALID_NAME;
  return name.size() > 255 ? ERROR_FILENAME_EXCED_RANGE : ERROR_SUCCESS;
}

std::string FullPath::text() const {
  std::string result = std::string(1, drive) + ":";
  for (const std::string& part : parts) result += "\\" + part;
  return parts.empty() || closed ? result + "\\" : result;
}

std::optional<FullPath> fullPath(std::string_view path) {
  const bool mayBeLong = path.starts_with("\\\\?\\");
  if (mayBeLong) path.remove_prefix(4);
  if (path.empty()) return fail(ERROR_PATH_NOT_FOUND);
  if (path.size() > 1 && isSlash(path[0]) && isSlash(path[1])) return fail(ERROR_BAD_NETPATH);

  FullPath result;
  CurrentFolders& current = CurrentFolders::instance();
  {
    std::lock_guard guard(current.lock);
    result.drive = current.drive;
    if (path.size() > 1 && path[1] == ':') {
      result.drive = upperCase(path[0]);
      if (result.drive < 'A' || result.drive > 'Z') return fail(ERROR_INVALID_NAME);
      path.remove_prefix(2);
    }
    if (path.empty() || !isSlash(path[0])) result.parts = current.folders[result.drive];
  }
  result.closed = !path.empty() && isSlash(path.back());
  if (!addParts(result, path)) return fail(ERROR_INVALID_NAME);
  // The limit is one of letters, and those of some scripts have several bytes.
  constexpr std::size_t longestPath = MAX_PATH * 4;
  if (!mayBeLong && result.text().size() >= longestPath) return fail(ERROR_FILENAME_EXCED_RANGE);
  return result;
}

std::optional<Place> findPlace(const FullPath& path, LastLink lastLink) {
  Place place;
  place.table = driveTable();
  place.drive = place.table->find(path.drive);
  if (!place.drive) return fail(ERROR_PATH_NOT_FOUND);
  if (!place.drive->ready) return fail(ERROR_NOT_READY);

  const Root root = rootFor(path, *place.table, *place.drive);
  place.host = root.host;
  place.isRoot = path.parts.size() == root.depth;
  place.exists = stat(place.host.c_str(), &place.status) == 0;
  for (std::size_t i = root.depth; i < path.parts.size(); ++i) {
    if (!place.isFolder()) return fail(ERROR_PATH_NOT_FOUND);
    if (const DWORD error = checkName(path.parts[i])) return fail(error);
    if (enter(place, path.parts[i]) == ENAMETOOLONG) return fail(ERROR_FILENAME_EXCED_RANGE);
    const bool last = i + 1 == path.parts.size();
    if (place.exists && isLink(place.status) && !(last && lastLink == LastLink::Keep)) {
      if (!followLink(place.host, root.host)) return fail(ERROR_ACCESS_DENIED);
      place.exists = stat(place.host.c_str(), &place.status) == 0;
    }
    if (isClosed(place.host, root)) return fail(ERROR_ACCESS_DENIED);
  }
  return place;
}

std::optional<Place> findPlace(LPCSTR path, LastLink lastLink) {
  if (!path) return fail(ERROR_INVALID_PARAMETER);
  const auto full = fullPath(path);
  if (!full) return {};
  if (!full->isRoot() && isDeviceName(full->parts.back())) return fail(ERROR_FILE_NOT_FOUND);
  return findPlace(*full, lastLink);
}

std::optional<Place> findExisting(LPCSTR path, LastLink lastLink) {
  auto place = findPlace(path, lastLink);
  if (place && !place->exists) return fail(ERROR_FILE_NOT_FOUND);
  return place;
}

std::string nameForWindows(const std::string& hostName) {
  std::string result;
  for (std::size_t position = 0; position < hostName.size();) {
    const char character = hostName[position++];
    const bool tail = position == hostName.size() && (character == '.' || character == ' ');
    if (isForbidden(character) || tail) {
      result += escaped(character);
    } else {
      result += character;
    }
  }
  return isDeviceName(result) ? escaped(result[0]) + result.substr(1) : result;
}

std::string nameForHost(const std::string& name) {
  std::string result;
  for (std::size_t position = 0; position < name.size(); ++position) {
    const char* const code = name.data() + position + 1;
    unsigned character = 0;
    const bool isCode = name[position] == '~' && position + escapedLength <= name.size() &&
                        std::from_chars(code, code + 4, character, 16).ptr == code + 4;
    if (isCode) position += escapedLength - 1;
    result += isCode ? static_cast<char>(character) : name[position];
  }
  const bool isName = result != "." && result != ".." &&
                      result.find_first_of(std::string_view("/\0", 2)) == result.npos;
  return isName && nameForWindows(result) == name ? result : name;
}

std::string foldedName(const std::string& name) { return foldCase(cleanUtf8(name)); }

bool isDeviceName(std::string_view name) {
  const std::string base = upperCase(withoutTail(name.substr(0, name.find('.'))));
  if (base == "NUL" || base == "CON" || base == "PRN" || base == "AUX") return true;
  return base.size() == 4 && (base.starts_with("COM") || base.starts_with("LPT")) &&
         base[3] >= '1' && base[3] <= '9';
}

std::string currentFolder() { return fullPath(".").value_or(FullPath{}).text(); }

DWORD deliverText(const std::string& text, LPSTR buffer, DWORD size) {
  const DWORD length = static_cast<DWORD>(text.size());
  if (!buffer || size <= length) return length + 1;
  std::copy(text.begin(), text.end(), buffer);
  buffer[length] = '\0';
  return length;
}

std::string hostPath(const std::string& path) {
  const auto place = findPlace(path.c_str());
  return place ? place->host : std::string();
}

std::string windowsPath(const std::string& hostPath) {
  const std::unique_ptr<char, void (*)(void*)> real(realpath(hostPath.c_str(), nullptr), free);
  const std::string host = real ? real.get() : hostPath;
  const auto table = driveTable();
  std::string folder;
  std::string start;
  const auto consider = [&](const std::string& candidate, const std::string& path) {
    if (candidate.size() <= folder.size() || !isWithin(host, candidate)) return;
    folder = candidate;
    start = path;
  };
  for (const Drive& drive : table->drives)
    consider(drive.hostFolder, std::string(1, drive.letter) + ":");
  for (const ShownFolder& shown : table->shown) consider(shown.hostFolder, shown.path);
  if (folder.empty()) return {};

  for (const auto& part : std::filesystem::path(host.substr(folder.size())))
    if (part != "/" && !part.empty()) start += "\\" + nameForWindows(part);
  return start.size() == 2 ? start + "\\" : start;
}

namespace {

// Shows the folder at the first spot that isn't taken.
void showProgramFolder(const std::string& hostFolder) {
  std::string spot;
  changeDesktopSettings([&](IniText& settings) {
    for (int number = 1; spot.empty() && number < 100; ++number) {
      const std::string tail = number == 1 ? "" : " " + std::to_string(number);
      const std::string candidate = "C:\\Program Files\\Quorvanta Programs" + tail;
      const std::string shown = settings.value("Folders", candidate).value_or(hostFolder);
      if (shown != hostFolder) continue;
      spot = candidate;
      settings.setValue("Folders", spot, hostFolder);
    }
  });
}

}  // namespace

std::string modulePath(const std::string& hostPath) {
  std::string path = windowsPath(hostPath);
  if (!path.empty()) return path;
  showProgramFolder(std::filesystem::path(hostPath).parent_path());
  return windowsPath(hostPath);
}

}  // namespace platform

using namespace platform;

DWORD GetFullPathName(LPCSTR name, DWORD size, LPSTR buffer, LPSTR* filePart) {
  const auto full = name ? fullPath(name) : std::nullopt;
  if (!full) return 0;
  const DWORD length = deliverText(full->text(), buffer, size);
  if (filePart && buffer && length < size)
    *filePart = full->isRoot() || full->closed ? nullptr : std::strrchr(buffer, '\\') + 1;
  return length;
}

DWORD GetCurrentDirectory(DWORD size, LPSTR buffer) {
  return deliverText(currentFolder(), buffer, size);
}

BOOL SetCurrentDirectory(LPCSTR folder) {
  const auto place = findExisting(folder);
  if (!place) return FALSE;
  if (!place->isFolder()) {
    SetLastError(ERROR_DIRECTORY);
    return FALSE;
  }
  const auto full = fullPath(folder);
  CurrentFolders& current = CurrentFolders::instance();
  std::lock_guard guard(current.lock);
  // Programs that this one starts begin in the host's current folder.
  if (chdir(place->host.c_str()) != 0) {
    SetLastError(errorFromErrno(errno));
    return FALSE;
  }
  current.drive = full->drive;
  current.folders[full->drive] = full->parts;
  return TRUE;
}

// Names have no short form of their own.
DWORD GetShortPathName(LPCSTR longPath, LPSTR buffer, DWORD size) {
  return findExisting(longPath) ? deliverText(longPath, buffer, size) : 0;
}
