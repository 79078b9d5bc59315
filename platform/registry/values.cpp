/*
 * Reads, writes, lists and deletes the values of keys, which are rows of the table items, found by
 * key id and folded name. The work runs inside answer(), and what goes wrong there is thrown as a
 * Failure with an error code. Changes check the key, write and note the change within one
 * transaction. The older calls without "Ex" open the key and use the newer ones for its default
 * value.
 */
#include "platform/kernel/letters.h"
#include "platform/registry/keys.h"

using namespace platform::registry;

namespace {

// Null and "" both mean the default value.
std::string_view textOf(LPCSTR name) { return name ? name : ""; }

// What a caller gets of a value: its type, its size, and its data where they fit.
void deliver(std::span<const BYTE> value, LPBYTE data, LPDWORD dataSize) {
  if (!dataSize) return;
  // Read before the size is overwritten: the caller passes its room in the same variable.
  const DWORD room = *dataSize;
  *dataSize = static_cast<DWORD>(value.size());
  if (!data) return;
  // The size is already set, so a caller with room for 2 bytes of a 4-byte value gets no data but
  // learns that it needs 4.
  if (room < value.size()) throw Failure{ERROR_MORE_DATA};
  std::copy(value.begin(), value.end(), data);
}

}  // namespace

LONG RegQueryValueEx(HKEY key, LPCSTR name, LPDWORD, LPDWORD type, LPBYTE data, LPDWORD dataSize) {
  if (data && !dataSize) return ERROR_INVALID_PARAMETER;
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    const std::string folded = platform::foldCase(textOf(name));
    {
      Query value = database.query("SELECT type, data FROM items WHERE key = ? AND folded = ?");
      if (value.bind(open->id).bind(folded).next()) {
        // Set before deliver() can throw, so the type is known even with ERROR_MORE_DATA.
        if (type) *type = static_cast<DWORD>(value.number(0));
        deliver(value.data(1), data, dataSize);
        return;
      }
    }
    // Only after a miss: tells a key that is gone from a value that isn't there.
    requireExisting(database, *open);
    throw Failure{ERROR_FILE_NOT_FOUND};
  });
}

LONG RegSetValueEx(HKEY key, LPCSTR name, DWORD, DWORD type, const BYTE* data, DWORD dataSize) {
  if (!data && dataSize > 0) return ERROR_INVALID_PARAMETER;
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    // Begun before the check, so that check and write belong together. A Failure on the way skips
    // commit().
    Transaction change(database);
    requireExisting(database, *open);
    storeValue(database, open->id, textOf(name), type, {data, dataSize});
    noteValueChange(database, open->id);
    change.commit();
  });
}

LONG RegDeleteValue(HKEY key, LPCSTR name) {
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    const std::string folded = platform::foldCase(textOf(name));
    Transaction change(database);
    requireExisting(database, *open);
    {
      Query deleted =
          database.query("DELETE FROM items WHERE key = ? AND folded = ? RETURNING place");
      // RETURNING yields a row only if something was deleted.
      if (!deleted.bind(open->id).bind(folded).next()) throw Failure{ERROR_FILE_NOT_FOUND};
      deleted.run();
    }
    noteValueChange(database, open->id);
    change.commit();
  });
}

LONG RegEnumValue(HKEY key, DWORD index, LPSTR name, LPDWORD nameSize, LPDWORD, LPDWORD type,
                  LPBYTE data, LPDWORD dataSize) {
  if (!name || !nameSize || (data && !dataSize)) return ERROR_INVALID_PARAMETER;
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    {
      // The index counts the rows that exist now: after value 0 is deleted, the former value 1 has
      // index 0.
      Query row = database.query(
          "SELECT name, type, data FROM items WHERE key = ? "
          "ORDER BY place LIMIT 1 OFFSET ?");
      if (row.bind(open->id).bind(std::int64_t{index}).next()) {
        if (!copyText(row.text(0), name, nameSize)) throw Failure{ERROR_MORE_DATA};
        if (type) *type = static_cast<DWORD>(row.number(1));
        deliver(row.data(2), data, dataSize);
        return;
      }
    }
    requireExisting(database, *open);
    throw Failure{ERROR_NO_MORE_ITEMS};
  });
}

LONG RegQueryValue(HKEY key, LPCSTR subKey, LPSTR data, LPLONG dataSize) {
  HKEY opened;
  LONG result = RegOpenKeyEx(key, subKey, 0, KEY_QUERY_VALUE, &opened);
  if (result != ERROR_SUCCESS) return result;
  // A negative size counts as no room.
  DWORD size = dataSize ? static_cast<DWORD>(std::max(*dataSize, 0)) : 0;
  result = RegQueryValueEx(opened, nullptr, nullptr, nullptr, reinterpret_cast<LPBYTE>(data),
                           dataSize ? &size : nullptr);
  RegCloseKey(opened);
  if (result == ERROR_FILE_NOT_FOUND) {  // a key without a default value has an empty one
    // The empty text still needs 1 byte for its final zero, hence ERROR_MORE_DATA for a buffer of
    // size 0.
    result = data && size == 0 ? ERROR_MORE_DATA : ERROR_SUCCESS;
    if (data && size > 0) *data = '\0';
    size = 1;
  }
  if (dataSize) *dataSize = static_cast<LONG>(size);
  return result;
}

// The size passed in is ignored; the text counts up to its final zero.
LONG RegSetValue(HKEY key, LPCSTR subKey, DWORD type, LPCSTR data, DWORD) {
  if (type != REG_SZ || !data) return ERROR_INVALID_PARAMETER;
  HKEY opened;
  LONG result = RegCreateKey(key, subKey, &opened);
  if (result != ERROR_SUCCESS) return result;
  result = RegSetValueEx(opened, nullptr, 0, REG_SZ, reinterpret_cast<const BYTE*>(data),
                         static_cast<DWORD>(std::strlen(data) + 1));
  RegCloseKey(opened);
  return result;
}
