// Names and passwords for servers that compare their bytes.
#pragma once

#include <string>
#include <vector>

namespace platform {

struct Credentials {
  std::string user;
  std::string password;
};

// What to try, one after the other: servers have other letters than those of ASCII in UTF-8, except
// for accounts that were registered in Windows-1252 long ago. Too many attempts may lock an
// account.
std::vector<Credentials> writingsOf(const Credentials& typed);

}  // namespace platform
