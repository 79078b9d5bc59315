// quorvanta-desktop: started by the first program of a user's session. Its first process ends
// when the desktop listens, so whoever starts it need only wait for that.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <cstdio>
#include <cstdlib>

#include "platform/desktop/rendezvous.h"
#include "platform/desktop/server/desktop.h"
#include "platform/desktop/server/next_start.h"

namespace {

using platform::Descriptor;

constexpr auto patienceWithPredecessor = std::chrono::seconds(5);

[[noreturn]] void fail(const char* what) {
  std::fprintf(stderr, "quorvanta-desktop: %s\n", what);
  std::exit(1);
}

// Held while this desktop lives; the one before may still be on its way out.
Descriptor lockSession(const Descriptor& folder) {
  Descriptor lock(
      ::openat(folder.number(), "desktop.lock", O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
  const auto end = std::chrono::steady_clock::now() + patienceWithPredecessor;
  while (::flock(lock.number(), LOCK_EX | LOCK_NB) != 0) {
    if (std::chrono::steady_clock::now() > end) fail("another desktop runs for this session");
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  return lock;
}

Descriptor listen(const Descriptor& folder) {
  ::unlinkat(folder.number(), "desktop", 0);
  Descriptor socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
  const sockaddr_un address = platform::desktopAddress(folder);
  if (::bind(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
      ::listen(socket.number(), SOMAXCONN) != 0) {
    fail("the session's socket can't be made");
  }
  return socket;
}

void leaveStarter() {
  const pid_t process = ::fork();
  if (process < 0) fail("no process can be made");
  if (process > 0) ::_exit(0);
  ::setsid();
  const int nowhere = ::open("/dev/null", O_RDWR);
  for (int stream = 0; stream <= 2; ++stream) ::dup2(nowhere, stream);
  if (nowhere > 2) ::close(nowhere);
  if (::chdir("/") != 0) std::exit(1);
}

}  // namespace

int main() {
  ::close_range(3, ~0u, 0);
  ::umask(077);
  const Descriptor folder = platform::openRunFolder();
  if (!folder) fail("the session's folder is missing or not the user's own");
  const Descriptor lock = lockSession(folder);
  platform::goOnWithStart();
  Descriptor listener = listen(folder);
  leaveStarter();
  platform::Desktop desktop(std::move(listener));
  desktop.run();
  ::unlinkat(folder.number(), "desktop", 0);
  std::_Exit(0);  // other threads may still use the desktop
}
