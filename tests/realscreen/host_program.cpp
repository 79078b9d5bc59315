/*
 * Runs a program beside the test by fork and execvp, and stops and collects it in the destructor.
 * The child asks for SIGTERM at its parent's death and keeps no open files below 256 but keptFile.
 */
#include "tests/realscreen/host_program.h"

#include <fcntl.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

HostProgram::HostProgram(const std::vector<std::string>& command, int keptFile) {
  // Filled before the fork, since allocating in the child of a threaded program may wait forever
  // for a lock.
  std::vector<char*> words;
  for (const std::string& word : command) words.push_back(const_cast<char*>(word.c_str()));
  words.push_back(nullptr);
  const pid_t parent = ::getpid();
  process_ = ::fork();
  if (process_ != 0) return;
  ::prctl(PR_SET_PDEATHSIG, SIGTERM);
  // The parent may have died before prctl, and then no signal would come.
  if (::getppid() != parent) ::_exit(1);
  const int nothing = ::open("/dev/null", O_RDWR);
  for (const int file : {0, 1, 2}) ::dup2(nothing, file);
  for (int file = 3; file < 256; ++file)
    if (file != keptFile) ::close(file);
  ::execvp(words[0], words.data());
  ::_exit(127);
}

std::vector<std::string> sessionBus() {
  const std::string address = ::getenv("DBUS_SESSION_BUS_ADDRESS");
  return {"dbus-daemon", "--session", "--nopidfile", "--nofork", "--address=" + address};
}

HostProgram::~HostProgram() {
  // After a failed fork this is -1, and kill would take that for every process it may reach.
  if (process_ <= 0) return;
  ::kill(process_, SIGTERM);
  ::kill(process_, SIGCONT);  // it may have been stopped
  ::waitpid(process_, nullptr, 0);
}
