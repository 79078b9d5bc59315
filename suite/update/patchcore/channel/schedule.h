// When a channel is looked at next.
#pragma once

#include <optional>

#include "platform/classlib/classlib.h"

// Kept in the channel's key, so that it outlasts the program.
class EXPORTED ChannelSchedule {
 public:
  static constexpr DWORD longPeriod = 43'200;  // minutes
  static constexpr DWORD usualEmergency = 5;
  static constexpr DWORD usualPause = 3;

  explicit ChannelSchedule(const CString& keyPath) : m_strKeyPath(keyPath) {}

  // Not before the first time, nor when the clock was wrong as it was set.
  bool IsSet() const;
  // None before the first time was set.
  std::optional<CTime> GetDue() const;
  DWORD GetPause() const;  // minutes to wait while the line is busy
  // The next regular time. A channel that names no period is looked at soon once, then seldom.
  void SetNext();
  void SetNextIn(DWORD minutes, DWORD emergency = usualEmergency, DWORD pause = usualPause);

  // Up to a quarter earlier than asked for, so that not all subscribers come at once.
  static DWORD Scatter(DWORD minutes, int random);

 private:
  const CString m_strKeyPath;
};
