/*
 * Reads and writes whole files of the host and turns errno into Windows error codes. New content
 * goes through fill, which sets the mode and writes until all bytes are out. replaceHostFile does
 * this to a draft and then renames it over the target, so a reader finds the old content or the
 * new, not half of it. After a failure giveUp removes the unfinished file.
 */
#include "platform/kernel/files/host_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdlib>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/drafts.h"

namespace platform {

// flock waits until the lock is free; a signal that interrupts the wait makes it ask again.
// Closing file_ gives the lock up.
HostLock::HostLock(const std::string& file)
    : file_(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
  while (file_ && flock(file_.number(), LOCK_EX) != 0 && errno == EINTR) continue;
}

std::optional<std::string> readHostFile(const std::string& file) {
  const Descriptor source(open(file.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat status;
  if (!source || fstat(source.number(), &status) != 0 || !S_ISREG(status.st_mode)) return {};
  std::string content;
  char buffer[16384];
  for (;;) {
    const ssize_t got = read(source.number(), buffer, sizeof buffer);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return {};
    if (got == 0) return content;
    content.append(buffer, static_cast<std::size_t>(got));
  }
}

std::optional<std::string> readHostFileToChange(const std::string& file) {
  auto content = readHostFile(file);
  // An existing file that can't be read must not pass for an empty one, or a change would
  // overwrite it.
  const bool isMissing = !content && access(file.c_str(), F_OK) != 0 && errno == ENOENT;
  return isMissing ? std::string() : std::move(content);
}

namespace {

bool fill(const Descriptor& file, const std::string& content, mode_t mode) {
  bool done = fchmod(file.number(), mode) == 0;
  for (std::size_t written = 0; done && written < content.size();) {
    const ssize_t now = write(file.number(), content.data() + written, content.size() - written);
    if (now > 0) written += static_cast<std::size_t>(now);
    done = now > 0 || errno == EINTR;
  }
  return done;
}

bool giveUp(const std::string& file) {
  // unlink may set errno itself, but the caller needs the first reason.
  const int reason = errno;
  unlink(file.c_str());
  errno = reason;
  return false;
}

}  // namespace

bool replaceHostFile(const std::string& link, const std::string& content, mode_t mode) {
  constexpr mode_t others = 0077;
  struct stat old;
  if (stat(link.c_str(), &old) == 0) {
    // Root could replace a device of the whole computer that a link leads to.
    if (!S_ISREG(old.st_mode)) return errno = EINVAL, false;
    // Group and others keep at most the bits they had: 0666 asked for over an old 0640 gives 0640.
    // The owner's bits stay as asked.
    mode &= old.st_mode | ~others;
  }
  // rename would replace a link itself, so its target is looked up first. A file that doesn't
  // exist yet has no real path and keeps the given name.
  const std::unique_ptr<char, void (*)(void*)> real(realpath(link.c_str(), nullptr), free);
  const std::string file = real ? real.get() : link, draft = hostDraftOf(file);
  // Until fill sets the final mode, the draft is open to its owner alone.
  const Descriptor target(open(draft.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  if (!target) return false;
  const bool done = fill(target, content, mode) && rename(draft.c_str(), file.c_str()) == 0;
  return done || giveUp(draft);
}

bool createHostFile(const std::string& file, const std::string& content, mode_t mode) {
  const Descriptor target(open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode));
  return target && (fill(target, content, mode) || giveUp(file));
}

DWORD errorFromErrno(int code) {
  switch (code) {
    case 0:
      return ERROR_SUCCESS;
    case ENOENT:
      return ERROR_FILE_NOT_FOUND;
    case ENOTDIR:
    case ELOOP:
      return ERROR_PATH_NOT_FOUND;
    case EMFILE:
    case ENFILE:
      return ERROR_TOO_MANY_OPEN_FILES;
    case ENOMEM:
      return ERROR_NOT_ENOUGH_MEMORY;
    case EEXIST:
      return ERROR_ALREADY_EXISTS;
    case ENOTEMPTY:
      return ERROR_DIR_NOT_EMPTY;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return ERROR_DISK_FULL;
    case ENAMETOOLONG:
      return ERROR_FILENAME_EXCED_RANGE;
    case EXDEV:
      return ERROR_NOT_SAME_DEVICE;
    case EROFS:
      return ERROR_WRITE_PROTECT;
    case EBADF:
      return ERROR_INVALID_HANDLE;
    case EINVAL:
      return ERROR_INVALID_PARAMETER;
    case ETXTBSY:
      return ERROR_SHARING_VIOLATION;
    case EACCES:
    case EPERM:
    case EISDIR:
      return ERROR_ACCESS_DENIED;
    default:
      return ERROR_GEN_FAILURE;
  }
}

}  // namespace platform
