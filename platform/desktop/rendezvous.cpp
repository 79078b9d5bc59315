/*
 * Opens the session's run folder, builds the address of the desktop's socket in it, and asks the
 * kernel who is at the other end of a connection.
 */
#include "platform/desktop/rendezvous.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cstdio>

#include "platform/kernel/processes/session.h"

namespace platform {

Descriptor openRunFolder(bool make) {
  const std::string path = sessionFile("run");
  if (make) ::mkdir(path.c_str(), 0700);
  Descriptor folder(::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
  struct stat status {};
  if (!folder || ::fstat(folder.number(), &status) != 0 || status.st_uid != ::geteuid()) return {};
  // Any right for group or others is taken away: 0755 leaves 055 under the mask, so the folder is
  // set to 0700.
  if ((status.st_mode & 077) != 0 && ::fchmod(folder.number(), 0700) != 0) return {};
  return folder;
}

sockaddr_un desktopAddress(const Descriptor& runFolder) {
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  // Descriptor 7 gives /proc/self/fd/7/desktop, so the folder must stay open while the address is
  // used.
  std::snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/desktop",
                runFolder.number());
  return address;
}

static ucred peerOf(const Descriptor& socket) {
  // If the kernel gives no answer, these values remain and match no user.
  ucred peer{0, static_cast<uid_t>(-1), static_cast<gid_t>(-1)};
  socklen_t size = sizeof peer;
  ::getsockopt(socket.number(), SOL_SOCKET, SO_PEERCRED, &peer, &size);
  return peer;
}

bool peerIsSameUser(const Descriptor& socket) { return peerOf(socket).uid == ::geteuid(); }
pid_t processBehind(const Descriptor& socket) { return peerOf(socket).pid; }

}  // namespace platform
