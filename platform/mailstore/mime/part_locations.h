// The parts of a mail by the addresses under which its page names them ("Content-Location").
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace platform::mail {

class PartLocations {
 public:
  bool isEmpty() const { return parts_.empty(); }
  void add(const std::string& location, std::size_t part);
  // `source` is the address that the page names.
  std::optional<std::size_t> find(std::string_view source) const;

 private:
  std::map<std::string, std::size_t, std::less<>> parts_;
  std::map<std::string, std::size_t, std::less<>> byName_;  // without their folders
};

}  // namespace platform::mail
