/*
 * Keeps the mutexes, events and shared memory that programs open by name, and tells the watchers
 * of an object when the thread that may take it changes. A request finds its object by name when
 * it opens and by number afterwards, and then only if the program holds it. A desktop that takes
 * over settles first: programs bring their mutexes back, other requests to open a mutex wait in
 * newcomers_, and settle answers these and lets free mutexes be taken.
 */
#include "platform/desktop/server/named_objects.h"

#include <fcntl.h>
#include <sys/mman.h>

#include "platform/kernel/files/host_file.h"

namespace platform {
namespace {

// Programs notice at once that their desktop has died, but the computer may be busy.
constexpr std::chrono::seconds longestSettling(10);
constexpr std::chrono::milliseconds settlingStep(10);

// Counts how often its owner has taken it. When thread 7 takes it twice, takeableBy stays 7
// through the first release; the second brings depth_ to 0, and any thread may take it unless the
// desktop is settling.
class Mutex : public NamedObject {
 public:
  explicit Mutex(const bool& settling) : settling_(settling) {}
  std::uint32_t takeableBy() const override {
    if (depth_ != 0) return thread_;
    return settling_ ? noThread : anyThread;
  }
  TakeResult take(ProgramNumber program, std::uint32_t thread) override {
    // An owned mutex is open to its owner even while settling, so a thread that brought it back
    // can go on taking it. A free one has to wait, since its owner may still come.
    if (depth_ != 0 ? thread_ != thread : settling_) return TakeResult::notNow;
    program_ = program;
    thread_ = thread;
    ++depth_;
    // Only the first to take it after its owner ended hears that it was abandoned.
    return std::exchange(abandoned_, false) ? TakeResult::takenAbandoned : TakeResult::taken;
  }
  ObjectError release(std::uint32_t thread) override {
    if (depth_ == 0 || thread_ != thread) return ObjectError::notOwner;
    --depth_;
    return ObjectError::none;
  }
  void ownerEnded(ProgramNumber program, std::uint32_t thread) override {
    if (depth_ == 0 || program_ != program || (thread != 0 && thread_ != thread)) return;
    depth_ = 0;
    abandoned_ = true;
  }
  void bringBack(ProgramNumber program, std::uint32_t thread, std::uint32_t depth) override {
    // A mutex that was open but not taken comes back with depth 0. It must not push aside an owner
    // that another program has brought already.
    if (depth == 0) return;
    program_ = program;
    thread_ = thread;
    depth_ = depth;
  }

 private:
  // The flag of NamedObjects itself, not a copy: clearing it there opens all free mutexes at once.
  const bool& settling_;
  ProgramNumber program_ = 0;
  std::uint32_t thread_ = 0;
  std::uint32_t depth_ = 0;
  bool abandoned_ = false;
};

class Event : public NamedObject {
 public:
  Event(bool manualReset, bool signalled) : manualReset_(manualReset), signalled_(signalled) {}
  std::uint32_t takeableBy() const override { return signalled_ ? anyThread : noThread; }
  TakeResult take(ProgramNumber, std::uint32_t) override {
    if (!signalled_) return TakeResult::notNow;
    // A manual-reset event stays signalled for the next taker; any other lets one through and must
    // be signalled again.
    signalled_ = manualReset_;
    return TakeResult::taken;
  }
  void giveBack(std::uint32_t) override { signalled_ = true; }
  void signal(ObjectVerb verb) override { signalled_ = verb == ObjectVerb::set; }

 private:
  const bool manualReset_;
  bool signalled_;
};

// Nobody can change the size, so no reader is ever cut off.
class Memory : public NamedObject {
 public:
  explicit Memory(std::int64_t size)
      : file_(::memfd_create("quorvanta", MFD_CLOEXEC | MFD_ALLOW_SEALING)) {
    // The size must be set before the seals, which forbid changing it. F_SEAL_SEAL keeps programs
    // that get the file from adding seals of their own, such as one against writing. Whatever
    // fails leaves no descriptor, which make turns into null.
    if (size <= 0 || ::ftruncate(file_.number(), size) != 0 ||
        ::fcntl(file_.number(), F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) != 0) {
      file_ = Descriptor();
    }
  }
  int file() const override { return file_.number(); }

