/*
 * Finds the part that an address in a page means, by the whole address or else by the name behind
 * its last slash. Of several parts with the same key, the first one added keeps it.
 */
#include "platform/mailstore/mime/part_locations.h"

namespace platform::mail {
namespace {

std::string_view nameIn(std::string_view address) {
  // Without a slash, npos + 1 is 0, and the whole address is the name.
  return address.substr(address.find_last_of("/\\") + 1);
}

bool isRelative(std::string_view address) {
  // A colon counts only before the first separator: "cid:a" isn't relative, "a/b:c" is.
  return address.substr(0, address.find_first_of("/\\?#")).find(':') == std::string_view::npos;
}

}  // namespace

void PartLocations::add(const std::string& location, std::size_t part) {
  if (location.empty()) return;
  parts_.try_emplace(location, part);
  byName_.try_emplace(std::string(nameIn(location)), part);
}

std::optional<std::size_t> PartLocations::find(std::string_view source) const {
  const auto part = parts_.find(source);
  if (part != parts_.end()) return part->second;
  // What it is relative to, senders say in several ways, or not at all.
  const auto named =
      !source.empty() && isRelative(source) ? byName_.find(nameIn(source)) : byName_.end();
  return named == byName_.end() ? std::nullopt : std::optional(named->second);
}

}  // namespace platform::mail
