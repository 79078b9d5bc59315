// A file of SQLite tables. Failures are thrown as StoreFailure.
#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

namespace platform::mail {

// Ends an operation of the store with this result (MAILSTORE_…).
struct StoreFailure {
  int result;
};

// A prepared statement in use, free again at the end of its scope. Parameters are bound in their
// order, columns count from 0.
class Query {
 public:
  explicit Query(sqlite3_stmt* statement) : statement_(statement) {}
  ~Query() { sqlite3_reset(statement_); }
  Query(const Query&) = delete;
  Query& operator=(const Query&) = delete;

  Query& bind(std::int64_t number);
  Query& bind(std::string_view bytes);  // must live as long as the query
  Query& bindText(const std::string& text);
  // False: no further row.
  bool next();
  void run() {
    while (next()) {
    }
  }

  std::int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }
  std::string_view bytes(int column) const;  // until the next row

 private:
  sqlite3_stmt* const statement_;
  int parameter_ = 0;
};

class Database {
 public:
  // The file must exist; an empty one becomes a new database. Changes outlast the program at once,
  // and a failure of the power unless it comes in the next moments; the file stays whole then too.
  explicit Database(const std::string& hostFile);
  ~Database();
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // `sql` is a literal: its address finds the prepared statement again.
  Query query(const char* sql);
  void execute(const std::string& statements);
  bool isChanging() const { return sqlite3_get_autocommit(connection_) == 0; }
  void check();  // all of it; takes its time with a large file
  // Moves all changes into the file itself, which may then go elsewhere without its side files.
  void complete() { execute("PRAGMA wal_checkpoint(TRUNCATE)"); }
  void waitForDisk(bool wait) {
    execute(wait ? "PRAGMA synchronous=FULL" : "PRAGMA synchronous=NORMAL");
  }

 private:
  sqlite3* connection_ = nullptr;
  std::unordered_map<const char*, sqlite3_stmt*> statements_;
};

// Changes within its scope are finished only when they also outlast a failure of the power.
class Lasting {
 public:
  explicit Lasting(Database& database, bool wanted = true) : database_(database), wanted_(wanted) {
    if (wanted_) database_.waitForDisk(true);
  }
  ~Lasting();
  Lasting(const Lasting&) = delete;
  Lasting& operator=(const Lasting&) = delete;

 private:
  Database& database_;
  const bool wanted_;
};

// One change: all of it or nothing. No other program changes the file meanwhile.
class Transaction {
 public:
  explicit Transaction(Database& database);
  ~Transaction();
  Transaction(const Transaction&) = delete;
  Transaction& operator=(const Transaction&) = delete;
  void commit();

 private:
  Database& database_;
  bool open_ = true;
};

// The other files that SQLite keeps beside one.
void removeSideFiles(const std::string& hostFile);

}  // namespace platform::mail
