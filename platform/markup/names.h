// Names of tags, attributes and the like.
#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

namespace platform::markup {

bool isOneOf(const auto& names, std::string_view name) {
  return std::ranges::find(names, name) != std::end(names);
}

}  // namespace platform::markup
