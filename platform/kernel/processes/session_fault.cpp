/*
 * Tries out in the desktop's folder what programs need there: to create a file, lock it and map it
 * as shared memory. The trial runs on a thread of its own, since a call to a silent file server
 * may not return, and the caller waits a limited time for the answer. An empty text means that
 * nothing was found.
 */
#include "platform/kernel/processes/session_fault.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>

#include <cerrno>
#include <chrono>
#include <future>
#include <thread>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

constexpr auto patience = std::chrono::seconds(5);

// Another program that has the lock just now proves that there are locks.
bool isThere(int result) {
  return result == 0 || errno == EWOULDBLOCK || errno == EACCES || errno == EINTR;
}

bool canLock(const Descriptor& file) {
  struct flock whole {};
  whole.l_type = F_WRLCK;
  // The two fcntl kinds conflict even within one process, so the last call may meet the lock of
  // the one before; that gives EAGAIN, which is EWOULDBLOCK on Linux and counts as there.
  // F_OFD_SETLK demands an l_pid of 0, hence the zeroed struct.
  return isThere(::flock(file.number(), LOCK_EX | LOCK_NB)) &&
         isThere(::fcntl(file.number(), F_SETLK, &whole)) &&
         isThere(::fcntl(file.number(), F_OFD_SETLK, &whole));
}

bool canShareMemory(const Descriptor& file) {
  constexpr std::size_t size = 4096;
  // A newly made file is empty, and touching a page beyond its end raises SIGBUS, so the memory is
  // only mapped and unmapped.
  void* const memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.number(), 0);
  return memory != MAP_FAILED && ::munmap(memory, size) == 0;
}

constexpr char remedy[] = " Ask who looks after this computer to allow it.";

std::string faultIn(const std::string& folder) {
  const std::string name = folder + "/run/trial";
  const Descriptor file(::open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
  if (!file && (errno == EROFS || errno == EACCES))
    return "Quorvanta can't write to its folder, " + folder + "." + remedy;
  if (!file) return {};  // a full disk still shows the mail
  const char* const lack = !canLock(file)          ? "lock files"
                           : !canShareMemory(file) ? "share memory"
                                                   : nullptr;
  if (!lack) return {};
  return std::string("Programs can't ") + lack + " in " + folder +
         ", where Quorvanta keeps settings and mail, as on some network drives." + remedy;
}

}  // namespace

std::string sessionFault() {
  std::promise<std::string> promise;
  std::future<std::string> fault = promise.get_future();
  // The thread owns the promise, so a trial that outlasts the wait can still store its answer
  // after the caller has left.
  std::thread([promise = std::move(promise)]() mutable {
    promise.set_value(faultIn(sessionFolder()));
  }).detach();
  if (fault.wait_for(patience) == std::future_status::ready) return fault.get();
  return "The drive where Quorvanta keeps settings and mail doesn't answer when a file is locked. "
         "Ask who looks after this computer to look at it.";
}

}  // namespace platform
