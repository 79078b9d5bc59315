/*
 * Builds a new registry file from what a damaged one still yields and fills the gaps from another
 * one. salvage makes the tables, attaches both sources and runs Salvage, which brings over the
 * keys, links them to their parents and then copies the values. Files runs the statements, keeps
 * them prepared and remembers whether writing failed. Keys are matched by path, because the same
 * key may have different numbers in the two sources. The result counts only if it passes SQLite's
 * check, has keys and lost nothing for want of room.
 */
#include "platform/registry/salvage.h"

#include <sqlite3.h>

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <variant>
#include <vector>

#include "platform/registry/schema.h"
#include "platform/sqlite/shared_file.h"

namespace platform::registry {
namespace {

using Parameter = std::variant<std::int64_t, std::string>;

// The new file, with the damaged one attached as "old" and the other one as "other". Each statement
// stands for itself: damage ends that one only.
class Files {
 public:
  explicit Files(const std::string& target) {
    sqlite::openSharedFile(target, &connection_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    // Syncing and a journal on disk would only cost time here: a draft cut short by a crash is
    // never used. The journal in memory still lets a failed statement be undone.
    run("PRAGMA journal_mode=MEMORY");
    run("PRAGMA synchronous=OFF");
    // Makes SQLite check the cells of a page when it loads it, so that damage shows up as an error
    // early.
    run("PRAGMA cell_size_check=ON");
  }
  ~Files() { sqlite3_close(connection_); }
  Files(const Files&) = delete;
  Files& operator=(const Files&) = delete;

  using Row = std::function<void(sqlite3_stmt*)>;
  // False when it ended before its time.
  bool run(const char* sql, const std::vector<Parameter>& parameters = {}, const Row& use = {}) {
    // The map compares addresses, not texts, so `sql` must be a literal that lives as long as this
    // object.
    sqlite3_stmt*& statement = statements_[sql];
    if (!statement && sqlite3_prepare_v2(connection_, sql, -1, &statement, nullptr) != SQLITE_OK) {
      return false;
    }
    for (std::size_t i = 0; i < parameters.size(); ++i) bind(statement, i + 1, parameters[i]);
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
      // Rows that came before the damage are used even though the run then returns false.
      if (use) use(statement);
    }
    // The extended code is needed to tell a failed write from a failed read, which is what damage
    // may cause.
    const int error = result == SQLITE_DONE ? 0 : sqlite3_extended_errcode(connection_);
    if (error == SQLITE_FULL || error == SQLITE_NOMEM || error == SQLITE_IOERR_WRITE) {
      canWrite_ = false;
    }
    sqlite3_reset(statement);
    return result == SQLITE_DONE;
  }
  // False when something is missing for want of room, not because of the damage.
  bool canWrite() const { return canWrite_; }
  bool attach(const std::string& path, const char* name) {
    return run("ATTACH ? AS ?", {path, std::string(name)});
  }
  bool makeTables() {
    // The schema has several statements; sqlite3_prepare_v2 would take just the first.
    return sqlite3_exec(connection_, schema, nullptr, nullptr, nullptr) == SQLITE_OK;
  }
  // To be called before the connection is closed, since sqlite3_close refuses while statements are
  // left.
  void finish() {
    for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
    statements_.clear();
  }

 private:
  static void bind(sqlite3_stmt* statement, std::size_t place, const Parameter& parameter) {
    const int index = static_cast<int>(place);
    if (const auto* const number = std::get_if<std::int64_t>(&parameter)) {
      sqlite3_bind_int64(statement, index, *number);
    } else {
      const std::string& text = std::get<std::string>(parameter);
      // SQLite makes its own copy, because the binding outlasts the caller's parameters.
      sqlite3_bind_text(statement, index, text.data(), static_cast<int>(text.size()),
                        SQLITE_TRANSIENT);
    }
  }

  sqlite3* connection_ = nullptr;
  std::map<const char*, sqlite3_stmt*> statements_;
  bool canWrite_ = true;
};

std::string textOf(sqlite3_stmt* row, int column) {
  const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(row, column));
  return {text ? text : "", static_cast<std::size_t>(sqlite3_column_bytes(row, column))};
}

// "machine\software" gives "machine", and "machine" gives an empty text.
std::string above(const std::string& path) {
  const std::size_t end = path.rfind('\\');
  return end == std::string::npos ? "" : path.substr(0, end);
}

class Salvage {
 public:
  explicit Salvage(Files& files) : files_(files) {}

