/*
 * Numbers the IPv6 addresses it is given by their place in a list that only grows, so a number
 * keeps its meaning. One lock guards the list for both directions.
 */
#include "platform/internet/ipv6.h"

#include <cstring>
#include <mutex>
#include <vector>

namespace platform {
namespace {

constexpr HostAddress firstStandIn = 0xF0000000;

std::mutex lock;
std::vector<in6_addr>& known = *new std::vector<in6_addr>;  // threads may outlive statics

}  // namespace

HostAddress standInFor(const in6_addr& address) {
  const std::lock_guard guard(lock);
  // The same address gets the same number again; the second different one gets 0xF0000001.
  std::size_t place = 0;
  while (place < known.size() && std::memcmp(&known[place], &address, sizeof address) != 0) ++place;
  if (place == known.size()) known.push_back(address);
  return firstStandIn + static_cast<HostAddress>(place);
}

bool isStandIn(HostAddress number, in6_addr& address) {
  const std::lock_guard guard(lock);
  // The lower bound is tested first, as the unsigned subtraction would wrap round below it.
  if (number < firstStandIn || number - firstStandIn >= known.size()) return false;
  address = known[number - firstStandIn];
  return true;
}

}  // namespace platform
