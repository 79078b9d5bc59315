/*
 * Keeps the process connected to the desktop and to other programs through sockets, which one
 * detached thread reads with epoll. The first use connects, and requests are sent from the calling
 * thread. Incoming frames pass on the reading thread from handleEvents through handleFrame to the
 * service handlers and waiting callbacks. lock_ guards the tables and is released before those
 * callbacks run, so they can use the channel again. When the desktop's line ends, the lines to
 * other programs end too, and a separate thread may enter the next desktop.
 */
#include "platform/desktop/connections.h"

#include <pthread.h>
#include <signal.h>
#include <sys/epoll.h>
#include <sys/socket.h>

#include <cstdlib>

#include "platform/desktop/launcher.h"

namespace platform {
namespace {

constexpr auto patienceAtExit = std::chrono::milliseconds(200);
constexpr auto shortestLife = std::chrono::seconds(1);
constexpr int quickRestarts = 5;
// Caps the pause before a restart and also sets how many times, one second apart, the next desktop
// is tried.
constexpr int longestPause = 30;  // seconds

// Sends the one answer of a call, or a refusal when it is dropped.
class PendingAnswer {
 public:
  PendingAnswer(std::shared_ptr<Link> link, Service service, std::uint32_t call)
      : link_(std::move(link)), service_(service), call_(call) {}
  ~PendingAnswer() {
    if (!sent_) link_->send(FrameKind::refusal, service_, call_, {});
  }
  void send(std::string_view data) {
    // The first answer wins and later ones are ignored. The flag also keeps the destructor from
    // adding a refusal.
    if (sent_.exchange(true)) return;
    if (!link_->send(FrameKind::answer, service_, call_, data)) {
      link_->send(FrameKind::refusal, service_, call_, {});  // too long to travel
    }
  }

