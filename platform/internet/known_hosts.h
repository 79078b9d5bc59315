// Hosts that are reached without a name server, such as those of a provider that plays on this
// computer. QUORVANTA_HOSTS names them, parted by blanks:
// "updates.quorvanta.example:443:127.0.0.1:20443".
#pragma once

#include <curl/curl.h>

#include <cstdlib>
#include <sstream>
#include <string>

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

}  // namespace platform
