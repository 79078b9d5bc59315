/*
 * Implements the registry's key functions on two SQL tables, keys and items, where a key is found
 * by its full path in folded case. A handle stands for an OpenKey, a number and a path; predefined
 * keys have number 0 and are looked up by path. The API functions work inside answer: placeOf or
 * keyOf resolves the handle, joined adds the subkey, and a thrown Failure carries the error code.
 * What writes several rows does so in a Transaction that is committed last, so a throw on the way
 * takes everything back. Changes also raise counters in the keys table, by which watchers notice
 * them.
 */
#include "platform/registry/keys.h"

#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"

namespace platform::registry {
namespace {

constexpr std::size_t longestKeyName = 255;
constexpr std::size_t longestValueName = 16383;

// Made once, at the first call; a later change of userName isn't seen.
std::string userPath() {
  // Programs still read settings while static objects die.
  static const auto& path = *new std::string(std::string(users) + '\\' + lowerCase(userName));
  return path;
}

bool hasEmptyPart(std::string_view path) {
  return path.starts_with('\\') || path.ends_with('\\') ||
         path.find("\\\\") != std::string_view::npos;
}

// A path without a backslash comes back whole, by which createKey recognizes a root.
std::string_view above(std::string_view path) { return path.substr(0, path.rfind('\\')); }

// Changes the parent and adds the row in separate statements, so the caller must hold a
// Transaction.
std::int64_t addKey(Database& database, const KeyRecord& parent, std::string_view path,
                    std::string_view name, std::string_view className) {
  if (parent.readOnly) throw Failure{ERROR_ACCESS_DENIED};
  const std::int64_t time = now();
  database.query("UPDATE keys SET written = ?, name_changes = name_changes + 1 WHERE id = ?")
      .bind(time)
      .bind(parent.id)
      .run();
  // A handle may outlive a key whose making was taken back, and that key's number isn't known to be
  // used: so numbers are drawn, in growing order, and no other key gets it.
  Query added = database.query(
      "INSERT INTO keys(id, parent, path, name, class, written, read_only) "
      "VALUES((SELECT seq + 1 + (random() & 0xFFFFFF) FROM sqlite_sequence WHERE name = 'keys'), "
      "?, ?, ?, ?, ?, 0) RETURNING id");
  // With 100 as the last number drawn, the new one lies between 101 and 16777316. As numbers only
  // grow, ordering by id is ordering by creation, which RegEnumKeyEx relies on.
  added.bind(parent.id).bind(path).bind(name).bind(className).bind(time).next();
  const std::int64_t id = added.number(0);
  added.run();
  return id;
}

}  // namespace

// Empty for what isn't a predefined key, and for HKEY_DYN_DATA outside Windows 9x. Callers take
// that as an invalid handle.
std::string pathOfRoot(HKEY key) {
  switch (key.number()) {
    case HKEY_LOCAL_MACHINE.number():
      return std::string(localMachine);
    case HKEY_CURRENT_USER.number():
      return userPath();
    case HKEY_CLASSES_ROOT.number():
      return std::string(classes);
    case HKEY_USERS.number():
      return std::string(users);
    case HKEY_CURRENT_CONFIG.number():
      return isWindows9x() ? "machine\\config\\0001"
                           : "machine\\system\\currentcontrolset\\hardware profiles\\current";
    case HKEY_DYN_DATA.number():
      return isWindows9x() ? std::string(dynamicData) : std::string();
    default:
      return {};
  }
}

// Doesn't ask the database: an open key may have been deleted since, and a predefined one gets
// number 0, to be looked up by its path.
std::shared_ptr<const OpenKey> placeOf(HKEY key) {
  if (auto open = findObject<OpenKey>(key)) return open;
  std::string path = pathOfRoot(key);
  if (path.empty()) throw Failure{ERROR_INVALID_HANDLE};
  return std::make_shared<OpenKey>(0, std::move(path));
}

// For work that needs the key's number. It counts on the predefined keys being in the database,
// and it doesn't check that an open key still exists.
std::shared_ptr<const OpenKey> keyOf(Database& database, HKEY key) {
  auto place = placeOf(key);
  if (place->id != 0) return place;
  return std::make_shared<OpenKey>(findKey(database, place->path).value().id, place->path);
}

// The path to look up. No subkey means the key itself; otherwise "Tools\Paint" below "users\anna"
// becomes one path with the added part folded. Empty parts are refused because each backslash must
// separate two names when createKey walks upwards.
std::string joined(const OpenKey& key, LPCSTR subKey) {
  if (!subKey || !*subKey) return key.path;
  const std::string_view below = subKey;
  if (hasEmptyPart(below)) throw Failure{ERROR_BAD_PATHNAME};
  std::string path;
  path.reserve(key.path.size() + 1 + below.size());
  path.append(key.path).append(1, '\\').append(foldCase(below));
  return path;
}

// The path must be folded already, as joined returns it.
std::optional<KeyRecord> findKey(Database& database, std::string_view path) {
  Query found = database.query("SELECT id, read_only FROM keys WHERE path = ?");
  if (!found.bind(path).next()) return std::nullopt;
  return KeyRecord{found.number(0), found.number(1) != 0};
}

// Tells a key that was deleted under an open handle from a name that was never there. Number 0
// passes, for it belongs to a predefined key.
void requireExisting(Database& database, const OpenKey& key) {
  if (key.id != 0 && !database.query("SELECT 1 FROM keys WHERE id = ?").bind(key.id).next()) {
    throw Failure{ERROR_KEY_DELETED};
  }
}

// Makes the missing keys above as well, by calling itself with the last part cut off both texts.
// For path "users\anna\a\b" and spelled "A\B" the name is "B", and the call for the parent gets
// "users\anna\a" and "A". The lengths of all missing names are checked on the way up, before the
// first key is added on the way down.
CreatedKey createKey(Database& database, std::string_view path, std::string_view spelled,
                     std::string_view className) {
  if (const auto existing = findKey(database, path)) return {existing->id, false};
  const std::string_view parentPath = above(path);
  const std::string_view name = spelled.substr(spelled.rfind('\\') + 1);
  if (name.size() > longestKeyName) throw Failure{ERROR_INVALID_PARAMETER};
  if (parentPath.size() == path.size()) throw Failure{ERROR_INVALID_HANDLE};  // no such root
  auto parent = findKey(database, parentPath);
  if (!parent) {
    const std::string_view parentSpelled = spelled.substr(0, spelled.rfind('\\'));
    // addKey has just stored read_only as 0, so it needn't be read again. Keys made on the way get
    // an empty class.
    parent = {createKey(database, parentPath, parentSpelled, {}).id, false};
  }
  return {addKey(database, *parent, path, name, className), true};
}

// A new value goes behind the others: with places 1, 2 and 4 taken it gets 5, and the first one
// gets 1. One that exists keeps its place and the spelling of its name; only type and data change.
// The key's time and counter are left to noteValueChange.
void storeValue(Database& database, std::int64_t key, std::string_view name, DWORD type,
                std::span<const BYTE> data) {
  if (name.size() > longestValueName) throw Failure{ERROR_INVALID_PARAMETER};
  const std::string folded = foldCase(name);
  database
      .query(
          "INSERT INTO items(key, place, folded, name, type, data) "
          "VALUES(?1, (SELECT ifnull(max(place), 0) + 1 FROM items WHERE key = ?1), "
          "?2, ?3, ?4, ?5) "
          "ON CONFLICT(key, folded) DO UPDATE SET type = excluded.type, data = excluded.data")
      .bind(key)
      .bind(folded)
      .bind(name)
      .bind(std::int64_t{type})
      .bind(data)
      .run();
}

void noteValueChange(Database& database, std::int64_t key) {
  database.query("UPDATE keys SET written = ?, value_changes = value_changes + 1 WHERE id = ?")
      .bind(now())
      .bind(key)
      .run();
}

// The size is the room with the final zero on entry, and the length without it on return: 5
// letters need 6, and 5 comes back. When the room is too small nothing is written. A missing
// buffer or size means that the text isn't wanted, which is no failure.
bool copyText(std::string_view text, LPSTR buffer, LPDWORD size) {
  if (!buffer || !size) return true;
  if (*size <= text.size()) return false;
  std::memcpy(buffer, text.data(), text.size());
  buffer[text.size()] = '\0';
  *size = static_cast<DWORD>(text.size());
  return true;
}

// The two halves of a FILETIME as one number, so that times can be stored and compared in SQL;
// store() splits them again.
std::int64_t now() {
  FILETIME time;
  GetSystemTimeAsFileTime(&time);
  return static_cast<std::int64_t>(std::uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime);
}

}  // namespace platform::registry

