// Points in time and their distances: CTime counts seconds, COleDateTime days and may be invalid.
#pragma once

#include <compare>
#include <ctime>

#include "platform/classlib/string.h"
#include "platform/kernel/types.h"

class CArchive;

// A signed number of whole seconds. The getters with Total give the whole span in one unit, the
// others what is left below the next larger unit: 90061 seconds are 1 day, 1 hour, 1 minute and 1
// second, but 25 total hours.
class CTimeSpan {
 public:
  CTimeSpan() = default;
  // Implicit on purpose of use: the operators below return a plain number of seconds and rely on
  // this conversion.
  CTimeSpan(std::time_t seconds) : seconds_(seconds) {}
  // Days are widened before multiplying, as 30000 days already exceed a 32-bit count of seconds.
  // Parts may go past their usual range: 1 day and 25 hours make 49 hours.
  CTimeSpan(LONG days, int hours, int minutes, int seconds)
      : seconds_(((std::time_t{days} * 24 + hours) * 60 + minutes) * 60 + seconds) {}

  LONG GetDays() const { return static_cast<LONG>(seconds_ / 86400); }
  LONG GetTotalHours() const { return static_cast<LONG>(seconds_ / 3600); }
  int GetHours() const { return static_cast<int>(seconds_ / 3600 % 24); }
  // Division cuts toward zero, so a negative span has negative parts: -90 seconds give -1 minute
  // and -30 seconds.
  int GetMinutes() const { return static_cast<int>(seconds_ / 60 % 60); }
  LONG GetTotalSeconds() const { return static_cast<LONG>(seconds_); }
  int GetSeconds() const { return static_cast<int>(seconds_ % 60); }
  std::time_t GetTimeSpan() const { return seconds_; }
  // %D days, %H %M %S the rest with two digits, %%.
  CString Format(LPCSTR format) const;

  CTimeSpan operator+(CTimeSpan other) const { return seconds_ + other.seconds_; }
  CTimeSpan operator-(CTimeSpan other) const { return seconds_ - other.seconds_; }
  CTimeSpan& operator+=(CTimeSpan other) { return *this = *this + other; }
  CTimeSpan& operator-=(CTimeSpan other) { return *this = *this - other; }
  friend auto operator<=>(const CTimeSpan&, const CTimeSpan&) = default;

 private:
  std::time_t seconds_ = 0;
};

// Seconds since 1970 in UTC, without a mark for invalid times. The time zone matters only when
// calendar fields go in or come out; comparing and subtracting work on the bare count.
class CTime {
 public:
  CTime() = default;
  CTime(std::time_t time) : time_(time) {}
  // Local time. dst: 0 standard, 1 daylight, -1 by the rule of that day.
  CTime(int year, int month, int day, int hour, int minute, int second, int dst = -1);
  // The weekday and the milliseconds of the SYSTEMTIME are ignored.
  CTime(const SYSTEMTIME& local, int dst = -1);
  // A FILETIME is in UTC, so dst has no effect here.
  CTime(const FILETIME& time, int dst = -1);
  static CTime GetCurrentTime();

  std::time_t GetTime() const { return time_; }
  // Null when the time has no calendar form; a buffer passed in is then left as it was.
  std::tm* GetLocalTm(std::tm* result = nullptr) const;
  std::tm* GetGmtTm(std::tm* result = nullptr) const;
  BOOL GetAsSystemTime(SYSTEMTIME& local) const;
  int GetYear() const;
  int GetMonth() const;
  int GetHour() const;
  int GetMinute() const;
  int GetSecond() const;
  int GetDayOfWeek() const;  // 1 is Sunday

  // In the manner of strftime.
  CString Format(LPCSTR format) const;
  CString Format(UINT formatId) const;
  CString FormatGmt(LPCSTR format) const;

  CTimeSpan operator-(CTime other) const { return time_ - other.time_; }
  CTime operator-(CTimeSpan span) const { return time_ - span.GetTimeSpan(); }
  // Adds plain seconds, not calendar days: one day is 86400 seconds, so across a daylight saving
  // change the local hour shifts.
  CTime operator+(CTimeSpan span) const { return time_ + span.GetTimeSpan(); }
  CTime& operator+=(CTimeSpan span) { return *this = *this + span; }
  CTime& operator-=(CTimeSpan span) { return *this = *this - span; }
  friend auto operator<=>(const CTime&, const CTime&) = default;

 private:
  std::time_t time_ = 0;
};

// Stored in 4 bytes each.
CArchive& operator<<(CArchive& archive, CTime time);
CArchive& operator>>(CArchive& archive, CTime& time);
CArchive& operator<<(CArchive& archive, CTimeSpan span);
CArchive& operator>>(CArchive& archive, CTimeSpan& span);

