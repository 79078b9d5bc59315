// The host's notifications, which it shows for a moment or collects where the person finds them.
#pragma once

#include <string>

namespace platform {

void notifyOnHost(const std::string& text);  // returns at once

}  // namespace platform
