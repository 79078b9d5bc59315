// Drives, the system's folders, and temporary files.
#include <fcntl.h>
#include <sys/random.h>
#include <sys/statvfs.h>

#include <cerrno>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/files/standard_folders.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

// The drive that a root path names; null: the current one.
const Drive* findDrive(LPCSTR root, const DriveTable& table) {
  // Three characters hold a root such as "C:\"; what follows in a longer path is not looked at.
  // The drive returned lies inside the table, so the caller has to hold the table for as long as
  // it uses the pointer.
  const auto path = fullPath(root ? std::string_view(root, strnlen(root, 3)) : "\\");
  const Drive* drive = path ? table.find(path->drive) : nullptr;
  if (path && !drive) SetLastError(ERROR_PATH_NOT_FOUND);
  return drive;
}

const Drive* findReadyDrive(LPCSTR root, const DriveTable& table) {
  const Drive* drive = findDrive(root, table);
  if (!drive || drive->ready) return drive;
  SetLastError(ERROR_NOT_READY);
  return nullptr;
}

std::uint64_t totalSpace(const Drive& drive) {
  if (drive.totalBytes) return drive.totalBytes;
  // Cleared first, so that a failing statvfs leaves a total of 0.
  struct statvfs disk {};
  statvfs(drive.hostFolder.c_str(), &disk);
  return std::uint64_t{disk.f_blocks} * disk.f_frsize;
}

std::uint64_t spaceLeft(const Drive& drive) {
  return drive.writeProtected
             ? 0
             : static_cast<std::uint64_t>(std::max<std::int64_t>(0, freeSpace(drive)));
}

std::string temporaryName(const std::string& prefix, UINT number) {
  char digits[16];
  // The number isn't padded: 0x1A gives "1A.TMP". Even 8 hex digits with ending and terminator
  // take only 13 of the 16 characters.
  std::snprintf(digits, sizeof digits, "%X.TMP", number);
  return prefix + digits;
}

// An unused name in the folder, made as an empty file. 0: there is none.
UINT makeTemporaryFile(const Place& folder, const std::string& prefix, std::string& name) {
  const DWORD error = folder.drive->writeProtected ? ERROR_WRITE_PROTECT : checkName(prefix);
  if (error != ERROR_SUCCESS) {
    SetLastError(error);
    return 0;
  }
  WORD start = 0;
  if (getrandom(&start, sizeof start, 0) != sizeof start) start = static_cast<WORD>(getpid());
  // Tries each 16-bit number once from a random start and wraps around: from 0xFFFE come 0xFFFF,
  // then 0, then 1. Zero is passed over because it is the result for failure.
  for (UINT attempt = 0; attempt <= 0xFFFF; ++attempt) {
    const WORD number = static_cast<WORD>(start + attempt);
    if (number == 0) continue;
    name = temporaryName(prefix, number);
    const std::string host = folder.host + "/" + name;
    if (const Descriptor file(open(host.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        file)
      return number;
    // Only a taken name is worth another try; a missing right or a full disk would fail for the
    // other numbers as well.
    if (errno != EEXIST) {
      SetLastError(errorFromErrno(errno));
      return 0;
    }
  }
  SetLastError(ERROR_FILE_EXISTS);
  return 0;
}

std::atomic<UINT> errorMode = 0;

}  // namespace
}  // namespace platform

using namespace platform;

DWORD GetLogicalDrives() {
  DWORD bits = 0;
  // Bit 0 stands for A, so drives C and H give 0x04 | 0x80 = 0x84.
  for (const Drive& drive : driveTable()->drives) bits |= 1u << (drive.letter - 'A');
  return bits;
}

DWORD GetLogicalDriveStrings(DWORD size, LPSTR buffer) {
  // Each root keeps a terminator of its own within the text: C and H make 8 characters.
  std::string roots;
  for (const Drive& drive : driveTable()->drives)
    roots += std::string(1, drive.letter) + ":\\" + '\0';
  return deliverText(roots, buffer, size);
}

UINT GetDriveType(LPCSTR root) {
  if (root && std::strlen(root) > 3) return DRIVE_NO_ROOT_DIR;
  const auto table = driveTable();
  // Doesn't ask whether the drive is ready, so one without a medium still has its type.
  const Drive* drive = findDrive(root, *table);
  return drive ? drive->type : DRIVE_NO_ROOT_DIR;
}

BOOL GetVolumeInformation(LPCSTR root, LPSTR label, DWORD labelSize, LPDWORD serialNumber,
                          LPDWORD longestName, LPDWORD flags, LPSTR fileSystem,
                          DWORD fileSystemSize) {
  const auto table = driveTable();
  const Drive* drive = findReadyDrive(root, *table);
  if (!drive) return FALSE;
  // Both buffers are checked before anything is written, so a failure leaves all of the caller's
  // variables as they were. An equal size is too small because of the terminator.
  if ((label && labelSize <= drive->label.size()) ||
      (fileSystem && fileSystemSize <= drive->fileSystem.size())) {
    SetLastError(ERROR_MORE_DATA);
    return FALSE;
  }
  if (label) std::strcpy(label, drive->label.c_str());
  if (fileSystem) std::strcpy(fileSystem, drive->fileSystem.c_str());
  if (serialNumber) *serialNumber = drive->serialNumber;
  if (longestName) *longestName = 255;
  constexpr DWORD caseIsPreserved = 2;
  if (flags) *flags = caseIsPreserved;
  return TRUE;
}

