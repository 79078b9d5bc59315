// Library-internal: the registry names of a profile's values, by their numbers.
#pragma once

#include <span>

#include "suite/profilestore/profile.h"

namespace profilestore {

// Consecutive numbers from `first` on.
template <class Id>
struct ValueNames {
  WORD first;
  std::span<const LPCSTR> names;

  LPCSTR nameOf(Id id) const { return names[static_cast<std::size_t>(id - first)]; }
  // Calls `use(id, name)` for each, in order.
  void forEach(auto use) const {
    for (std::size_t i = 0; i < names.size(); ++i) use(static_cast<Id>(first + i), names[i]);
  }
};

extern const ValueNames<CProfile::ProfileDWordEnum> numbers;
extern const ValueNames<CProfile::ProfileBoolEnum> switches;
extern const ValueNames<CProfile::ProfileStringEncodeEnum> secrets;
extern const ValueNames<CProfile::ProfileStringEnum> texts;

}  // namespace profilestore