using namespace platform::registry;

namespace {

// Asking for one of these is enough to be refused a read-only key. KEY_ALL_ACCESS contains some of
// them, KEY_READ none.
constexpr REGSAM writingRights = KEY_SET_VALUE | KEY_CREATE_SUB_KEY | 0x10000 /* DELETE */ |
                                 0x40000000 /* GENERIC_WRITE */ | 0x10000000 /* GENERIC_ALL */;

// Each call makes an object of its own, so every handle must be closed, even when two stand for
// the same key.
HKEY handleFor(std::int64_t id, std::string path) {
  return HKEY(platform::addObject(std::make_shared<OpenKey>(id, std::move(path))));
}

// Null means that the caller doesn't want the time; the same holds for the numbers below.
void store(FILETIME* target, std::int64_t time) {
  if (target) *target = {static_cast<DWORD>(time), static_cast<DWORD>(time >> 32)};
}

template <class Number>
void store(Number* target, std::int64_t number) {
  if (target) *target = static_cast<Number>(number);
}

// The predefined keys must not be taken away from below those who use them.
bool holdsPredefinedKey(const std::string& path) {
  // These three are places inside other branches. Deleting "users" would take HKEY_CURRENT_USER
  // with it, so the keys above them are held as well as the keys themselves.
  for (const HKEY root : {HKEY_CLASSES_ROOT, HKEY_CURRENT_USER, HKEY_CURRENT_CONFIG}) {
    const std::string rootPath = pathOfRoot(root);
    if (rootPath == path || rootPath.starts_with(firstBelow(path))) return true;
  }
  return false;
}

// The key above keeps the branch's counts of changes, so that who watches it notices.
void deleteBranch(Database& database, const std::string& path) {
  const std::string first = firstBelow(path);
  const std::string end = endBelow(path);
  std::int64_t counts[3];
  {
    // The block ends this query before the rows it reads are changed. One read-only key anywhere
    // in the branch makes max(read_only) 1 and stops the whole deletion.
    Query sums = database.query(
        "SELECT sum(name_changes), sum(value_changes), sum(other_changes), max(read_only) "
        "FROM keys WHERE path = ? OR (path > ? AND path < ?)");
    sums.bind(path).bind(first).bind(end).next();
    if (sums.number(3)) throw Failure{ERROR_ACCESS_DENIED};
    for (int i = 0; i < 3; ++i) counts[i] = sums.number(i);
  }
  // With 10 name changes in the parent and 5 in the branch, the parent gets 10 + 1 + 5 = 16: the
  // sum over both was 15 and still grows, where it would fall if the branch's counts were lost.
  // This must run before the deletion, as the parent is found through the branch's own row.
  database
      .query(
          "UPDATE keys SET written = ?, name_changes = name_changes + 1 + ?, "
          "value_changes = value_changes + ?, other_changes = other_changes + ? "
          "WHERE id = (SELECT parent FROM keys WHERE path = ?)")
      .bind(now())
      .bind(counts[0])
      .bind(counts[1])
      .bind(counts[2])
      .bind(path)
      .run();
  // Values go first, since they are found through the keys' paths.
  database
      .query(
          "DELETE FROM items WHERE key IN "
          "(SELECT id FROM keys WHERE path = ? OR (path > ? AND path < ?))")
      .bind(path)
      .bind(first)
      .bind(end)
      .run();
  database.query("DELETE FROM keys WHERE path = ? OR (path > ? AND path < ?)")
      .bind(path)
      .bind(first)
      .bind(end)
      .run();
}

LONG deleteKey(HKEY key, LPCSTR subKey, bool withSubKeys) {
  // An empty name would mean the open key itself: nobody who passes one wants to lose that.
  if (!subKey || !*subKey) return ERROR_INVALID_PARAMETER;
  return answer([&](Database& database) {
    const auto open = placeOf(key);
    const std::string path = joined(*open, subKey);
    // Begun before the checks, so that no other program can add a subkey or change the read-only
    // mark between them and the deletion.
    Transaction change(database);
    requireExisting(database, *open);
    const auto found = findKey(database, path);
    if (!found) throw Failure{ERROR_FILE_NOT_FOUND};
    if (holdsPredefinedKey(path)) throw Failure{ERROR_ACCESS_DENIED};
    if (!withSubKeys &&
        database.query("SELECT 1 FROM keys WHERE parent = ?").bind(found->id).next()) {
      throw Failure{ERROR_ACCESS_DENIED};
    }
    deleteBranch(database, path);
    change.commit();
  });
}

}  // namespace

