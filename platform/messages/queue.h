// What waits for one thread: sent messages, posted ones, input, painting and timers, in this
// order. It is made when the thread first asks for messages or makes a window, and closes with
// the thread.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>

#include "platform/messages/timers.h"
#include "platform/messages/window.h"

namespace platform {

// Which messages a thread asks for.
struct MessageFilter {
  HWND window;  // with its children; null: all; -1: only those without a window
  UINT first = 0;
  UINT last = 0;  // 0 with `first` 0: all

  bool wantsWindow(HWND target) const;
  bool wantsNumber(UINT message) const {
    return (first == 0 && last == 0) || (message >= first && message <= last);
  }
  bool wantsAny(UINT from, UINT to) const {
    return (first == 0 && last == 0) || (from <= last && to >= first);
  }
};

class ThreadQueue : public Waitable, public std::enable_shared_from_this<ThreadQueue> {
 public:
  static const std::shared_ptr<ThreadQueue>& current();
  static std::shared_ptr<ThreadQueue> find(DWORD threadId);
  static std::vector<std::shared_ptr<ThreadQueue>> all();

  DWORD threadId() const { return threadId_; }
  bool isCurrent() const;

  // From any thread. False: the thread has ended, or takes no more.
  bool post(MSG message);
  bool run(std::function<void()> call);
  void addInput(const InputEvent& event);
  void addTranslatedInput(const MSG& message);
  void returnInput(const InputEvent& event);  // taken too early: before all that waits
  void paintWanted();
  void wake();  // lets a wait look again
  UINT_PTR setTimer(HWND window, UINT_PTR id, DWORD milliseconds, TIMERPROC procedure);
  bool killTimer(HWND window, UINT_PTR id);
  bool hasTimer(TIMERPROC procedure);
  // Has asked for no message for five seconds.
  bool isHung() const;

  // On the own thread.
  void quit(int exitCode);
  void serveSent();
  bool next(MSG& message, const MessageFilter& filter, bool remove);
  DWORD status();         // the QS_* of what waits now
  DWORD takeNewStatus();  // the QS_* of what came since the last call
  // Until something of `wanted` is there, one of the objects is signalled or the time is over.
  // The result counts the queue as the last object.
  DWORD wait(std::vector<std::shared_ptr<Waitable>> objects, bool all, DWORD milliseconds,
             DWORD wanted);
  // Until something came after the count of arrivals was `seen`, or a timer is due.
  std::uint64_t arrivals();
  void waitForMore(std::uint64_t seen);
  // Takes what was typed without a key, as by an input method, before anything else was pressed.
  std::vector<InputEvent> takeLetters();
  void forget(HWND window);  // drops what waits for a window that is gone
  void close();
  DWORD messageTime = 0;
  POINT messagePosition{};
  std::uint64_t taken = 0;  // messages, by all loops of the thread
  // When the person did what the thread handles now, by mouse or keys; 0: it comes by itself. What
  // is posted meanwhile belongs to it, too.
  DWORD deed = 0;

  bool signalled() override;
  bool take(bool& abandoned) override;

 private:
  struct Input {
    InputEvent event;
    std::optional<MSG> message;  // once translated
  };
  struct Posted {
    MSG message;
    DWORD deed;
  };
  ThreadQueue();
  bool nextPosted(MSG& message, const MessageFilter& filter, bool remove);
  bool nextQuit(MSG& message, const MessageFilter& filter, bool remove);
  bool nextInput(MSG& message, const MessageFilter& filter, bool remove);
  bool nextPaint(MSG& message, const MessageFilter& filter);
  bool nextTimer(MSG& message, const MessageFilter& filter, bool remove);
  DWORD lockedStatus() const;
  void arrived(DWORD kind);
  DWORD untilTimer(DWORD milliseconds);
  DWORD sleep(std::span<const std::shared_ptr<Waitable>> objects, bool all, DWORD milliseconds);

  const DWORD threadId_;
  std::mutex lock_;
  std::deque<std::function<void()>> sent_;
  std::deque<Posted> posted_;
  std::deque<Input> input_;
  TimerList timers_;
  std::optional<int> quit_;
  bool paint_ = false;
  bool woken_ = false;
  bool closed_ = false;
  DWORD new_ = 0;  // QS_* that came since takeNewStatus
  std::uint64_t arrivals_ = 0;
  DWORD wanted_ = 0;                   // of the wait that runs
  std::optional<std::uint64_t> seen_;  // it waits for arrivals after these
  std::atomic<bool> waiting_ = false;
  std::atomic<std::int64_t> lastAsked_ = 0;  // seconds of the timers' clock
};

}  // namespace platform
