// Reading UTF-8, as the host's file names and many libraries use it.
#pragma once

#include <string_view>

namespace platform {

// Added to a byte that belongs to no character.
inline constexpr char32_t invalidUtf8 = 0x110000;

char32_t nextUtf8(std::string_view text, std::size_t& position);

}  // namespace platform
