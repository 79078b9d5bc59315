// The desktop program's core: lets programs in, numbers them, introduces them to each other and
// hands their calls to the services. It ends shortly after the last program has gone.
#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>

#include "platform/desktop/link.h"
#include "platform/desktop/server/service.h"

namespace platform {

class Desktop {
 public:
  // A successor takes over the programs of a desktop that died.
  Desktop(Descriptor listener, bool isSuccessor);
  ~Desktop();
  void run();
  // Why it has ended: Windows starts anew.
  bool isRestarting() const { return isRestarting_; }

  // For the services.
  bool notify(ProgramNumber program, Service service, std::string_view message);
  void notifyAll(Service service, std::string_view message);
  bool isSuccessor() const { return isSuccessor_; }
  bool exists(ProgramNumber program) const { return programs_.contains(program); }
  // Also while the services hear that it has gone; 0: it isn't known.
  pid_t processOf(ProgramNumber program) const;
  void later(std::chrono::milliseconds delay, std::function<void()> action);
  // From any thread: runs the action on the services' thread.
  void post(std::function<void()> action);

 private:
  using Clock = std::chrono::steady_clock;

  void welcome();
  void handleFrame(ProgramNumber program, Frame& frame);
  void introduce(ProgramNumber caller, ProgramNumber wanted, Frame& frame);
  void remove(ProgramNumber program);
  // Not for long after the last program, and never where the session's folder has gone.
  bool maySomebodyCome() const;
  int untilNextTimer() const;
  void runTimers();
  void runPosted();

  const Descriptor listener_;
  const bool isSuccessor_;
  const Descriptor poller_;
  ProgramNumber lastNumber_;
  std::map<ProgramNumber, std::shared_ptr<Link>> programs_;
  std::map<ProgramNumber, pid_t> processes_;
  std::map<Service, std::unique_ptr<DesktopService>> services_;
  std::multimap<Clock::time_point, std::function<void()>> timers_;
  Clock::time_point idleUntil_;
  bool isRestarting_ = false;

  const Descriptor bell_;  // rings when something was posted
  std::mutex posting_;
  std::vector<std::function<void()>> posted_;
};

}  // namespace platform
