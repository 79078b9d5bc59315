// Library-internal: where the phone book lies, and fixed text fields that may lack their zero.
#pragma once

#include <string>

#include "platform/telephony/ras.h"
#include "platform/telephony/registry_key.h"

namespace platform {

inline constexpr char phoneBookKey[] = "RemoteAccess\\Profile";  // below HKEY_CURRENT_USER

// 0, or why there is no such entry.
DWORD findEntry(const std::string& name, RASENTRY& entry);

template <std::size_t size>
std::string fieldText(const char (&field)[size]) {
  return std::string(field, ::strnlen(field, size));
}
// False for a text that doesn't fit: cut, it would mean something else.
template <std::size_t size>
bool setField(char (&field)[size], const std::string& text) {
  if (text.size() >= size) return false;
  std::memset(field, 0, size);
  std::memcpy(field, text.data(), text.size());
  return true;
}

// Fills the caller's array, or tells the size that it must have.
template <class Record>
DWORD giveList(const std::vector<Record>& list, Record* target, LPDWORD size, LPDWORD count) {
  if (!size || !count) return ERROR_INVALID_PARAMETER;
  const DWORD room = target ? *size : 0;
  if (target && target->dwSize != sizeof(Record)) return ERROR_INVALID_SIZE;
  *size = static_cast<DWORD>(list.size() * sizeof(Record));
  *count = static_cast<DWORD>(list.size());
  if (*size > room) return ERROR_BUFFER_TOO_SMALL;
  std::copy(list.begin(), list.end(), target);
  return 0;
}

}  // namespace platform
