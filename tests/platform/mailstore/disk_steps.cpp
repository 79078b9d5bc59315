/*
 * Stands in front of the C library's calls that change files, by defining functions with the same
 * names, and counts the steps once `endAt` has set a last one. At that step the process dies or
 * the call reports a disk error, as the chosen end says; otherwise the call goes on to the next
 * definition in the process. The counters belong to the process, so a forked child can count and
 * die without disturbing its parent.
 */
#include "tests/platform/mailstore/disk_steps.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdarg>

namespace {

std::atomic<int> steps = 0;
std::atomic<int> lastStep = 0;  // 0: nobody counts
disk_steps::End ending;

using disk_steps::End;

// Each call counts a step, so it must be asked once per change. With 3 as the last step, `failing`
// strikes at step 3 alone, the other ends at 3, 4, 5 and so on.
bool isLastStep() {
  if (lastStep == 0) return false;
  const int step = ++steps;
  return ending == End::failing ? step == lastStep : step >= lastStep;
}

[[noreturn]] void die() {
  for (;;) ::kill(::getpid(), SIGKILL);
}

// For a step that only ends the process.
void pass() {
  if (isLastStep() && ending == End::killed) die();
}

// False, always.
bool refuse() {
  errno = ending == End::failing ? EIO : ENOSPC;
  return false;
}

// False: the disk refuses it, and errno says why.
bool hasRoom() {
  if (!isLastStep()) return true;
  if (ending == End::killed) die();
  return refuse();
}

bool isFile(int file, off_t& size) {
  struct stat status {};
  // Pipes, sockets and terminals are no steps, so a test's child can still report through a pipe.
  if (::fstat(file, &status) != 0 || !S_ISREG(status.st_mode)) return false;
  size = status.st_size;
  return true;
}

template <class Function>
Function* original(const char* name) {
  return reinterpret_cast<Function*>(::dlsym(RTLD_NEXT, name));
}

// `write` takes how much of the bytes it is to write.
template <class Write>
ssize_t writeStep(int file, off_t place, std::size_t size, Write write) {
  off_t before = 0;
  // The order matters: `isLastStep` counts, so it comes after the checks that this is a step at
  // all.
  if (lastStep == 0 || !isFile(file, before) || !isLastStep()) return write(size);
  if (ending == End::killed) {
    // A torn write: of 100 bytes the first 50 reach the file.
    write(size / 2);
    die();
  }
  // In a file of 100 bytes, 20 bytes at place 80 need no new room, but 21 do.
  const bool isInPlace = place + static_cast<off_t>(size) <= before;
  if (ending == End::full && isInPlace) return write(size);
  refuse();
  return -1;
}

mode_t modeFrom(int flags, va_list arguments) {
  // The caller passes a mode only with O_CREAT; reading it otherwise would fetch an argument that
  // isn't there.
  return flags & O_CREAT ? static_cast<mode_t>(va_arg(arguments, unsigned)) : 0;
}

bool makesFile(const char* path, int flags) { return flags & O_CREAT && ::access(path, F_OK) != 0; }

}  // namespace

void disk_steps::endAt(int step, End end) {
  ending = end;
  steps = 0;
  // Set last, because any number but 0 starts the counting.
  lastStep = step;
}

int disk_steps::taken() { return steps; }

// In front of those of the C library, for all modules of the process.
#define DISK_STEP __attribute__((visibility("default")))
extern "C" {

DISK_STEP ssize_t write(int file, const void* bytes, size_t size) {
  static auto* const next = original<ssize_t(int, const void*, size_t)>("write");
  return writeStep(file, lastStep == 0 ? 0 : ::lseek(file, 0, SEEK_CUR), size,
                   [&](size_t part) { return next(file, bytes, part); });
}

DISK_STEP ssize_t pwrite(int file, const void* bytes, size_t size, off_t place) {
  static auto* const next = original<ssize_t(int, const void*, size_t, off_t)>("pwrite");
  return writeStep(file, place, size, [&](size_t part) { return next(file, bytes, part, place); });
}

DISK_STEP ssize_t pwrite64(int file, const void* bytes, size_t size, off64_t place) {
  return pwrite(file, bytes, size, place);
}

DISK_STEP int ftruncate(int file, off_t size) noexcept {
  static auto* const next = original<int(int, off_t)>("ftruncate");
  off_t before = 0;
  if (lastStep != 0 && isFile(file, before)) {
    // Cutting needs no room, so it is never refused; only growing can be.
    if (size <= before) {
      pass();
    } else if (!hasRoom()) {
      return -1;
    }
  }
  return next(file, size);
}

DISK_STEP int ftruncate64(int file, off64_t size) noexcept { return ftruncate(file, size); }

// What a killed program leaves behind doesn't depend on the disk, so nobody waits for it here.
DISK_STEP int fsync(int) { return 0; }
DISK_STEP int fdatasync(int) { return 0; }

DISK_STEP int rename(const char* from, const char* to) noexcept {
  static auto* const next = original<int(const char*, const char*)>("rename");
  if (isLastStep()) {
    if (ending == End::killed) die();
    // A full disk still renames, since that takes no room here; only `failing` refuses it.
    if (ending == End::failing) return refuse(), -1;
  }
  return next(from, to);
}

DISK_STEP int unlink(const char* path) noexcept {
  static auto* const next = original<int(const char*)>("unlink");
  pass();
  return next(path);
}

DISK_STEP int open(const char* path, int flags, ...) {
  static auto* const next = original<int(const char*, int, ...)>("open");
  va_list arguments;
  va_start(arguments, flags);
  const mode_t mode = modeFrom(flags, arguments);
  va_end(arguments);
  // Opening a file that exists is no step, whatever the flags.
  if (lastStep != 0 && makesFile(path, flags) && !hasRoom()) return -1;
  return next(path, flags, mode);
}

DISK_STEP int open64(const char* path, int flags, ...) {
  va_list arguments;
  va_start(arguments, flags);
  const mode_t mode = modeFrom(flags, arguments);
  va_end(arguments);
  // Goes through `open` above, so the step is counted once.
  return open(path, flags, mode);
}
}
