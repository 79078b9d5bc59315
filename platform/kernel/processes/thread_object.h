// What stands behind a thread's handle. Every thread that asks the layer for itself has one, also
// those that CreateThread didn't make; it outlives the thread as long as somebody holds it.
#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/processes/objects.h"

namespace platform {

class ThreadObject : public Waitable {
 public:
  static const std::shared_ptr<ThreadObject>& current();

  explicit ThreadObject(DWORD suspendCount) : suspendCount_(suspendCount) {}

  // --- Asked by others ---
  DWORD id();  // waits until the thread has told it
  DWORD resume();
  DWORD suspend();
  // False: it runs already, or has ended.
  bool cancelStart(DWORD exitCode);
  // Counts as ended from now on, whatever it still does.
  void abandon(DWORD exitCode);
  DWORD exitCode();
  std::atomic<int> priority = 0;
  bool signalled() override;

  // --- Done by the thread itself ---
  void announce(DWORD id);
  bool waitForStart();  // false: it shall not run
  void setExitCode(DWORD exitCode);
  void finish();
  // What it owns and would leave abandoned. Only the thread itself calls these.
  void owns(const void* object, std::function<void()> abandon);
  void released(const void* object);

 private:
  std::mutex lock_;
  std::condition_variable change_;
  DWORD id_ = 0;
  DWORD suspendCount_;
  bool begun_ = false;
  bool ended_ = false;
  DWORD exitCode_ = 0;
  std::vector<std::pair<const void*, std::function<void()>>> owned_;
};

}  // namespace platform
