// A disk without room.
#pragma once

#include <signal.h>
#include <sys/resource.h>

// No file of this program can become longer than this for the length of a scope.
class FullDisk {
 public:
  explicit FullDisk(rlim_t longestFile = 4096) {
    ::signal(SIGXFSZ, SIG_IGN);
    ::getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit full{longestFile, before_.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() { ::setrlimit(RLIMIT_FSIZE, &before_); }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  rlimit before_{};
};
