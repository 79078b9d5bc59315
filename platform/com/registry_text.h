// Texts below HKEY_CLASSES_ROOT, where classes are described.
#pragma once

#include <string>

namespace platform {

// The default value of a key; empty when there is none.
std::string classesText(const std::string& key);

}  // namespace platform