 private:
  const std::shared_ptr<Link> link_;
  const Service service_;
  const std::uint32_t call_;
  std::atomic<bool> sent_ = false;
};

}  // namespace

Channel::Connections* Channel::Connections::self = nullptr;

Channel::Connections::Connections() {
  self = this;
  ::pthread_atfork(
      [] {
        // Same order as in connect. Holding both means that no other thread is halfway through
        // changing the tables when the process is copied.
        self->connecting_.lock();
        self->lock_.lock();
      },
      [] {
        self->lock_.unlock();
        self->connecting_.unlock();
      },
      [] { self->resetAfterFork(); });
}

ProgramNumber Channel::Connections::ownNumber() {
  Lock lock(lock_);
  return connect(lock) ? ownNumber_ : 0;
}

// Entered and left with lock_ held, but released in between, so callers must look things up after
// it and not before. Unlocking first keeps the order connecting_ before lock_, and leaves lock_
// free during the slow connecting. Threads that queued at connecting_ find the key set at the
// second check and do not connect again.
bool Channel::Connections::connect(Lock& lock) {
  if (desktopKey_ != 0) return true;
  lock.unlock();
  std::lock_guard one(connecting_);
  lock.lock();
  if (desktopKey_ != 0) return true;
  if (stopped_) return false;
  if (isForked_) forgetParent();
  lock.unlock();
  DesktopConnection connection = connectToDesktop();
  lock.lock();
  if (!connection.socket) return false;
  ownNumber_ = connection.ownNumber;
  connected_ = std::chrono::steady_clock::now();
  if (poller_ < 0) poller_ = ::epoll_create1(EPOLL_CLOEXEC);
  std::uint64_t key = 0;
  const auto link = addLine(std::move(connection.socket), desktopProgram, key);
  // The first desktop gets no such notices. For a later one lock_ stays held until they are sent,
  // so no other thread can find the line and speak earlier.
  if (std::exchange(hadDesktop_, true)) {
    for (const auto& [service, notices] : firstNotices_)
      for (const std::string& notice : notices()) link->send(FrameKind::notice, service, 0, notice);
  }
  desktopKey_ = key;
  if (!std::exchange(reading_, true)) {
    sigset_t all, before;  // signals belong to the program's own threads
    // A new thread inherits the mask of its creator, so everything is blocked before the start and
    // the old mask is put back afterwards.
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread([this] { read(); }).detach();
    std::atexit([] { self->stopAtExit(); });
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
  }
  return true;
}

// Needs lock_ held. An event may reach the reading thread before the table entry exists, but it
// must wait for lock_ and then finds the line. The first key is 1, which leaves 0 free for "not
// connected".
std::shared_ptr<Link> Channel::Connections::addLine(Descriptor socket, ProgramNumber program,
                                                    std::uint64_t& key) {
  key = ++lastKey_;
  auto link = std::make_shared<Link>(std::move(socket), poller_, key);
  lines_[key] = {link, program};
  return link;
}

// Needs lock_ held. `key` is set only when a link is returned; callers store it with the pending
// call, so that the end of this line fails that call.
std::shared_ptr<Link> Channel::Connections::lineTo(ProgramNumber program, std::uint64_t& key) {
  const auto desktop = lines_.find(desktopKey_);
  if (desktop == lines_.end() || gone_.contains(program)) return nullptr;
  if (program == desktopProgram) {
    key = desktopKey_;
    return desktop->second.link;
  }
  if (const auto known = outgoing_.find(program); known != outgoing_.end()) {
    key = known->second;
    return lines_.at(key).link;
  }
  // The desktop hands one end to the other program. What is sent before it gets there waits in
  // the socket.
  int ends[2];
  if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return nullptr;
  const Descriptor theirs(ends[1]);
  auto link = addLine(Descriptor(ends[0]), program, key);
  // Only lines opened here are listed. Those that another program opened are used to answer it, so
  // two programs that call each other have two sockets, one for each direction of calls.
  outgoing_[program] = key;
  // For this frame the call field carries a program number.
  desktop->second.link->send(FrameKind::introduce, Service::desktop, program, {}, theirs.number());
  return link;
}

void Channel::Connections::serve(Service service, ServiceHandler handler) {
  std::lock_guard lock(lock_);
  handlers_[service] = std::make_shared<const ServiceHandler>(std::move(handler));
}

void Channel::Connections::onProgramGone(std::function<void(ProgramNumber)> handler) {
  std::lock_guard lock(lock_);
  goneHandlers_.push_back(
      std::make_shared<const std::function<void(ProgramNumber)>>(std::move(handler)));
}

void Channel::Connections::onNextDesktop(std::function<void()> enterAgain) {
  std::lock_guard lock(lock_);
  entering_.push_back(std::move(enterAgain));
}

void Channel::Connections::tellNextDesktopFirst(
    Service service, std::function<std::vector<std::string>()> notices) {
  std::lock_guard lock(lock_);
  firstNotices_.emplace_back(service, std::move(notices));
}

void Channel::Connections::call(ProgramNumber program, Service service, std::string_view request,
                                std::function<void(CallResult)> done) {
  Lock lock(lock_);
  std::uint64_t key = 0;
  const auto link = connect(lock) ? lineTo(program, key) : nullptr;
  if (!link) {
    lock.unlock();
    return done({CallError::noSuchProgram, {}});
  }
  const std::uint32_t call = ++lastCall_;
  // Entered before sending, since the answer may reach the reading thread before send returns.
  pending_[call] = {key, std::move(done)};
  lock.unlock();
  if (link->send(FrameKind::call, service, call, request)) return;

  lock.lock();
  // The line may have ended meanwhile, and lineEnded then took the entry and reported the error.
  // Whoever removes it under the lock calls `done`, so it runs once.
  const auto entry = pending_.extract(call);
  lock.unlock();
  if (entry) {
    const bool tooLong = request.size() > Link::largestBody;
    entry.mapped().done({tooLong ? CallError::badData : CallError::programDied, {}});
  }
}

bool Channel::Connections::notify(ProgramNumber program, Service service,
                                  std::string_view message) {
  Lock lock(lock_);
  std::uint64_t key = 0;
  const auto link = connect(lock) ? lineTo(program, key) : nullptr;
  lock.unlock();
  return link && link->send(FrameKind::notice, service, 0, message);
}

void Channel::Connections::read() {
  std::array<epoll_event, 32> events;
  for (;;) {
    const int count = ::epoll_wait(poller_, events.data(), static_cast<int>(events.size()), -1);
    {
      std::lock_guard lock(lock_);
      // Checking `stopped_` and setting `handling_` under one lock leaves stopAtExit no gap:
      // either this thread leaves here, or stopAtExit sees that it is busy. A failed wait gives
      // -1, and the loop below does nothing.
      if (stopped_) return;
      handling_ = true;
    }
    for (int i = 0; i < count; ++i) {
      const epoll_event& event = events[static_cast<std::size_t>(i)];
      handleEvents(event.data.u64, event.events);
    }
    std::lock_guard lock(lock_);
    handling_ = false;
    handled_.notify_all();
  }
}

void Channel::Connections::handleEvents(std::uint64_t key, std::uint32_t events) {
  Line line;
  {
    std::lock_guard lock(lock_);
    const auto found = lines_.find(key);
    if (found == lines_.end()) return;
    // The copy shares ownership of the link, so it stays alive without the lock even if the line
    // is removed meanwhile.
    line = found->second;
  }
  if (events & EPOLLOUT) line.link->flush();
  // Anything besides EPOLLOUT leads to a read, also a hangup or an error, so that receive can find
  // the end of the line. With EPOLLIN | EPOLLOUT, 1 | 4 = 5, the output is flushed and the
  // remaining 1 goes on to receive.
  if (!(events & ~static_cast<std::uint32_t>(EPOLLOUT))) return;
  if (!line.link->receive([&](Frame& frame) { handleFrame(key, line, frame); })) {
    lineEnded(key, CallError::programDied);
  }
}

void Channel::Connections::handleFrame(std::uint64_t key, const Line& line, Frame& frame) {
  const bool fromDesktop = line.program == desktopProgram;
  switch (frame.kind) {
    case FrameKind::call:
    case FrameKind::notice:
      return answerCall(key, line.link, line.program, frame);
    case FrameKind::answer:
    case FrameKind::refusal:
      return finishCall(key, frame);
    case FrameKind::introduce:
      // Introductions and reports of ended programs count only when they come from the desktop. In
      // both, the call field holds the program number.
      if (fromDesktop && frame.file) {
        std::lock_guard lock(lock_);
        std::uint64_t newKey = 0;
        addLine(std::move(frame.file), frame.call, newKey);
      }
      return;
    case FrameKind::gone:
      if (fromDesktop) programGone(frame.call);
      return;
    case FrameKind::unknown:
      return lineEnded(key, CallError::noSuchProgram);
    case FrameKind::hello:
      return;
  }
}

void Channel::Connections::answerCall(std::uint64_t, const std::shared_ptr<Link>& link,
                                      ProgramNumber caller, const Frame& frame) {
  std::shared_ptr<const ServiceHandler> handler;
  {
    std::lock_guard lock(lock_);
    if (const auto found = handlers_.find(frame.service); found != handlers_.end()) {
      // Sharing the handler lets it run without the lock, even while serve puts another in its
      // place.
      handler = found->second;
    }
  }
  if (frame.kind == FrameKind::notice) {
    if (handler) (*handler)(caller, frame.body, [](const std::string&) {});
    return;
  }
  // Shared by all copies of the answer function; when the last goes unused, the destructor refuses
  // the call. Without a handler that happens on leaving this function, so the caller is not left
  // waiting.
  auto pending = std::make_shared<PendingAnswer>(link, frame.service, frame.call);
  if (handler) {
    (*handler)(caller, frame.body,
               [pending = std::move(pending)](const std::string& data) { pending->send(data); });
  }
}

void Channel::Connections::finishCall(std::uint64_t key, Frame& frame) {
  std::function<void(CallResult)> done;
  {
    std::lock_guard lock(lock_);
    const auto found = pending_.find(frame.call);
    // An answer counts only on the line that its call went out on. Late answers to calls that were
    // already failed find no entry and are dropped.
    if (found == pending_.end() || found->second.key != key) return;
    done = std::move(found->second.done);
    pending_.erase(found);
  }
  CallResult result;
  if (frame.kind == FrameKind::refusal) {
    result.error = CallError::refused;
  } else {
    result.data = frame.body;
    if (frame.file) result.file = std::make_shared<Descriptor>(std::move(frame.file));
  }
  done(std::move(result));
}

void Channel::Connections::programGone(ProgramNumber program) {
  // First what it had still sent.
  std::vector<std::uint64_t> keys;
  {
    std::lock_guard lock(lock_);
    // Keys are collected first because the steps below take lock_ themselves and erase from
    // `lines_`.
    for (const auto& [key, line] : lines_) {
      if (line.program == program) keys.push_back(key);
    }
    // From here on lineTo opens no new line to it.
    gone_.insert(program);
  }
  for (const auto key : keys) {
    handleEvents(key, EPOLLIN);
    // Does nothing if reading has already ended the line. The handlers are told last, after the
    // remaining answers and errors were delivered.
    lineEnded(key, CallError::programDied);
  }
  tellGone(program);
}

void Channel::Connections::lineEnded(std::uint64_t key, CallError error) {
  if (isDesktop(key)) tellGone(desktopProgram);  // before anybody asks the next one
  std::vector<std::function<void(CallResult)>> failed;
  std::vector<std::uint64_t> linesThroughDesktop;
  Line line;
  bool lost = false;
  {
    std::lock_guard lock(lock_);
    const auto found = lines_.find(key);
    if (found == lines_.end()) return;
    line = std::move(found->second);
    lines_.erase(found);
    // The line that ended may be one the other program opened; the outgoing line to it, under
    // another key, must then stay listed.
    if (const auto out = outgoing_.find(line.program);
        out != outgoing_.end() && out->second == key) {
      outgoing_.erase(out);
    }
    // Moved out under the lock and called after it, because a callback may start a new call.
    std::erase_if(pending_, [&](auto& entry) {
      if (entry.second.key != key) return false;
      failed.push_back(std::move(entry.second.done));
      return true;
    });
    lost = key == desktopKey_;
    if (lost) linesThroughDesktop = forgetDesktop();
  }
  line.link->close();
  for (const auto& done : failed) done({error, {}});
  if (!lost) return;
  // The keys were gathered while the desktop was being forgotten, so lines made since then with a
  // new desktop are spared. `desktopKey_` no longer matches these, so the recursion goes one level
  // deep.
  for (const auto other : linesThroughDesktop) lineEnded(other, CallError::programDied);
  enterNextDesktop();
}

bool Channel::Connections::isDesktop(std::uint64_t key) {
  std::lock_guard lock(lock_);
  return key == desktopKey_;
}

// Returns the lines that are void with it.
std::vector<std::uint64_t> Channel::Connections::forgetDesktop() {
  desktopKey_ = 0;
  ownNumber_ = 0;
  gone_.clear();
  std::vector<std::uint64_t> keys;
  // The caller has already erased the desktop's own line, so only the others are returned. Needs
  // lock_ held.
  for (const auto& [key, line] : lines_) keys.push_back(key);
  return keys;
}

void Channel::Connections::tellGone(ProgramNumber program) {
  std::vector<std::shared_ptr<const std::function<void(ProgramNumber)>>> handlers;
  {
    std::lock_guard lock(lock_);
    if (!stopped_) handlers = goneHandlers_;
  }
  for (const auto& handler : handlers) (*handler)(program);
}

// Without a desktop nobody knows that this program runs, so it never gives up for long; one that
// dies again and again is only started ever more seldom.
void Channel::Connections::enterNextDesktop() {
  std::lock_guard lock(lock_);
  const auto life = std::chrono::steady_clock::now() - connected_;
  // One desktop that lives for a second or longer sets the count back to 0.
  quickLosses_ = life < shortestLife ? quickLosses_ + 1 : 0;
  if (stopped_ || (entering_.empty() && firstNotices_.empty())) return;
  // Up to five quick losses in a row give no pause, the sixth gives 1 second, the eighth 3, and
  // from the 35th on it stays at 30.
  const std::chrono::seconds pause(std::clamp(quickLosses_ - quickRestarts, 0, longestPause));
  // Not done on the reading thread: the handlers may wait for answers, which only that thread can
  // deliver. The list is copied while the lock is held.
  std::thread([this, pause, handlers = entering_] {
    std::this_thread::sleep_for(pause);
    static std::mutex one;
    std::lock_guard guard(one);
    // ownNumber does the connecting, which also sends the first notices, so this is useful even
    // with no handlers to run.
    for (int i = 0; i < longestPause && ownNumber() == 0; ++i) {
      std::this_thread::sleep_for(std::chrono::seconds(1));
    }
    for (const auto& enterAgain : handlers) enterAgain();
  }).detach();
}

// Objects that handlers use are about to be destroyed.
void Channel::Connections::stopAtExit() {
  Lock lock(lock_);
  stopped_ = true;
  if (isForked_) return;
  // Shutting down wakes the reading thread, which then sees `stopped_`, while the descriptors stay
  // valid for whatever it is still doing. In a forked child that has not connected, the lines are
  // the parent's, hence the return above.
  for (const auto& [key, line] : lines_) ::shutdown(line.link->socket(), SHUT_RDWR);
  // Waiting releases the lock, so a handler at work can finish. The limit keeps a stuck one from
  // blocking the exit.
  handled_.wait_for(lock, patienceAtExit, [this] { return !handling_; });
}

// The child is a program of its own. The parent's lines are closed here without a word. Most
// children start another program at once, and must not touch the heap before: another thread may
// have been at work there.
void Channel::Connections::resetAfterFork() {
  // Both locks are still held from before the fork. A child that forks again without having
  // connected has closed these numbers already, and they may belong to other files by now.
  if (!isForked_)
    for (const auto& [key, line] : lines_) ::close(line.link->socket());
  if (poller_ >= 0) ::close(poller_);
  poller_ = -1;
  isForked_ = true;
  // The reading thread does not exist in the child, so the next connect must start one.
  reading_ = handling_ = false;
  desktopKey_ = 0;
  ownNumber_ = 0;
  lock_.unlock();
  connecting_.unlock();
}

// Its lines are left alone for ever: other threads may have held their locks.
void Channel::Connections::forgetParent() {
  // Moving the pointer into an object that is never deleted keeps the link's destructor from
  // running when the table is cleared.
  for (auto& [key, line] : lines_) new std::shared_ptr<Link>(std::move(line.link));
  lines_.clear();
  outgoing_.clear();
  pending_.clear();
  gone_.clear();
  // The registered handlers stay. The child's first desktop counts as its first, so it is not sent
  // the notices meant for a successor.
  isForked_ = hadDesktop_ = false;
}

}  // namespace platform