  void run() {
    findKeys();
    copyKeys();
    // With every key found and copied, the other file gives no keys: one that only it has was
    // deleted since.
    if (!allFound_ || !lost_.empty()) takeKeysOfOther();
    // Each round can make parents that lack a parent themselves. If only "a\b\c" is left, the
    // first round makes "a\b", the second "a", and the third makes nothing and ends the loop.
    while (linkKeys()) {
    }
    std::vector<std::pair<std::int64_t, std::string>> keys;
    files_.run("SELECT id, path FROM main.keys", {}, [&](sqlite3_stmt* row) {
      keys.emplace_back(sqlite3_column_int64(row, 0), textOf(row, 1));
    });
    for (const auto& [id, path] : keys) copyValues(id, path);
  }

 private:
  // From either end of the table and of its index, so that one bad place hides nothing behind it.
  void findKeys() {
    for (const char* const list : {"SELECT id, path FROM old.keys ORDER BY path",
                                   "SELECT id, path FROM old.keys ORDER BY path DESC",
                                   "SELECT id, path FROM old.keys ORDER BY id",
                                   "SELECT id, path FROM old.keys ORDER BY id DESC"}) {
      const bool whole = files_.run(list, {}, [this](sqlite3_stmt* row) {
        found_.emplace(textOf(row, 1), sqlite3_column_int64(row, 0));
      });
      // One broken list is enough: a key may then exist without having been found.
      allFound_ = allFound_ && whole;
    }
  }

  void copyKeys() {
    for (const auto& [path, id] : found_) {
      // One statement for each key, so that an unreadable row costs that key alone. It is lost too
      // when its number is already taken, as OR IGNORE then skips it.
      files_.run("INSERT OR IGNORE INTO main.keys SELECT * FROM old.keys WHERE id = ? AND path = ?",
                 {id, path});
      if (!isThere(path)) lost_.insert(path);
    }
  }

  void takeKeysOfOther() {
    std::vector<std::pair<std::string, std::int64_t>> others;
    files_.run("SELECT path, id FROM other.keys ORDER BY id", {}, [&](sqlite3_stmt* row) {
      others.emplace_back(textOf(row, 0), sqlite3_column_int64(row, 1));
    });
    for (const auto& [path, id] : others) {
      // While the lists are whole, only lost keys are taken. Otherwise all missing ones are, even
      // if that brings back a deleted key.
      if (isThere(path) || (allFound_ && !lost_.contains(path))) continue;
      const auto known = found_.find(path);
      // A key found in the damaged file keeps its number there, because its values refer to it.
      // With 12 there and 7 in the other file, it is stored as 12. The parent's number may be
      // wrong now; linkKeys sets it right.
      files_.run(
          "INSERT OR IGNORE INTO main.keys SELECT ?1, parent, path, name, class, written, "
          "read_only, security, name_changes, value_changes, other_changes "
          "FROM other.keys WHERE path = ?2",
          {known == found_.end() ? id : known->second, path});
    }
    // Neither file gave these rows, but path and number still allow their values to be copied.
    for (const std::string& path : lost_) {
      if (!isThere(path)) addKey(path, found_.at(path));
    }
  }

  bool isThere(const std::string& path) {
    bool there = false;
    files_.run("SELECT 1 FROM main.keys WHERE path = ?", {path}, [&](auto) { there = true; });
    return there;
  }

  // All that is left of it is its path.
  void addKey(const std::string& path, std::optional<std::int64_t> id) {
    // The path is in lower case, so the name's own spelling is lost.
    const std::string name = path.substr(above(path).empty() ? 0 : above(path).size() + 1);
    if (id) {
      files_.run(
          "INSERT OR IGNORE INTO main.keys(id, parent, path, name, class, written, read_only) "
          "VALUES(?, 0, ?, ?, '', 0, 0)",
          {*id, path, name});
    } else {
      files_.run(
          "INSERT OR IGNORE INTO main.keys(parent, path, name, class, written, read_only) "
          "VALUES(0, ?, ?, '', 0, 0)",
          {path, name});
    }
  }

