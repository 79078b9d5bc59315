#include "platform/desktop/server/next_start.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/processes.h"

namespace platform {
namespace {

// The program lies beside this one.
std::string nextStartProgram() {
  return std::filesystem::read_symlink("/proc/self/exe").replace_filename("nextstart");
}

}  // namespace

bool beginNextStart() {
  const char* const wanted = ::getenv("QUORVANTA_NEXT_START");
  if (wanted && std::string_view(wanted) == "0") return false;
  const RestartRequest request = restartRequest();
  const bool isWanted = request.requested && (request.flags & EWX_REBOOT);
  if (!isWanted && !isSystemStartCutOff()) return false;
  std::string program = nextStartProgram();
  char* const arguments[] = {program.data(), nullptr};
  pid_t process = 0;
  if (::posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) != 0) {
    return false;
  }
  std::thread([process] { ::waitpid(process, nullptr, 0); }).detach();
  return true;
}

void goOnWithStart() {
  if (isSystemStartCutOff()) runPendingRenames();
}

}  // namespace platform
