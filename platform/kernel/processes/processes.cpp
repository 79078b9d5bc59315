/*
 * Starts, opens and ends programs by the calls of Windows, on top of posix_spawn. CreateProcess
 * finds the program, checks that the host may run it, builds its arguments and environment, spawns
 * it, enters it in the program table and lets a ProcessObject watch it; a step that fails ends the
 * call before anything later happens. WinExec takes the same way and translates the error. Our own
 * process has one shared object that is never watched, so ending it goes through endProcessNow and
 * not through a signal.
 */
#include "platform/kernel/processes/processes.h"

#include <signal.h>
#include <spawn.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/modules/elf.h"
#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/modules/program_table.h"
#include "platform/kernel/processes/command_line.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/process_object.h"
#include "platform/kernel/processes/program_start.h"
#include "platform/kernel/processes/threads.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

// Windows knows no permission to run, but the host does, and it keeps what somebody has sent from
// becoming a program: only an installation gives it.
bool mayRun(const std::string& hostFile) {
  // A missing or shorter file leaves zeros here, which don't make a script.
  std::array<char, 2> start{};
  std::ifstream(hostFile, std::ios::binary).read(start.data(), start.size());
  const Code code = codeIn(hostFile);
  const bool isScript = code == Code::none && start[0] == '#' && start[1] == '!';
  const bool isAllowed = access(hostFile.c_str(), X_OK) == 0;
  if (isAllowed && (code == Code::whole || isScript)) return true;
  // Just a whole program without the permission is "access denied". A script without it counts as
  // a bad format, like a text file.
  SetLastError(code == Code::whole ? ERROR_ACCESS_DENIED : ERROR_BAD_EXE_FORMAT);
  return false;
}

// Programs of the host know nothing of drives.
std::string hostArgument(const std::string& argument) {
  // At least the three characters of "C:\" are needed; "C:" and "C:a" stay as they are, and so
  // does a path for which hostPath finds nothing.
  const bool isPath = argument.size() > 2 && argument[1] == ':' && argument[2] == '\\';
  const std::string path = isPath ? hostPath(argument) : std::string();
  return path.empty() ? argument : path;
}

// The ending decides, in capitals or not. Such a program gets its arguments with drives and the
// layer's folder; others get host paths and an unchanged library path.
bool isOurs(const ProgramCall& call) { return upperCase(call.path).ends_with(".EXE"); }

std::vector<std::string> argumentsFor(const ProgramCall& call, const std::string& hostFile) {
  // The program's name is cut off and the host file takes its place as argument 0: `SHOW.EXE "a b"
  // c` becomes the host file, `a b` and `c`.
  std::vector<std::string> arguments = splitCommandLine(splitProgram(call.commandLine).rest);
  if (!isOurs(call))
    std::transform(arguments.begin(), arguments.end(), arguments.begin(), hostArgument);
  arguments.insert(arguments.begin(), hostFile);
  return arguments;
}

// A program that doesn't find the layer by itself, such as a copy in the temporary folder, runs on
// ours.
void passLayer(std::vector<std::string>& variables) {
  constexpr std::string_view name = "LD_LIBRARY_PATH=";
  const std::string own = layerFolder();
  std::string folders = own;
  const auto former = std::ranges::find_if(
      variables, [&](const std::string& variable) { return variable.starts_with(name); });
  // Our folder stays in front, as the loader searches from left to right. With "/own" as ours,
  // "/own:/x::lib:/y" becomes "/own:/x:/y": the repeated, the empty and the relative folder are
  // dropped.
  if (former != variables.end()) {
    std::istringstream others(former->substr(name.size()));
    for (std::string folder; std::getline(others, folder, ':');)  // an empty one is the current one
      if (folder != own && folder.starts_with('/')) folders += ":" + folder;
    variables.erase(former);
  }
  variables.push_back(std::string(name) + folders);
}

std::vector<std::string> environmentFor(const ProgramCall& call, const STARTUPINFO* startup) {
  std::vector<std::string> variables = hostEnvironment();
  // The note of our own start would otherwise reach the child beside the new one.
  std::erase_if(variables, StartNote::isPartOf);
  StartNote note;
  note.commandLine = call.commandLine;
  // Without the flag wShowWindow means nothing; the child then finds no show command and takes its
  // default.
  if (startup && startup->dwFlags & STARTF_USESHOWWINDOW) note.showCommand = startup->wShowWindow;
  for (std::string& variable : note.variables()) variables.push_back(std::move(variable));
  if (isOurs(call)) passLayer(variables);
  return variables;
}

// The pointers lead into `texts`, which must stay alive and unchanged while they are used. The
// null at the end is what posix_spawn stops at.
std::vector<char*> pointersTo(std::vector<std::string>& texts) {
  std::vector<char*> pointers;
  for (std::string& text : texts) pointers.push_back(text.data());
  pointers.push_back(nullptr);
  return pointers;
}

