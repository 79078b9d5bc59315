// Hosts that only this computer and its neighbours reach: the router, a camera, a printer.
#pragma once

#include <sys/socket.h>

namespace platform {

bool isNearHost(const sockaddr& address);

}  // namespace platform
