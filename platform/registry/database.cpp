#include "platform/registry/database.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <utility>

#include "platform/kernel/processes/session.h"
#include "platform/registry/repair.h"
#include "platform/registry/schema.h"
#include "platform/sqlite/shared_file.h"

namespace platform::registry {
namespace {

// Set where the damage shows; whoever opens the file next looks at all of it.
std::atomic<bool> damageFound = false;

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

// Also what the disk can't read any more.
bool isDamage(sqlite3* connection) {
  const int error = sqlite3_extended_errcode(connection);
  return (error & 0xFF) == SQLITE_CORRUPT || (error & 0xFF) == SQLITE_NOTADB ||
         error == SQLITE_IOERR_READ;
}

}  // namespace

std::string Database::changeFile() { return sessionFile("registry.changed"); }

void Database::fail(int result) {
  logEvent("The registry can't be used: " + std::string(sqlite3_errmsg(connection_)) + " (" +
           std::to_string(sqlite3_extended_errcode(connection_)) + ")");
  const LONG code = errorCode(result);
  if (changing_) refusal_ = code;
  if (!isDamage(connection_) && hasSoundHeader(connection_)) throw Failure{code};
  damageFound = true;
  throw Outdated{{code}};
}

void Database::connect() {
  try {
    if (fileName_ == mainFileName) {
      openOrRepair();
    } else if (!open()) {
      throw Failure{ERROR_BADDB};
    }
  } catch (const Failure&) {
    close();
    throw;
  }
  // NORMAL waits for the disk only when the log is folded into the file: a change costs no wait,
  // and the file stays whole when the power fails.
  sqlite3_exec(connection_, "PRAGMA synchronous=NORMAL", nullptr, nullptr, nullptr);
}

void Database::openOrRepair() {
  const OpeningLock opening;
  changeFile_ = Descriptor(::open(changeFile().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
  finishReplacing();
  const bool isNew = ::access(sessionFile(fileName_).c_str(), F_OK) != 0;
  const bool isFirst = enterAsFirstUser();
  if (open() && (!(isFirst || damageFound) || isSound())) {
    if (isFirst && !isNew) keepCopy(connection_);
  } else {
    const std::string reason = sqlite3_errcode(connection_) == SQLITE_OK
                                   ? "its parts don't fit together"
                                   : sqlite3_errmsg(connection_);
    close();
    replaceDamaged(reason);
    if (!open()) throw Failure{ERROR_BADDB};
    announceChange();
  }
  damageFound = false;
}

// False: the file is damaged.
bool Database::open() {
  const std::string path = sessionFile(fileName_);
  // SQLite gives its other files the same rights. One that is there isn't opened: closing it again
  // would drop the locks of this program's other connections.
  Descriptor(::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  constexpr int use = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
  int result = sqlite::openSharedFile(path, &connection_, use);
  if (result != SQLITE_OK) fail(result);
  // What is damaged stays as it is, with its log.
  sqlite3_db_config(connection_, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
  sqlite3_busy_timeout(connection_, 30000);
  int version = 0;
  result = sqlite3_exec(connection_, "PRAGMA synchronous=OFF; PRAGMA journal_mode=WAL", nullptr,
                        nullptr, nullptr);
  if (result == SQLITE_OK) {
    const auto take = [](void* target, int, char** columns, char**) {
      *static_cast<int*>(target) = std::atoi(columns[0]);
      return 0;
    };
    result = sqlite3_exec(connection_, "PRAGMA user_version", take, &version, nullptr);
  }
  if (!hasSoundHeader(connection_)) return false;
  if (result == SQLITE_OK) return version != 0 || create();
  if (!isDamage(connection_)) fail(result);
  return false;
}

bool Database::create() {
  // An empty registry beside a copy of a full one has lost everything.
  if (fileName_ == mainFileName && hasCopy()) return false;
  Transaction creation(*this);
  execute(schema);
  seed(*this);
  creation.commit();
  return true;
}

// A file that can't be looked through now isn't damaged for that.
bool Database::isSound() {
  bool sound = true;
  const auto take = [](void* target, int, char** columns, char**) {
    *static_cast<bool*>(target) = std::string_view(columns[0]) == "ok";
    return 0;
  };
  const int result = sqlite3_exec(connection_, "PRAGMA integrity_check(1)", take, &sound, nullptr);
  return sound && (result == SQLITE_OK || !isDamage(connection_));
}

bool Database::isReplaced() const {
  int hasMoved = 0;
  if (connection_) sqlite3_file_control(connection_, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved);
  return hasMoved != 0;
}

// To look costs as much as to read a value, so who reads many looks only now and then.
void Database::leaveOutdatedFile() {
  const auto now = std::chrono::steady_clock::now();
  if (!damageFound && now - lastLook_ < std::chrono::milliseconds(1)) return;
  lastLook_ = now;
  if (damageFound || isReplaced()) close();
}

void Database::announceChange() {
  [[maybe_unused]] const auto written = ::pwrite(changeFile_.number(), "!", 1, 0);
}

Transaction::Transaction(Database& database) : database_(database), inner_(database.changing_) {
  if (database.refusal_) throw Failure{database.refusal_};
  database.query(inner_ ? "SAVEPOINT change" : "BEGIN IMMEDIATE").run();
  // Nothing may be written any more into a file that was replaced while this program waited.
  if (!inner_ && database.isReplaced()) throw Outdated{{ERROR_BADDB}};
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
