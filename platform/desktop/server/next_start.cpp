/*
 * Decides whether a next start is due, runs the program for it, and finishes the renames that a
 * start cut off left pending.
 */
#include "platform/desktop/server/next_start.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/kernel/files/files.h"
#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/processes/processes.h"

namespace platform {

bool isNextStartWanted() {
  const char* const wanted = ::getenv("QUORVANTA_NEXT_START");
  if (wanted && std::string_view(wanted) == "0") return false;
  const RestartRequest request = restartRequest();
  const bool isWanted = request.requested && (request.flags & EWX_REBOOT);
  return isWanted || isSystemStartCutOff();
}

void beginNextStart() {
  std::string program = layerFolder() / "nextstart";
  char* const arguments[] = {program.data(), nullptr};
  pid_t process = 0;
  // The thread collects the ended child, so that it doesn't stay a zombie, while the caller goes
  // on at once. If the spawn fails, nothing else happens.
  if (::posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) == 0)
    std::thread([process] { ::waitpid(process, nullptr, 0); }).detach();
}

void goOnWithStart() {
  if (isSystemStartCutOff()) runPendingRenames();
}

}  // namespace platform