LONG RegConnectRegistry(LPCSTR machine, HKEY root, PHKEY result) {
  if (!result) return ERROR_INVALID_PARAMETER;
  // Only this computer can be reached. Its name may come with leading backslashes, as in \\NAME,
  // and in either case; null or empty means this computer too.
  if (machine && *machine) {
    while (*machine == '\\') ++machine;
    char own[MAX_COMPUTERNAME_LENGTH + 1];
    DWORD size = sizeof own;
    if (!GetComputerName(own, &size) || platform::compareIgnoringCase(machine, own) != 0) {
      return ERROR_BAD_NETPATH;
    }
  }
  return RegOpenKeyEx(root, nullptr, 0, KEY_ALL_ACCESS, result);
}

LONG RegOpenKeyEx(HKEY key, LPCSTR subKey, DWORD, REGSAM access, PHKEY result) {
  if (!result) return ERROR_INVALID_PARAMETER;
  *result = nullptr;
  return answer([&](Database& database) {
    const auto open = placeOf(key);
    std::string path = joined(*open, subKey);
    const auto found = findKey(database, path);
    // Looked into only when the key isn't found, so that a successful opening needs one query.
    if (!found) {
      requireExisting(database, *open);
      throw Failure{ERROR_FILE_NOT_FOUND};
    }
    if (found->readOnly && (access & writingRights)) throw Failure{ERROR_ACCESS_DENIED};
    *result = handleFor(found->id, std::move(path));
  });
}

