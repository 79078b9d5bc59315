#include "platform/desktop/shared_object.h"

#include "platform/desktop/wire.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/threads.h"

namespace platform {
namespace {

constexpr DWORD errorCodes[] = {
    ERROR_SUCCESS,   ERROR_FILE_NOT_FOUND, ERROR_INVALID_HANDLE,
    ERROR_NOT_OWNER, ERROR_TOO_MANY_POSTS, ERROR_NOT_ENOUGH_MEMORY,
};

DWORD errorCode(ObjectError error) {
  const auto index = static_cast<std::size_t>(error);
  return index < std::size(errorCodes) ? errorCodes[index] : ERROR_GEN_FAILURE;
}

// Whom to tell about a change; never destroyed, since the channel's thread uses it.
struct Listeners {
  std::mutex lock;
  std::multimap<std::uint32_t, std::weak_ptr<SharedObject>> byNumber;

  static Listeners& instance() {
    static Listeners& all = *new Listeners;
    return all;
  }
  std::vector<std::shared_ptr<SharedObject>> of(std::uint32_t number) {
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
  void removeEnded(std::uint32_t number) {
    std::lock_guard guard(lock);
    const auto [first, last] = byNumber.equal_range(number);
    for (auto next = first; next != last;) {
      next = next->second.expired() ? byNumber.erase(next) : std::next(next);
    }
  }
};

WireWriter request(ObjectVerb verb, std::uint32_t object) {
  WireWriter bytes;
  bytes.put(verb).put(object).put(GetCurrentThreadId());
  return bytes;
}

CallResult ask(const WireWriter& bytes) {
  return Channel::instance().call(desktopProgram, Service::desktop, bytes.bytes());
}

void tell(const WireWriter& bytes) {
  Channel::instance().notify(desktopProgram, Service::desktop, bytes.bytes());
}

// A mutex is abandoned when its thread ends, also when the program lives on.
thread_local bool ownsMutexes = false;

void releaseAtThreadEnd() {
  static const bool once = [] {
    addThreadHooks(
        {.started = {},
         .ending =
             [] {
               if (!std::exchange(ownsMutexes, false)) return;
               tell(request(ObjectVerb::threadEnded, GetCurrentThreadId()));
             },
         .abandoned = [](DWORD thread) { tell(request(ObjectVerb::threadEnded, thread)); }});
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
        object->lost_ = true;
        object->changed();
      }
    });
    channel.onNextDesktop([] {
      for (const auto& object : Listeners::instance().all()) object->keepName();
    });
    return true;
  }();
  static_cast<void>(once);
}

// A mutex's name tells others that its program runs; nothing else of the lost object comes back.
void SharedObject::keepName() {
  if (kind_ == ObjectKind::mutex) successor_ = open(name_, {.kind = kind_, .mayCreate = true});
}

std::shared_ptr<SharedObject> SharedObject::open(const std::string& name,
                                                 const OpenRequest& wanted) {
  listen();
  WireWriter bytes;
  bytes.put(ObjectVerb::open).put(wanted.kind).put(std::uint8_t{wanted.mayCreate});
  bytes.put(GetCurrentThreadId()).put(wanted.first).put(wanted.second).put(name);
  const CallResult result = ask(bytes);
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
  if (wanted.kind == ObjectKind::mutex && wanted.first != 0 && !existed) releaseAtThreadEnd();
  SetLastError(existed && wanted.mayCreate ? ERROR_ALREADY_EXISTS : ERROR_SUCCESS);
  return object;
}

SharedObject::SharedObject(std::string name, ObjectKind kind, std::uint32_t number,
                           std::shared_ptr<Descriptor> memory)
    : name_(std::move(name)), kind_(kind), number_(number), memory_(std::move(memory)) {}

SharedObject::~SharedObject() {
  Listeners::instance().removeEnded(number_);
  if (!lost_) tell(request(ObjectVerb::close, number_));
}

bool SharedObject::signal(ObjectVerb verb) {
  if (lost_) return false;
  tell(request(verb, number_));
  return true;
}

bool SharedObject::release(std::int64_t count, LONG* previous) {
  if (lost_) return true;  // as it was taken
  const CallResult result = ask(request(ObjectVerb::release, number_).put(count));
  WireReader answer(result.data);
  const auto error = answer.get<ObjectError>();
  const auto before = answer.get<LONG>();
  if (!result || error != ObjectError::none) {
    SetLastError(result ? errorCode(error) : ERROR_INVALID_HANDLE);
    return false;
  }
  if (previous) *previous = before;
  return true;
}

bool SharedObject::signalled() {
  const std::uint32_t takeableBy = takeableBy_;
  return lost_ || takeableBy == anyThread || takeableBy == GetCurrentThreadId();
}

bool SharedObject::take(bool& abandoned) {
  abandoned = lost_;
  if (lost_) return true;
  const CallResult result = ask(request(ObjectVerb::take, number_));
  WireReader answer(result.data);
  const auto taken = answer.get<TakeResult>();
  abandoned = taken == TakeResult::takenAbandoned;
  if (!result || taken == TakeResult::notNow) return false;
  if (kind_ == ObjectKind::mutex) releaseAtThreadEnd();
  return true;
}

void SharedObject::giveBack() {
  if (!lost_) tell(request(ObjectVerb::giveBack, number_));
}

// The state comes before the answer.
void SharedObject::waitBegins() {
  if (!lost_) ask(request(ObjectVerb::watch, number_));
}

void SharedObject::waitEnds() {
  if (!lost_) tell(request(ObjectVerb::unwatch, number_));
}

void SharedObject::stateIs(std::uint32_t takeableBy) {
  takeableBy_ = takeableBy;
  changed();
}

}  // namespace platform
