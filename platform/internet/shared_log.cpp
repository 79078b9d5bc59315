/*
 * Shares one growing file between processes by means of flock and inode numbers. A reader
 * remembers which inode it read and the offset behind its last whole line, and hands on only what
 * follows. Appending cuts off a torn last line first, then writes under an exclusive lock;
 * rewriting catches up under that lock, writes a second file and renames it over the first. The
 * rename changes the inode, by which the other readers notice that they must start again.
 */
#include "platform/internet/shared_log.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

namespace platform {

namespace {

std::uint64_t numberOf(int file) {
  struct stat about {};
  return ::fstat(file, &about) == 0 ? about.st_ino : 0;
}

bool writeAll(int file, std::string_view text) {
  while (!text.empty()) {
    const ssize_t written = ::write(file, text.data(), text.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    text.remove_prefix(static_cast<std::size_t>(written));
  }
  return true;
}

// Behind its last whole line. A writer that was killed, or had no room, may have left a part.
off_t wholeSize(int file) {
  off_t end = ::lseek(file, 0, SEEK_END);
  char buffer[4096];
  while (end > 0) {
    const off_t start = std::max<off_t>(0, end - static_cast<off_t>(sizeof buffer));
    const ssize_t count = ::pread(file, buffer, static_cast<std::size_t>(end - start), start);
    if (count <= 0) break;
    const std::size_t line = std::string_view(buffer, static_cast<std::size_t>(count)).rfind('\n');
    if (line != std::string_view::npos) return start + static_cast<off_t>(line) + 1;
    end = start;
  }
  return 0;
}

}  // namespace

// Somebody may have put a new file into its place while this waited for the lock.
Descriptor SharedLog::openLocked(int lock) const {
  for (;;) {
    Descriptor file(::open(path_.c_str(), O_RDWR | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
    if (!file) return file;
    while (::flock(file.number(), lock) != 0 && errno == EINTR) {
    }
    struct stat current {};
    // The lock holds on the opened inode, not on the path. With differing numbers, a line appended
    // here would vanish with the replaced file, so it opens again.
    if (::stat(path_.c_str(), &current) == 0 && current.st_ino == numberOf(file.number()))
      return file;
  }
}

void SharedLog::read(int file, const Reader& reader) {
  if (const std::uint64_t number = numberOf(file); number != file_) {
    file_ = number;
    position_ = 0;
    reader.restart();
  }
  std::string text;
  char buffer[65536];
  ssize_t count;
  while ((count = ::pread(file, buffer, sizeof buffer,
                          static_cast<off_t>(position_ + text.size()))) > 0)
    text.append(buffer, static_cast<std::size_t>(count));
  // Only lines that end in a newline are handed on. After "ab\ncd" position_ grows by 3, and "cd"
  // is read again once it is whole.
  std::size_t start = 0;
  for (std::size_t end; (end = text.find('\n', start)) != std::string::npos; start = end + 1)
    reader.take(std::string_view(text).substr(start, end - start));
  position_ += start;
}

void SharedLog::follow(const Reader& reader) {
  struct stat about {};
  if (::stat(path_.c_str(), &about) != 0) {
    if (std::exchange(file_, 0)) reader.restart();
    position_ = 0;
    return;
  }
  // Same inode and same size mean nothing new, so this case needs neither open nor lock.
  if (about.st_ino == file_ && static_cast<std::uint64_t>(about.st_size) == position_) return;
  const Descriptor file = openLocked(LOCK_SH);
  if (file) read(file.number(), reader);
}

bool SharedLog::append(std::string_view lines) {
  const Descriptor file = openLocked(LOCK_EX);
  if (!file) return false;
  const off_t whole = wholeSize(file.number());
  if (::ftruncate(file.number(), whole) != 0) return false;
  if (writeAll(file.number(), lines)) return true;
  return ::ftruncate(file.number(), whole) == 0 && lines.empty();
}

bool SharedLog::rewrite(const Reader& reader, const std::function<std::string()>& write) {
  const Descriptor old = openLocked(LOCK_EX);
  if (!old) return false;
  read(old.number(), reader);
  // The old file's lock is held until after the rename, so nobody can append between the last read
  // and the replacement. A failure before the rename leaves the old file in place.
  const std::string text = write(), path = path_ + ".new";
  const Descriptor made(::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
  if (!made || !writeAll(made.number(), text) || ::rename(path.c_str(), path_.c_str()) != 0) {
    ::unlink(path.c_str());
    return false;
  }
  file_ = numberOf(made.number());
  position_ = text.size();
  return true;
}

}  // namespace platform