using DATE = double;  // days since 30 December 1899; the part of the day behind the point

// A length in days with a status beside it. The two are independent: SetStatus leaves the length
// alone, and the getters here don't look at the status.
class COleDateTimeSpan {
 public:
  enum DateTimeSpanStatus { valid = 0, invalid = 1, null = 2 };

  COleDateTimeSpan() = default;
  COleDateTimeSpan(double days) : span_(days) {}
  // The factors are doubles, so the part of a day isn't lost to integer division: 1 day and 12
  // hours give 1 + 43200 / 86400 = 1.5.
  COleDateTimeSpan(LONG days, int hours, int minutes, int seconds)
      : span_(days + (hours * 3600.0 + minutes * 60.0 + seconds) / 86400) {}

  DateTimeSpanStatus GetStatus() const { return status_; }
  void SetStatus(DateTimeSpanStatus status) { status_ = status; }
  double GetTotalHours() const { return span_ * 24; }
  double GetTotalSeconds() const { return span_ * 86400; }
  // The four parts are cut from the same whole number of seconds and so fit together: 93784
  // seconds give 1 day, 2 hours, 3 minutes and 4 seconds.
  LONG GetDays() const { return static_cast<LONG>(wholeSeconds() / 86400); }
  LONG GetHours() const { return static_cast<LONG>(wholeSeconds() / 3600 % 24); }
  LONG GetMinutes() const { return static_cast<LONG>(wholeSeconds() / 60 % 60); }
  LONG GetSeconds() const { return static_cast<LONG>(wholeSeconds() % 60); }
  friend auto operator<=>(const COleDateTimeSpan& a, const COleDateTimeSpan& b) {
    return a.span_ <=> b.span_;
  }
  // Equality takes in the status too, while the ordering above compares lengths alone.
  friend bool operator==(const COleDateTimeSpan&, const COleDateTimeSpan&) = default;

  double span_ = 0;
  DateTimeSpanStatus status_ = valid;

 private:
  LONGLONG wholeSeconds() const;
};

// A DATE with a status beside it: 2.25 is 1 January 1900, 6:00. The conversion to DATE hands out
// the number whatever the status says, so check GetStatus first where a date may be invalid.
class COleDateTime {
 public:
  enum DateTimeStatus { valid = 0, invalid = 1, null = 2 };

  COleDateTime() = default;  // day 0, which is valid
  COleDateTime(DATE date);
  // Explicit because the DATE constructor takes a number as well: an integer that converts
  // implicitly counts as days, not as seconds.
  explicit COleDateTime(std::time_t time);
  COleDateTime(const SYSTEMTIME& time);
  COleDateTime(const FILETIME& time);
  COleDateTime(int year, int month, int day, int hour, int minute, int second);
  static COleDateTime GetCurrentTime();

  DateTimeStatus GetStatus() const { return status_; }
  void SetStatus(DateTimeStatus status) { status_ = status; }
  // 0 when the date was set, 1 when the values make none; it is invalid then.
  int SetDateTime(int year, int month, int day, int hour, int minute, int second);
  int SetDate(int year, int month, int day) { return SetDateTime(year, month, day, 0, 0, 0); }
  BOOL GetAsSystemTime(SYSTEMTIME& time) const;
  // -1 each for a date that isn't valid.
  int GetYear() const;
  int GetMonth() const;
  int GetHour() const;
  int GetMinute() const;
  int GetSecond() const;
  int GetDayOfWeek() const;  // 1 is Sunday
  int GetDayOfYear() const;  // from 1

  // The user's date and time texts; LOCALE_NOOVERRIDE and the parts to leave out as flags.
  CString Format(DWORD flags = 0) const;
  CString Format(LPCSTR format) const;

  COleDateTime operator+(const COleDateTimeSpan& span) const;
  COleDateTime operator-(const COleDateTimeSpan& span) const;
  COleDateTimeSpan operator-(const COleDateTime& other) const;
  COleDateTime& operator+=(const COleDateTimeSpan& span) { return *this = *this + span; }
  COleDateTime& operator-=(const COleDateTimeSpan& span) { return *this = *this - span; }
  operator DATE() const { return m_dt; }
  friend bool operator==(const COleDateTime&, const COleDateTime&) = default;
  friend std::partial_ordering operator<=>(const COleDateTime& a, const COleDateTime& b);

  DATE m_dt = 0;
  DateTimeStatus status_ = valid;
};
inline constexpr DWORD VAR_TIMEVALUEONLY = 1;
inline constexpr DWORD VAR_DATEVALUEONLY = 2;
