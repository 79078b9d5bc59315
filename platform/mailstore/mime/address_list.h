// The people that a header line of a mail names.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform::mail {

// Encoded words are still encoded. One of the two may be empty.
struct WrittenAddress {
  std::string name;
  std::string address;
};

// Real mail keeps to few rules. Nobody who is named goes lost, whatever the address looks like.
std::vector<WrittenAddress> readAddresses(std::string_view line);

}  // namespace platform::mail
