/*
 * Creates a file through the Windows calls for temporary names and works on it through a host
 * descriptor. hostPath_ decides what becomes of it: while it is set, the destructor deletes the
 * file, and handOver clears it.
 */
#include "platform/mailstore/temporary_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "platform/kernel/files/files.h"

namespace platform::mail {

TemporaryFile::TemporaryFile() {
  char folder[MAX_PATH] = "", path[MAX_PATH] = "";
  if (!GetTempPath(sizeof folder, folder) || !GetTempFileName(folder, "QVM", 0, path)) return;
  path_ = path;
  hostPath_ = platform::hostPath(path_);
  // GetTempFileName has already created the file, given 0 as its number. Should the open fail, the
  // destructor still deletes it.
  file_ = Descriptor(::open(hostPath_.c_str(), O_RDWR | O_CLOEXEC));
}

TemporaryFile::~TemporaryFile() {
  if (!hostPath_.empty()) ::unlink(hostPath_.c_str());
}

bool TemporaryFile::write(std::string_view bytes) { return writeAll(file_.number(), bytes); }

void TemporaryFile::handOver(char* path) { std::strcpy(path, handOver().c_str()); }

std::string TemporaryFile::handOver() {
  hostPath_.clear();
  return path_;
}

bool writeAll(int file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = ::write(file, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    // Counts 0 as a failure too, or the loop might never end.
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  return true;
}

bool readAll(int file, const std::function<void(std::string_view)>& sink) {
  std::string block(64 * 1024, '\0');
  for (off_t position = 0;;) {
    // pread ignores the descriptor's own position, so a file just written needs no rewinding.
    const ssize_t read = ::pread(file, block.data(), block.size(), position);
    if (read < 0 && errno == EINTR) continue;
    if (read <= 0) return read == 0;
    sink({block.data(), static_cast<std::size_t>(read)});
    position += read;
  }
}

}  // namespace platform::mail
