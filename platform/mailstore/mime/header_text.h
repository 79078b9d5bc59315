// Headers as senders really write them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform::mail {

// The same header in UTF-8, where each encoded text is whole: senders cut one anywhere, name the
// wrong character set or none. `charset` is that of the message's text, which bytes without a name
// are in as a rule.
std::string tidyHeader(std::string_view header, const char* charset);

// Of the parameter that names one in front of its bytes ("name*=iso-8859-1''%E9"). Gives the one
// that was there.
std::optional<std::string> replaceCharset(std::string& header, std::string_view name,
                                          std::string_view charset);

}  // namespace platform::mail
