// Finding a text in another as a person would.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// Texts that a person takes for the same have the same key, and the key of a text holds those of
// its words. Neither letter case counts nor how an accented, wide or joined letter is written.
std::string searchKey(std::string_view text);

}  // namespace platform
