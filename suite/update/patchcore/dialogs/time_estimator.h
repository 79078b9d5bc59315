// Library-internal: how long a download will take.
#pragma once

#include "platform/classlib/classlib.h"

// Goes by the pace of the last tenth of the work, since that of a line changes.
class TimeEstimator {
 public:
  void SetPosition(int percent, double now) {  // seconds
    if (percent >= 100) {
      m_left = 0;
    } else if (percent == 0) {
      Begin(0, now);
    } else if (percent >= m_end) {
      const double elapsed = std::max(now - m_startTime, 1.0);
      const double pace = (percent - m_start) / elapsed;
      m_left = static_cast<LONG>((100 - percent) / (pace > 0 ? pace : 1));
      Begin(percent, now);
    }
  }
  void CountDown() {
    if (m_left > 0) --m_left;
  }
  CString GetText() const {
    if (m_left == 0) return {};
    CString text = "Estimated time remaining: ";
    if (m_left >= 3600) text.AppendFormat("%ld hr,", m_left / 3600);
    if (m_left / 60 % 60) text.AppendFormat("%ld min,", m_left / 60 % 60);
    if (m_left % 60) text.AppendFormat("%ld sec", m_left % 60);
    return text;
  }

 private:
  void Begin(int percent, double now) {
    m_start = percent;
    m_end = std::min(percent + 10, 100);
    m_startTime = now;
  }

  int m_start = 0, m_end = 10;
  double m_startTime = 0;
  LONG m_left = 0;  // seconds
};
