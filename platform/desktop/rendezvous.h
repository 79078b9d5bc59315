// Where programs and their desktop find each other: the private folder "run" of the session.
#pragma once

#include <sys/socket.h>
#include <sys/un.h>

#include "platform/kernel/files/host_file.h"

namespace platform {

// The open folder; none when it isn't the user's own.
Descriptor openRunFolder(bool make = true);
// The desktop's socket by way of the open folder, so that its path may have any length.
sockaddr_un desktopAddress(const Descriptor& runFolder);
// Only the same user may talk to us.
bool peerIsSameUser(const Descriptor& socket);
pid_t processBehind(const Descriptor& socket);  // 0: it can't be seen from here

}  // namespace platform