// Returns the process's number, or 0 with the error set. The child gets the three standard files
// and no other, and none of our signal settings.
DWORD spawn(const std::string& hostFile, std::vector<std::string> arguments,
            std::vector<std::string> environment, const std::string& hostFolder) {
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  if (!hostFolder.empty()) posix_spawn_file_actions_addchdir_np(&actions, hostFolder.c_str());
  posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  sigset_t signals;
  sigemptyset(&signals);
  posix_spawnattr_setsigmask(&attributes, &signals);
  sigfillset(&signals);
  posix_spawnattr_setsigdefault(&attributes, &signals);
  // Without these flags both signal sets would be ignored. The child starts with no signal blocked
  // and each one at its default.
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
  pid_t id = 0;
  const int failure = posix_spawn(&id, hostFile.c_str(), &actions, &attributes,
                                  pointersTo(arguments).data(), pointersTo(environment).data());
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  if (!failure) return static_cast<DWORD>(id);
  // posix_spawn returns its error instead of leaving it in errno.
  SetLastError(failure == ENOEXEC ? ERROR_BAD_EXE_FORMAT : errorFromErrno(failure));
  return 0;
}

std::shared_ptr<ProcessObject> findProcess(HANDLE handle) {
  auto process = findObject<ProcessObject>(handle);
  if (!process) SetLastError(ERROR_INVALID_HANDLE);
  return process;
}

}  // namespace

// No thread watches this object and it has no descriptor, so it stays unsignalled and kill() can't
// work on it. There is just one, which lets TerminateProcess recognise it by comparing pointers.
std::shared_ptr<KernelObject> currentProcessObject() {
  static const std::shared_ptr<ProcessObject>& own =
      *new std::shared_ptr<ProcessObject>(std::make_shared<ProcessObject>(GetCurrentProcessId()));
  return own;
}

}  // namespace platform

using namespace platform;

BOOL CreateProcess(LPCSTR application, LPCSTR commandLine, LPSECURITY_ATTRIBUTES,
                   LPSECURITY_ATTRIBUTES, BOOL, DWORD, LPVOID environment, LPCSTR folder,
                   LPSTARTUPINFO startup, LPPROCESS_INFORMATION information) {
  if (environment) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  const auto call = findProgram(application, commandLine);
  if (!call) return FALSE;
  const std::string hostFile = hostPath(call->path);
  if (!mayRun(hostFile)) return FALSE;
  const std::string hostFolder = folder ? hostPath(folder) : std::string();
  // spawn takes an empty folder for "stay in the caller's", so a named folder without a host path
  // has to fail here.
  if (folder && hostFolder.empty()) return FALSE;
  const DWORD id =
      spawn(hostFile, argumentsFor(*call, hostFile), environmentFor(*call, startup), hostFolder);
  if (id == 0) return FALSE;
  enterChild(id, call->path);
  // Needed even if the caller wants no handles, as with WinExec: the watching thread also reaps
  // the child.
  const auto process = ProcessObject::watchChild(id);
  // Both handles stand for the same object and are closed one by one. The one for the thread is
  // thus signalled when the whole process ends, and the process's number serves as the thread's
  // too.
  if (information) *information = {addObject(process), addObject(process), id, id};
  return TRUE;
}

UINT WinExec(LPCSTR commandLine, UINT showCommand) {
  constexpr UINT started = 33;
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  startup.dwFlags = STARTF_USESHOWWINDOW;
  startup.wShowWindow = static_cast<WORD>(showCommand);
  if (CreateProcess(nullptr, commandLine, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                    nullptr))
    return started;
  const DWORD error = GetLastError();
  // Results above 31 mean success, so errors are cut to fit: 5 stays 5, 87 becomes 31. The bad
  // format, 193, would be lost that way and gets its old number 11.
  return error == ERROR_BAD_EXE_FORMAT ? ERROR_BAD_FORMAT : std::min<UINT>(error, 31);
}

HANDLE OpenProcess(DWORD, BOOL, DWORD processId) {
  // watchProgram would make another object for us, which TerminateProcess wouldn't recognise as
  // our own.
  if (processId == GetCurrentProcessId()) return addObject(currentProcessObject());
  if (const auto process = ProcessObject::watchProgram(processId)) return addObject(process);
  SetLastError(ERROR_INVALID_PARAMETER);
  return nullptr;
}

BOOL GetExitCodeProcess(HANDLE handle, LPDWORD exitCode) {
  if (handle == GetCurrentProcess()) {
    *exitCode = STILL_ACTIVE;
    return TRUE;
  }
  const auto process = findProcess(handle);
  if (!process) return FALSE;
  // Empty only for a process that has ended with an unknown code; *exitCode is then left
  // untouched.
  const auto code = process->exitCode();
  if (code) *exitCode = *code;
  if (!code) SetLastError(ERROR_ACCESS_DENIED);
  return code.has_value();
}

BOOL TerminateProcess(HANDLE handle, UINT exitCode) {
  if (handle == GetCurrentProcess()) endProcessNow(exitCode);
  const auto process = findProcess(handle);
  if (!process) return FALSE;
  // Handles from OpenProcess can mean ourselves too. endProcessNow doesn't return.
  if (process == currentProcessObject()) endProcessNow(exitCode);
  // True means that the signal is sent, not that the process is gone: wait for the handle to know
  // that.
  if (process->kill(exitCode)) return TRUE;
  SetLastError(ERROR_ACCESS_DENIED);
  return FALSE;
}

DWORD GetCurrentProcessId() { return static_cast<DWORD>(getpid()); }

DWORD WaitForInputIdle(HANDLE process, DWORD) { return findProcess(process) ? 0 : WAIT_FAILED; }
