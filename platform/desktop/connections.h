// The working part of Channel: the line to the desktop, the lines to other programs, the
// thread that reads them all, and the calls that wait for an answer. One for each process; it
// is never destroyed, since threads may use it until the very end.
#pragma once

#include <map>
#include <mutex>
#include <set>
#include <unordered_map>

#include "platform/desktop/channel.h"
#include "platform/desktop/link.h"

namespace platform {

class Channel::Connections {
 public:
  Connections();

  ProgramNumber ownNumber();
  void serve(Service service, ServiceHandler handler);
  void call(ProgramNumber program, Service service, std::string_view request,
            std::function<void(CallResult)> done);
  bool notify(ProgramNumber program, Service service, std::string_view message);
  void onProgramGone(std::function<void(ProgramNumber)> handler);
  void onNextDesktop(std::function<void()> enterAgain);
  void tellNextDesktopFirst(Service service, std::function<std::vector<std::string>()> notices);

 private:
  // Keys grow and are never used twice, so a late event of a closed line finds nothing.
  struct Line {
    std::shared_ptr<Link> link;
    ProgramNumber program = desktopProgram;
  };
  struct PendingCall {
    std::uint64_t key = 0;
    std::function<void(CallResult)> done;
  };
  using Lock = std::unique_lock<std::mutex>;

  bool connect(Lock& lock);
  // The line for calls to a program; made at the first use. Null: the program is gone.
  std::shared_ptr<Link> lineTo(ProgramNumber program, std::uint64_t& key);
  std::shared_ptr<Link> addLine(Descriptor socket, ProgramNumber program, std::uint64_t& key);

  void read();
  void handleEvents(std::uint64_t key, std::uint32_t events);
  void handleFrame(std::uint64_t key, const Line& line, Frame& frame);
  void answerCall(std::uint64_t key, const std::shared_ptr<Link>& link, ProgramNumber caller,
                  const Frame& frame);
  void finishCall(std::uint64_t key, Frame& frame);
  void programGone(ProgramNumber program);
  void lineEnded(std::uint64_t key, CallError error);
  bool isDesktop(std::uint64_t key);
  std::vector<std::uint64_t> forgetDesktop();
  void tellGone(ProgramNumber program);
  void enterNextDesktop();

  void stopAtExit();
  void resetAfterFork();
  void forgetParent();

  static Connections* self;  // for what the process calls at a fork and at its end

  std::mutex lock_;
  std::mutex connecting_;  // taken before lock_
  int poller_ = -1;
  bool reading_ = false;
  bool stopped_ = false;
  bool isForked_ = false;  // what is kept of lines and calls is the parent's
  bool handling_ = false;
  std::condition_variable handled_;
  ProgramNumber ownNumber_ = 0;
  std::uint64_t lastKey_ = 0;
  std::uint64_t desktopKey_ = 0;  // 0: not connected
  std::uint32_t lastCall_ = 0;
  std::unordered_map<std::uint64_t, Line> lines_;
  std::map<ProgramNumber, std::uint64_t> outgoing_;
  std::set<ProgramNumber> gone_;
  std::unordered_map<std::uint32_t, PendingCall> pending_;
  std::map<Service, std::shared_ptr<const ServiceHandler>> handlers_;
  std::vector<std::shared_ptr<const std::function<void(ProgramNumber)>>> goneHandlers_;
  std::vector<std::function<void()>> entering_;
  std::vector<std::pair<Service, std::function<std::vector<std::string>()>>> firstNotices_;
  bool hadDesktop_ = false;
  std::chrono::steady_clock::time_point connected_;
  int quickLosses_ = 0;  // desktops in a row that died at once
};

}  // namespace platform
