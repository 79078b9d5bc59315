// Names and passwords for servers that compare their bytes.
#pragma once

#include <string>
#include <vector>

namespace platform {

struct Credentials {
  std::string user;
  std::string password;
};

// What to try, one after the other. The provider has other letters than those of ASCII in
// Windows-1252, as they were registered; other servers may have them in UTF-8.
std::vector<Credentials> writingsOf(const Credentials& typed);

}  // namespace platform
