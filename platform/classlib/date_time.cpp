#include <chrono>
#include <cmath>

#include "platform/classlib/time.h"
#include "platform/kernel/system.h"

namespace {

using namespace std::chrono;

constexpr sys_days dayZero = year{1899} / December / 30;
constexpr DATE firstDay = -657434;  // 1 January 100
constexpr DATE lastDay = 2958466;   // behind 31 December 9999

// A date before day 0 counts its hours forwards all the same: -1.25 is 6 o'clock on day -1.
double straightened(DATE date) {
  const double day = std::trunc(date);
  return day + std::fabs(date - day);
}

DATE bent(double days) {
  const double day = std::floor(days);
  return days >= 0 || days == day ? days : day - (days - day);
}

// Whole seconds since day 0; half a second is rounded, as dates can't hold every second exactly.
std::int64_t secondsOf(DATE date) { return std::llround(straightened(date) * 86400); }

}  // namespace

LONGLONG COleDateTimeSpan::wholeSeconds() const { return std::llround(span_ * 86400); }

COleDateTime::COleDateTime(DATE date) : m_dt(date) {
  if (!(date >= firstDay && date < lastDay)) status_ = invalid;
}

COleDateTime::COleDateTime(std::time_t time) {
  SYSTEMTIME local;
  if (CTime(time).GetAsSystemTime(local)) {
    *this = local;
  } else {
    status_ = invalid;
  }
}

COleDateTime::COleDateTime(const SYSTEMTIME& time)
    : COleDateTime(time.wYear, time.wMonth, time.wDay, time.wHour, time.wMinute, time.wSecond) {}

COleDateTime::COleDateTime(const FILETIME& time) : COleDateTime(CTime(time).GetTime()) {}

COleDateTime::COleDateTime(int year, int month, int day, int hour, int minute, int second) {
  SetDateTime(year, month, day, hour, minute, second);
}

COleDateTime COleDateTime::GetCurrentTime() {
  SYSTEMTIME now;
  GetLocalTime(&now);
  return now;
}

int COleDateTime::SetDateTime(int yearNumber, int monthNumber, int dayNumber, int hour, int minute,
                              int second) {
  const year_month_day date{year{yearNumber}, month{static_cast<unsigned>(monthNumber)},
                            day{static_cast<unsigned>(dayNumber)}};
  const bool good = yearNumber >= 100 && yearNumber <= 9999 && date.ok() && hour >= 0 &&
                    hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
  status_ = good ? valid : invalid;
  if (!good) return 1;
  const double days = static_cast<double>((sys_days(date) - dayZero).count());
  m_dt = bent(days + (hour * 3600 + minute * 60 + second) / 86400.0);
  return 0;
}

BOOL COleDateTime::GetAsSystemTime(SYSTEMTIME& time) const {
  if (status_ != valid) return FALSE;
  const sys_seconds moment = sys_seconds(dayZero) + seconds(secondsOf(m_dt));
  const auto midnight = floor<days>(moment);
  const year_month_day date(midnight);
  const hh_mm_ss clock(moment - midnight);
  time = {static_cast<WORD>(static_cast<int>(date.year())),
          static_cast<WORD>(static_cast<unsigned>(date.month())),
          static_cast<WORD>(weekday(midnight).c_encoding()),
          static_cast<WORD>(static_cast<unsigned>(date.day())),
          static_cast<WORD>(clock.hours().count()),
          static_cast<WORD>(clock.minutes().count()),
          static_cast<WORD>(clock.seconds().count()),
          0};
  return TRUE;
}

namespace {

int partOf(const COleDateTime& date, WORD SYSTEMTIME::*part) {
  SYSTEMTIME time;
  return date.GetAsSystemTime(time) ? time.*part : -1;
}

}  // namespace

int COleDateTime::GetYear() const { return partOf(*this, &SYSTEMTIME::wYear); }
int COleDateTime::GetMonth() const { return partOf(*this, &SYSTEMTIME::wMonth); }
int COleDateTime::GetHour() const { return partOf(*this, &SYSTEMTIME::wHour); }
int COleDateTime::GetMinute() const { return partOf(*this, &SYSTEMTIME::wMinute); }
int COleDateTime::GetSecond() const { return partOf(*this, &SYSTEMTIME::wSecond); }

int COleDateTime::GetDayOfWeek() const {
  const int day = partOf(*this, &SYSTEMTIME::wDayOfWeek);
  return day < 0 ? -1 : day + 1;
}

int COleDateTime::GetDayOfYear() const {
  SYSTEMTIME time;
  if (!GetAsSystemTime(time)) return -1;
  const auto newYear = sys_days(year{time.wYear} / January / 1);
  const auto today = sys_days(year{time.wYear} / time.wMonth / time.wDay);
  return static_cast<int>((today - newYear).count()) + 1;
}

CString COleDateTime::Format(DWORD flags) const {
  SYSTEMTIME time;
  if (status_ == null) return {};
  if (!GetAsSystemTime(time)) return "Invalid DateTime";
  char date[80] = "";
  char clock[80] = "";
  GetDateFormat(LOCALE_USER_DEFAULT, DATE_SHORTDATE, &time, nullptr, date, sizeof date);
  GetTimeFormat(LOCALE_USER_DEFAULT, 0, &time, nullptr, clock, sizeof clock);
  // A date at midnight is only a date, and a time on day 0 only a time.
  const bool midnight = time.wHour == 0 && time.wMinute == 0 && time.wSecond == 0;
  const bool dayless = m_dt >= 0 && m_dt < 1;
  if (flags & VAR_DATEVALUEONLY || (midnight && !(flags & VAR_TIMEVALUEONLY) && !dayless)) {
    return date;
  }
  if (flags & VAR_TIMEVALUEONLY || dayless) return clock;
  return CString(date) + " " + clock;
}

CString COleDateTime::Format(LPCSTR format) const {
  SYSTEMTIME time;
  if (status_ == null) return {};
  if (!GetAsSystemTime(time)) return "Invalid DateTime";
  std::tm parts{};
  parts.tm_year = time.wYear - 1900;
  parts.tm_mon = time.wMonth - 1;
  parts.tm_mday = time.wDay;
  parts.tm_hour = time.wHour;
  parts.tm_min = time.wMinute;
  parts.tm_sec = time.wSecond;
  parts.tm_wday = time.wDayOfWeek;
  parts.tm_yday = GetDayOfYear() - 1;
  char text[512];
  return CString(text, static_cast<int>(std::strftime(text, sizeof text, format, &parts)));
}

COleDateTime COleDateTime::operator+(const COleDateTimeSpan& span) const {
  COleDateTime result(bent(straightened(m_dt) + span.span_));
  if (status_ != valid || span.status_ != COleDateTimeSpan::valid) {
    result.status_ = status_ == null || span.status_ == COleDateTimeSpan::null ? null : invalid;
  }
  return result;
}

COleDateTime COleDateTime::operator-(const COleDateTimeSpan& span) const {
  COleDateTimeSpan opposite = span;
  opposite.span_ = -span.span_;
  return *this + opposite;
}

COleDateTimeSpan COleDateTime::operator-(const COleDateTime& other) const {
  COleDateTimeSpan span(straightened(m_dt) - straightened(other.m_dt));
  if (status_ != valid || other.status_ != valid) {
    span.status_ = status_ == null || other.status_ == null ? COleDateTimeSpan::null
                                                            : COleDateTimeSpan::invalid;
  }
  return span;
}

std::partial_ordering operator<=>(const COleDateTime& a, const COleDateTime& b) {
  return straightened(a.m_dt) <=> straightened(b.m_dt);
}
