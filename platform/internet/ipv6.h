// Library-internal: a HostAddress has no room for an address of IPv6. A number that no host has, of
// 240.0.0.0/4, stands for it as long as the program runs.
#pragma once

#include <netinet/in.h>

#include "platform/internet/sockets.h"

namespace platform {

HostAddress standInFor(const in6_addr& address);
// false: the number stands for itself.
bool isStandIn(HostAddress number, in6_addr& address);

}  // namespace platform
