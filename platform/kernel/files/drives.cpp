/*
 * Builds the table of the desktop's drives from its settings and counts the room on drives with a
 * set limit. readTable begins with the standard drives C and H, lets a section of the settings
 * replace or remove either, and adds further letters. driveTable keeps the result until it gets
 * another settings object, so defineDrive and removeDrive take effect through the settings they
 * write. Room is counted outside the table, in shared memory indexed by letter, where claimSpace,
 * releaseSpace and freeSpace work on it atomically.
 */
#include "platform/kernel/files/drives.h"

#include <fcntl.h>
#include <pwd.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/statvfs.h>

#include <charconv>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/person_folders.h"
#include "platform/kernel/files/shared_memory.h"
#include "platform/kernel/files/standard_folders.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/settings.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

std::string withoutLinks(const std::string& folder) {
  // realpath allocates its result with malloc, hence the deleter. A folder that it can't resolve,
  // such as a missing one, stays as given.
  const std::unique_ptr<char, void (*)(void*)> real(realpath(folder.c_str(), nullptr), free);
  return real ? real.get() : folder;
}

std::string homeFolder() {
  const char* home = getenv("HOME");
  // A relative HOME would depend on the current folder, so it is passed over for the user
  // database.
  if (home && *home == '/') return home;
  const passwd* user = getpwuid(geteuid());
  return user && user->pw_dir ? user->pw_dir : "/";
}

std::string sectionOf(char letter) { return std::string("Drive ") + letter; }

std::string ownFolder(char letter) {
  return sessionFile(std::string("drives/") + lowerCase(letter));
}

template <class Number>
Number numberIn(const IniText& settings, const std::string& section, const char* key,
                Number fallback) {
  const std::string text = settings.value(section, key).value_or("");
  Number number = fallback;
  // from_chars leaves the number alone when the text is empty, doesn't start with digits or is out
  // of range, which is how the fallback survives. "12x" is read as 12.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

Drive driveIn(const IniText& settings, char letter) {
  const std::string section = sectionOf(letter);
  Drive drive;
  drive.letter = letter;
  drive.type = numberIn(settings, section, "Type", drive.type);
  drive.hostFolder = withoutLinks(settings.value(section, "Folder").value_or(ownFolder(letter)));
  drive.totalBytes = numberIn(settings, section, "Total", drive.totalBytes);
  drive.freeBytes = numberIn(settings, section, "Free", drive.freeBytes);
  drive.label = settings.value(section, "Label").value_or("");
  drive.serialNumber = numberIn(settings, section, "Serial", drive.serialNumber);
  drive.fileSystem = settings.value(section, "FileSystem").value_or(drive.fileSystem);
  drive.ready = numberIn(settings, section, "Ready", 1) != 0;
  drive.writeProtected = numberIn(settings, section, "WriteProtected", 0) != 0;
  return drive;
}

std::vector<Drive> standardDrives() {
  Drive system;
  system.letter = 'C';
  system.hostFolder = withoutLinks(ownFolder('C'));
  system.serialNumber = 0x50001DEA;
  Drive home;
  home.letter = 'H';
  home.hostFolder = withoutLinks(homeFolder());
  home.label = "Home";
  home.serialNumber = 0x50001DEB;
  return {system, home};
}

std::shared_ptr<const DriveTable> readTable(const IniText& settings) {
  auto table = std::make_shared<DriveTable>();
  // A section of the same letter takes the standard drive's place entirely. With "Removed" in it,
  // this loop skips the drive and so does the next one, which leaves the letter free.
  for (const Drive& drive : standardDrives())
    if (!settings.hasSection(sectionOf(drive.letter))) table->drives.push_back(drive);
  for (char letter = 'A'; letter <= 'Z'; ++letter) {
    const std::string section = sectionOf(letter);
    if (settings.hasSection(section) && !settings.value(section, "Removed"))
      table->drives.push_back(driveIn(settings, letter));
  }
  std::sort(table->drives.begin(), table->drives.end(),
            [](const Drive& a, const Drive& b) { return a.letter < b.letter; });
  table->shown = personFolders(ownFolder('C'));
  for (const std::string& path : settings.keys("Folders"))
    table->shown.push_back({path, withoutLinks(settings.value("Folders", path).value_or(""))});
  return table;
}

// Free bytes of each drive with a limit, in memory that all programs of the desktop share.
std::int64_t* sharedSpace() {
  // Mapped once per process: 26 counters of 8 bytes, one for each letter.
  static std::int64_t* const counters =
      static_cast<std::int64_t*>(mapShared(sessionFile("run/space"), 26 * sizeof(std::int64_t)));
  return counters;
}

std::optional<std::atomic_ref<std::int64_t>> counterOf(const Drive& drive) {
  // Without a total there is no limit and no counter. A failed mapping has the same effect: claims
  // pass and freeSpace asks the host.
  std::int64_t* counters = drive.totalBytes ? sharedSpace() : nullptr;
  if (!counters) return {};
  // The letter must be a capital from A to Z, or the index leaves the 26 counters.
  return std::atomic_ref(counters[drive.letter - 'A']);
}

}  // namespace

