// Several changes of the registry as one.
#pragma once

#include <memory>

#include "platform/kernel/types.h"

namespace platform {

// What this thread changes in the registry while one exists, others see all at once when commit()
// succeeds, and never without it: not after an early return, a kill or on a full disk. Meanwhile
// the thread sees its own changes, and nobody else can change anything: what it read stays true
// until it has written. So whoever reads several values that belong together makes one as well.
//
// One inside another joins it: its changes go the way of the outer one's. Hold it only for work
// with the registry, since others who want to write wait for its end. SendMessage to windows of
// other threads and programs, and calls of their objects, fail meanwhile (ERROR_POSSIBLE_DEADLOCK).
class RegistryTransaction {
 public:
  RegistryTransaction();
  ~RegistryTransaction();
  RegistryTransaction(const RegistryTransaction&) = delete;
  RegistryTransaction& operator=(const RegistryTransaction&) = delete;

  // 0, or why nothing has changed: also when a single change inside has failed for want of room.
  [[nodiscard]] LONG commit();
  // For what nobody misses, or what is done again the next time.
  void commitIfPossible() { static_cast<void>(commit()); }
  // Inside another one, which may still be given up.
  bool isInner() const;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace platform
