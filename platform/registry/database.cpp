#include "platform/registry/database.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <utility>

#include "platform/kernel/processes/session.h"

namespace platform::registry {
namespace {

constexpr const char* schema = R"(
CREATE TABLE keys(
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  parent INTEGER NOT NULL,
  path TEXT NOT NULL UNIQUE,         -- lower case, from the root
  name TEXT NOT NULL,                -- as it was spelled
  class TEXT NOT NULL,
  written INTEGER NOT NULL,          -- FILETIME
  read_only INTEGER NOT NULL,
  security BLOB,
  -- How often its sub keys, its values and its security changed. A deleted key leaves its
  -- counts to the key above it, so a branch's sums only grow.
  name_changes INTEGER NOT NULL DEFAULT 0,
  value_changes INTEGER NOT NULL DEFAULT 0,
  other_changes INTEGER NOT NULL DEFAULT 0);
CREATE INDEX keys_in_order ON keys(parent);
CREATE TABLE items(
  key INTEGER NOT NULL,
  place INTEGER NOT NULL,            -- in the order of their making
  folded TEXT NOT NULL,              -- the name in lower case
  name TEXT NOT NULL,
  type INTEGER NOT NULL,
  data BLOB NOT NULL,
  PRIMARY KEY(key, place),
  UNIQUE(key, folded)) WITHOUT ROWID;
)";
constexpr int schemaVersion = 1;

std::string file(const char* name) { return sessionFile(name); }

LONG errorCode(int result) {
  switch (result & 0xFF) {
    case SQLITE_FULL:
      return ERROR_DISK_FULL;
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
      return ERROR_BUSY;
    case SQLITE_READONLY:
    case SQLITE_PERM:
      return ERROR_ACCESS_DENIED;
    case SQLITE_NOMEM:
      return ERROR_NOT_ENOUGH_MEMORY;
    default:
      return ERROR_BADDB;
  }
}

bool isDamage(int result) {
  return (result & 0xFF) == SQLITE_CORRUPT || (result & 0xFF) == SQLITE_NOTADB;
}

std::string timeText(const char* format) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char text[40];
  return std::string(text, std::strftime(text, sizeof text, format, &local));
}

void log(const std::string& line) {
  const int log =
      ::open(file("registry.log").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (log < 0) return;
  const std::string text = timeText("%Y-%m-%d %H:%M:%S ") + line + "\n";
  [[maybe_unused]] const auto written = ::write(log, text.data(), text.size());
  ::close(log);
}

// Found while working: the next program to start looks at the whole file before it uses it.
std::string suspicionFile() { return file("registry.suspect"); }

// Only one program at a time opens, makes or sets aside the file.
class OpeningLock {
 public:
  OpeningLock() : file_(::open(file("registry.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    while (file_ >= 0 && ::flock(file_, LOCK_EX) != 0 && errno == EINTR) {
    }
  }
  ~OpeningLock() {
    if (file_ >= 0) ::close(file_);
  }
  OpeningLock(const OpeningLock&) = delete;
  OpeningLock& operator=(const OpeningLock&) = delete;

 private:
  int file_;
};

bool passes(sqlite3* connection, const char* check, const char* expected) {
  sqlite3_stmt* statement = nullptr;
  const int result = sqlite3_prepare_v2(connection, check, -1, &statement, nullptr);
  const bool good =
      result == SQLITE_OK && sqlite3_step(statement) == SQLITE_ROW &&
      std::string_view(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0))) ==
          expected;
  sqlite3_finalize(statement);
  return good;
}

int userVersion(sqlite3* connection) {
  sqlite3_stmt* statement = nullptr;
  int version = -1;
  if (sqlite3_prepare_v2(connection, "PRAGMA user_version", -1, &statement, nullptr) == SQLITE_OK &&
      sqlite3_step(statement) == SQLITE_ROW) {
    version = sqlite3_column_int(statement, 0);
  }
  sqlite3_finalize(statement);
  return version;
}

}  // namespace

Query& Query::bind(std::int64_t number) {
  sqlite3_bind_int64(statement_, ++parameter_, number);
  return *this;
}

Query& Query::bind(std::string_view text) {
  sqlite3_bind_text(statement_, ++parameter_, text.data() ? text.data() : "",
                    static_cast<int>(text.size()), SQLITE_STATIC);
  return *this;
}

Query& Query::bind(std::span<const BYTE> data) {
  sqlite3_bind_blob64(statement_, ++parameter_,
                      data.empty() ? "" : static_cast<const void*>(data.data()), data.size(),
                      SQLITE_STATIC);
  return *this;
}

bool Query::next() {
  const int result = sqlite3_step(statement_);
  if (result == SQLITE_ROW) return true;
  if (result != SQLITE_DONE) database_.fail(result);
  return false;
}

std::string_view Query::text(int column) const {
  const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
  return {text ? text : "", static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))};
}

std::span<const BYTE> Query::data(int column) const {
  const auto* const data = static_cast<const BYTE*>(sqlite3_column_blob(statement_, column));
  return {data, static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))};
}

std::string Database::changeFile() { return file("registry.changed"); }

