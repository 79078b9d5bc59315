/*
 * Searches the list of known hosts, whose entries read "HOST:PORT:NEWHOST:NEWPORT", by their first
 * or their second half.
 */
#include "platform/internet/known_hosts.h"

#include <string_view>

namespace platform {

std::string newPlaceOf(const std::string& address, unsigned port) {
  // The last colon keeps port 20 from matching an entry for 2011.
  const std::string before = address + ":" + std::to_string(port) + ":";
  for (const curl_slist* each = knownHosts(); each; each = each->next)
    if (const std::string_view place = each->data; place.starts_with(before))
      return std::string(place.substr(before.size()));
  return {};
}

std::vector<std::string> knownPlaces() {
  std::vector<std::string> places;
  for (const curl_slist* each = knownHosts(); each; each = each->next) {
    const std::string_view host(each->data);
    places.emplace_back(host.substr(host.find(':', host.find(':') + 1) + 1));
  }
  return places;
}

}  // namespace platform
