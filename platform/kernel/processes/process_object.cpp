/*
 * Turns the end of a host process into a waitable object with an exit code. The two watch
 * functions create the object and start a detached thread on it, which sleeps until the process is
 * gone, stores the result under the object's lock and then calls changed(). The thread owns a
 * share of the object, so it lives until that moment even if every handle is closed before.
 * Children are also found by number, as only the object that reaps a child learns its code.
 */
#include "platform/kernel/processes/process_object.h"

#include <poll.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

extern "C" {
#include <sys/pidfd.h>  // says nothing of C itself
}

#include "platform/kernel/modules/program_table.h"
#include "platform/kernel/processes/threads.h"

namespace platform {
namespace {

constexpr DWORD crashCode = 0xC0000005;

// Children that somebody still holds, so that their number leads to the object with the exit code.
struct Children {
  std::mutex lock;
  // Weak, so that the list keeps no object alive; an expired entry looks like an unknown number to
  // findChild.
  std::map<DWORD, std::weak_ptr<ProcessObject>> byId;

  static Children& instance() {
    static Children& children = *new Children;
    return children;
  }
};

std::shared_ptr<ProcessObject> findChild(DWORD id) {
  Children& children = Children::instance();
  std::lock_guard guard(children.lock);
  const auto found = children.byId.find(id);
  return found == children.byId.end() ? nullptr : found->second.lock();
}

}  // namespace

std::shared_ptr<ProcessObject> ProcessObject::watchChild(DWORD id) {
  const auto process = std::make_shared<ProcessObject>(id);
  {
    Children& children = Children::instance();
    std::lock_guard guard(children.lock);
    // Ended children leave the list only here, when the next one is entered.
    std::erase_if(children.byId, [](const auto& child) { return child.second.expired(); });
    children.byId[id] = process;
  }
  process->startWatching(process, true);
  return process;
}

std::shared_ptr<ProcessObject> ProcessObject::watchProgram(DWORD id) {
  // A second object for a child would end without a code, so the one that waits for it is handed
  // out again.
  if (auto child = findChild(id)) return child;
  const auto programs = runningPrograms();
  if (std::none_of(programs.begin(), programs.end(),
                   [id](const ProgramRecord& program) { return program.id == id; }))
    return nullptr;
  const auto process = std::make_shared<ProcessObject>(id);
  process->startWatching(process, false);
  return process;
}

ProcessObject::~ProcessObject() {
  if (descriptor_ >= 0) close(descriptor_);
}

void ProcessObject::startWatching(std::shared_ptr<ProcessObject> self, bool isChild) {
  // Set before the thread exists, as waitForEnd reads both fields without the lock.
  descriptor_ = pidfd_open(static_cast<pid_t>(id_), 0);
  startTime_ = processStatus(id_).value_or(ProcessStatus{}).startTime;
  std::thread([self = std::move(self), isChild] { self->waitForEnd(isChild); }).detach();
}

void ProcessObject::waitForEnd(bool isChild) {
  // The host lets only a parent call waitpid. For others the descriptor becomes readable at the
  // end, which tells nothing about the code.
  if (!isChild) {
    pollfd end{descriptor_, POLLIN, 0};
    while (poll(&end, 1, -1) < 0 && errno == EINTR) {
    }
    finish({});
    return;
  }
  int status = 0;
  while (waitpid(static_cast<pid_t>(id_), &status, 0) < 0 && errno == EINTR) {
  }
  // The host keeps 8 bits of an exit code: 259 arrives as 3. The full one from takeExitCode goes
  // first; a child ended by a signal without one gets crashCode.
  const DWORD narrow = WIFEXITED(status) ? static_cast<DWORD>(WEXITSTATUS(status)) : crashCode;
  finish(takeExitCode(id_, startTime_).value_or(narrow));
}

void ProcessObject::finish(std::optional<DWORD> exitCode) {
  {
    std::lock_guard guard(lock_);
    ended_ = true;
    // After kill() the host reports just a signal, so the caller's code wins, even if it is 0.
    exitCode_ = killedWith_ ? killedWith_ : exitCode;
  }
  changed();
}

bool ProcessObject::signalled() {
  std::lock_guard guard(lock_);
  return ended_;
}

std::optional<DWORD> ProcessObject::exitCode() {
  std::lock_guard guard(lock_);
  return ended_ ? exitCode_ : STILL_ACTIVE;
}

bool ProcessObject::kill(DWORD exitCode) {
  std::lock_guard guard(lock_);
  // The lock is held until the code is noted, so finish() can't slip in between the signal and
  // killedWith_.
  if (ended_ || pidfd_send_signal(descriptor_, SIGKILL, nullptr, 0) != 0) return false;
  killedWith_ = exitCode;
  return true;
}

}  // namespace platform
