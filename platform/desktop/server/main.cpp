// quorvanta-desktop: started by the first program of a user's session. Its first process ends
// when the desktop listens, so whoever starts it need only wait for that.
#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <cstdio>
#include <cstdlib>

#include "platform/desktop/rendezvous.h"
#include "platform/desktop/server/desktop.h"
#include "platform/desktop/server/next_start.h"
#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/processes/given_up_system.h"

namespace {

using platform::Descriptor;

constexpr auto patienceWithPredecessor = std::chrono::seconds(5);
constexpr char nextStartOption[] = "--next-start";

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

std::string textIn(const Descriptor& file) {
  char text[64];
  const ssize_t size = ::pread(file.number(), text, sizeof text, 0);
  return std::string(text, static_cast<std::size_t>(std::max<ssize_t>(size, 0)));
}

// The lock's file says in which run of the computer a desktop lives, and is empty when it has ended
// as it should. True: the last one has died, and its programs may still be there.
bool noteLife(const Descriptor& lock) {
  const Descriptor computer(::open("/proc/sys/kernel/random/boot_id", O_RDONLY | O_CLOEXEC));
  const std::string run = textIn(computer);
  const bool hasDied = !run.empty() && textIn(lock) == run;
  if (::pwrite(lock.number(), run.data(), run.size(), 0) < 0) return false;
  return hasDied;
}

// Asked to end, as by the host at the end of a session, it hasn't died either.
void endWhenAsked(const Descriptor& lock) {
  static int file;
  file = lock.number();
  struct sigaction action {};
  action.sa_handler = [](int) { ::_exit(::ftruncate(file, 0)); };
  ::sigaction(SIGTERM, &action, nullptr);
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

// An update may have brought another desktop program, and the programs to come expect that one.
void startAnew() {
  const std::string program = platform::layerFolder() / "quorvanta-desktop";
  ::execl(program.c_str(), program.c_str(), nextStartOption, nullptr);
}

}  // namespace

int main(int argc, char** argv) {
  ::close_range(3, ~0u, 0);
  ::umask(077);
  const Descriptor folder = platform::openRunFolder();
  if (!folder) fail("the session's folder is missing or not the user's own");
  const Descriptor lock = lockSession(folder);
  const bool isSuccessor = noteLife(lock);
  platform::goOnWithStart();
  Descriptor listener = listen(folder);
  leaveStarter();
  endWhenAsked(lock);
  platform::Desktop desktop(std::move(listener), isSuccessor);
  if (argc > 1 && std::string_view(argv[1]) == nextStartOption) platform::beginNextStart();
  desktop.run();
  if (!desktop.isRestarting()) platform::removeGivenUpSystem();
  if (::ftruncate(lock.number(), 0) != 0) std::_Exit(1);
  ::unlinkat(folder.number(), "desktop", 0);
  if (desktop.isRestarting()) startAnew();
  std::_Exit(0);  // other threads may still use the desktop
}
