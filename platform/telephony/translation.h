// Library-internal: turns a canonical number into what is dialed from a location.
#pragma once

#include <string>

#include "platform/telephony/dialing_locations.h"

namespace platform {

struct DialedNumber {
  std::string dialable;     // "T9,14045551212"
  std::string displayable;  // "9, 1 (404) 555-1212"
  DWORD targetCode = 0;     // country code
  DWORD results = 0;        // LINETRANSLATERESULT_
};
DialedNumber translateNumber(const DialingLocation& location, const DialingCountry& country,
                             const std::string& address, DWORD options);

}  // namespace platform
