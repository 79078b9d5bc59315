/*
 * Tells by its number whether an address lies on this computer or in its neighbourhood. IPv4
 * addresses are compared with a table of networks, and those of IPv6 by their first bits or by the
 * IPv4 address they hold. The check for strangers then lets the known places through. No name is
 * looked up here.
 */
#include "platform/internet/near_hosts.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>

#include "platform/internet/known_hosts.h"

namespace platform {

namespace {

struct Network {
  std::uint32_t number;
  int length;
  bool has(std::uint32_t host) const { return (host ^ number) >> (32 - length) == 0; }
};
constexpr Network nearNetworks[] = {
    {0x00000000, 8},   // this host
    {0x0A000000, 8},   // 10.0.0.0
    {0x64400000, 10},  // 100.64.0.0, behind a provider's own address
    {0x7F000000, 8},   // 127.0.0.0
    {0xA9FE0000, 16},  // 169.254.0.0
    {0xAC100000, 12},  // 172.16.0.0
    {0xC0A80000, 16},  // 192.168.0.0
    {0xE0000000, 3}    // groups, and what is no host
};

bool isNear(std::uint32_t host) {
  return std::ranges::any_of(nearNetworks, [&](const Network& each) { return each.has(host); });
}

// Some addresses of IPv6 lead to one of IPv4 that they hold.
bool isNear(const in6_addr& address) {
  // Copied, since the four bytes at place 2 aren't aligned for a number.
  const auto heldAt = [&](int place) {
    std::uint32_t host;
    std::memcpy(&host, address.s6_addr + place, sizeof host);
    return ntohl(host);
  };
  // The other eight bytes are 0 and are compared too.
  constexpr std::uint8_t translated[12] = {0x00, 0x64, 0xFF, 0x9B};  // 64:ff9b::
  const std::uint8_t* const bytes = address.s6_addr;
  if (IN6_IS_ADDR_V4MAPPED(&address) ||
      std::equal(std::begin(translated), std::end(translated), bytes))
    return isNear(heldAt(12));
  if (bytes[0] == 0x20 && bytes[1] == 0x02) return isNear(heldAt(2));  // 2002::
  // Compares the first three bits with 001. ::1, fe80:: and fd00:: fail this and are near.
  return (bytes[0] & 0xE0) != 0x20;  // all that the net uses begins with 2 or 3
}

bool isKnownPlace(const sockaddr& address) {
  char host[INET6_ADDRSTRLEN] = "", port[8] = "";
  getnameinfo(&address, address.sa_family == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6),
              host, sizeof host, port, sizeof port, NI_NUMERICHOST | NI_NUMERICSERV);
  // Compared as text and with the port, so another port on the same host isn't known.
  return std::ranges::count(knownPlaces(), std::string(host) + ":" + port) > 0;
}

}  // namespace

bool isNearHost(const sockaddr& address) {
  if (address.sa_family == AF_INET)
    return isNear(ntohl(reinterpret_cast<const sockaddr_in&>(address).sin_addr.s_addr));
  // A family other than these two counts as near and is refused.
  return address.sa_family != AF_INET6 ||
         isNear(reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
}

bool isClosedToStrangers(const sockaddr& address) {
  return isNearHost(address) && !isKnownPlace(address);
}

bool areKnownHostsHere() { return !knownPlaces().empty(); }

// A name makes getaddrinfo fail without a look-up, and the answer false says nothing of where it
// leads. Its addresses have to go through the other overload.
bool isClosedToStrangers(std::string host, int port) {
  std::erase_if(host, [](char each) { return each == '[' || each == ']'; });
  addrinfo onlyNumbers{}, *found = nullptr;
  onlyNumbers.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
  if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &onlyNumbers, &found) != 0)
    return false;
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owned(found, freeaddrinfo);
  return isClosedToStrangers(*found->ai_addr);
}

}  // namespace platform
