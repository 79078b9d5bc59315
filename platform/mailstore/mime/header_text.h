// Headers as senders really write them.
#pragma once

#include <string>
#include <string_view>

namespace platform::mail {

// The same header in UTF-8, where each encoded text is whole: senders cut one anywhere, name the
// wrong character set or none. `charset` is that of the message's text, which bytes without a name
// are in as a rule.
std::string tidyHeader(std::string_view header, const char* charset);

}  // namespace platform::mail