LONG RegOpenKey(HKEY key, LPCSTR subKey, PHKEY result) {
  return RegOpenKeyEx(key, subKey, 0, KEY_READ, result);
}

LONG RegCreateKeyEx(HKEY key, LPCSTR subKey, DWORD, LPCSTR className, DWORD, REGSAM access,
                    LPSECURITY_ATTRIBUTES, PHKEY result, LPDWORD disposition) {
  if (!result) return ERROR_INVALID_PARAMETER;
  // Opening is tried first because it needs no write transaction. Any failure but a missing key is
  // final.
  const LONG opened = RegOpenKeyEx(key, subKey, 0, access, result);
  if (opened == ERROR_SUCCESS) store(disposition, REG_OPENED_EXISTING_KEY);
  if (opened != ERROR_FILE_NOT_FOUND) return opened;
  return answer([&](Database& database) {
    const auto open = placeOf(key);
    std::string path = joined(*open, subKey);
    Transaction change(database);
    requireExisting(database, *open);
    // createKey looks once more, now in the transaction: another program may have made the key
    // since the attempt above, and then the disposition says that it was opened.
    const CreatedKey created = createKey(database, path, subKey, className ? className : "");
    // The handle is made after the commit, so none is given out for a key that was taken back.
    change.commit();
    store(disposition, created.isNew ? REG_CREATED_NEW_KEY : REG_OPENED_EXISTING_KEY);
    *result = handleFor(created.id, std::move(path));
  });
}

LONG RegCreateKey(HKEY key, LPCSTR subKey, PHKEY result) {
  return RegCreateKeyEx(key, subKey, 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, result, nullptr);
}

LONG RegCloseKey(HKEY key) {
  // Only handles of keys are removed here. Closing a predefined key succeeds and does nothing.
  if (platform::findObject<OpenKey>(key)) {
    return platform::removeObject(key) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
  }
  return pathOfRoot(key).empty() ? ERROR_INVALID_HANDLE : ERROR_SUCCESS;
}

// Every change is in the file when its call returns.
LONG RegFlushKey(HKEY key) {
  // Only the handle is checked.
  return answer([&](Database& database) { keyOf(database, key); });
}

LONG RegDeleteKey(HKEY key, LPCSTR subKey) {
  // On Windows 9x the subkeys go too; otherwise a key that has any is refused with
  // ERROR_ACCESS_DENIED.
  return deleteKey(key, subKey, platform::isWindows9x());
}

LONG SHDeleteKey(HKEY key, LPCSTR subKey) { return deleteKey(key, subKey, true); }

LONG RegEnumKeyEx(HKEY key, DWORD index, LPSTR name, LPDWORD nameSize, LPDWORD, LPSTR className,
                  LPDWORD classSize, FILETIME* lastWrite) {
  if (!name || !nameSize) return ERROR_INVALID_PARAMETER;
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    {
      // The index counts subkeys in the order of their making: with three of them 0 to 2 give a
      // name and 3 ends the listing. Deleting one moves the later ones down, so who deletes while
      // listing must not advance the index.
      Query row = database.query(
          "SELECT name, class, written FROM keys INDEXED BY keys_in_order WHERE parent = ? "
          "ORDER BY id LIMIT 1 OFFSET ?");
      if (row.bind(open->id).bind(std::int64_t{index}).next()) {
        if (!copyText(row.text(0), name, nameSize) ||
            !copyText(row.text(1), className, classSize)) {
          throw Failure{ERROR_MORE_DATA};
        }
        store(lastWrite, row.number(2));
        return;
      }
    }
    // No row means either the end of the list or a key that is gone; the caller gets different
    // codes for these.
    requireExisting(database, *open);
    throw Failure{ERROR_NO_MORE_ITEMS};
  });
}

