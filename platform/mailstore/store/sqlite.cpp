#include "platform/mailstore/store/sqlite.h"

#include <unistd.h>

#include "platform/mailstore/store.h"

namespace platform::mail {
namespace {

[[noreturn]] void fail(int result) {
  switch (result & 0xFF) {
    case SQLITE_FULL:
      throw StoreFailure{MAILSTORE_DISK_FULL};
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
    case SQLITE_ERROR:  // it holds other tables than ours, or none
      throw StoreFailure{MAILSTORE_DAMAGED};
    default:
      throw StoreFailure{MAILSTORE_FAILED};
  }
}

}  // namespace

Query& Query::bind(std::int64_t number) {
  sqlite3_bind_int64(statement_, ++parameter_, number);
  return *this;
}

Query& Query::bind(std::string_view bytes) {
  sqlite3_bind_blob64(statement_, ++parameter_, bytes.data() ? bytes.data() : "", bytes.size(),
                      SQLITE_STATIC);
  return *this;
}

bool Query::next() {
  const int result = sqlite3_step(statement_);
  if (result != SQLITE_ROW && result != SQLITE_DONE) fail(result);
  return result == SQLITE_ROW;
}

std::string_view Query::bytes(int column) const {
  const auto* const bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
  return {bytes ? bytes : "", static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))};
}

Database::Database(const std::string& hostFile) {
  int result = sqlite3_open_v2(hostFile.c_str(), &connection_,
                               SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
  if (result == SQLITE_OK) {
    sqlite3_busy_timeout(connection_, 30000);
    result = sqlite3_exec(connection_, "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL",
                          nullptr, nullptr, nullptr);
  }
  if (result != SQLITE_OK) {
    sqlite3_close(connection_);
    fail(result);
  }
}

Database::~Database() {
  for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  sqlite3_close(connection_);
}

Query Database::query(const char* sql) {
  sqlite3_stmt*& statement = statements_[sql];
  if (!statement) {
    const int result =
        sqlite3_prepare_v3(connection_, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    if (result != SQLITE_OK) fail(result);
  }
  return Query(statement);
}

void Database::execute(const std::string& statements) {
  const int result = sqlite3_exec(connection_, statements.c_str(), nullptr, nullptr, nullptr);
  if (result != SQLITE_OK) fail(result);
}

Lasting::~Lasting() {
  try {
    if (wanted_) database_.waitForDisk(false);
  } catch (const StoreFailure&) {
    // Later changes wait for the disk, too.
  }
}

Transaction::Transaction(Database& database) : database_(database) {
  database_.query("BEGIN IMMEDIATE").run();
}

Transaction::~Transaction() {
  if (!open_) return;
  try {
    database_.query("ROLLBACK").run();
  } catch (const StoreFailure&) {
    // SQLite has rolled back by itself.
  }
}

void Transaction::commit() {
  database_.query("COMMIT").run();
  open_ = false;
}

void removeSideFiles(const std::string& hostFile) {
  for (const char* part : {"-wal", "-shm", "-journal"}) ::unlink((hostFile + part).c_str());
}

}  // namespace platform::mail
