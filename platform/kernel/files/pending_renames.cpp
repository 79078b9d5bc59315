#include "platform/kernel/files/pending_renames.h"

#include "platform/kernel/ansi.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/files/standard_folders.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

struct Rename {
  std::string source;
  std::string target;  // empty: delete the source
};

// One "source|target" a line; no Windows path holds a "|".
std::string queueFile() { return sessionFile("pending-renames"); }
std::string queueLock() { return sessionFile("run/pending-renames.lock"); }

std::vector<Rename> takeQueue() {
  const HostLock lock(queueLock());
  const std::string content = readHostFile(queueFile()).value_or("");
  unlink(queueFile().c_str());
  std::vector<Rename> renames;
  for (std::size_t begin = 0; begin < content.size();) {
    const std::size_t end = std::min(content.find('\n', begin), content.size());
    const std::size_t middle = content.find('|', begin);
    if (middle < end)
      renames.push_back(
          {content.substr(begin, middle - begin), content.substr(middle + 1, end - middle - 1)});
    begin = end + 1;
  }
  return renames;
}

// What Windows 95, 98 and ME work through: "target=source", where the target NUL deletes.
std::vector<Rename> takeWinInit() {
  const std::string host = hostPath(std::string(windowsFolder) + "\\wininit.ini");
  const auto content = host.empty() ? std::nullopt : readHostFile(host);
  if (!content) return {};
  std::vector<Rename> renames;
  for (const std::string& line : IniText(*content).lines("Rename")) {
    const std::size_t sign = line.find('=');
    if (line[0] == ';' || sign == std::string::npos) continue;
    const std::string target = line.substr(0, sign);
    renames.push_back({line.substr(sign + 1), equalIgnoringCase(target, "NUL") ? "" : target});
  }
  const std::string done = hostPath(std::string(windowsFolder) + "\\wininit.bak");
  if (done.empty() || rename(host.c_str(), done.c_str()) != 0) unlink(host.c_str());
  return renames;
}

bool isFolder(const std::string& path) {
  const DWORD attributes = GetFileAttributes(path.c_str());
  return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY);
}

// Whoever queued it wants it done: a read-only mark doesn't stop it any more.
void makeWritable(const std::string& path) {
  const DWORD attributes = GetFileAttributes(path.c_str());
  if (attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_READONLY))
    SetFileAttributes(path.c_str(), attributes & ~FILE_ATTRIBUTE_READONLY);
}

bool perform(const Rename& rename) {
  if (rename.target.empty()) {
    makeWritable(rename.source);
    return isFolder(rename.source) ? RemoveDirectory(rename.source.c_str())
                                   : DeleteFile(rename.source.c_str());
  }
  if (GetFileAttributes(rename.source.c_str()) == INVALID_FILE_ATTRIBUTES) return false;
  makeWritable(rename.target);
  return replaceFile(rename.source, rename.target);
}

}  // namespace

bool queueRename(const std::string& source, const std::string& target) {
  const HostLock lock(queueLock());
  const std::string content = readHostFile(queueFile()).value_or("");
  if (replaceHostFile(queueFile(), content + source + "|" + target + "\n", 0600)) return true;
  SetLastError(errorFromErrno(errno));
  return false;
}

int runPendingRenames() {
  std::vector<Rename> renames = takeQueue();
  if (isWindows9x())
    for (Rename& rename : takeWinInit()) renames.push_back(std::move(rename));
  return static_cast<int>(std::count_if(renames.begin(), renames.end(),
                                        [](const Rename& rename) { return !perform(rename); }));
}

}  // namespace platform
