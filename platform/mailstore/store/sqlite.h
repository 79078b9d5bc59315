// A file of SQLite tables. Failures are thrown as StoreFailure.
#pragma once

#include <string>

#include "platform/sqlite/connection.h"

namespace platform::mail {

// Ends an operation of the store with this result (MAILSTORE_…).
struct StoreFailure {
  int result;
};

using sqlite::Query;

class Database : public sqlite::Connection {
 public:
  // The file must exist; an empty one becomes a new database. Changes outlast the program at once,
  // and a failure of the power unless it comes in the next moments; the file stays whole then too.
  explicit Database(const std::string& hostFile);
  bool isChanging() const { return sqlite3_get_autocommit(connection_) == 0; }
  void check();  // all of it; takes its time with a large file
  // Moves all changes into the file itself, which may then go elsewhere without its side files.
  void complete() { execute("PRAGMA wal_checkpoint(TRUNCATE)"); }
  void waitForDisk(bool wait) {
    execute(wait ? "PRAGMA synchronous=FULL" : "PRAGMA synchronous=NORMAL");
  }

 private:
  [[noreturn]] void fail(int result) override;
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
