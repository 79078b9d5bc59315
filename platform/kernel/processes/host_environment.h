// The host's variables. Libraries read them on any thread, without a lock, so nobody else calls
// setenv: it frees the list that they may be reading.
#pragma once

#include <string>
#include <vector>

namespace platform {

// As they are at one moment, each as "NAME=value".
std::vector<std::string> hostEnvironment();

bool setHostVariable(const std::string& name, const std::string& value);
void removeHostVariable(const std::string& name);

}  // namespace platform
