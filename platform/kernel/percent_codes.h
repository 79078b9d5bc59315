// Addresses name letters by their codes: "my%20page.htm".
#pragma once

#include <string>
#include <string_view>

namespace platform {

std::string withoutPercentCodes(std::string_view text);

}  // namespace platform
