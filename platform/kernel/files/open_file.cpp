/*
 * Carries the Windows calls on file handles over to descriptors of the host. CreateFile leads to
 * OpenFile::open, which checks the request and repeats openOnce while other programs interfere.
 * openOnce finds the place, opens the host's file, claims its use and lets begin empty it and set
 * its attributes. The calls on an open handle go through onFile, which turns a returned error code
 * into the last error. Space on a drive is claimed before a file grows and given back when it
 * shrinks, is deleted on close or couldn't be written.
 */
#include "platform/kernel/files/open_file.h"

#include <fcntl.h>

#include <cerrno>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/letters.h"

namespace platform {
namespace {

// The nullptr_t result turns into an empty shared_ptr, so a caller can set the error and return in
// one statement.
std::nullptr_t fail(DWORD code) {
  SetLastError(code);
  return nullptr;
}

bool wants(const OpenFile::Options& options, DWORD access) { return options.access & access; }

// Who neither reads nor writes, but only asks about the file, disturbs nobody.
unsigned useOf(const OpenFile::Options& options) {
  // The share mode is dropped here too, so such an opener denies nothing to others. Deleting on
  // close still counts as a use, even with access 0.
  if (options.access == 0 && !(options.flagsAndAttributes & FILE_FLAG_DELETE_ON_CLOSE)) return 0;
  return (wants(options, GENERIC_READ) ? UseRead : 0u) |
         (wants(options, GENERIC_WRITE) ? UseWrite : 0u) |
         (options.flagsAndAttributes & FILE_FLAG_DELETE_ON_CLOSE ? UseDelete : 0u) |
         denialsOf(options.shareMode);
}

// The order decides which error is told: CREATE_NEW fails on whatever exists, folders are settled
// before any question of writing, and write protection of the drive comes before the read-only
// attribute.
DWORD checkExisting(const Place& place, const OpenFile::Options& options) {
  const bool writes = wants(options, GENERIC_WRITE) || options.disposition == CREATE_ALWAYS ||
                      options.disposition == TRUNCATE_EXISTING;
  if (options.disposition == CREATE_NEW) return ERROR_FILE_EXISTS;
  if (place.isFolder())
    return options.flagsAndAttributes & FILE_FLAG_BACKUP_SEMANTICS ? ERROR_SUCCESS
                                                                   : ERROR_ACCESS_DENIED;
  if (!place.isFile()) return ERROR_ACCESS_DENIED;  // sockets and pipes of the host
  if (writes && place.drive->writeProtected) return ERROR_WRITE_PROTECT;
  return writes && isReadOnlyFile(place.status) ? ERROR_ACCESS_DENIED : ERROR_SUCCESS;
}

// Compares inode and device of the open file with those of what bears the name now. lstat doesn't
// follow links, so a link put in its place counts as another file.
bool isStillThere(int descriptor, const std::string& host) {
  struct stat opened;
  struct stat named;
  return fstat(descriptor, &opened) == 0 && lstat(host.c_str(), &named) == 0 &&
         opened.st_ino == named.st_ino && opened.st_dev == named.st_dev;
}

}  // namespace

// Holding table_ keeps the drive table alive for as long as drive_ is used.
OpenFile::OpenFile(UsedFile file, const Place& place, const Options& options)
    : file_(std::move(file)),
      table_(place.table),
      drive_(place.drive),
      host_(place.host),
      access_(options.access),
      deleteOnClose_(options.flagsAndAttributes & FILE_FLAG_DELETE_ON_CLOSE) {}

OpenFile::~OpenFile() {
  struct stat status;
  if (!deleteOnClose_ || fstat(file_.number(), &status) != 0) return;
  // Another file may bear the name by now, and that one must stay. Space is given back only if
  // unlink succeeded.
  if (isStillThere(file_.number(), host_) && unlink(host_.c_str()) == 0 && drive_)
    releaseSpace(*drive_, status.st_size);
}

std::shared_ptr<OpenFile> OpenFile::openDevice(const Options& options) {
  // The descriptor can read and write whatever was asked for; access_ still holds read and put to
  // the rights requested.
  UsedFile file(::open("/dev/null", O_RDWR | O_CLOEXEC));
  if (!file) return fail(ERROR_FILE_NOT_FOUND);
  Options plain = options;
  plain.flagsAndAttributes = 0;
  return std::shared_ptr<OpenFile>(new OpenFile(std::move(file), Place{}, plain));
}

// The draft has its own host path but the drive of its target, so bytes written to it count
// against that drive. Unlike openOnce, this claims no use.
std::shared_ptr<OpenFile> OpenFile::openDraftFor(const Place& target) {
  Place place = target;
  place.host = hostDraftOf(target.host);
  UsedFile file(::open(place.host.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  if (!file) return fail(errorFromErrno(errno));
  Options options;
  options.access = GENERIC_READ | GENERIC_WRITE;
  return std::shared_ptr<OpenFile>(new OpenFile(std::move(file), place, options));
}

std::shared_ptr<OpenFile> OpenFile::open(LPCSTR name, const Options& asked) {
  Options options = asked;
  // Later checks look at the read and write bits alone.
  if (options.access & GENERIC_ALL) options.access |= GENERIC_READ | GENERIC_WRITE;
  if (!name || options.disposition < CREATE_NEW || options.disposition > TRUNCATE_EXISTING ||
      (options.disposition == TRUNCATE_EXISTING && !wants(options, GENERIC_WRITE)))
    return fail(ERROR_INVALID_PARAMETER);
  const auto full = fullPath(name);
  // No error is set here: fullPath, like findPlace below, has to have done that.
  if (!full) return nullptr;
  // Only the last part counts, so `C:\any\NUL` is the device too, whether or not that folder
  // exists.
  if (!full->isRoot() && equalIgnoringCase(full->parts.back(), "NUL")) return openDevice(options);
  if (full->closed && !full->isRoot()) return fail(ERROR_PATH_NOT_FOUND);

  // Another program may make, replace or delete the file between two steps: then look again.
  for (int attempt = 0; attempt < 100; ++attempt) {
    bool changedMeanwhile = false;
    const auto result = openOnce(name, options, changedMeanwhile);
    // An ordinary refusal also ends the loop; only a change by others is worth another try.
    if (!changedMeanwhile) return result;
  }
  return fail(ERROR_SHARING_VIOLATION);
}

std::shared_ptr<OpenFile> OpenFile::openOnce(LPCSTR name, const Options& options,
                                             bool& changedMeanwhile) {
  // Looked up anew on each attempt, since whether the file exists may be just what has changed.
  const auto place = findPlace(name);
  if (!place) return nullptr;
  const bool existed = place->exists;
  if (existed) {
    if (const DWORD error = checkExisting(*place, options)) return fail(error);
  } else if (options.disposition == OPEN_EXISTING || options.disposition == TRUNCATE_EXISTING) {
    return fail(ERROR_FILE_NOT_FOUND);
  } else if (place->drive->writeProtected) {
    return fail(ERROR_WRITE_PROTECT);
  }

  // CREATE_ALWAYS empties an existing file, which ftruncate permits only on a writable descriptor,
  // even if the caller asked just to read. TRUNCATE_EXISTING needs no mention: open has made sure
  // that it comes with GENERIC_WRITE.
  const bool writes =
      !existed || wants(options, GENERIC_WRITE) || options.disposition == CREATE_ALWAYS;
  // O_EXCL and O_NOFOLLOW make the call fail if a file or link has appeared since the look above.
  // O_NONBLOCK keeps it from waiting on a pipe that took the file's place.
  const int flags = (writes ? O_RDWR : O_RDONLY) | (existed ? O_NOFOLLOW : O_CREAT | O_EXCL) |
                    O_CLOEXEC | O_NONBLOCK | O_NOCTTY;
  UsedFile file(::open(place->host.c_str(), flags, 0666));
  // A file seen before is gone, or one not seen before is there now: both mean that the look above
  // is out of date.
  changedMeanwhile = !file && errno == (existed ? ENOENT : EEXIST);
  if (!file) return fail(errorFromErrno(errno));
  const DWORD refused = claimUse(file.number(), useOf(options));
  // Between opening and claiming, another program may have deleted or replaced the file. The claim
  // would then hold for a file that the name no longer leads to, so open starts over. The code set
  // below may be 0 in that case, but a later attempt or the end of the loop sets the final one.
  changedMeanwhile = !isStillThere(file.number(), place->host);
  if (refused || changedMeanwhile) return fail(refused);

  std::shared_ptr<OpenFile> result(new OpenFile(std::move(file), *place, options));
  // Emptying waits until the use is granted, so a refused caller leaves the content alone.
  const DWORD error = result->begin(options, existed);
  if (error && error != ERROR_ALREADY_EXISTS) return fail(error);
  // Set on success as well: 0 or ERROR_ALREADY_EXISTS, so no older error is left for the caller to
  // misread.
  SetLastError(error);
  return result;
}

// Empties the file and sets its attributes where that was asked for. ERROR_ALREADY_EXISTS tells
// that a file that might have been made was there.
DWORD OpenFile::begin(const Options& options, bool existed) {
  const bool replaces = options.disposition == CREATE_ALWAYS;
  if (existed && (replaces || options.disposition == TRUNCATE_EXISTING))
    if (const DWORD error = resize(0)) return error;
  const DWORD attributes =
      options.flagsAndAttributes &
      (FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM);
  // An existing file that is merely opened or truncated keeps its attributes; those passed in are
  // ignored.
  if (attributes && (!existed || replaces))
    changeAttributes(host_, attributes | FILE_ATTRIBUTE_ARCHIVE);
  const bool mightMake = replaces || options.disposition == OPEN_ALWAYS;
  // For a file that was there, OPEN_ALWAYS gives ERROR_ALREADY_EXISTS and OPEN_EXISTING gives 0.
  return existed && mightMake ? ERROR_ALREADY_EXISTS : ERROR_SUCCESS;
}

// Reads on until the buffer is full or the file ends. The end is no error: with 10 bytes left and
// a size of 16, done becomes 10 and the result is ERROR_SUCCESS.
DWORD OpenFile::read(void* buffer, DWORD size, DWORD& done) {
  done = 0;
  if (!(access_ & GENERIC_READ)) return ERROR_ACCESS_DENIED;
  while (done < size) {
    const ssize_t got = ::read(file_.number(), static_cast<char*>(buffer) + done, size - done);
    if (got < 0 && errno == EINTR) continue;
    // EISDIR comes from a folder that was opened with FILE_FLAG_BACKUP_SEMANTICS. Bytes read
    // before an error stay counted in done.
    if (got < 0) return errno == EISDIR ? ERROR_INVALID_FUNCTION : errorFromErrno(errno);
    if (got == 0) break;
    done += static_cast<DWORD>(got);
  }
  return ERROR_SUCCESS;
}

// `some` puts what it can of the bytes behind those that are done.
template <class Put>
DWORD OpenFile::put(DWORD size, DWORD& done, Put some) {
  done = 0;
  if (!mayWrite()) return ERROR_ACCESS_DENIED;
  struct stat status;
  const off_t position = lseek(file_.number(), 0, SEEK_CUR);
  // A drive with totalBytes 0 has no limit, and where there is no position no growth can be
  // reckoned.
  const bool limited = drive_ && drive_->totalBytes && position >= 0;
  std::int64_t growth = 0;
  if (limited && size && fstat(file_.number(), &status) == 0) {
    // Only bytes beyond the present end take space: 20 bytes at position 90 of a 100-byte file
    // grow it by 10, at position 50 by 0.
    growth = std::max<std::int64_t>(0, position + std::int64_t{size} - status.st_size);
    if (!claimSpace(*drive_, growth)) return ERROR_DISK_FULL;
  }
  while (done < size) {
    const ssize_t put = some(done);
    if (put < 0 && errno == EINTR) continue;
    if (put <= 0) {
      const DWORD error = put < 0 ? errorFromErrno(errno) : ERROR_HANDLE_EOF;
      // Bytes are missing from the end, where the growth lies. With size 20 and growth 10,
      // stopping after 15 gives back 5; stopping after 5 leaves 15 missing but gives back just the
      // 10 claimed.
      if (growth) releaseSpace(*drive_, std::min<std::int64_t>(growth, size - done));
      return error;
    }
    done += static_cast<DWORD>(put);
  }
  return ERROR_SUCCESS;
}

DWORD OpenFile::write(const void* buffer, DWORD size, DWORD& done) {
  // Each write moves the file position on by itself, so only the place in the buffer is reckoned
  // from `already`.
  return put(size, done, [&](DWORD already) {
    return ::write(file_.number(), static_cast<const char*>(buffer) + already, size - already);
  });
}

DWORD OpenFile::copyFrom(int source, std::int64_t offset, DWORD size, DWORD& done) {
  return put(size, done, [&](DWORD already) -> ssize_t {
    // A copy, because the call advances it; the next round reckons it afresh. The target has no
    // offset of its own and is written at its current position.
    off_t place = offset + already;
    const ssize_t copied =
        copy_file_range(source, &place, file_.number(), nullptr, size - already, 0);
    // The host can't copy directly between these files, so a block goes through memory instead.
    // errno counts only when the copy failed.
    const bool unable = errno == EXDEV || errno == EINVAL || errno == ENOSYS || errno == EOPNOTSUPP;
    if (copied >= 0 || !unable) return copied;
    char block[64 * 1024];
    const ssize_t got =
        pread(source, block, std::min<std::size_t>(sizeof block, size - already), offset + already);
    // At the end of the source this is 0, which put reports as ERROR_HANDLE_EOF. After a short
    // write the rest is read again, since `already` grows just by what was written.
    return got <= 0 ? got : ::write(file_.number(), block, static_cast<std::size_t>(got));
  });
}

// The current position becomes the new end, so a pointer moved beyond the old end makes the file
// longer.
DWORD OpenFile::setEnd() {
  if (!mayWrite()) return ERROR_ACCESS_DENIED;
  const off_t position = lseek(file_.number(), 0, SEEK_CUR);
  return position < 0 ? errorFromErrno(errno) : resize(position);
}

DWORD OpenFile::resize(std::int64_t size) {
  struct stat status;
  if (fstat(file_.number(), &status) != 0) return errorFromErrno(errno);
  // The host waits for the disk when a file is closed that was cut to nothing, also a new one.
  if (size == status.st_size) {
    // Only the time of writing changes, as it would with a real cut; the time of access is left
    // out.
    const timespec written[] = {{0, UTIME_OMIT}, {0, UTIME_NOW}};
    return ::futimens(file_.number(), written) == 0 ? ERROR_SUCCESS : errorFromErrno(errno);
  }
  // Growth is claimed before ftruncate and given back if that fails. Space from shrinking is
  // released only once the cut has worked.
  if (drive_ && !claimSpace(*drive_, size - status.st_size)) return ERROR_DISK_FULL;
  if (ftruncate(file_.number(), size) != 0) {
    const DWORD error = errorFromErrno(errno);
    if (drive_ && size > status.st_size) releaseSpace(*drive_, size - status.st_size);
    return error;
  }
  if (drive_ && size < status.st_size) releaseSpace(*drive_, status.st_size - size);
  return ERROR_SUCCESS;
}

namespace {

// Runs a call on an open file; its result is the error code.
template <class Call>
bool onFile(HANDLE handle, Call call) {
  const auto file = findObject<OpenFile>(handle);
  const DWORD error = file ? call(*file) : ERROR_INVALID_HANDLE;
  // Success leaves the last error untouched, so calls whose result could also mean failure clear
  // it themselves.
  if (error != ERROR_SUCCESS) SetLastError(error);
  return error == ERROR_SUCCESS;
}

DWORD statusOf(const OpenFile& file, struct stat& status) {
  return fstat(file.descriptor(), &status) == 0 ? ERROR_SUCCESS : errorFromErrno(errno);
}

DWORD movePointer(const OpenFile& file, std::int64_t distance, DWORD method,
                  std::int64_t& position) {
  static constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
  // Must come before the table is indexed, which has entries for methods 0 to 2.
  if (method > FILE_END) return ERROR_INVALID_PARAMETER;
  position = lseek(file.descriptor(), distance, origins[method]);
  if (position >= 0) return ERROR_SUCCESS;
  // The origin is known to be valid, so EINVAL means a position before the start of the file.
  return errno == EINVAL ? ERROR_NEGATIVE_SEEK : errorFromErrno(errno);
}

}  // namespace
}  // namespace platform

using namespace platform;

HANDLE CreateFile(LPCSTR name, DWORD access, DWORD shareMode, LPSECURITY_ATTRIBUTES,
                  DWORD disposition, DWORD flagsAndAttributes, HANDLE) {
  auto file = OpenFile::open(name, {access, shareMode, disposition, flagsAndAttributes});
  // Failure is INVALID_HANDLE_VALUE here, not null. The security attributes and the template
  // handle are ignored.
  return file ? addObject(std::move(file)) : INVALID_HANDLE_VALUE;
}

BOOL ReadFile(HANDLE handle, LPVOID buffer, DWORD size, LPDWORD read, LPOVERLAPPED overlapped) {
  DWORD done = 0;
  const BOOL result = onFile(handle, [&](OpenFile& file) {
    return overlapped ? ERROR_NOT_SUPPORTED : file.read(buffer, size, done);
  });
  // Written on failure too: 0 for a bad handle, or the bytes that were done before the error.
  if (read) *read = done;
  return result;
}

BOOL WriteFile(HANDLE handle, LPCVOID buffer, DWORD size, LPDWORD written,
               LPOVERLAPPED overlapped) {
  DWORD done = 0;
  const BOOL result = onFile(handle, [&](OpenFile& file) {
    return overlapped ? ERROR_NOT_SUPPORTED : file.write(buffer, size, done);
  });
  if (written) *written = done;
  return result;
}

DWORD SetFilePointer(HANDLE handle, LONG distance, LONG* distanceHigh, DWORD method) {
  // With a high half the low one counts as unsigned: -1 and 0xFFFFFFF6 give -4294967296 +
  // 4294967286 = -10. Without it, distance keeps its own sign.
  const std::int64_t whole =
      distanceHigh ? std::int64_t{*distanceHigh} * 0x100000000 + static_cast<DWORD>(distance)
                   : distance;
  std::int64_t position = 0;
  const auto move = [&](OpenFile& file) { return movePointer(file, whole, method, position); };
  if (!onFile(handle, move)) return INVALID_SET_FILE_POINTER;
  if (distanceHigh) *distanceHigh = static_cast<LONG>(position >> 32);
  SetLastError(ERROR_SUCCESS);  // the low half may look like a failure
  return static_cast<DWORD>(position);
}

BOOL SetFilePointerEx(HANDLE handle, LARGE_INTEGER distance, PLARGE_INTEGER newPosition,
                      DWORD method) {
  std::int64_t position = 0;
  const BOOL result = onFile(handle, [&](OpenFile& file) {
    return movePointer(file, distance.QuadPart, method, position);
  });
  if (result && newPosition) newPosition->QuadPart = position;
  return result;
}

BOOL SetEndOfFile(HANDLE handle) {
  return onFile(handle, [](OpenFile& file) { return file.setEnd(); });
}

BOOL GetFileSizeEx(HANDLE handle, PLARGE_INTEGER size) {
  return onFile(handle, [&](OpenFile& file) {
    struct stat status;
    const DWORD error = statusOf(file, status);
    if (!error) size->QuadPart = status.st_size;
    return error;
  });
}

DWORD GetFileSize(HANDLE handle, LPDWORD sizeHigh) {
  LARGE_INTEGER size;
  if (!GetFileSizeEx(handle, &size)) return INVALID_FILE_SIZE;
  if (sizeHigh) *sizeHigh = static_cast<DWORD>(size.u.HighPart);
  // A file of 0xFFFFFFFF bytes returns the same value as INVALID_FILE_SIZE; the cleared last error
  // tells the two apart.
  SetLastError(ERROR_SUCCESS);
  return size.u.LowPart;
}

BOOL SetFileTime(HANDLE handle, const FILETIME* created, const FILETIME* accessed,
                 const FILETIME* written) {
  return onFile(handle, [&](OpenFile& file) {
    // The times are changed by path, where the rights of this handle play no part, so they are
    // checked here.
    return file.mayWrite() ? changeTimes(file.host(), created, accessed, written)
                           : ERROR_ACCESS_DENIED;
  });
}
