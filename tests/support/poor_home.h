// A home folder on a file server that can't do all that programs need. Only for a child process,
// and for what it starts.
#pragma once

#include <errno.h>
#include <fcntl.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <stddef.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <iterator>

// Installs a system call filter that makes file locks fail or hang, or makes shared mappings of
// files fail. The filter sees numbers, not paths, so this holds for files in every folder. It
// can't be taken off again and passes to child processes and the programs they start. It covers
// the calling thread and those started from it later, so it has to be entered before other threads
// exist.
enum class PoorHome { refusesLocks, hangsInLocks, sharesNoMemory };

inline bool enterHome(PoorHome kind) {
  constexpr unsigned number = offsetof(seccomp_data, nr), second = offsetof(seccomp_data, args[1]),
                     fourth = offsetof(seccomp_data, args[3]),
                     fifth = offsetof(seccomp_data, args[4]);
  // The low bits carry the error that the caller sees; the call itself isn't carried out.
  const unsigned answer = kind == PoorHome::refusesLocks   ? SECCOMP_RET_ERRNO | ENOLCK
                          : kind == PoorHome::hangsInLocks ? SECCOMP_RET_USER_NOTIF
                                                           : SECCOMP_RET_ERRNO | ENODEV;
  // Each line: what to look at, or where to go on, counted from the next line.
  sock_filter locks[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, number),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_flock, 7, 0),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_fcntl, 0, 5),
                         BPF_STMT(BPF_LD | BPF_W | BPF_ABS, second),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, F_SETLK, 4, 0),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, F_SETLKW, 3, 0),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, F_OFD_SETLK, 2, 0),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, F_OFD_SETLKW, 1, 0),
                         BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
                         BPF_STMT(BPF_RET | BPF_K, answer)};
  // A descriptor of -1 means memory without a file, which stays allowed even when shared. Adding
  // or removing a line changes the jumps across it: the 4 of the second line leads to the line
  // that allows.
  sock_filter memory[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, number),
                          BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_mmap, 0, 4),
                          BPF_STMT(BPF_LD | BPF_W | BPF_ABS, fifth),
                          BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, 0xFFFFFFFF, 2, 0),
                          BPF_STMT(BPF_LD | BPF_W | BPF_ABS, fourth),
                          BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, MAP_SHARED, 1, 0),
                          BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
                          BPF_STMT(BPF_RET | BPF_K, answer)};
  const bool isMemory = kind == PoorHome::sharesNoMemory;
  const sock_fprog program{
      static_cast<unsigned short>(isMemory ? std::size(memory) : std::size(locks)),
      isMemory ? memory : locks};
  // The open listener, which nobody reads, is what hangs.
  const unsigned flags = kind == PoorHome::hangsInLocks ? SECCOMP_FILTER_FLAG_NEW_LISTENER : 0;
  // Without the first call, the kernel refuses a filter from a process without privileges. With a
  // listener, success is a descriptor and not 0, hence the comparison.
  return ::prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
         ::syscall(SYS_seccomp, SECCOMP_SET_MODE_FILTER, flags, &program) >= 0;
}
