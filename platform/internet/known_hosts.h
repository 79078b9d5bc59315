// Hosts that are reached without a name server, such as those of a provider that plays on this
// computer. QUORVANTA_HOSTS names them, parted by blanks:
// "updates.provider.example:443:127.0.0.1:20443". A place that has moved stands there in the same
// way: "127.0.0.1:20110:127.0.0.1:20995". Programs that weren't told, since a setup from elsewhere
// has started them, find the same in the file "hosts" of their desktop.
#pragma once

#include <curl/curl.h>

#include <cstdlib>
#include <sstream>
#include <string>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {

// For CURLOPT_CONNECT_TO. Here, since updates are fetched without the rest of this folder.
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
std::string newPlaceOf(const std::string& address, unsigned port);

// Where they are: "127.0.0.1:20443".
std::vector<std::string> knownPlaces();

}  // namespace platform
