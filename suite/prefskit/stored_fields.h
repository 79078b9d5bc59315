// For settings classes: tables of the members that are values of one registry key.
#pragma once

#include "suite/basekit/registry/registry.h"

namespace prefskit {

template <class Settings, class Value>
struct StoredField {
  LPCSTR name;  // of the registry value
  Value Settings::*member;
};

// A missing value leaves its member as it is.
template <class Settings, class Value, std::size_t count>
void readFields(CRegistry& registry, Settings& settings,
                const StoredField<Settings, Value> (&fields)[count]) {
  for (const auto& field : fields) {
    Value value{};
    if (registry.GetValue(field.name, value)) settings.*field.member = value;
  }
}

// FALSE at the first value that can't be written.
template <class Settings, class Value, std::size_t count>
[[nodiscard]] bool writeFields(CRegistry& registry, const Settings& settings,
                               const StoredField<Settings, Value> (&fields)[count]) {
  for (const auto& field : fields)
    if (!registry.SetValue(field.name, settings.*field.member)) return false;
  return true;
}

// For settings that several programs may save: what has not been changed here since it was `stored`
// becomes as it is `now`.
template <class Value>
void takeOver(Value& value, const Value& stored, const Value& now) {
  if (value == stored) value = now;
}

template <class Settings, class Value, std::size_t count>
void takeOverFields(Settings& settings, const Settings& stored, const Settings& now,
                    const StoredField<Settings, Value> (&fields)[count]) {
  for (const auto& field : fields)
    takeOver(settings.*field.member, stored.*field.member, now.*field.member);
}

template <class Settings, class Value, std::size_t count>
void serializeFields(CArchive& archive, Settings& settings,
                     const StoredField<Settings, Value> (&fields)[count]) {
  for (const auto& field : fields) {
    if (archive.IsStoring())
      archive << settings.*field.member;
    else
      archive >> settings.*field.member;
  }
}

}  // namespace prefskit
