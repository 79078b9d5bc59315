/*
 * Programs on their way out hold a read lock on one common file, and waitForEndingPrograms polls
 * until nobody does or its patience ends. prepareOwnEnd opens the file beforehand, which leaves
 * noteOwnEnd a single system call.
 */
#include "platform/kernel/processes/ending_programs.h"

#include <fcntl.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

// Longer than any of them gets.
constexpr std::chrono::seconds patience(12);
constexpr std::chrono::milliseconds pause(10);

std::atomic<int> ownLock = -1;

// The host takes the locks of a process that dies in any way.
Descriptor openLock(int flags) {
  const std::string file = sessionFile("run/ending.lock");
  return Descriptor(::open(file.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600));
}

// A write lock conflicts with any read lock, so asking for one finds every holder without taking
// it.
bool isAnyEnding(const Descriptor& lock) {
  struct flock found {};
  found.l_type = F_WRLCK;
  return ::fcntl(lock.number(), F_OFD_GETLK, &found) == 0 && found.l_type != F_UNLCK;
}

}  // namespace

void prepareOwnEnd() {
  // Stays open until the process is gone: closing it would drop the lock.
  static const Descriptor& lock = *new Descriptor(openLock(O_CREAT));
  ownLock = lock.number();
}

void noteOwnEnd() {
  struct flock mark {};
  // Read locks go together, so several programs can be ending at once.
  mark.l_type = F_RDLCK;
  ::fcntl(ownLock, F_OFD_SETLK, &mark);
}

void waitForEndingPrograms() {
  const Descriptor lock = openLock(0);
  const auto end = std::chrono::steady_clock::now() + patience;
  while (lock && isAnyEnding(lock) && std::chrono::steady_clock::now() < end)
    std::this_thread::sleep_for(pause);
}

}  // namespace platform
