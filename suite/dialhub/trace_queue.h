// The program's own trace lines on their way to its diagnostic window.
#pragma once

#include <atomic>

#include "platform/classlib/classlib.h"

// Any thread adds, the main thread takes. Without a diagnostic window nothing is kept.
class TraceQueue {
 public:
  static TraceQueue& instance() {
    static TraceQueue& queue = *new TraceQueue;
    return queue;
  }
  void want(bool wanted) { wanted_ = wanted; }
  bool isWanted() const { return wanted_; }
  void add(const CString& line) {
    CSingleLock lock(&section_, TRUE);
    lines_.Add(line);
  }
  // Oldest first.
  CStringArray takeAll() {
    CSingleLock lock(&section_, TRUE);
    return std::exchange(lines_, CStringArray());
  }

 private:
  std::atomic<bool> wanted_ = false;
  CCriticalSection section_;
  CStringArray lines_;
};
