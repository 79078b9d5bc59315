/*
 * Lets this program's threads open, wait for, take and release objects that live in the desktop,
 * by requests over the channel. State messages come back on the channel, are spread by number
 * through Listeners and wake the waits. Ownership of mutexes is also counted here, by name: when
 * the desktop is lost, bringBack() gives the next one the owner and depth from that count and puts
 * the new number into the object. Objects of other kinds stay lost and count as signalled, so
 * their waits end.
 */
#include "platform/desktop/shared_object.h"

#include "platform/desktop/wire.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/threads.h"

namespace platform {
namespace {

// Indexed by the value of an ObjectError, so the order must follow that enumeration; a value past
// the end becomes ERROR_GEN_FAILURE.
constexpr DWORD errorCodes[] = {
    ERROR_SUCCESS,   ERROR_FILE_NOT_FOUND,    ERROR_INVALID_HANDLE,
    ERROR_NOT_OWNER, ERROR_NOT_ENOUGH_MEMORY,
};

DWORD errorCode(ObjectError error) {
  const auto index = static_cast<std::size_t>(error);
  return index < std::size(errorCodes) ? errorCodes[index] : ERROR_GEN_FAILURE;
}

// Whom to tell about a change; never destroyed, since the channel's thread uses it.
struct Listeners {
  std::mutex lock;
  // Several handles to one object share its number. The pointers are weak, so being listed doesn't
  // keep an object alive.
  std::multimap<std::uint32_t, std::weak_ptr<SharedObject>> byNumber;

  static Listeners& instance() {
    static Listeners& all = *new Listeners;
    return all;
  }
  std::vector<std::shared_ptr<SharedObject>> of(std::uint32_t number) {
    // Hands out strong pointers to be used after the lock is gone: ~SharedObject() takes the same
    // lock in removeEnded(), so the last reference must not end under it.
    std::vector<std::shared_ptr<SharedObject>> found;
    std::lock_guard guard(lock);
    const auto [first, last] = byNumber.equal_range(number);
    for (auto next = first; next != last; ++next) {
      if (auto object = next->second.lock()) found.push_back(std::move(object));
    }
    return found;
  }
  std::vector<std::shared_ptr<SharedObject>> all() {
    std::vector<std::shared_ptr<SharedObject>> found;
    std::lock_guard guard(lock);
    for (const auto& [number, listener] : byNumber) {
      if (auto object = listener.lock()) found.push_back(std::move(object));
    }
    return found;
  }
  void renumber(const std::shared_ptr<SharedObject>& object, std::uint32_t number) {
    std::lock_guard guard(lock);
    // Weak pointers can't be compared directly; neither owner coming before the other means it is
    // the same object. The caller's object must be listed, since extract() needs a valid entry.
    const auto known = std::ranges::find_if(byNumber, [&object](const auto& entry) {
      return !entry.second.owner_before(object) && !object.owner_before(entry.second);
    });
    auto entry = byNumber.extract(known);
    entry.key() = number;
    byNumber.insert(std::move(entry));
  }
  void removeEnded(std::uint32_t number) {
    std::lock_guard guard(lock);
    const auto [first, last] = byNumber.equal_range(number);
    for (auto next = first; next != last;) {
      // In the destructor the object's own entry has expired already, while those of other handles
      // under this number stay.
      next = next->second.expired() ? byNumber.erase(next) : std::next(next);
    }
  }
};

// The mutexes that threads of this program own, and how often: the next desktop has to know.
class OwnedMutexes {
 public:
  struct Owner {
    std::uint32_t thread = noThread;
    std::uint32_t depth = 0;
  };
  static OwnedMutexes& instance() {
    static OwnedMutexes& all = *new OwnedMutexes;
    return all;
  }

  Owner ownerOf(const std::string& name) {
    std::lock_guard guard(lock_);
    const auto found = owners_.find(name);
    return found == owners_.end() ? Owner{} : found->second;
  }
  void take(const std::string& name) {
    std::lock_guard guard(lock_);
    Owner& owner = owners_[name];
    owner.thread = GetCurrentThreadId();
    // Counts nested takes: after two, the first release() leaves a depth of 1 and the second
    // removes the entry.
    ++owner.depth;
  }
  // False: this thread doesn't own it.
  bool release(const std::string& name) {
    std::lock_guard guard(lock_);
    const auto found = owners_.find(name);
    if (found == owners_.end() || found->second.thread != GetCurrentThreadId()) return false;
    if (--found->second.depth == 0) owners_.erase(found);
    return true;
  }
  void threadEnded(std::uint32_t thread) {
    std::lock_guard guard(lock_);
    std::erase_if(owners_, [thread](const auto& entry) { return entry.second.thread == thread; });
  }
  // Held while a mutex passes from one desktop to the next, and by who releases one.
  std::mutex& passing() { return passing_; }

