// Layer-internal: the question before something that came from outside runs a program.
#pragma once

#include <string>

#include "platform/kernel/types.h"

namespace platform::shell {

// `sent`: the file or the address.
bool confirmStranger(HWND owner, const std::string& sent);

}  // namespace platform::shell
