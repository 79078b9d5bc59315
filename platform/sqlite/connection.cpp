/*
 * Runs prepared statements for a connection that opens its file on first use. A Connection keeps
 * one statement for each address of SQL text, and a Query binds values to it and steps through its
 * rows. Steps, preparations and executions that go wrong end in the derived class's fail, which
 * doesn't return.
 */
#include "platform/sqlite/connection.h"

#include <utility>

namespace platform::sqlite {

Query& Query::bind(std::int64_t number) {
  // SQLite counts parameters from 1, so the counter goes up first: two binds in a row fill 1 and
  // 2.
  sqlite3_bind_int64(statement_, ++parameter_, number);
  return *this;
}

// Without an address SQLite would store NULL.
Query& Query::bind(std::string_view text) {
  sqlite3_bind_text64(statement_, ++parameter_, text.data() ? text.data() : "", text.size(),
                      SQLITE_STATIC, SQLITE_UTF8);
  return *this;
}

Query& Query::bindBytes(std::string_view bytes) {
  sqlite3_bind_blob64(statement_, ++parameter_, bytes.data() ? bytes.data() : "", bytes.size(),
                      SQLITE_STATIC);
  return *this;
}

bool Query::next() {
  const int result = sqlite3_step(statement_);
  if (result != SQLITE_ROW && result != SQLITE_DONE) connection_.fail(result);
  return result == SQLITE_ROW;
}

std::string_view Query::text(int column) const {
  // The text is fetched before its size, since fetching may convert the value and the size is that
  // of the converted form.
  const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
  return {text ? text : "", static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))};
}

std::string_view Query::bytes(int column) const {
  const auto* const bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
  return {bytes ? bytes : "", static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))};
}

void Connection::execute(const char* statements) {
  if (!connection_) connect();
  const int result = sqlite3_exec(connection_, statements, nullptr, nullptr, nullptr);
  if (result != SQLITE_OK) fail(result);
}

void Connection::close() {
  // SQLite refuses to close a connection that still has statements, so they go first.
  for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  statements_.clear();
  sqlite3_close(std::exchange(connection_, nullptr));
}

sqlite3_stmt* Connection::prepared(const char* sql) {
  if (!connection_) connect();
  // A reference into the map: what SQLite prepares is stored at once, and a failed preparation
  // leaves null, so the next call tries again.
  sqlite3_stmt*& statement = statements_[sql];
  if (!statement) {
    const int result =
        sqlite3_prepare_v3(connection_, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    if (result != SQLITE_OK) fail(result);
  }
  return statement;
}

}  // namespace platform::sqlite