 private:
  std::mutex lock_;
  // By name, because numbers change with the desktop and several handles may mean one mutex.
  std::map<std::string, Owner> owners_;
  std::mutex passing_;
};

WireWriter request(ObjectVerb verb, std::uint32_t object) {
  WireWriter bytes;
  bytes.put(verb).put(object).put(GetCurrentThreadId());
  return bytes;
}

CallResult ask(const WireWriter& bytes) {
  return Channel::instance().call(desktopProgram, Service::desktop, bytes.bytes());
}

// A desktop that dies over the question has given nothing out: the next one is asked.
CallResult askAnyDesktop(const WireWriter& bytes) {
  constexpr int attempts = 500;
  CallResult result = ask(bytes);
  // Other errors end the loop at once. With 500 attempts there are 499 pauses of 10 ms, so it
  // gives up after some five seconds at the earliest.
  for (int i = 1; i < attempts && result.error == CallError::programDied; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));  // until its end is noticed
    result = ask(bytes);
  }
  return result;
}

void tell(const WireWriter& bytes) {
  Channel::instance().notify(desktopProgram, Service::desktop, bytes.bytes());
}

// A mutex is abandoned when its thread ends, also when the program lives on.
thread_local bool ownsMutexes = false;

void abandonMutexes(DWORD thread) {
  OwnedMutexes::instance().threadEnded(thread);
  // The thread that ended goes in the object's place, since request() adds the calling thread,
  // which may be another.
  tell(request(ObjectVerb::threadEnded, thread));
}

void releaseAtThreadEnd() {
  static const bool once = [] {
    addThreadHooks({.started = {},
                    .ending =
                        [] {
                          // A thread that took no mutex sends nothing.
                          if (std::exchange(ownsMutexes, false))
                            abandonMutexes(GetCurrentThreadId());
                        },
                    .abandoned = abandonMutexes});
    return true;
  }();
  static_cast<void>(once);
  ownsMutexes = true;
}

}  // namespace

void SharedObject::listen() {
  static const bool once = [] {
    Channel& channel = Channel::instance();
    channel.serve(Service::desktop, [](ProgramNumber sender, std::string_view bytes, Answer) {
      WireReader message(bytes);
      const auto verb = message.get<ObjectVerb>();
      const auto number = message.get<std::uint32_t>();
      const auto takeableBy = message.get<std::uint32_t>();
      if (sender != desktopProgram || verb != ObjectVerb::state || !message.ok()) return;
      for (const auto& object : Listeners::instance().of(number)) object->stateIs(takeableBy);
    });
    channel.onProgramGone([](ProgramNumber program) {
      if (program != desktopProgram) return;
      for (const auto& object : Listeners::instance().all()) {
        // Set before changed(), so that a woken wait already finds the object lost.
        object->lost_ = true;
        object->changed();
      }
    });
    channel.onNextDesktop([] {
      for (const auto& object : Listeners::instance().all()) bringBack(object);
    });
    return true;
  }();
  static_cast<void>(once);
}

// A mutex's name tells others that its program runs, and its owner relies on being alone; nothing
// else of the lost desktop comes back.
void SharedObject::bringBack(const std::shared_ptr<SharedObject>& object) {
  if (object->kind_ != ObjectKind::mutex || !object->lost_) return;
  {
    // Held from reading the owner until the new number is in place. A release() in between would
    // lower the depth here while the next desktop still got the old one.
    std::lock_guard passing(OwnedMutexes::instance().passing());
    const std::string& name = object->name_;
    const OwnedMutexes::Owner owner = OwnedMutexes::instance().ownerOf(name);
    const CallResult result =
        ask(WireWriter().put(ObjectVerb::bringBack).put(owner.thread).put(owner.depth).put(name));
    WireReader answer(result.data);
    const auto error = answer.get<ObjectError>();
    const auto number = answer.get<std::uint32_t>();
    object->isForsaken_ = !result || error != ObjectError::none;
    if (!object->isForsaken_) {
      Listeners::instance().renumber(object, number);
      object->number_ = number;
      object->takeableBy_ = noThread;
      // Last, because other methods look at lost_ before they use the number.
      object->lost_ = false;
    }
  }
  if (!object->lost_) {
    // One watch for each wait that still runs, as each will send its own unwatch when it ends.
    for (int i = object->waits_; i > 0; --i) ask(request(ObjectVerb::watch, object->number_));
  }
  object->changed();
}

bool SharedObject::isOwn() const {
  return OwnedMutexes::instance().ownerOf(name_).thread == GetCurrentThreadId();
}

