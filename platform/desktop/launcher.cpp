/*
 * Reaches the desktop through its socket in the run folder, and starts the desktop program when
 * that fails. connectToDesktop tries once without a lock, then takes start.lock and alternates
 * between trying and starting. tryConnect hands out a socket only when the peer is the same user
 * and has greeted with a number other than 0.
 */
#include "platform/desktop/launcher.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>

#include <cerrno>
#include <cstdio>

#include "platform/desktop/link.h"
#include "platform/desktop/rendezvous.h"
#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

constexpr int attempts = 20;

// The greeting is the first thing on the line. A desktop that is about to end closes instead.
ProgramNumber readGreeting(const Descriptor& socket) {
  FrameHeader greeting{};
  // A desktop that accepts but doesn't greet would otherwise hold the caller for ever. The limit
  // stays set on the socket afterwards.
  const timeval patience{10, 0};
  ::setsockopt(socket.number(), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  ssize_t count;
  do {
    count = ::recv(socket.number(), &greeting, sizeof greeting, MSG_WAITALL);
  } while (count < 0 && errno == EINTR);
  // A greeting is a bare header. A timeout, a short read, a body or another kind all give 0, which
  // tryConnect takes as no connection.
  const bool whole = count == sizeof greeting && greeting.size == 0;
  return whole && greeting.kind == FrameKind::hello ? greeting.call : 0;
}

DesktopConnection tryConnect(const Descriptor& folder) {
  DesktopConnection connection;
  Descriptor socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
  const sockaddr_un address = desktopAddress(folder);
  if (::connect(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) !=
          0 ||
      !peerIsSameUser(socket)) {
    return connection;
  }
  connection.ownNumber = readGreeting(socket);
  if (connection.ownNumber != 0) connection.socket = std::move(socket);
  return connection;
}

// The caller's environment, with its own session even if the variable has been changed since.
std::vector<std::string> desktopEnvironment() {
  std::vector<std::string> result = hostEnvironment();
  // The old entry has to go first: with two of the same name it would be open which one the child
  // reads.
  std::erase_if(result, [](const std::string& variable) {
    return variable.starts_with("QUORVANTA_DESKTOP=");
  });
  result.push_back("QUORVANTA_DESKTOP=" + sessionFolder());
  return result;
}

// Returns when the desktop listens: its first process ends then.
bool startDesktop() {
  const std::string path = layerFolder() / "quorvanta-desktop";
  char* const arguments[] = {const_cast<char*>(path.c_str()), nullptr};
  std::vector<std::string> environment = desktopEnvironment();
  std::vector<char*> variables;
  for (std::string& variable : environment) variables.push_back(variable.data());
  variables.push_back(nullptr);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  // Blocked and ignored signals are inherited across a spawn, so the desktop is given an empty
  // mask and default actions, whatever the caller has set.
  sigset_t none, all;
  sigemptyset(&none);
  sigfillset(&all);
  posix_spawnattr_setsigmask(&attributes, &none);
  posix_spawnattr_setsigdefault(&attributes, &all);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
  pid_t process = 0;
  const int error =
      ::posix_spawn(&process, path.c_str(), nullptr, &attributes, arguments, variables.data());
  posix_spawnattr_destroy(&attributes);
  if (error != 0) {
    std::fprintf(stderr, "quorvanta: %s can't be started: %s\n", path.c_str(), strerror(error));
    return false;
  }
  int status = 0;
  while (::waitpid(process, &status, 0) < 0) {
    if (errno != EINTR) return true;  // somebody else has collected it
  }
  // An end by a signal or with another status counts as a failed start, and connectToDesktop then
  // gives up.
  return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace

DesktopConnection connectToDesktop() {
  const Descriptor folder = openRunFolder();
  if (!folder) return {};
  DesktopConnection connection = tryConnect(folder);
  if (connection.socket) return connection;

  const Descriptor lock(
      ::openat(folder.number(), "start.lock", O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
  while (::flock(lock.number(), LOCK_EX) != 0) {
    if (errno != EINTR) return {};
  }
  // Each round tries before it starts. A program that had to wait for the lock thus finds the
  // desktop that the previous holder started, and doesn't start a second one.
  for (int i = 0; i < attempts; ++i) {
    connection = tryConnect(folder);
    if (connection.socket || !startDesktop()) return connection;
  }
  return connection;
}

}  // namespace platform
