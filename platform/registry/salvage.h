// Library-internal: what can still be had of a damaged registry.
#pragma once

#include <string>

namespace platform::registry {

// Writes a new registry file with every key and value that the damaged one still gives. Where it
// fails, what the other one, an older copy or a new registry, has in that place stands in. False
// when no sound file came of it.
bool salvage(const std::string& damaged, const std::string& other, const std::string& target);

}  // namespace platform::registry
