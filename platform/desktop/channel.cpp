/*
 * Forwards the public calls of Channel to its one Connections object and builds the blocking call
 * on top of the asynchronous one. A blocked thread sleeps on a Sleeper of its own, found by thread
 * id, which both an arriving answer and Channel::wake signal. The callback and the caller share an
 * Outcome, so either may finish first. A call that runs out of time leaves its Outcome with the
 * debtors, and later limited calls to that program get no waiting time until it is filled.
 */
#include "platform/desktop/channel.h"

#include "platform/desktop/connections.h"

namespace platform {
namespace {

// What a thread sleeps on while it waits for an answer. Calls of one thread may be nested: each
// keeps its own count of the wakes that it has seen.
struct Sleeper {
  std::mutex lock;
  std::condition_variable changed;
  // Grows under `lock` and is never reset, so a wake that comes while nobody sleeps still shows at
  // the next comparison.
  std::uint64_t wakes = 0;
};

class Sleepers {
 public:
  void add(std::thread::id thread, std::shared_ptr<Sleeper> sleeper) {
    std::lock_guard lock(lock_);
    sleepers_[thread] = std::move(sleeper);
  }
  void remove(std::thread::id thread) {
    std::lock_guard lock(lock_);
    sleepers_.erase(thread);
  }
  std::shared_ptr<Sleeper> find(std::thread::id thread) {
    std::lock_guard lock(lock_);
    const auto found = sleepers_.find(thread);
    return found == sleepers_.end() ? nullptr : found->second;
  }

 private:
  std::mutex lock_;
  std::unordered_map<std::thread::id, std::shared_ptr<Sleeper>> sleepers_;
};

// Left on the heap for good, so that threads ending late can still unregister while static objects
// are being destroyed.
Sleepers& sleepers() {
  static Sleepers& all = *new Sleepers;
  return all;
}

struct OwnSleeper {
  // The member `sleeper` is built before this body runs, so the table gets a finished object.
  OwnSleeper() { sleepers().add(std::this_thread::get_id(), sleeper); }
  ~OwnSleeper() { sleepers().remove(std::this_thread::get_id()); }
  std::shared_ptr<Sleeper> sleeper = std::make_shared<Sleeper>();
};

std::shared_ptr<Sleeper> ownSleeper() {
  thread_local OwnSleeper own;
  return own.sleeper;
}

// Shared with the reading thread, which may come after the caller has given up.
struct Outcome {
  std::atomic<bool> done = false;
  CallResult result;
};

// Programs that let the time of a call pass and still owe its answer: they hang.
class Debtors {
 public:
  void add(ProgramNumber program, std::shared_ptr<Outcome> outcome) {
    std::lock_guard lock(lock_);
    // A newer unanswered call replaces the older one, so the latest outcome decides when the debt
    // is settled.
    debts_[program] = std::move(outcome);
  }
  bool owes(ProgramNumber program) {
    std::lock_guard lock(lock_);
    const auto debt = debts_.find(program);
    if (debt == debts_.end()) return false;
    // An error fills the outcome too, so the debt also ends when the program dies.
    if (!debt->second->done) return true;
    debts_.erase(debt);
    return false;
  }

 private:
  std::mutex lock_;
  std::unordered_map<ProgramNumber, std::shared_ptr<Outcome>> debts_;
};

Debtors& debtors() {
  static Debtors& all = *new Debtors;
  return all;
}

}  // namespace

Channel& Channel::instance() {
  static Channel& channel = *new Channel;
  return channel;
}

Channel::Channel() : connections_(*new Connections) {}

ProgramNumber Channel::ownNumber() { return connections_.ownNumber(); }

void Channel::serve(Service service, ServiceHandler handler) {
  connections_.serve(service, std::move(handler));
}

void Channel::callAsync(ProgramNumber program, Service service, std::string_view request,
                        std::function<void(CallResult)> done) {
  connections_.call(program, service, request, std::move(done));
}

bool Channel::notify(ProgramNumber program, Service service, std::string_view message) {
  return connections_.notify(program, service, message);
}

void Channel::onProgramGone(std::function<void(ProgramNumber)> handler) {
  connections_.onProgramGone(std::move(handler));
}

void Channel::onNextDesktop(std::function<void()> enterAgain) {
  connections_.onNextDesktop(std::move(enterAgain));
}

void Channel::tellNextDesktopFirst(Service service,
                                   std::function<std::vector<std::string>()> notices) {
  connections_.tellNextDesktopFirst(service, std::move(notices));
}

void Channel::wake(std::thread::id thread) {
  const auto sleeper = sleepers().find(thread);
  if (!sleeper) return;
  {
    std::lock_guard lock(sleeper->lock);
    ++sleeper->wakes;
  }
  sleeper->changed.notify_all();
}

CallResult Channel::call(ProgramNumber program, Service service, std::string_view request,
                         std::chrono::milliseconds limit,
                         const std::function<void()>& whileWaiting) {
  using Clock = std::chrono::steady_clock;
  // Adding the default limit, milliseconds::max(), to the clock would overflow, so a limit of a
  // year or more means waiting without end.
  const bool limited = limit < std::chrono::hours(24 * 365);
  // The request is still sent and `whileWaiting` still runs once; only the sleep is cut to
  // nothing.
  if (limited && debtors().owes(program)) limit = {};
  const auto end = limited ? Clock::now() + limit : Clock::time_point::max();

  const auto sleeper = ownSleeper();
  const auto outcome = std::make_shared<Outcome>();
  // Must come before this thread takes the sleeper's lock: an error may call back at once on this
  // very thread, and the callback takes that lock.
  connections_.call(program, service, request, [sleeper, outcome](CallResult result) {
    {
      std::lock_guard lock(sleeper->lock);
      outcome->result = std::move(result);
      outcome->done = true;
    }
    sleeper->changed.notify_all();
  });

  std::unique_lock lock(sleeper->lock);
  // One behind the count, so the first pass runs `whileWaiting`. At 0 wakes it wraps to the
  // largest value, which differs as well.
  std::uint64_t seen = sleeper->wakes - 1;
  while (!outcome->done) {
    if (whileWaiting && seen != sleeper->wakes) {
      // Noted before unlocking: a wake during `whileWaiting` makes the counts differ again, and it
      // runs once more instead of being missed.
      seen = sleeper->wakes;
      lock.unlock();
      whileWaiting();
      lock.lock();
    } else if (!limited) {
      sleeper->changed.wait(lock);
    } else if (sleeper->changed.wait_until(lock, end) == std::cv_status::timeout &&
               !outcome->done) {
      debtors().add(program, outcome);
      return {CallError::timedOut, {}};
    }
  }
  return std::move(outcome->result);
}

}  // namespace platform