std::shared_ptr<SharedObject> SharedObject::open(const std::string& name,
                                                 const OpenRequest& wanted) {
  // First, so that state messages for the new number find a handler.
  listen();
  WireWriter bytes;
  bytes.put(ObjectVerb::open).put(wanted.kind).put(std::uint8_t{wanted.mayCreate});
  bytes.put(GetCurrentThreadId()).put(wanted.first).put(wanted.second).put(name);
  const CallResult result = askAnyDesktop(bytes);
  WireReader answer(result.data);
  const auto error = answer.get<ObjectError>();
  const auto number = answer.get<std::uint32_t>();
  const bool existed = answer.get<std::uint8_t>() != 0;
  if (!result || !answer.ok() || error != ObjectError::none) {
    SetLastError(result ? errorCode(error) : ERROR_NOT_READY);
    return nullptr;
  }
  std::shared_ptr<SharedObject> object(new SharedObject(name, wanted.kind, number, result.file));
  {
    Listeners& listeners = Listeners::instance();
    std::lock_guard guard(listeners.lock);
    listeners.byNumber.emplace(number, object);
  }
  // The new mutex belongs to this thread at once, so it is counted like one taken. If it existed
  // already, the wish to own it has no effect here.
  if (wanted.kind == ObjectKind::mutex && wanted.first != 0 && !existed) {
    OwnedMutexes::instance().take(name);
    releaseAtThreadEnd();
  }
  SetLastError(existed && wanted.mayCreate ? ERROR_ALREADY_EXISTS : ERROR_SUCCESS);
  return object;
}

SharedObject::SharedObject(std::string name, ObjectKind kind, std::uint32_t number,
                           std::shared_ptr<Descriptor> memory)
    : name_(std::move(name)), kind_(kind), number_(number), memory_(std::move(memory)) {}

SharedObject::~SharedObject() {
  Listeners::instance().removeEnded(number_);
  // A lost object's number means nothing to another desktop.
  if (!lost_) tell(request(ObjectVerb::close, number_));
}

bool SharedObject::signal(ObjectVerb verb) {
  if (lost_) return false;
  tell(request(verb, number_));
  return true;
}

bool SharedObject::release() {
  bool wasOwn = false;
  if (kind_ == ObjectKind::mutex) {
    std::lock_guard passing(OwnedMutexes::instance().passing());
    wasOwn = OwnedMutexes::instance().release(name_);
  }
  // Without a desktop the lowered count is enough: bringBack() reports it later.
  if (lost_) return wasOwn || kind_ != ObjectKind::mutex;
  const CallResult result = ask(request(ObjectVerb::release, number_));
  WireReader answer(result.data);
  const auto error = answer.get<ObjectError>();
  // A desktop that took over meanwhile already knows.
  if (wasOwn && (!result || error == ObjectError::notOwner)) return true;
  if (!result || error != ObjectError::none) {
    SetLastError(result ? errorCode(error) : ERROR_INVALID_HANDLE);
    return false;
  }
  return true;
}

bool SharedObject::signalled() {
  // A lost mutex can be had by its owner again, or by anybody once no desktop takes it back.
  if (lost_) return kind_ != ObjectKind::mutex || isForsaken_ || isOwn();
  // Read once, so that both comparisons see the same state.
  const std::uint32_t takeableBy = takeableBy_;
  return takeableBy == anyThread || takeableBy == GetCurrentThreadId();
}

bool SharedObject::take(bool& abandoned) {
  abandoned = lost_;
  if (lost_) {
    if (kind_ != ObjectKind::mutex) return true;
    abandoned = !isOwn();
    // Somebody else may own it, which the next desktop will tell; the wait goes on until then.
    if (abandoned && !isForsaken_) return false;
    OwnedMutexes::instance().take(name_);
    return true;
  }
  // signalled() was no promise: another program may have been quicker, and then the answer is
  // notNow.
  const CallResult result = ask(request(ObjectVerb::take, number_));
  WireReader answer(result.data);
  const auto taken = answer.get<TakeResult>();
  abandoned = taken == TakeResult::takenAbandoned;
  if (!result || taken == TakeResult::notNow) return false;
  if (kind_ == ObjectKind::mutex) {
    OwnedMutexes::instance().take(name_);
    releaseAtThreadEnd();
  }
  return true;
}

void SharedObject::giveBack() {
  // Undoes one take(), here and at the desktop.
  if (kind_ == ObjectKind::mutex) OwnedMutexes::instance().release(name_);
  if (!lost_) tell(request(ObjectVerb::giveBack, number_));
}

// The state comes before the answer.
void SharedObject::waitBegins() {
  // Counted before lost_ is read, so that bringBack() running at the same time includes this wait.
  ++waits_;
  if (!lost_) ask(request(ObjectVerb::watch, number_));
}

void SharedObject::waitEnds() {
  --waits_;
  if (!lost_) tell(request(ObjectVerb::unwatch, number_));
}

void SharedObject::stateIs(std::uint32_t takeableBy) {
  takeableBy_ = takeableBy;
  changed();
}

}  // namespace platform
