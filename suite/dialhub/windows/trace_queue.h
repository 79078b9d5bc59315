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
  void want(bool wanted) { m_wanted = wanted; }
  bool isWanted() const { return m_wanted; }
  void add(const CString& line) {
    CSingleLock lock(&m_section, TRUE);
    m_lines.Add(line);
  }
  // Oldest first.
  CStringArray takeAll() {
    CSingleLock lock(&m_section, TRUE);
    return std::exchange(m_lines, CStringArray());
  }

 private:
  std::atomic<bool> m_wanted = false;
  CCriticalSection m_section;
  CStringArray m_lines;
};