// Takes small letters too. The pointer is good only as long as the table is.
const Drive* DriveTable::find(char letter) const {
  for (const Drive& drive : drives)
    if (drive.letter == upperCase(letter)) return &drive;
  return nullptr;
}

std::shared_ptr<const DriveTable> driveTable() {
  struct Cache {
    std::mutex lock;
    std::shared_ptr<const IniText> settings;
    std::shared_ptr<const DriveTable> table;
  };
  // Never destroyed, so calls made while the program exits still find it.
  static Cache& cache = *new Cache;
  const auto settings = desktopSettings();
  std::lock_guard guard(cache.lock);
  // Comparing pointers is enough because the cache holds on to the old settings: their address
  // can't be reused for new ones. Callers who still have an older table keep it alive through
  // their own pointer.
  if (cache.settings != settings) {
    // Runs with the lock held, as readTable does; neither may lead back into driveTable, which
    // would wait for itself.
    if (!cache.settings) makeStandardFolders(ownFolder('C'));
    cache.table = readTable(*settings);
    cache.settings = settings;
  }
  return cache.table;
}

std::vector<Drive> drives() { return driveTable()->drives; }

bool defineDrive(const Drive& drive) {
  const char letter = upperCase(drive.letter);
  if (letter < 'A' || letter > 'Z' || (!drive.hostFolder.empty() && drive.hostFolder[0] != '/')) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return false;
  }
  if (drive.hostFolder.empty()) mkdir(ownFolder(letter).c_str(), 0700);
  const std::string section = sectionOf(letter);
  const std::string folder = drive.hostFolder.empty() ? ownFolder(letter) : drive.hostFolder;
  Drive limited = drive;
  // The counter is found by this capital letter; a small 'c' would give index 34.
  limited.letter = letter;
  // Set before the settings change, so that a program which sees the new limit finds its counter
  // filled.
  if (const auto counter = counterOf(limited))
    counter->store(static_cast<std::int64_t>(drive.freeBytes));
  return changeDesktopSettings([&](IniText& settings) {
    // Clears keys that aren't written below, above all a "Removed" from an earlier removeDrive.
    settings.removeSection(section);
    settings.setValue(section, "Type", std::to_string(drive.type));
    settings.setValue(section, "Folder", folder);
    settings.setValue(section, "Total", std::to_string(drive.totalBytes));
    settings.setValue(section, "Free", std::to_string(drive.freeBytes));
    settings.setValue(section, "Label", drive.label);
    settings.setValue(section, "Serial", std::to_string(drive.serialNumber));
    settings.setValue(section, "FileSystem", drive.fileSystem);
    settings.setValue(section, "Ready", drive.ready ? "1" : "0");
    settings.setValue(section, "WriteProtected", drive.writeProtected ? "1" : "0");
  });
}

bool removeDrive(char letter) {
  // The section has to stay with this mark: without a section, C and H would come back as standard
  // drives.
  return changeDesktopSettings(
      [&](IniText& settings) { settings.setLines(sectionOf(upperCase(letter)), {"Removed=1"}); });
}

bool claimSpace(const Drive& drive, std::int64_t bytes) {
  const auto counter = counterOf(drive);
  if (!counter || bytes <= 0) return true;
  std::int64_t left = counter->load();
  // A failed exchange loads the current value into left, and the loop checks again. With 1000
  // bytes left and two claims of 600, one leaves 400, and the other then sees 400 and fails with
  // ERROR_DISK_FULL.
  while (left >= bytes)
    if (counter->compare_exchange_weak(left, left - bytes)) return true;
  SetLastError(ERROR_DISK_FULL);
  return false;
}

void releaseSpace(const Drive& drive, std::int64_t bytes) {
  // Nothing holds the sum at the drive's total, so callers must give back no more than they
  // claimed.
  if (const auto counter = counterOf(drive)) counter->fetch_add(bytes);
}

std::int64_t freeSpace(const Drive& drive) {
  if (const auto counter = counterOf(drive)) return counter->load();
  struct statvfs disk {};
  if (statvfs(drive.hostFolder.c_str(), &disk) != 0) return 0;
  // f_bavail leaves out the blocks that the host reserves for its administrator.
  return static_cast<std::int64_t>(disk.f_bavail * disk.f_frsize);
}

}  // namespace platform
