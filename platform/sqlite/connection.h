// A file of SQLite tables and the statements that run on it, for the parts of the layer that keep
// their data in one. Each of them derives its own connection, which opens the file and says what a
// failure means there.
#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

namespace platform::sqlite {

class Connection;

// A prepared statement in use, free again at the end of its scope. Parameters are bound in their
// order and must live as long as the query; columns count from 0, and what they give lives until
// the next row.
class Query {
 public:
  Query(Connection& connection, sqlite3_stmt* statement)
      : connection_(connection), statement_(statement) {}
  ~Query() { sqlite3_reset(statement_); }
  Query(const Query&) = delete;
  Query& operator=(const Query&) = delete;

  Query& bind(std::int64_t number);
  Query& bind(std::string_view text);
  Query& bind(std::span<const std::uint8_t> data) {
    return bindBytes({reinterpret_cast<const char*>(data.data()), data.size()});
  }
  Query& bindBytes(std::string_view bytes);
  // False: no further row.
  bool next();
  void run() {
    while (next()) {
    }
  }

  std::int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }
  std::string_view text(int column) const;
  std::string_view bytes(int column) const;
  std::span<const std::uint8_t> data(int column) const {
    const std::string_view found = bytes(column);
    return {reinterpret_cast<const std::uint8_t*>(found.data()), found.size()};
  }

 private:
  Connection& connection_;
  sqlite3_stmt* const statement_;
  int parameter_ = 0;
};

class Connection {
 public:
  Connection() = default;
  virtual ~Connection() { close(); }
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  // `sql` is a literal: its address finds the prepared statement again. Opens the file if need be.
  Query query(const char* sql) { return Query(*this, prepared(sql)); }
  void execute(const char* statements);

 protected:
  virtual void connect() {}
  // Throws what the file's users expect for this result of SQLite.
  [[noreturn]] virtual void fail(int result) = 0;
  void close();

  sqlite3* connection_ = nullptr;

 private:
  friend class Query;

  sqlite3_stmt* prepared(const char* sql);

  std::unordered_map<const char*, sqlite3_stmt*> statements_;
};

}  // namespace platform::sqlite
