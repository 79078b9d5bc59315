/*
 * Reads, writes and removes small named notes of a host file. Extended attributes are tried first;
 * only when the file system answers ENOTSUP does a side file in the session's folder take over,
 * named after the file's device, inode and time of birth. Both ways of changing a note make a
 * read-only file writable for the moment.
 */
#include "platform/kernel/files/file_notes.h"

#include <fcntl.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <array>
#include <cerrno>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

// The time of birth keeps a new file from inheriting what was noted for an old one.
std::string sideFile(const std::string& host, std::string_view name) {
  // Inode 42 on device 8:1, born at second 1700000000 and 5 ns, gives
  // "attributes/8-1-42-1700000000-5". The name doesn't contain the path, so the note survives a
  // rename.
  struct statx status {};
  statx(AT_FDCWD, host.c_str(), 0, STATX_BTIME | STATX_INO, &status);
  const std::string file =
      "attributes/" + std::to_string(status.stx_dev_major) + "-" +
      std::to_string(status.stx_dev_minor) + "-" + std::to_string(status.stx_ino) + "-" +
      std::to_string(status.stx_btime.tv_sec) + "-" + std::to_string(status.stx_btime.tv_nsec);
  return sessionFile(name == "user.quorvanta" ? file : file + "-" + std::string(name));
}

// Extended attributes of a file need the right to write it.
class WritableMeanwhile {
 public:
  // Keeps a reference to `host`, so the string has to outlive this object. Only a read-only
  // regular file is changed, and the destructor puts its old mode back.
  explicit WritableMeanwhile(const std::string& host) : host_(host) {
    struct stat status;
    change_ = stat(host.c_str(), &status) == 0 && isReadOnlyFile(status);
    mode_ = status.st_mode & 07777;
    if (change_) chmod(host_.c_str(), mode_ | S_IWUSR);
  }
  ~WritableMeanwhile() {
    if (change_) chmod(host_.c_str(), mode_);
  }
  WritableMeanwhile(const WritableMeanwhile&) = delete;
  WritableMeanwhile& operator=(const WritableMeanwhile&) = delete;

 private:
  const std::string& host_;
  mode_t mode_ = 0;
  bool change_ = false;
};

}  // namespace

// Nothing is returned when the file has no such note. An empty string can also mean a note longer
// than the buffer, so callers should check the size, as extrasOf does.
std::optional<std::string> noteOf(const std::string& host, const char* name) {
  std::array<char, 4096> note;
  const ssize_t size = getxattr(host.c_str(), name, note.data(), note.size());
  if (size >= 0) return std::string(note.data(), static_cast<std::size_t>(size));
  if (errno == ERANGE) return std::string();  // somebody else's, and longer than ours
  return errno == ENOTSUP ? readHostFile(sideFile(host, name)) : std::nullopt;
}

DWORD keepNote(const std::string& host, const char* name, const std::string& note) {
  const WritableMeanwhile writable(host);
  if (setxattr(host.c_str(), name, note.data(), note.size(), 0) == 0) return ERROR_SUCCESS;
  if (errno != ENOTSUP) return errorFromErrno(errno);
  // The folder is usually there already, so the result doesn't matter: if it is really missing,
  // writing the side file fails and reports that.
  mkdir(sessionFile("attributes").c_str(), 0700);
  return replaceHostFile(sideFile(host, name), note, 0600) ? ERROR_SUCCESS : errorFromErrno(errno);
}

DWORD forgetNote(const std::string& host, const char* name) {
  const WritableMeanwhile writable(host);
  int result = removexattr(host.c_str(), name);
  if (result != 0 && errno == ENOTSUP) result = unlink(sideFile(host, name).c_str());
  // Forgetting a note that never existed is a success. errno is evaluated before `writable`
  // restores the mode, which could change it.
  const bool isGone = result == 0 || errno == ENODATA || errno == ENOENT;
  return isGone ? ERROR_SUCCESS : errorFromErrno(errno);
}

}  // namespace platform