void Database::fail(int result) {
  const int extended = sqlite3_extended_errcode(connection_);
  log("The registry can't be used: " + std::string(sqlite3_errmsg(connection_)) + " (" +
      std::to_string(extended) + ")");
  if (isDamage(result)) {
    ::close(::open(suspicionFile().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
  }
  if (changing_) refusal_ = errorCode(result);
  throw Failure{errorCode(result)};
}

void Database::connect() {
  try {
    openOrSetAside();
  } catch (const Failure&) {
    close();
    throw;
  }
}

void Database::openOrSetAside() {
  const OpeningLock opening;
  changeFile_ = Descriptor(::open(changeFile().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
  if (!open()) {
    setAside(connection_ ? sqlite3_errmsg(connection_) : "the file can't be read");
    if (!open()) {
      close();
      throw Failure{ERROR_BADDB};
    }
  }
  // NORMAL waits for the disk only when the log is folded into the file: a change costs no wait,
  // and the file stays whole when the power fails.
  sqlite3_exec(connection_, "PRAGMA synchronous=NORMAL", nullptr, nullptr, nullptr);
  std::error_code ignored;
  std::filesystem::remove(suspicionFile(), ignored);
}

// False: the file is damaged.
bool Database::open() {
  const std::string path = file("registry.sqlite");
  // SQLite gives its other files the same rights. One that is there isn't opened: closing it again
  // would drop the locks of this program's other connections.
  if (const int made = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
      made >= 0) {
    ::close(made);
  }
  int result =
      sqlite3_open_v2(path.c_str(), &connection_,
                      SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
  if (result != SQLITE_OK) {
    log("The registry " + path + " can't be opened: " + sqlite3_errmsg(connection_));
    close();
    throw Failure{errorCode(result)};
  }
  sqlite3_busy_timeout(connection_, 30000);
  result = sqlite3_exec(connection_, "PRAGMA synchronous=OFF; PRAGMA journal_mode=WAL", nullptr,
                        nullptr, nullptr);
  if (isDamage(result)) return false;
  if (result != SQLITE_OK) fail(result);
  const int version = userVersion(connection_);
  if (version < 0) return false;
  if (version == 0) {
    Transaction creation(*this);
    const std::string statements =
        schema + std::string("PRAGMA user_version=") + std::to_string(schemaVersion);
    result = sqlite3_exec(connection_, statements.c_str(), nullptr, nullptr, nullptr);
    if (isDamage(result)) return false;
    if (result != SQLITE_OK) fail(result);
    seed(*this);
    creation.commit();
    return true;
  }
  std::error_code ignored;
  return !std::filesystem::exists(suspicionFile(), ignored) ||
         passes(connection_, "PRAGMA integrity_check(1)", "ok");
}

void Database::close() {
  for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  statements_.clear();
  sqlite3_close(std::exchange(connection_, nullptr));
}

void Database::setAside(const std::string& reason) {
  // Its log goes with it, and isn't folded into what is damaged.
  if (connection_) sqlite3_db_config(connection_, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
  close();
  const std::string name = "registry-damaged-" + timeText("%Y%m%d-%H%M%S");
  std::string free = name;
  for (int i = 2; std::filesystem::exists(file((free + ".sqlite").c_str())); ++i) {
    free = name + "-" + std::to_string(i);
  }
  for (const char* part : {"", "-wal", "-shm"}) {
    const std::string from = file("registry.sqlite") + part;
    std::error_code error;
    std::filesystem::rename(from, file((free + ".sqlite").c_str()) + part, error);
    if (error && error != std::errc::no_such_file_or_directory) {
      log("The damaged registry " + from + " can't be set aside: " + error.message());
      throw Failure{ERROR_BADDB};
    }
  }
  log("The registry was damaged (" + reason + "). It is kept as " + free +
      ".sqlite, and a new one was begun.");
}

sqlite3_stmt* Database::prepared(const char* sql) {
  if (!connection_) connect();
  sqlite3_stmt*& statement = statements_[sql];
  if (!statement) {
    const int result =
        sqlite3_prepare_v3(connection_, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    if (result != SQLITE_OK) fail(result);
  }
  return statement;
}

void Database::announceChange() {
  [[maybe_unused]] const auto written = ::pwrite(changeFile_.number(), "!", 1, 0);
}

Transaction::Transaction(Database& database) : database_(database), inner_(database.changing_) {
  if (database.refusal_) throw Failure{database.refusal_};
  database.query(inner_ ? "SAVEPOINT change" : "BEGIN IMMEDIATE").run();
  database.changing_ = true;
}

Transaction::~Transaction() {
  // After some failures SQLite has taken everything back by itself.
  if (open_ && !sqlite3_get_autocommit(database_.connection_)) {
    try {
      database_.query(inner_ ? "ROLLBACK TO change" : "ROLLBACK").run();
      if (inner_) database_.query("RELEASE change").run();
    } catch (const Failure&) {
      // Told to the log; the outermost transaction can't be committed any more.
    }
  }
  if (inner_) return;
  database_.changing_ = false;
  database_.refusal_ = 0;
}

void Transaction::commit() {
  if (database_.refusal_) throw Failure{database_.refusal_};
  database_.query(inner_ ? "RELEASE change" : "COMMIT").run();
  open_ = false;
  if (!inner_) database_.announceChange();
}

}  // namespace platform::registry
