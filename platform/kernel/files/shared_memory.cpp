#include "platform/kernel/files/shared_memory.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include "platform/kernel/files/host_file.h"

namespace platform {

bool takesRoomForChanges(const std::string& hostFile) {
  struct statfs system;
  return ::statfs(hostFile.c_str(), &system) == 0 && system.f_type == BTRFS_SUPER_MAGIC;
}

std::string folderInMemory() {
  const std::string folder = "/dev/shm/quorvanta-" + std::to_string(::geteuid());
  ::mkdir(folder.c_str(), 0700);
  struct stat status;
  const bool isOwn = ::lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) &&
                     status.st_uid == ::geteuid() && (status.st_mode & 0077) == 0;
  return isOwn ? folder : std::string();
}

static std::string placeOf(const std::string& hostFile) {
  const std::size_t slash = hostFile.rfind('/');
  const std::string folder = hostFile.substr(0, slash);
  struct stat status;
  if (!takesRoomForChanges(folder) || ::stat(folder.c_str(), &status) != 0) return hostFile;
  const std::string memory = folderInMemory();
  if (memory.empty()) return memory;
  return memory + "/" + std::to_string(status.st_dev) + "-" + std::to_string(status.st_ino) + "-" +
         hostFile.substr(slash + 1);
}

void* mapShared(const std::string& hostFile, std::size_t size) {
  const Descriptor file(::open(placeOf(hostFile).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  if (!file || ::posix_fallocate(file.number(), 0, static_cast<off_t>(size)) != 0) return nullptr;
  void* const memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.number(), 0);
  return memory == MAP_FAILED ? nullptr : memory;
}

}  // namespace platform
