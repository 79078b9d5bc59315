/*
 * Builds Win32 attributes and times from a host file's stat data and changes them again. What the
 * host can't express lies in a small Extras record kept as a note of the file, with defaults
 * standing in when no usable note exists. Reading merges both sources into FileFacts; changing
 * writes the note first and only then touches the host's mode or times, so an error from the note
 * leaves those alone. passPlace instead carries owner, access list and permission bits from one
 * host file to another.
 */
#include "platform/kernel/files/file_attributes.h"

#include <fcntl.h>
#include <sys/xattr.h>

#include <cerrno>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/file_notes.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/origin.h"

namespace platform {
namespace {

constexpr const char* attributeName = "user.quorvanta";
constexpr DWORD keptAttributes =
    FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM | FILE_ATTRIBUTE_ARCHIVE;
constexpr std::int64_t ticksPerSecond = 10'000'000;
constexpr std::int64_t secondsFrom1601To1970 = 11'644'473'600;

#pragma pack(push, 1)
// Stored byte for byte, so this layout is the format of the note. Without packing, padding would
// make it 16 bytes, and notes of 12 bytes would fail the size check in extrasOf.
struct Extras {
  DWORD attributes;       // hidden, system, archive; a folder's read-only
  std::uint64_t created;  // 0: as the host says
};
#pragma pack(pop)
static_assert(sizeof(Extras) == 12);

// The result starts zeroed: when statx fails, stx_mask lacks STATX_BTIME and factsOf falls back to
// the time of writing.
struct statx birthOf(const std::string& host) {
  struct statx status {};
  statx(AT_FDCWD, host.c_str(), 0, STATX_BTIME | STATX_INO, &status);
  return status;
}

// A regular file "/home/x/.profile" gets archive and hidden, a folder "/home/x/data" gets neither.
Extras defaultExtras(const std::string& host, const struct stat& status) {
  const bool dotted = host[host.rfind('/') + 1] == '.';
  return {
      (S_ISDIR(status.st_mode) ? 0 : FILE_ATTRIBUTE_ARCHIVE) | (dotted ? FILE_ATTRIBUTE_HIDDEN : 0),
      0};
}

// A note of any other size counts as none. The bytes are copied out because a string's data
// needn't be aligned for Extras.
Extras extrasOf(const std::string& host, const struct stat& status) {
  const auto kept = noteOf(host, attributeName);
  if (!kept || kept->size() != sizeof(Extras)) return defaultExtras(host, status);
  Extras extras;
  std::memcpy(&extras, kept->data(), sizeof extras);
  return extras;
}

// Compares with what a reader would get now, defaults included, so a file gets no note as long as
// its extras equal the defaults. Comparing raw memory works because the packed struct has no
// padding.
DWORD keepExtras(const std::string& host, const struct stat& status, const Extras& extras) {
  const Extras old = extrasOf(host, status);
  if (std::memcmp(&old, &extras, sizeof extras) == 0) return ERROR_SUCCESS;
  return keepNote(host, attributeName,
                  std::string(reinterpret_cast<const char*>(&extras), sizeof extras));
}

}  // namespace

// Second 0 of 1970 becomes 116444736000000000 ticks of 100 ns; 250 ns more add 2 ticks, and the
// remaining 50 ns are lost.
FILETIME fileTimeOf(const timespec& time) {
  const std::uint64_t ticks = static_cast<std::uint64_t>(
      (time.tv_sec + secondsFrom1601To1970) * ticksPerSecond + time.tv_nsec / 100);
  return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
}

// 15,000,000 ticks are one second after the start of 1601 and 500,000,000 ns. The nanoseconds stay
// positive for times before 1970, too, since the remainder is taken before the epoch is shifted.
timespec timeOf(const FILETIME& time) {
  const std::int64_t ticks =
      static_cast<std::int64_t>(std::uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime);
  return {ticks / ticksPerSecond - secondsFrom1601To1970, ticks % ticksPerSecond * 100};
}

FileFacts factsOf(const std::string& host, const struct stat& status) {
  const Extras extras = extrasOf(host, status);
  const bool folder = S_ISDIR(status.st_mode);
  FileFacts facts;
  facts.attributes = extras.attributes | (folder ? FILE_ATTRIBUTE_DIRECTORY : 0) |
                     (isReadOnlyFile(status) ? FILE_ATTRIBUTE_READONLY : 0);
  // FILE_ATTRIBUTE_NORMAL is valid only alone, so it appears just when nothing else is set.
  if (facts.attributes == 0) facts.attributes = FILE_ATTRIBUTE_NORMAL;
  facts.accessed = fileTimeOf(status.st_atim);
  facts.written = fileTimeOf(status.st_mtim);
  facts.size = folder ? 0 : static_cast<std::uint64_t>(status.st_size);
  // A creation time that was set wins over the host's time of birth, which statx can't tell on
  // some file systems.
  if (extras.created) {
    facts.created = {static_cast<DWORD>(extras.created), static_cast<DWORD>(extras.created >> 32)};
    return facts;
  }
  const struct statx birth = birthOf(host);
  const bool known = birth.stx_mask & STATX_BTIME;
  facts.created =
      known ? fileTimeOf({birth.stx_btime.tv_sec, birth.stx_btime.tv_nsec}) : facts.written;
  return facts;
}

DWORD changeAttributes(const std::string& host, DWORD attributes) {
  struct stat status;
  if (stat(host.c_str(), &status) != 0) return errorFromErrno(errno);
  const bool folder = S_ISDIR(status.st_mode);
  Extras extras = extrasOf(host, status);
  // Nobody may be locked out of a folder: its read-only is a mark and no more.
  extras.attributes = attributes & (keptAttributes | (folder ? FILE_ATTRIBUTE_READONLY : 0));
  if (const DWORD error = keepExtras(host, status, extras)) return error;
  if (folder) return ERROR_SUCCESS;
  const mode_t mode = status.st_mode & 07777;
  // Read-only takes away all write bits, and clearing it gives back only the owner's: 0664 becomes
  // 0444, then 0644.
  const mode_t wanted = attributes & FILE_ATTRIBUTE_READONLY ? mode & ~0222u : mode | S_IWUSR;
  return wanted == mode || chmod(host.c_str(), wanted) == 0 ? ERROR_SUCCESS : errorFromErrno(errno);
}

void passPlace(const std::string& fromHost, const std::string& toHost) {
  constexpr char accessList[] = "system.posix_acl_access";
  constexpr mode_t rights = 0777, group = 0070, others = 0007, toRead = 0444, toWrite = 0222,
                   toRun = 0111;
  struct stat old, now;
  if (stat(fromHost.c_str(), &old) != 0 || !S_ISREG(old.st_mode) || stat(toHost.c_str(), &now) != 0)
    return;
  char list[4096];
  const ssize_t size = getxattr(fromHost.c_str(), accessList, list, sizeof list);
  if (size > 0) setxattr(toHost.c_str(), accessList, list, static_cast<std::size_t>(size), 0);
  // Tries owner and group together, then the group alone, which an ordinary user may set if he
  // belongs to it. Either is enough for the old group bits to keep their meaning.
  const bool isTheirs = (old.st_uid == now.st_uid && old.st_gid == now.st_gid) ||
                        chown(toHost.c_str(), old.st_uid, old.st_gid) == 0 ||
                        chown(toHost.c_str(), now.st_uid, old.st_gid) == 0;
  mode_t mode = old.st_mode & rights;
  // With a foreign group, its members get no more than others had: 0640 becomes 0600 and 0664
  // becomes 0644.
  if (!isTheirs) mode = (mode & ~group) | (mode & others) << 3;  // they would be another group's
  // If the new file may be run, whoever may read it may run it: 0644 becomes 0755. The next two
  // steps only take rights away, so they must follow.
  if (now.st_mode & S_IXUSR) mode |= (mode & toRead) >> 2;
  if (isFromOutside(toHost)) mode &= ~toRun;
  if (isReadOnlyFile(now)) mode &= ~toWrite;
  // Comes last because setting the access list changes permission bits as well.
  chmod(toHost.c_str(), mode);
}

// The creation time goes into the note, the others to the host. A creation time of 0 is stored as
// "not set", so factsOf reports the host's again.
DWORD changeTimes(const std::string& host, const FILETIME* created, const FILETIME* accessed,
                  const FILETIME* written) {
  struct stat status;
  if (stat(host.c_str(), &status) != 0) return errorFromErrno(errno);
  if (created) {
    Extras extras = extrasOf(host, status);
    extras.created = std::uint64_t{created->dwHighDateTime} << 32 | created->dwLowDateTime;
    if (const DWORD error = keepExtras(host, status, extras)) return error;
  }
  if (!accessed && !written) return ERROR_SUCCESS;
  const timespec unchanged{0, UTIME_OMIT};
  const timespec times[] = {accessed ? timeOf(*accessed) : unchanged,
                            written ? timeOf(*written) : unchanged};
  return utimensat(AT_FDCWD, host.c_str(), times, 0) == 0 ? ERROR_SUCCESS : errorFromErrno(errno);
}

}  // namespace platform
