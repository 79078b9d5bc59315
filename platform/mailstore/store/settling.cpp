/*
 * Keeps a descriptor for each file that got additions and later waits for the disk for all of
 * them. The map goes by device and inode, so a file that was noted many times is flushed once.
 */
#include "platform/mailstore/store/settling.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <map>
#include <mutex>
#include <utility>

#include "platform/kernel/files/host_file.h"

namespace platform::mail {
namespace {

using FileIdentity = std::pair<dev_t, ino_t>;

std::mutex lock;
std::mutex turn;  // nobody goes on while another thread still waits for the disk
std::map<FileIdentity, Descriptor>& unsettled() {
  static auto& files = *new std::map<FileIdentity, Descriptor>;  // threads may outlive statics
  return files;
}

}  // namespace

void noteAddition(int file) {
  struct stat status {};
  if (::fstat(file, &status) != 0) return;
  const std::lock_guard guard(lock);
  Descriptor& own = unsettled()[{status.st_dev, status.st_ino}];
  if (!own) own = Descriptor(::fcntl(file, F_DUPFD_CLOEXEC, 0));
}

bool settleAdditions() {
  // Without this a second caller could find the map empty and report success too early.
  const std::lock_guard order(turn);
  std::map<FileIdentity, Descriptor> files;
  {
    const std::lock_guard guard(lock);
    files.swap(unsettled());
  }
  bool all = true;
  // The call stands before && so that one refusal doesn't keep the other files from being settled.
  for (const auto& [identity, file] : files) all = ::fdatasync(file.number()) == 0 && all;
  return all;
}

}  // namespace platform::mail
