/*
 * Keeps one parsed copy of the shared settings per process and hands it out read-only. A reader
 * compares the file's state with the one seen at the last load and parses again only after a
 * difference. A writer holds a lock file while it reads, changes and replaces the file, then drops
 * the cached copy so that the next reader loads anew.
 */
#include "platform/kernel/settings.h"

#include <sys/stat.h>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

struct Cache {
  std::mutex lock;
  std::shared_ptr<const IniText> settings;
  struct stat seen {};

  static Cache& instance() {
    // Never freed, so it stays usable while static objects are destroyed at exit.
    static Cache& cache = *new Cache;
    return cache;
  }
};

const std::string& settingsFile() {
  static const std::string& file = *new std::string(sessionFile("settings.ini"));
  return file;
}

// A changed file is a new one: it is only ever replaced.
bool isSameFile(const struct stat& first, const struct stat& second) {
  return first.st_ino == second.st_ino && first.st_mtim.tv_sec == second.st_mtim.tv_sec &&
         first.st_mtim.tv_nsec == second.st_mtim.tv_nsec && first.st_size == second.st_size;
}

}  // namespace

std::shared_ptr<const IniText> desktopSettings() {
  Cache& cache = Cache::instance();
  std::lock_guard guard(cache.lock);
  struct stat now {};
  // A file that can't be examined counts as all zeros: a missing one is parsed once as empty text
  // and kept until it appears.
  if (stat(settingsFile().c_str(), &now) != 0) now = {};
  if (!cache.settings || !isSameFile(now, cache.seen)) {
    cache.settings = std::make_shared<IniText>(readHostFile(settingsFile()).value_or(""));
    // Taken before the read: if the file is replaced in between, the next call sees a difference
    // and loads again.
    cache.seen = now;
  }
  return cache.settings;
}

bool changeDesktopSettings(const std::function<void(IniText&)>& change) {
  const HostLock lock(sessionFile("run/settings.lock"));
  // Read under the lock and not from the cache, so that another program's latest change isn't
  // lost. Without content nothing is replaced.
  const auto content = readHostFileToChange(settingsFile());
  if (!content) return false;
  IniText settings(*content);
  change(settings);
  const bool done = replaceHostFile(settingsFile(), settings.content(), 0600);
  Cache& cache = Cache::instance();
  std::lock_guard guard(cache.lock);
  // Callers that still hold the old object keep it alive through their own pointer.
  cache.settings = nullptr;
  return done;
}

std::string desktopSetting(const std::string& name) {
  return desktopSettings()->value("Desktop", name).value_or("");
}

void setDesktopSetting(const std::string& name, const std::string& value) {
  changeDesktopSettings([&](IniText& settings) {
    if (value.empty()) {
      settings.removeKey("Desktop", name);
    } else {
      settings.setValue("Desktop", name, value);
    }
  });
}

}  // namespace platform
