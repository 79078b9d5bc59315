// Headers that would break the library that reads mail, or take a part's text with them.
#pragma once

#include <cstdint>

#include "platform/kernel/files/host_file.h"

namespace platform::mail {

// The library reads groups of addresses within groups by calling itself, so a mail could nest them
// until the program's stack is full; comments without an end could keep it busy for hours; and it
// looks for the empty line behind a header wherever that is. The result is a copy of the file's
// range without such a trap; nothing when there is none.
Descriptor withoutTraps(int file, std::int64_t begin, std::int64_t end);

}  // namespace platform::mail
