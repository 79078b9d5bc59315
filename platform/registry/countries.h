// The countries that the telephone system knows, as the registry's country list has them.
#pragma once

#include <span>

#include "platform/kernel/types.h"

namespace platform::registry {

struct Country {
  DWORD id;
  DWORD code;
  const char* name;
  const char* abroad;  // dialled before a country code
  const char* trunk;   // dialled before an area code; null: there are no area codes
};
std::span<const Country> countries();

}  // namespace platform::registry
