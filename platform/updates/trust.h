// Library-internal: whom all sessions of this program trust.
#pragma once

#include <string>
#include <vector>

#include "platform/updates/update_client.h"

namespace updates {

struct Trust {
  std::string authority;
  std::vector<std::string> accountHosts;  // "host:port"

  // Whether it may hear the account's name and password.
  bool includes(const std::string& address) const;
};

Trust currentTrust();
void setTrust(const UpdateTrust& trust);

}  // namespace updates
