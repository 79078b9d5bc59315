#include "platform/kernel/files/pending_renames.h"

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/folder_tools.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/files/standard_folders.h"
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

struct Rename {
  std::string source;
  std::string target;  // empty: delete the source
};

// Each rename leaves its list only when it is done, so that a start that was cut off goes on where
// it stopped.
class RenameList {
 public:
  virtual ~RenameList() = default;
  virtual std::optional<Rename> first() = 0;
  // False: it stays. Nothing after it may be done then, since the next start begins with it again.
  [[nodiscard]] virtual bool removeFirst() = 0;
  std::size_t size = 0;  // at the beginning; what is added meanwhile waits for the next start
};

std::string queueFile() { return sessionFile("pending-renames"); }
std::string queueLock() { return sessionFile("run/pending-renames.lock"); }

// One "source|target" a line; no Windows path holds a "|". What is done is struck out in its place,
// for which a full disk has room, too.
constexpr char strike = '#';

struct QueuedLine {
  std::size_t place;
  std::string text;
};

std::vector<QueuedLine> queuedLines() {
  const std::string content = readHostFile(queueFile()).value_or("");
  std::vector<QueuedLine> lines;
  for (std::size_t place = 0, end; (end = content.find('\n', place)) != std::string::npos;
       place = end + 1) {
    if (content[place] != strike) lines.push_back({place, content.substr(place, end - place)});
  }
  return lines;
}

bool strikeOut(const QueuedLine& line) {
  const Descriptor file(::open(queueFile().c_str(), O_WRONLY | O_CLOEXEC));
  return file && ::pwrite(file.number(), &strike, 1, static_cast<off_t>(line.place)) == 1;
}

class Queue : public RenameList {
 public:
  Queue() { size = queuedLines().size(); }
  std::optional<Rename> first() override {
    const std::vector<QueuedLine> lines = queuedLines();
    if (lines.empty()) return {};
    const std::string& text = lines[0].text;
    const std::size_t middle = text.find('|');
    if (middle == std::string::npos) return {};
    return Rename{text.substr(0, middle), text.substr(middle + 1)};
  }
  bool removeFirst() override {
    const HostLock lock(queueLock());
    const std::vector<QueuedLine> lines = queuedLines();
    if (lines.size() > 1) return strikeOut(lines[0]);
    return ::unlink(queueFile().c_str()) == 0 || errno == ENOENT;
  }
};

// What Windows 95, 98 and ME work through: "target=source", where the target NUL deletes.
class WinInit : public RenameList {
 public:
  WinInit() : host_(hostPath(std::string(windowsFolder) + "\\wininit.ini")) {
    if (host_.empty()) return;
    const auto content = readHostFile(host_);
    if (!content) return;
    const std::string done = hostPath(std::string(windowsFolder) + "\\wininit.bak");
    if (!done.empty()) replaceHostFile(done, *content, 0644);
    size = lines().size();
  }
  ~WinInit() override {
    if (!host_.empty() && lines().empty()) unlink(host_.c_str());
  }
  std::optional<Rename> first() override {
    const std::vector<std::string> all = lines();
    const std::size_t sign = all.empty() ? std::string::npos : all[0].find('=');
    if (sign == std::string::npos || all[0][0] == ';') return {};
    const std::string target = all[0].substr(0, sign);
    return Rename{all[0].substr(sign + 1), equalIgnoringCase(target, "NUL") ? "" : target};
  }
  bool removeFirst() override {
    IniText text(readHostFile(host_).value_or(""));
    std::vector<std::string> rest = text.lines(section);
    if (rest.empty()) return true;
    rest.erase(rest.begin());
    text.setLines(section, rest);
    return replaceHostFile(host_, text.content(), 0644);
  }

 private:
  static constexpr char section[] = "Rename";
  std::vector<std::string> lines() const {
    return IniText(readHostFile(host_).value_or("")).lines(section);
  }

  const std::string host_;
};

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
  std::string content;
  for (const QueuedLine& line : queuedLines()) content += line.text + "\n";
  if (readHostFileToChange(queueFile()) &&
      replaceHostFile(queueFile(), content + source + "|" + target + "\n", 0600))
    return true;
  SetLastError(errorFromErrno(errno));
  return false;
}

void withdrawDeletion(const std::string& path) {
  const auto file = fullPath(path.c_str());
  if (!file || !std::filesystem::exists(queueFile())) return;
  const HostLock lock(queueLock());
  for (const QueuedLine& line : queuedLines())
    if (equalIgnoringCase(line.text, file->text() + "|")) strikeOut(line);
}

int runPendingRenames() {
  const HostLock oneAtATime(sessionFile("run/renaming.lock"));
  int failed = 0;
  const auto workThrough = [&failed](RenameList&& list) {
    for (std::size_t left = list.size; left > 0; --left) {
      const auto rename = list.first();
      const bool isDone = !rename || perform(*rename);
      const bool isRefusedForNow = !isDone && GetLastError() == ERROR_DISK_FULL;
      if (!isDone) ++failed;
      if (!isRefusedForNow && list.removeFirst()) continue;
      failed += static_cast<int>(left - 1);
      return;
    }
  };
  workThrough(Queue());
  if (isWindows9x()) workThrough(WinInit());
  return failed;
}

}  // namespace platform
