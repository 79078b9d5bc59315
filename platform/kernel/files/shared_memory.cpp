#include "platform/kernel/files/shared_memory.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <stdlib.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "platform/kernel/files/host_file.h"

namespace platform {

bool takesRoomForChanges(const std::string& hostFile) {
  struct statfs system;
  return ::statfs(hostFile.c_str(), &system) == 0 && system.f_type == BTRFS_SUPER_MAGIC;
}

namespace {

constexpr char hostMemory[] = "/dev/shm";

bool isOnlyOurs(const std::string& folder) {
  struct stat status;
  return ::lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) &&
         status.st_uid == ::geteuid() && (status.st_mode & 0077) == 0;
}

std::string placeOf(const std::string& hostFile) {
  const std::size_t slash = hostFile.rfind('/');
  const std::string folder = hostFile.substr(0, slash);
  if (!takesRoomForChanges(folder)) return hostFile;
  const std::string memory = folderInMemory(folder);
  return memory.empty() ? memory : memory + hostFile.substr(slash);
}

}  // namespace

// Everybody may make folders there, and take every name that can be foreseen. So ours has one of
// chance, by which nobody but the owner of the files finds it.
std::string folderInMemory(const std::string& hostFolder) {
  const Descriptor files(::open(hostFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  struct stat status;
  if (!files || ::fstat(files.number(), &status) != 0) return {};
  // All programs find the same one, also those that start at the same time.
  while (::flock(files.number(), LOCK_EX) != 0)
    if (errno != EINTR) return {};
  const std::string start = std::string(hostMemory) + "/quorvanta-" +
                            std::to_string(status.st_dev) + "-" + std::to_string(status.st_ino) +
                            "-";
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(hostMemory, error))
    if (entry.path().native().starts_with(start) && isOnlyOurs(entry.path())) return entry.path();
  std::string folder = start + "XXXXXX";
  return ::mkdtemp(folder.data()) ? folder : std::string();
}

void* mapShared(const std::string& hostFile, std::size_t size) {
  const Descriptor file(::open(placeOf(hostFile).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  if (!file || ::posix_fallocate(file.number(), 0, static_cast<off_t>(size)) != 0) return nullptr;
  void* const memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.number(), 0);
  return memory == MAP_FAILED ? nullptr : memory;
}

}  // namespace platform