LONG RegEnumKey(HKEY key, DWORD index, LPSTR name, DWORD nameSize) {
  // The size is this function's own copy, so the caller doesn't learn the length.
  return RegEnumKeyEx(key, index, name, &nameSize, nullptr, nullptr, nullptr, nullptr);
}

LONG RegQueryInfoKey(HKEY key, LPSTR className, LPDWORD classSize, LPDWORD, LPDWORD subKeys,
                     LPDWORD longestSubKey, LPDWORD longestClass, LPDWORD values,
                     LPDWORD longestValueName, LPDWORD longestValueData, LPDWORD securitySize,
                     FILETIME* lastWrite) {
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    Query own =
        database.query("SELECT class, written, ifnull(length(security), 0) FROM keys WHERE id = ?");
    // This row also proves that the key still exists, so requireExisting isn't needed.
    if (!own.bind(open->id).next()) throw Failure{ERROR_KEY_DELETED};
    store(lastWrite, own.number(1));
    store(securitySize, own.number(2));
    // Lengths in bytes: the texts aren't UTF-8.
    Query below = database.query(
        "SELECT count(*), ifnull(max(length(CAST(name AS BLOB))), 0), "
        "ifnull(max(length(CAST(class AS BLOB))), 0) FROM keys WHERE parent = ?");
    // An aggregate without GROUP BY gives a row even when nothing matches, so the result of next()
    // needn't be tested. Without subkeys all three numbers are 0.
    below.bind(open->id).next();
    store(subKeys, below.number(0));
    store(longestSubKey, below.number(1));
    store(longestClass, below.number(2));
    Query items = database.query(
        "SELECT count(*), ifnull(max(length(CAST(name AS BLOB))), 0), "
        "ifnull(max(length(data)), 0) FROM items WHERE key = ?");
    items.bind(open->id).next();
    store(values, items.number(0));
    // Lengths of names don't include a final zero: a buffer for RegEnumKeyEx needs one byte more
    // than the longest subkey.
    store(longestValueName, items.number(1));
    store(longestValueData, items.number(2));
    // The class comes last, so the numbers are filled in even when its buffer is too small.
    if (!copyText(own.text(0), className, classSize)) throw Failure{ERROR_MORE_DATA};
  });
}

LONG RegLoadKey(HKEY, LPCSTR, LPCSTR) { return ERROR_CALL_NOT_IMPLEMENTED; }
LONG RegUnLoadKey(HKEY, LPCSTR) { return ERROR_CALL_NOT_IMPLEMENTED; }
LONG RegSaveKey(HKEY, LPCSTR, LPSECURITY_ATTRIBUTES) { return ERROR_CALL_NOT_IMPLEMENTED; }
LONG RegRestoreKey(HKEY, LPCSTR, DWORD) { return ERROR_CALL_NOT_IMPLEMENTED; }
LONG RegReplaceKey(HKEY, LPCSTR, LPCSTR, LPCSTR) { return ERROR_CALL_NOT_IMPLEMENTED; }

// Marks the key and everything below it, or clears the mark. addKey, deleteBranch and RegOpenKeyEx
// look at the mark of the single key, so it has to stand in each row. The counter rises in every
// row, even where the mark was already the same.
LONG platform::setRegistryReadOnly(HKEY root, LPCSTR subKey, bool readOnly) {
  return answer([&](Database& database) {
    const auto open = placeOf(root);
    const std::string path = joined(*open, subKey);
    const std::string first = firstBelow(path);
    const std::string end = endBelow(path);
    Transaction change(database);
    if (!findKey(database, path)) throw Failure{ERROR_FILE_NOT_FOUND};
    database
        .query(
            "UPDATE keys SET read_only = ?, other_changes = other_changes + 1 "
            "WHERE path = ? OR (path > ? AND path < ?)")
        .bind(std::int64_t{readOnly})
        .bind(path)
        .bind(first)
        .bind(end)
        .run();
    change.commit();
  });
}
