#include "platform/kernel/files/settled_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"

namespace platform {
namespace {

Descriptor openForSettling(const std::string& path) {
  return Descriptor(::open(hostPath(path).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
}

}  // namespace

void beginToSettle(const std::string& path) {
  if (const Descriptor file = openForSettling(path))
    ::sync_file_range(file.number(), 0, 0, SYNC_FILE_RANGE_WRITE);
}

bool settleFiles(const std::vector<std::string>& paths) {
  // The disk works on all of them at once before anybody waits.
  std::ranges::for_each(paths, beginToSettle);
  return std::ranges::all_of(paths, [](const std::string& path) {
    const Descriptor file = openForSettling(path);
    // Some file systems have nothing to wait for.
    return file && (::fdatasync(file.number()) == 0 || errno == EINVAL);
  });
}

}  // namespace platform
