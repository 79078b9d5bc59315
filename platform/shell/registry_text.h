// Layer-internal: single values of the registry.
#pragma once

#include <string>

#include "platform/registry/registry.h"

namespace platform::shell {

// Empty when there is none.
std::string registryText(HKEY root, const std::string& key, const std::string& name = "");
bool hasRegistryValue(HKEY root, const std::string& key, const std::string& name);

}  // namespace platform::shell
