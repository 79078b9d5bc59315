/*
 * Holds half a megabyte of disk in a file of its own and frees it by unlinking that file.
 */
#include "platform/mailstore/store/spare_room.h"

#include <fcntl.h>
#include <unistd.h>

#include "platform/kernel/files/host_file.h"

namespace platform::mail {
namespace {

constexpr off_t size = 512 * 1024;

}  // namespace

void SpareRoom::keep() const {
  if (::access(file_.c_str(), F_OK) == 0) return;
  const Descriptor file(::open(file_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  // Without its blocks the file would pass for spare room at the next access().
  if (file && ::posix_fallocate(file.number(), 0, size) != 0) ::unlink(file_.c_str());
}

void SpareRoom::giveBack() const { ::unlink(file_.c_str()); }

}  // namespace platform::mail
