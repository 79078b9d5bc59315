// Room on the disk that a store keeps for itself: without any, a mailbox could neither be read nor
// emptied once the disk is full.
#pragma once

#include <string>

#include "platform/mailstore/store.h"
#include "platform/mailstore/store/sqlite.h"

namespace platform::mail {

class SpareRoom {
 public:
  explicit SpareRoom(const std::string& hostFolder) : file_(hostFolder + "/mailstore.res") {}

  void keep() const;  // unless there is some, or no room for it
  void giveBack() const;

  // An operation that is done as a whole or not at all. When the disk refuses it, it gets the spare
  // room, after `prepare` has made the best of that.
  template <class Operation, class Preparation>
  auto use(Operation operation, Preparation prepare) const {
    try {
      return operation();
    } catch (const StoreFailure& failure) {
      const bool isRefused =
          failure.result == MAILSTORE_DISK_FULL || failure.result == MAILSTORE_FAILED;
      if (!isRefused) throw;
    }
    giveBack();
    prepare();
    return operation();
  }
  template <class Operation>
  auto use(Operation operation) const {
    return use(operation, [] {});
  }

 private:
  const std::string file_;
};

}  // namespace platform::mail
