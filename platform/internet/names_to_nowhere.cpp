// A name that leads to "0.0.0.0" leads nowhere: lists that block advertisements say so. Linux takes
// it for this computer, and the web engine for a server of the web, so a stranger's name would
// reach what runs here. The engine finds this function before the one of the C library.
#include <arpa/inet.h>
#include <dlfcn.h>
#include <netdb.h>

#include <string_view>

namespace {

bool isNowhere(const sockaddr& address) {
  if (address.sa_family == AF_INET)
    return reinterpret_cast<const sockaddr_in&>(address).sin_addr.s_addr == INADDR_ANY;
  if (address.sa_family != AF_INET6) return false;
  const in6_addr& host = reinterpret_cast<const sockaddr_in6&>(address).sin6_addr;
  const bool holdsOlder = IN6_IS_ADDR_V4MAPPED(&host) && host.s6_addr32[3] == INADDR_ANY;
  return IN6_IS_ADDR_UNSPECIFIED(&host) || holdsOlder;
}

// Who writes the number itself means this computer, or all its addresses for a server.
bool isNumber(const char* host) {
  in_addr unused;
  return std::string_view(host).find(':') != std::string_view::npos || inet_aton(host, &unused);
}

}  // namespace

extern "C" __attribute__((visibility("default"))) int getaddrinfo(const char* host,
                                                                  const char* service,
                                                                  const addrinfo* wishes,
                                                                  addrinfo** found) {
  static const auto ofLibrary =
      reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  const int error = ofLibrary(host, service, wishes, found);
  if (error != 0 || !host || isNumber(host)) return error;
  for (const addrinfo* each = *found; each; each = each->ai_next) {
    if (!isNowhere(*each->ai_addr)) continue;
    freeaddrinfo(*found);
    *found = nullptr;
    return EAI_NONAME;
  }
  return 0;
}
