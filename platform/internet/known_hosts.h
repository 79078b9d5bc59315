// Hosts that are reached without a name server, such as those of a provider that plays on this
// computer. QUORVANTA_HOSTS names them, parted by blanks:
// "updates.quorvanta.example:443:127.0.0.1:20443".
#pragma once

#include <curl/curl.h>
#include <netdb.h>
#include <netinet/in.h>

#include <cstdlib>
#include <sstream>
#include <string>
#include <string_view>

namespace platform {

// For CURLOPT_CONNECT_TO.
inline curl_slist* knownHosts() {
  static curl_slist* const hosts = [] {
    const char* const all = std::getenv("QUORVANTA_HOSTS");
    std::istringstream words(all ? all : "");
    curl_slist* list = nullptr;
    for (std::string host; words >> host;) list = curl_slist_append(list, host.c_str());
    return list;
  }();
  return hosts;
}

// One of them is there.
inline bool isKnownPlace(const sockaddr& address) {
  char host[INET6_ADDRSTRLEN] = "", port[8] = "";
  getnameinfo(&address, address.sa_family == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6),
              host, sizeof host, port, sizeof port, NI_NUMERICHOST | NI_NUMERICSERV);
  const std::string place = std::string(":") + host + ":" + port;
  for (const curl_slist* each = knownHosts(); each; each = each->next)
    if (std::string_view(each->data).ends_with(place)) return true;
  return false;
}

}  // namespace platform