 private:
  Descriptor file_;
};

// The kind decides what first and second mean: manual reset and first state for an event, the size
// in bytes for a mapping. A mutex ignores them here; open looks at first itself.
std::unique_ptr<NamedObject> make(ObjectKind kind, std::int64_t first, std::int64_t second,
                                  const bool& settling) {
  switch (kind) {
    case ObjectKind::mutex:
      return std::make_unique<Mutex>(settling);
    case ObjectKind::event:
      return std::make_unique<Event>(first != 0, second != 0);
    case ObjectKind::mapping:
      if (auto memory = std::make_unique<Memory>(first); memory->file() >= 0) return memory;
  }
  return nullptr;
}

const ServiceEntry entry(Service::desktop, [](Desktop& desktop) -> std::unique_ptr<DesktopService> {
  return std::make_unique<NamedObjects>(desktop);
});

}  // namespace

NamedObjects::NamedObjects(Desktop& desktop)
    : desktop_(desktop), mutexHolders_(desktop.isSuccessor()), settling_(desktop.isSuccessor()) {
  if (settling_) settleOnceAllAreHere(std::chrono::steady_clock::now() + longestSettling);
}

void NamedObjects::settleOnceAllAreHere(std::chrono::steady_clock::time_point latest) {
  if (!mutexHolders_.isSomebodyMissing() || std::chrono::steady_clock::now() > latest)
    return settle();
  desktop_.later(settlingStep, [=, this] { settleOnceAllAreHere(latest); });
}

void NamedObjects::settle() {
  // This has to come first, or open would put the newcomers back into the queue.
  settling_ = false;
  for (const Newcomer& each : std::exchange(newcomers_, {})) {
    if (desktop_.exists(each.program)) open(each.program, each.request, each.reply);
  }
  for (const auto& [number, object] : objects_) tellWatchers(number, *object);
}

void NamedObjects::call(ProgramNumber caller, std::string_view bytes, Reply reply) {
  WireReader request(bytes);
  const auto verb = request.get<ObjectVerb>();
  // open gets all the bytes and not the reader, because it may have to keep them and read them
  // again after settling.
  if (verb == ObjectVerb::open) return open(caller, bytes, reply);
  if (verb == ObjectVerb::bringBack) return bringBack(caller, request, reply);
  const auto found = objects_.find(request.get<std::uint32_t>());
  if (found == objects_.end() || !found->second->holders.contains(caller)) return;
  NamedObject& object = *found->second;
  const auto thread = request.get<std::uint32_t>();
  WireWriter answer;
  switch (verb) {
    case ObjectVerb::watch:
      ++object.watchers[caller];
      tell(caller, found->first, object);  // before the answer
      break;
    case ObjectVerb::take: {
      const TakeResult result = object.take(caller, thread);
      tellWatchers(found->first, object);
      // A take that fails changes nothing, so tellWatchers was silent; the caller still has to
      // learn whom it waits for.
      if (result == TakeResult::notNow) tell(caller, found->first, object);
      answer.put(result);
      break;
    }
    case ObjectVerb::release: {
      const ObjectError error = object.release(thread);
      tellWatchers(found->first, object);
      answer.put(error);
      break;
    }
    default:
      return;
  }
  if (request.ok()) reply(answer.bytes());
}

void NamedObjects::notice(ProgramNumber caller, std::string_view bytes) {
  WireReader message(bytes);
  const auto verb = message.get<ObjectVerb>();
  const auto number = message.get<std::uint32_t>();
  if (verb == ObjectVerb::threadEnded) {
    // For threadEnded the number is a thread. ownerEnded takes 0 for all threads of the program,
    // so 0 isn't let through.
    if (number != 0) ownerEnded(caller, number);
    return;
  }
  const auto found = objects_.find(number);
  if (found == objects_.end() || !found->second->holders.contains(caller)) return;
  NamedObject& object = *found->second;
  switch (verb) {
    case ObjectVerb::close:
      return letGo(found, caller, false);
    case ObjectVerb::unwatch:
      if (const auto watcher = object.watchers.find(caller);
          watcher != object.watchers.end() && --watcher->second == 0) {
        object.watchers.erase(watcher);
      }
      return;
    case ObjectVerb::giveBack:
      object.giveBack(message.get<std::uint32_t>());
      return tellWatchers(number, object);
    case ObjectVerb::set:
    case ObjectVerb::reset:
      object.signal(verb);
      return tellWatchers(number, object);
    default:
      return;
  }
}

void NamedObjects::open(ProgramNumber caller, std::string_view bytes, const Reply& reply) {
  WireReader request(bytes);
  request.get<ObjectVerb>();
  const auto kind = request.get<ObjectKind>();
  const bool mayCreate = request.get<std::uint8_t>() != 0;
  const auto thread = request.get<std::uint32_t>();
  const auto first = request.get<std::int64_t>();
  const auto second = request.get<std::int64_t>();
  const std::string name(request.getText());
  if (!request.ok() || name.empty()) return;
  if (settling_ && kind == ObjectKind::mutex) {
    newcomers_.push_back({caller, std::string(bytes), reply});
    return;
  }

  const auto fail = [&](ObjectError error) {
    reply(WireWriter().put(error).put(std::uint32_t{0}).put(std::uint8_t{0}).bytes());
  };
  const auto known = names_.find(name);
  if (known != names_.end()) {
    if (objects_.at(known->second)->kind != kind) return fail(ObjectError::otherKind);
    return giveOut(known->second, true, caller, reply);
  }
  if (!mayCreate) return fail(ObjectError::noSuchObject);
  auto object = make(kind, first, second, settling_);
  if (!object) return fail(ObjectError::noMemory);
  // This can't fail: a mutex gets here only when settling is over, and nobody else knows the new
  // one yet. One that existed isn't taken, even if first asks for it.
  if (kind == ObjectKind::mutex && first != 0) object->take(caller, thread);
  giveOut(add(name, kind, std::move(object)), false, caller, reply);
}

void NamedObjects::bringBack(ProgramNumber caller, WireReader& request, const Reply& reply) {
  const auto thread = request.get<std::uint32_t>();
  const auto depth = request.get<std::uint32_t>();
  const std::string name(request.getText());
  if (!request.ok() || name.empty()) return;
  const auto known = names_.find(name);
  const bool existed = known != names_.end();
  // Several programs may bring back the same mutex: the first creates it, the others join, and the
  // one that comes with a depth above 0 makes its thread the owner.
  const std::uint32_t number =
      existed ? known->second
              : add(name, ObjectKind::mutex, make(ObjectKind::mutex, 0, 0, settling_));
  NamedObject& object = *objects_.at(number);
  if (object.kind != ObjectKind::mutex) return;
  object.bringBack(caller, thread, depth);
  tellWatchers(number, object);
  giveOut(number, existed, caller, reply);
}

std::uint32_t NamedObjects::add(const std::string& name, ObjectKind kind,
                                std::unique_ptr<NamedObject> object) {
  object->kind = kind;
  object->name = name;
  // Nobody watches yet, so the present state counts as told; watch tells each new watcher by
  // itself.
  object->told = object->takeableBy();
  objects_[++lastNumber_] = std::move(object);
  return names_[name] = lastNumber_;
}

void NamedObjects::giveOut(std::uint32_t number, bool existed, ProgramNumber holder,
                           const Reply& reply) {
  NamedObject& object = *objects_.at(number);
  const bool isNew = ++object.holders[holder] == 1;
  if (isNew && object.kind == ObjectKind::mutex)
    mutexHolders_.add(desktop_.processOf(holder), object.name);
  reply(WireWriter().put(ObjectError::none).put(number).put(std::uint8_t{existed}).bytes(),
        object.file());
}

// Letting go of a mutex doesn't release it: if its owner's program closes it while others hold it,
// they wait until ownerEnded frees it.
void NamedObjects::letGo(Objects::iterator found, ProgramNumber holder, bool wholly) {
  NamedObject& object = *found->second;
  const auto held = object.holders.find(holder);
  if (held == object.holders.end()) return;
  if (!wholly && --held->second > 0) return;
  object.holders.erase(held);
  if (object.kind == ObjectKind::mutex)
    mutexHolders_.remove(desktop_.processOf(holder), object.name);
  object.watchers.erase(holder);
  if (object.holders.empty()) {
    names_.erase(object.name);
    objects_.erase(found);
  }
}

void NamedObjects::ownerEnded(ProgramNumber program, std::uint32_t thread) {
  for (const auto& [number, object] : objects_) {
    object->ownerEnded(program, thread);
    tellWatchers(number, *object);
  }
}

void NamedObjects::programGone(ProgramNumber program) {
  for (auto next = objects_.begin(); next != objects_.end();) {
    // letGo may erase this object, so next has moved on before; erasing from an unordered_map
    // leaves other iterators valid.
    const auto object = next++;
    letGo(object, program, true);
  }
  // Comes last, when the program is no longer among the watchers and isn't told of what it left
  // behind.
  ownerEnded(program, 0);
}

void NamedObjects::tellWatchers(std::uint32_t number, NamedObject& object) {
  // An owner that takes its mutex again changes the depth but not who may take it, so nothing is
  // sent.
  if (std::exchange(object.told, object.takeableBy()) == object.takeableBy()) return;
  for (const auto& [program, count] : object.watchers) tell(program, number, object);
}

void NamedObjects::tell(ProgramNumber program, std::uint32_t number, const NamedObject& object) {
  desktop_.notify(program, Service::desktop,
                  WireWriter().put(ObjectVerb::state).put(number).put(object.takeableBy()).bytes());
}

}  // namespace platform
