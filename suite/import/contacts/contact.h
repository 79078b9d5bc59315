// A person as the converters hand it on: the texts by AddressField.
#pragma once

#include <array>

#include "platform/classlib/classlib.h"
#include "suite/interfaces/converter.h"

using Contact = std::array<CString, addressFieldCount>;
