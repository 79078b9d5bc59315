// This program's end of an object that the desktop keeps under a name. Each handle has one.
#pragma once

#include <string>

#include "platform/desktop/channel.h"
#include "platform/desktop/object_protocol.h"
#include "platform/kernel/processes/objects.h"

namespace platform {

struct OpenRequest {
  ObjectKind kind;
  bool mayCreate = false;
  std::int64_t first = 0;  // by kind, see ObjectVerb::open
  std::int64_t second = 0;
};

class SharedObject : public Waitable {
 public:
  // Null: the last error is set. On success it tells whether the object was there before.
  static std::shared_ptr<SharedObject> open(const std::string& name, const OpenRequest& request);
  ~SharedObject() override;

  ObjectKind kind() const { return kind_; }
  const std::shared_ptr<Descriptor>& memory() const { return memory_; }
  bool signal(ObjectVerb setOrReset);
  // Sets the last error when it fails.
  bool release();

  bool signalled() override;
  bool take(bool& abandoned) override;
  void giveBack() override;
  void waitBegins() override;
  void waitEnds() override;

 private:
  SharedObject(std::string name, ObjectKind kind, std::uint32_t number,
               std::shared_ptr<Descriptor> memory);
  static void listen();
  void stateIs(std::uint32_t takeableBy);
  static void bringBack(const std::shared_ptr<SharedObject>& object);
  bool isOwn() const;

  const std::string name_;
  const ObjectKind kind_;
  std::atomic<std::uint32_t> number_;
  const std::shared_ptr<Descriptor> memory_;
  std::atomic<std::uint32_t> takeableBy_ = noThread;
  std::atomic<int> waits_ = 0;
  // Its desktop has crashed. A mutex waits for the next one, with its owner; for the others, and
  // when there is none, nobody may wait for ever.
  std::atomic<bool> lost_ = false;
  std::atomic<bool> isForsaken_ = false;
};

}  // namespace platform
