// The order in which people look for texts in a list: that of their language, not of the bytes.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// Below, at or above 0. Letter case doesn't count, accents only between texts that equal otherwise.
int compareForSorting(std::string_view first, std::string_view second);
// For many texts: the keys' bytes compare as the texts do.
std::string sortKey(std::string_view text);

}  // namespace platform