  // Every key below the one that its path says. True when one had to be made for that.
  bool linkKeys() {
    std::map<std::string, std::pair<std::int64_t, std::int64_t>> keys;  // id and parent
    files_.run("SELECT path, id, parent FROM main.keys", {}, [&](sqlite3_stmt* row) {
      keys[textOf(row, 0)] = {sqlite3_column_int64(row, 1), sqlite3_column_int64(row, 2)};
    });
    bool made = false;
    for (const auto& [path, numbers] : keys) {
      const std::string wanted = above(path);
      const auto parent = keys.find(wanted);
      if (!wanted.empty() && parent == keys.end()) {
        addKey(wanted, std::nullopt);
        made = true;
        continue;
      }
      // Keys at the top have 0 as their parent.
      const std::int64_t id = wanted.empty() ? 0 : parent->second.first;
      if (numbers.second != id) {
        files_.run("UPDATE main.keys SET parent = ? WHERE id = ?", {id, numbers.first});
      }
    }
    return made;
  }

  void copyValues(std::int64_t key, const std::string& path) {
    // If all values can be copied at once, the other file isn't asked, and values deleted since
    // stay deleted. Otherwise the readable ones are copied singly and the other file supplies
    // names that are still missing.
    const bool isOld = found_.contains(path);
    if (isOld &&
        files_.run("INSERT OR IGNORE INTO main.items SELECT * FROM old.items WHERE key = ?",
                   {key})) {
      return;
    }
    if (isOld) copyReadableValues(key);
    std::vector<std::string> missing;
    files_.run(
        "SELECT folded FROM other.items WHERE key = (SELECT id FROM other.keys WHERE path = ?1) "
        "AND folded NOT IN (SELECT folded FROM main.items WHERE key = ?2) ORDER BY place",
        {path, key}, [&](sqlite3_stmt* row) { missing.push_back(textOf(row, 0)); });
    for (const std::string& name : missing) {
      // Added values go behind the present ones: after places 1, 2 and 5 comes 6, and a key
      // without values starts at 1.
      files_.run(
          "INSERT OR IGNORE INTO main.items SELECT ?1, "
          "(SELECT ifnull(max(place), 0) + 1 FROM main.items WHERE key = ?1), "
          "folded, name, type, data FROM other.items "
          "WHERE key = (SELECT id FROM other.keys WHERE path = ?2) AND folded = ?3",
          {key, path, name});
    }
  }

  void copyReadableValues(std::int64_t key) {
    // Collects places through the index of names and from both ends of the table. The set drops
    // repeats, and each value is then copied by itself.
    std::set<std::int64_t> places;
    for (const char* const list :
         {"SELECT place FROM old.items WHERE key = ? ORDER BY folded",
          "SELECT place FROM old.items WHERE key = ? ORDER BY place",
          "SELECT place FROM old.items WHERE key = ? ORDER BY place DESC"}) {
      files_.run(list, {key},
                 [&](sqlite3_stmt* row) { places.insert(sqlite3_column_int64(row, 0)); });
    }
    for (const std::int64_t place : places) {
      files_.run(
          "INSERT OR IGNORE INTO main.items SELECT * FROM old.items WHERE key = ? AND place = ?",
          {key, place});
    }
  }

  Files& files_;
  std::map<std::string, std::int64_t> found_;  // the paths and numbers of the old file's keys
  std::set<std::string> lost_;                 // those whose rows can't be read
  bool allFound_ = true;
};

}  // namespace

bool salvage(const std::string& damaged, const std::string& other, const std::string& target) {
  Files files(target);
  if (!files.makeTables()) return false;
  // If this fails, every query on "old" fails too, allFound_ becomes false and the keys come from
  // the other file.
  files.attach(damaged, "old");
  files.attach(other, "other");
  Salvage(files).run();
  bool sound = false;
  // The check stops at the first problem. Without any answer, the file counts as unsound.
  files.run("PRAGMA main.integrity_check(1)", {},
            [&](sqlite3_stmt* row) { sound = textOf(row, 0) == "ok"; });
  bool hasKeys = false;
  files.run("SELECT 1 FROM main.keys LIMIT 1", {}, [&](auto) { hasKeys = true; });
  files.finish();
  // A full disk must not pass as damage, or a file with gaps would replace one that still has more
  // to give.
  return sound && hasKeys && files.canWrite();
}

}  // namespace platform::registry
