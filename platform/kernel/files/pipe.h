// A pipe for a program that is about to be started.
#pragma once

#include <fcntl.h>

#include "platform/kernel/files/host_file.h"

namespace platform {

// Both ends lie above the files that such a program gets, so none is in another's place. Without an
// end none could be made.
struct Pipe {
  Pipe() {
    int ends[2];
    if (::pipe2(ends, O_CLOEXEC) != 0) return;
    const Descriptor low[] = {Descriptor(ends[0]), Descriptor(ends[1])};
    constexpr int firstFreeFile = 10;
    readEnd = Descriptor(::fcntl(ends[0], F_DUPFD_CLOEXEC, firstFreeFile));
    writeEnd = Descriptor(::fcntl(ends[1], F_DUPFD_CLOEXEC, firstFreeFile));
  }
  explicit operator bool() const { return readEnd && writeEnd; }
  Descriptor readEnd;
  Descriptor writeEnd;
};

}  // namespace platform
