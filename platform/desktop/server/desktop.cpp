/*
 * Runs the desktop on one thread around epoll, which watches the listening socket, the bell for
 * posted actions and one link per program. A new connection gets a number, which is also its epoll
 * key, and its frames go to the services by way of handleFrame. Services answer through Reply, at
 * once or later. Other threads may only use post; the program and timer tables have no lock.
 */
#include "platform/desktop/server/desktop.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>

#include <random>

#include "platform/desktop/rendezvous.h"
#include "platform/desktop/server/next_start.h"

namespace platform {
namespace {

constexpr std::chrono::milliseconds patienceForFirst(10000);
constexpr std::chrono::milliseconds patienceForNext(300);
// Without programs, no socket event tells that the session's folder has gone, so the loop wakes
// this often to look.
constexpr auto folderCheckInterval = std::chrono::milliseconds(20);
constexpr std::uint64_t listenerKey = 0;  // programs have their numbers
constexpr std::uint64_t bellKey = ~0ull;

// Service entries are built during static initialisation, in no fixed order between files. A
// static inside a function exists as soon as the first entry needs it.
std::map<Service, ServiceMaker>& makers() {
  static std::map<Service, ServiceMaker> all;
  return all;
}

}  // namespace

// The state of one call, shared by the copies of its Reply. When the last copy goes unanswered,
// the destructor sends a refusal, so a service that drops a call doesn't leave the caller waiting.
struct Reply::Target {
  const std::shared_ptr<Link> link;
  const Service service;
  const std::uint32_t call;
  bool sent = false;
  Target(std::shared_ptr<Link> caller, const Frame& frame)
      : link(std::move(caller)), service(frame.service), call(frame.call) {}
  Target(const Target&) = delete;
  Target& operator=(const Target&) = delete;
  ~Target() {
    if (!sent) link->send(FrameKind::refusal, service, call, {});
  }
};

void Reply::operator()(std::string_view data, int file) const {
  // Only the first answer is sent; further ones, from whichever copy, are ignored.
  if (std::exchange(target_->sent, true)) return;
  target_->link->send(FrameKind::answer, target_->service, target_->call, data, file);
}

ServiceEntry::ServiceEntry(Service service, ServiceMaker make) { makers()[service] = make; }

// Numbers of the last desktop's programs must not lead to new ones.
Desktop::Desktop(Descriptor listener, bool isSuccessor)
    : listener_(std::move(listener)),
      isSuccessor_(isSuccessor),
      poller_(::epoll_create1(EPOLL_CLOEXEC)),
      lastNumber_(std::random_device()() % 0x7FFF * 0x10000),
      idleUntil_(Clock::now() + patienceForFirst),
      bell_(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  for (const auto& [file, key] :
       {std::pair(listener_.number(), listenerKey), std::pair(bell_.number(), bellKey)}) {
    epoll_event event{};
    event.events = EPOLLIN;
    event.data.u64 = key;
    epoll_ctl(poller_.number(), EPOLL_CTL_ADD, file, &event);
  }
  // The members are initialised by now, so a service's constructor can already use timers and
  // posts.
  for (const auto& [service, make] : makers()) services_[service] = make(*this);
}

Desktop::~Desktop() = default;

void Desktop::run() {
  std::array<epoll_event, 32> events;
  while (!isRestarting_ && (!programs_.empty() || maySomebodyCome())) {
    // When the wait fails, as after a signal, count is -1: the loop below is skipped and the
    // timers still get their turn.
    const int count = ::epoll_wait(poller_.number(), events.data(), static_cast<int>(events.size()),
                                   untilNextTimer());
    for (int i = 0; i < count; ++i) {
      const auto [what, data] = events[static_cast<std::size_t>(i)];
      if (data.u64 == listenerKey) {
        welcome();
        continue;
      }
      if (data.u64 == bellKey) {
        runPosted();
        continue;
      }
      const auto program = static_cast<ProgramNumber>(data.u64);
      const auto found = programs_.find(program);
      if (found == programs_.end()) continue;
      // This copy keeps the link alive while remove() takes it out of the map.
      const auto link = found->second;
      if (what & EPOLLOUT) link->flush();
      // Hang-ups and errors come here as well as input, so that receive() notices the end and the
      // program is removed.
      if ((what & ~static_cast<std::uint32_t>(EPOLLOUT)) &&
          !link->receive([&](Frame& frame) { handleFrame(program, frame); })) {
        remove(program);
      }
    }
    runTimers();
  }
}

void Desktop::welcome() {
  Descriptor socket(::accept4(listener_.number(), nullptr, nullptr, SOCK_CLOEXEC));
  if (!socket || !peerIsSameUser(socket)) return;
  // The numbers start above a random multiple of 0x10000: from 0x50000, the first program gets
  // 0x50001. The first is thus at least 1 and can't be taken for the listener's key.
  const ProgramNumber number = ++lastNumber_;
  // Asked before the next line moves the socket into the link.
  processes_[number] = processBehind(socket);
  const auto link = std::make_shared<Link>(std::move(socket), poller_.number(), number);
  programs_[number] = link;
  link->send(FrameKind::hello, Service::desktop, number, {});
}

void Desktop::handleFrame(ProgramNumber program, Frame& frame) {
  const auto sender = programs_.find(program);
  if (sender == programs_.end()) return;
  if (frame.kind == FrameKind::introduce) return introduce(program, frame.call, frame);
  const auto service = services_.find(frame.service);
  if (frame.kind == FrameKind::call) {
    // Made before looking at the service: for an unknown one it is dropped unused, and the caller
    // gets its refusal.
    Reply reply(std::make_shared<Reply::Target>(sender->second, frame));
    if (service != services_.end()) {
      service->second->call(program, frame.body, std::move(reply));
    }
  } else if (frame.kind == FrameKind::notice && service != services_.end()) {
    service->second->notice(program, frame.body);
  }
}

// Passes the caller's file on to the wanted program, together with the caller's number, so that
// the two can talk directly.
void Desktop::introduce(ProgramNumber caller, ProgramNumber wanted, Frame& frame) {
  if (!frame.file) return;
  if (const auto found = programs_.find(wanted); found != programs_.end()) {
    found->second->send(FrameKind::introduce, Service::desktop, caller, {}, frame.file.number());
    return;
  }
  // Nobody has that number, so the answer goes into the passed file itself, where the caller
  // listens at the other end. It neither blocks the desktop nor raises SIGPIPE if that end is
  // closed.
  const FrameHeader unknown{0, Service::desktop, FrameKind::unknown, 0, wanted};
  ::send(frame.file.number(), &unknown, sizeof unknown, MSG_NOSIGNAL | MSG_DONTWAIT);
}

void Desktop::remove(ProgramNumber program) {
  // Taken out first, so that exists() is already false and notifyAll() passes it by when the
  // services hear of it. Its process stays known until they are done.
  const auto entry = programs_.extract(program);
  if (!entry) return;
  entry.mapped()->close();
  for (const auto& [name, service] : services_) service->programGone(program);
  processes_.erase(program);
  for (const auto& [number, link] : programs_) {
    link->send(FrameKind::gone, Service::desktop, program, {});
  }
  // A restart waits for the last program to go; while others remain this stays false and the loop
  // goes on.
  isRestarting_ = programs_.empty() && openRunFolder(/*make=*/false) && isNextStartWanted();
  idleUntil_ = Clock::now() + patienceForNext;
}

pid_t Desktop::processOf(ProgramNumber program) const {
  const auto found = processes_.find(program);
  return found == processes_.end() ? 0 : found->second;
}

bool Desktop::maySomebodyCome() const {
  return Clock::now() < idleUntil_ && openRunFolder(/*make=*/false);
}

bool Desktop::notify(ProgramNumber program, Service service, std::string_view message) {
  const auto found = programs_.find(program);
  return found != programs_.end() && found->second->send(FrameKind::notice, service, 0, message);
}

void Desktop::notifyAll(Service service, std::string_view message) {
  for (const auto& [number, link] : programs_) link->send(FrameKind::notice, service, 0, message);
}

void Desktop::later(std::chrono::milliseconds delay, std::function<void()> action) {
  timers_.emplace(Clock::now() + delay, std::move(action));
}

// Adding and ringing happen under one lock, as do reading the bell and taking the actions, so a
// ring can't be lost between them.
void Desktop::post(std::function<void()> action) {
  std::lock_guard guard(posting_);
  posted_.push_back(std::move(action));
  ::eventfd_write(bell_.number(), 1);
}

void Desktop::runPosted() {
  std::vector<std::function<void()>> actions;
  {
    std::lock_guard guard(posting_);
    eventfd_t ignored;
    ::eventfd_read(bell_.number(), &ignored);
    // Swapped out so that the actions run without the lock; one that posts again would otherwise
    // block itself. Several posts may share one ring, hence the whole list.
    actions.swap(posted_);
  }
  for (const auto& action : actions) action();
}

// In milliseconds for epoll_wait, -1 meaning without limit. Rounding up makes 0.4 ms into 1
// instead of 0, which would spin until the timer is due. A timer 90 s away gives 60000, after
// which the rest is worked out anew.
int Desktop::untilNextTimer() const {
  auto next = timers_.empty() ? Clock::time_point::max() : timers_.begin()->first;
  if (programs_.empty()) next = std::min(next, Clock::now() + folderCheckInterval);
  if (next == Clock::time_point::max()) return -1;
  const auto rest = std::chrono::ceil<std::chrono::milliseconds>(next - Clock::now()).count();
  return static_cast<int>(std::clamp<decltype(rest)>(rest, 0, 60000));
}

void Desktop::runTimers() {
  while (!timers_.empty() && timers_.begin()->first <= Clock::now()) {
    // Moved out and erased before it runs, since the action may add timers. One added with no
    // delay still runs in this pass.
    const auto action = std::move(timers_.begin()->second);
    timers_.erase(timers_.begin());
    action();
  }
}

}  // namespace platform
