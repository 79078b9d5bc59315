#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace rescompile {

// The names that resource text may use without defining them: styles, keys and usual commands.
std::optional<std::uint32_t> findSymbol(std::string_view name);

}  // namespace rescompile
