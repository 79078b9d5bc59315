// Events and mutexes that only this process sees: the ones without a name.
#pragma once

#include <mutex>

#include "platform/kernel/processes/objects.h"

namespace platform {

class LocalEvent : public Waitable {
 public:
  LocalEvent(bool manualReset, bool signalledAtFirst)
      : manualReset_(manualReset), signalled_(signalledAtFirst) {}
  void set();
  void reset();

  bool signalled() override;
  bool take(bool& abandoned) override;
  void giveBack() override;

 private:
  std::mutex lock_;
  const bool manualReset_;
  bool signalled_;
};

// Belongs to the thread that took it, as often as it took it. A thread that ends without
// releasing it leaves it abandoned: the next owner is told.
class LocalMutex : public Waitable, public std::enable_shared_from_this<LocalMutex> {
 public:
  static std::shared_ptr<LocalMutex> create(bool ownedByCaller);
  // False: the calling thread doesn't own it.
  bool release();

  bool signalled() override;
  bool take(bool& abandoned) override;
  void giveBack() override { release(); }

 private:
  LocalMutex() = default;
  void abandon();

  std::mutex lock_;
  DWORD owner_ = 0;  // a thread's number
  int depth_ = 0;
  bool abandoned_ = false;
};

}  // namespace platform
