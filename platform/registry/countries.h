// The countries that the telephone system knows, as the registry's country list has them.
#pragma once

#include <span>

#include "platform/kernel/types.h"

namespace platform::registry {

struct Country {
  DWORD id;
  DWORD code;
  const char* region;  // two letters, as international standards name it
  const char* name;
  const char* abroad;  // dialled before a country code
  const char* trunk;   // dialled before an area code; null: there are no area codes
  bool whole = false;  // the area code is dialled inside its own area too
};
std::span<const Country> countries();

}  // namespace platform::registry
