// Hosts that only this computer and its neighbours reach: the router, a camera, a printer.
#pragma once

#include <sys/socket.h>

#include <string>

namespace platform {

bool isNearHost(const sockaddr& address);

// A stranger's mail reaches none of them, except for the known hosts of the provider.
bool isClosedToStrangers(const sockaddr& address);
// The same for a host that is named by its number: "192.168.1.1", "[::1]".
bool isClosedToStrangers(std::string host, int port);

// The known hosts are on this computer, so nobody on the line answers in their place.
bool areKnownHostsHere();

}  // namespace platform
