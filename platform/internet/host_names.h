// Addresses with letters beyond ASCII: as the network has them, and as a person reads them.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// "xn--mller-kva.example" for "müller.example". What can't be a host's name stays as it is.
std::string hostForNetwork(std::string_view host);
// The host of a mail address.
std::string mailAddressForNetwork(const std::string& address);

// A web address with its letters in place of their codes. A host that could be taken for another
// one keeps them.
std::string readableAddress(std::string_view address);
// The same for a line that may not hold all of it. Of a long host the end is left, which tells
// whose it is.
std::string briefAddress(std::string_view address);

}  // namespace platform
