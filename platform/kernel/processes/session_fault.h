// Whether programs can work in the folder of this user's desktop. All of them share its files.
#pragma once

#include <string>

namespace platform {

// What the place lacks, in words for the user; empty when all is well. Answers within seconds, also
// where a file server doesn't.
std::string sessionFault();

}  // namespace platform