BOOL GetDiskFreeSpaceEx(LPCSTR folder, PULARGE_INTEGER freeToCaller, PULARGE_INTEGER total,
                        PULARGE_INTEGER totalFree) {
  const auto table = driveTable();
  const Drive* drive = findReadyDrive(folder, *table);
  if (!drive) return FALSE;
  // Read once, so that both results agree even while other programs write.
  const std::uint64_t left = spaceLeft(*drive);
  if (freeToCaller) freeToCaller->QuadPart = left;
  if (total) total->QuadPart = totalSpace(*drive);
  if (totalFree) totalFree->QuadPart = left;
  return TRUE;
}

BOOL GetDiskFreeSpace(LPCSTR root, LPDWORD sectorsPerCluster, LPDWORD bytesPerSector,
                      LPDWORD freeClusters, LPDWORD clusters) {
  const auto table = driveTable();
  const Drive* drive = findReadyDrive(root, *table);
  if (!drive) return FALSE;
  // Small disks are counted by the sector, so that a set size comes back exactly; callers multiply
  // in 32 bits each, so a large one must not pass them.
  constexpr DWORD sector = 512;
  // Below 2 GB a cluster is one sector: 1474560 bytes come back as 2880 clusters of 512. From 2 GB
  // on it has 8 sectors, so 2147483648 bytes are 524288 clusters of 4096.
  const DWORD sectors = totalSpace(*drive) < 0x80000000 ? 1 : 8;
  const auto inClusters = [&](std::uint64_t bytes) {
    // Rounds down to whole clusters and stops at the largest DWORD instead of wrapping to a small
    // count.
    return static_cast<DWORD>(std::min<std::uint64_t>(bytes / (sectors * sector), 0xFFFFFFFF));
  };
  if (sectorsPerCluster) *sectorsPerCluster = sectors;
  if (bytesPerSector) *bytesPerSector = sector;
  if (freeClusters) *freeClusters = inClusters(spaceLeft(*drive));
  if (clusters) *clusters = inClusters(totalSpace(*drive));
  return TRUE;
}

// The exchange gives back the previous mode in the same step, so no other thread's change gets
// lost in between.
UINT SetErrorMode(UINT mode) { return errorMode.exchange(mode); }

UINT GetWindowsDirectory(LPSTR buffer, UINT size) {
  return deliverText(windowsFolder, buffer, size);
}

UINT GetSystemDirectory(LPSTR buffer, UINT size) {
  return deliverText(std::string(windowsFolder) + (isWindows9x() ? "\\System" : "\\System32"),
                     buffer, size);
}

DWORD GetTempPath(DWORD size, LPSTR buffer) {
  char chosen[MAX_PATH];
  const DWORD length = GetEnvironmentVariable("TMP", chosen, sizeof chosen);
  // A length of 0 means that TMP is unset or empty; one that reaches the buffer's size means that
  // the value didn't fit. Both fall back to the standard folder.
  std::string folder = length && length < sizeof chosen ? chosen : temporaryFolder;
  if (!folder.ends_with('\\')) folder += '\\';
  return deliverText(folder, buffer, size);
}

UINT GetTempFileName(LPCSTR folder, LPCSTR prefix, UINT number, LPSTR buffer) {
  const auto full = folder ? fullPath(folder) : std::nullopt;
  const auto place = full ? findPlace(*full) : std::nullopt;
  if (!place || !place->isFolder()) {
    SetLastError(ERROR_DIRECTORY);
    return 0;
  }
  const std::string start = std::string(cutToSize(prefix ? prefix : "", 3));
  // Built from the folder as the caller wrote it, not from its full path, so a relative folder
  // gives a relative name.
  std::string path = folder;
  if (!path.ends_with('\\') && !path.ends_with('/')) path += '\\';
  // Measured with the longest number before any file is made. The buffer's size isn't passed in,
  // so the caller must provide MAX_PATH characters.
  if (path.size() + temporaryName(start, 0xFFFF).size() >= MAX_PATH) {
    SetLastError(ERROR_FILENAME_EXCED_RANGE);
    return 0;
  }
  // Only the low 16 bits count, so 0x10000 acts like 0 and has a new file made. Another number
  // just yields a name, without making a file or looking for one: prefix "set" and 0x1A in
  // "C:\TEMP" give "C:\TEMP\set1A.TMP".
  number &= 0xFFFF;
  std::string name = temporaryName(start, number);
  if (!number) number = makeTemporaryFile(*place, start, name);
  if (number) std::strcpy(buffer, (path + name).c_str());
  return number;
}
