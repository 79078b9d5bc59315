// What stands behind a process's handle: it is signalled when the program has ended.
#pragma once

#include <mutex>
#include <optional>

#include "platform/kernel/processes/objects.h"

namespace platform {

class ProcessObject : public Waitable {
 public:
  // Watches a process until it ends. Only the parent learns the exit code.
  static std::shared_ptr<ProcessObject> watchChild(DWORD id);
  // Null: no such program on this desktop.
  static std::shared_ptr<ProcessObject> watchProgram(DWORD id);

  explicit ProcessObject(DWORD id) : id_(id) {}
  ~ProcessObject() override;

  DWORD id() const { return id_; }
  bool signalled() override;
  // Nothing when it ended and nobody knows how.
  std::optional<DWORD> exitCode();
  bool kill(DWORD exitCode);

 private:
  void startWatching(std::shared_ptr<ProcessObject> self, bool isChild);
  void waitForEnd(bool isChild);
  void finish(std::optional<DWORD> exitCode);

  const DWORD id_;
  ULONGLONG startTime_ = 0;
  int descriptor_ = -1;  // stands for this very process, whatever becomes of its number
  std::mutex lock_;
  bool ended_ = false;
  std::optional<DWORD> exitCode_;
  std::optional<DWORD> killedWith_;
};

}  // namespace platform
