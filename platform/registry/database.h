// The file behind the registry, and the statements that run on it. One connection serves all
// threads of the program, but for those that hold a RegistryTransaction: each of these has one of
// its own. What a call has written is safe from the end of the program, however it ends. A damaged
// file is replaced by a repaired one as soon as somebody notices; all programs go over to that.
#pragma once

#include <chrono>
#include <mutex>
#include <string>
#include <string_view>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"
#include "platform/sqlite/connection.h"

namespace platform::registry {

class Database;

// Thrown below the API's functions, which return its code.
struct Failure {
  LONG code;
};
// The file is damaged, or another one has taken its place: the work begins anew with the next one.
struct Outdated : Failure {};

inline constexpr char mainFileName[] = "registry.sqlite";

using sqlite::Query;

// Opens the file at the first query.
class Database : public sqlite::Connection {
 public:
  explicit Database(std::string fileName = mainFileName) : fileName_(std::move(fileName)) {}

  // Where this thread's calls go: its transaction's own, or the one that all threads share.
  static Database& current();

  // Held for the length of every call.
  std::mutex& lock() { return lock_; }
  // Does some work with a sound file; it is called again when the file proves damaged.
  template <class Work>
  void run(Work work);
  // Until it is told 0: every change fails with this code.
  void refuseChanges(LONG code) { refusal_ = code; }
  // Tells every program that watches a key to look again.
  void announceChange();
  static std::string changeFile();

 private:
  friend class Transaction;

  [[noreturn]] void fail(int result) override;
  void connect() override;
  void openOrRepair();
  bool open();
  bool create();
  bool isSound();
  bool isReplaced() const;
  void leaveOutdatedFile();

  const std::string fileName_;
  std::mutex lock_;
  Descriptor changeFile_;
  std::chrono::steady_clock::time_point lastLook_;
  bool changing_ = false;  // in a transaction
  LONG refusal_ = 0;       // a transaction that has failed once can't be committed any more
};

template <class Work>
void Database::run(Work work) {
  constexpr int mostAttempts = 3;
  const bool isPart = changing_;  // of a transaction, which can't begin anew
  for (int attempt = 1;; ++attempt) {
    if (!isPart) leaveOutdatedFile();
    try {
      return work();
    } catch (const Outdated&) {
      if (isPart || attempt == mostAttempts) throw;
      close();
    }
  }
}

// One change: all of it or nothing. Other programs see it when commit() returns, or that of the
// transaction around it.
class Transaction {
 public:
  explicit Transaction(Database& database);
  ~Transaction();
  Transaction(const Transaction&) = delete;
  Transaction& operator=(const Transaction&) = delete;
  void commit();

 private:
  Database& database_;
  const bool inner_;
  bool open_ = true;
};

// Enters the keys and values that every computer has. Runs once in the life of a registry.
void seed(Database& database);

}  // namespace platform::registry
