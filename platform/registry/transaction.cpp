#include "platform/registry/transaction.h"

#include <optional>

#include "platform/kernel/processes/threads.h"
#include "platform/registry/database.h"

namespace platform {
namespace registry {
namespace {

// Of the outermost transaction that this thread holds.
thread_local Database* ownDatabase = nullptr;

// Open ones that no transaction uses now.
class SpareDatabases {
 public:
  static SpareDatabases& instance() {
    static SpareDatabases& spares = *new SpareDatabases;
    return spares;
  }
  std::unique_ptr<Database> take() {
    const std::lock_guard guard(lock_);
    if (spares_.empty()) return std::make_unique<Database>();
    std::unique_ptr<Database> spare = std::move(spares_.back());
    spares_.pop_back();
    return spare;
  }
  void giveBack(std::unique_ptr<Database> database) {
    const std::lock_guard guard(lock_);
    spares_.push_back(std::move(database));
  }

 private:
  std::mutex lock_;
  std::vector<std::unique_ptr<Database>> spares_;
};

}  // namespace

// Never closed: static objects may still write when the program ends, and closing the last
// connection would only cost time.
Database& Database::current() {
  static Database& shared = *new Database;
  return ownDatabase ? *ownDatabase : shared;
}

}  // namespace registry

using namespace registry;

struct RegistryTransaction::State {
  std::unique_ptr<Database> database;  // none inside another transaction
  std::optional<Transaction> change;
  LONG failure = 0;
  const NoWaiting others;
};

RegistryTransaction::RegistryTransaction() : state_(std::make_unique<State>()) {
  if (!ownDatabase) {
    state_->database = SpareDatabases::instance().take();
    ownDatabase = state_->database.get();
  }
  try {
    ownDatabase->run([this] { state_->change.emplace(*ownDatabase); });
  } catch (const Failure& failure) {
    state_->failure = failure.code;
    ownDatabase->refuseChanges(failure.code);
  }
}

RegistryTransaction::~RegistryTransaction() {
  state_->change.reset();
  if (!state_->database) return;
  ownDatabase->refuseChanges(0);
  ownDatabase = nullptr;
  SpareDatabases::instance().giveBack(std::move(state_->database));
}

bool RegistryTransaction::isInner() const { return !state_->database; }

LONG RegistryTransaction::commit() {
  if (state_->failure) return state_->failure;
  try {
    state_->change->commit();
    return ERROR_SUCCESS;
  } catch (const Failure& failure) {
    return failure.code;
  }
}

}  // namespace platform
