// Hosts that are reached without a name server, such as those of a provider that plays on this
// computer. QUORVANTA_HOSTS names them, parted by blanks:
// "updates.provider.example:443:127.0.0.1:20443". A place that has moved stands there in the same
// way: "127.0.0.1:20110:127.0.0.1:20995". Programs that weren't told, since a setup from elsewhere
// has started them, find the same in the file "hosts" of their desktop.
#pragma once

#include <curl/curl.h>
#include <netdb.h>
#include <netinet/in.h>

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {

// For CURLOPT_CONNECT_TO.
inline curl_slist* knownHosts() {
  static curl_slist* const hosts = [] {
    const char* const told = std::getenv("QUORVANTA_HOSTS");
    std::istringstream words(told ? told : readHostFile(sessionFile("hosts")).value_or(""));
    curl_slist* list = nullptr;
    for (std::string host; words >> host;) list = curl_slist_append(list, host.c_str());
    return list;
  }();
  return hosts;
}

// "127.0.0.1:20995" for what was at this address before; empty: it is still there.
inline std::string_view newPlaceOf(const std::string& address, unsigned port) {
  const std::string before = address + ":" + std::to_string(port) + ":";
  for (const curl_slist* each = knownHosts(); each; each = each->next)
    if (const std::string_view place = each->data; place.starts_with(before))
      return place.substr(before.size());
  return {};
}

// Where they are: "127.0.0.1:20443".
inline std::vector<std::string> knownPlaces() {
  std::vector<std::string> places;
  for (const curl_slist* each = knownHosts(); each; each = each->next) {
    const std::string_view host(each->data);
    places.emplace_back(host.substr(host.find(':', host.find(':') + 1) + 1));
  }
  return places;
}
inline bool isKnownPlace(const sockaddr& address) {
  char host[INET6_ADDRSTRLEN] = "", port[8] = "";
  getnameinfo(&address, address.sa_family == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6),
              host, sizeof host, port, sizeof port, NI_NUMERICHOST | NI_NUMERICSERV);
  return std::ranges::count(knownPlaces(), std::string(host) + ":" + port) > 0;
}

}  // namespace platform
