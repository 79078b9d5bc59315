// The objects that programs share by name: who holds them, who waits, and who has what.
#pragma once

#include <string>
#include <unordered_map>

#include "platform/desktop/object_protocol.h"
#include "platform/desktop/server/desktop.h"
#include "platform/desktop/server/mutex_holders.h"
#include "platform/desktop/wire.h"

namespace platform {

class NamedObject {
 public:
  virtual ~NamedObject() = default;
  virtual std::uint32_t takeableBy() const { return noThread; }
  virtual TakeResult take(ProgramNumber, std::uint32_t /*thread*/) { return TakeResult::notNow; }
  virtual ObjectError release(std::uint32_t /*thread*/) { return ObjectError::otherKind; }
  virtual void giveBack(std::uint32_t thread) { release(thread); }
  virtual void signal(ObjectVerb /*setOrReset*/) {}
  // The thread, or with 0 every thread of the program, has ended.
  virtual void ownerEnded(ProgramNumber, std::uint32_t /*thread*/) {}
  // As it was at a desktop that died.
  virtual void bringBack(ProgramNumber, std::uint32_t /*thread*/, std::uint32_t /*depth*/) {}
  virtual int file() const { return -1; }

  ObjectKind kind{};
  std::string name;
  std::map<ProgramNumber, int> holders;
  std::map<ProgramNumber, int> watchers;
  std::uint32_t told = noThread;  // what the watchers know
};

class NamedObjects : public DesktopService {
 public:
  explicit NamedObjects(Desktop& desktop);
  void call(ProgramNumber caller, std::string_view request, Reply reply) override;
  void notice(ProgramNumber caller, std::string_view message) override;
  void programGone(ProgramNumber program) override;

 private:
  using Objects = std::unordered_map<std::uint32_t, std::unique_ptr<NamedObject>>;
  struct Newcomer {
    ProgramNumber program;
    std::string request;
    Reply reply;
  };

  void settleOnceAllAreHere(std::chrono::steady_clock::time_point latest);
  void settle();
  void open(ProgramNumber caller, std::string_view bytes, const Reply& reply);
  void bringBack(ProgramNumber caller, WireReader& request, const Reply& reply);
  std::uint32_t add(const std::string& name, ObjectKind kind, std::unique_ptr<NamedObject> object);
  void giveOut(std::uint32_t number, bool existed, ProgramNumber holder, const Reply& reply);
  void letGo(Objects::iterator object, ProgramNumber holder, bool wholly);
  void tellWatchers(std::uint32_t number, NamedObject& object);
  void tell(ProgramNumber program, std::uint32_t number, const NamedObject& object);
  void ownerEnded(ProgramNumber program, std::uint32_t thread);

  Desktop& desktop_;
  MutexHolders mutexHolders_;
  Objects objects_;
  std::unordered_map<std::string, std::uint32_t> names_;
  std::uint32_t lastNumber_ = 0;
  // While programs come over from a desktop that died: nobody takes a mutex whose owner may still
  // come, and who asks for one by name waits to hear whether there is one.
  bool settling_ = false;
  std::vector<Newcomer> newcomers_;
};

}  // namespace platform
