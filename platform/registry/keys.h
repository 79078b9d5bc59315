// Keys as the API's functions share them: what a handle stands for, and paths below it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/kernel/processes/objects.h"
#include "platform/registry/database.h"
#include "platform/registry/registry.h"

namespace platform::registry {

// What an HKEY stands for.
struct OpenKey : KernelObject {
  OpenKey(std::int64_t keyId, std::string keyPath) : id(keyId), path(std::move(keyPath)) {}
  const std::int64_t id;
  const std::string path;  // lower case, from the root
};

// The keys that are always there. Their paths begin every other path.
inline constexpr std::string_view localMachine = "machine";
inline constexpr std::string_view users = "users";
inline constexpr std::string_view dynamicData = "dynamic";
inline constexpr std::string_view userName = "S-1-5-21-1957994488-842925246-1343024091-1000";
inline constexpr std::string_view classes = "machine\\software\\classes";

// Where a predefined key lies; empty: it is no predefined one.
std::string pathOfRoot(HKEY key);
// Both throw ERROR_INVALID_HANDLE. Without its number (0) a predefined key needs no look into the
// database; that is enough to find what lies below it.
std::shared_ptr<const OpenKey> placeOf(HKEY key);
std::shared_ptr<const OpenKey> keyOf(Database& database, HKEY key);

// The path of a sub key; null and "" name the key itself. Throws ERROR_BAD_PATHNAME when a part
// between the backslashes is empty.
std::string joined(const OpenKey& key, LPCSTR subKey);

struct KeyRecord {
  std::int64_t id;
  bool readOnly;
};
std::optional<KeyRecord> findKey(Database& database, std::string_view path);
// Throws ERROR_KEY_DELETED when the open key is gone.
void requireExisting(Database& database, const OpenKey& key);

// Inside a transaction. `path` is in lower case, `spelled` ends with the same parts as they are to
// be written. Makes what is missing and says whether the last key was new.
struct CreatedKey {
  std::int64_t id;
  bool isNew;
};
CreatedKey createKey(Database& database, std::string_view path, std::string_view spelled,
                     std::string_view className);
void storeValue(Database& database, std::int64_t key, std::string_view name, DWORD type,
                std::span<const BYTE> data);
void noteValueChange(Database& database, std::int64_t key);
std::int64_t now();

// A text for the caller, whose size counts the closing zero before and not after. False: no room.
bool copyText(std::string_view text, LPSTR buffer, LPDWORD size);

// The keys below a path are those between these two texts.
inline std::string firstBelow(std::string_view path) { return std::string(path) + '\\'; }
inline std::string endBelow(std::string_view path) { return std::string(path) + ']'; }

// Runs one call with the database locked and turns what it throws into its result.
template <class Work>
LONG answer(Work work) {
  try {
    Database& database = Database::current();
    const std::lock_guard lock(database.lock());
    database.run([&] { work(database); });
    return ERROR_SUCCESS;
  } catch (const Failure& failure) {
    return failure.code;
  } catch (const std::bad_alloc&) {
    return ERROR_NOT_ENOUGH_MEMORY;
  }
}

}  // namespace platform::registry
