/*
 * Turns counts of seconds into calendar fields, texts and archive values, and back. Calendar
 * values come in through mktime and go out through localtime_r or gmtime_r, so everything but the
 * Gmt functions follows the time zone of the process. The field getters and both formatters of
 * CTime read the one tm that each thread owns. Another call without a buffer on the same thread
 * overwrites it, so a pointer to it is good only until then.
 */
#include "platform/classlib/time.h"

#include "platform/classlib/archive.h"
#include "platform/kernel/system.h"

namespace {

constexpr std::int64_t ticksAtEpoch = 116444736000000000;  // 1970 as a FILETIME

CString formatTime(LPCSTR format, const std::tm& time) {
  if (!format || !*format) return {};
  // strftime returns 0 for a buffer that is too small as well as for an empty result. Sizes 256,
  // 1024, 4096, 16384 and 65536 are tried before the text counts as empty.
  std::string text(256, '\0');
  // A format may well give an empty text, so the size has an end.
  while (text.size() <= 65536) {
    const std::size_t size = std::strftime(text.data(), text.size(), format, &time);
    if (size > 0) return CString(text.data(), static_cast<int>(size));
    text.resize(text.size() * 4);
  }
  return {};
}

std::tm* copyTo(std::tm* result, const std::tm& time) {
  thread_local std::tm own;
  if (!result) result = &own;
  *result = time;
  return result;
}

}  // namespace

CString CTimeSpan::Format(LPCSTR format) const {
  CString text;
  for (LPCSTR next = format; next && *next; ++next) {
    // A percent sign at the very end has no letter to read, so it is copied as it is.
    if (*next != '%' || !next[1]) {
      text += *next;
      continue;
    }
    switch (*++next) {
      case 'D':
        text.AppendFormat("%ld", GetDays());
        break;
      case 'H':
        text.AppendFormat("%02d", GetHours());
        break;
      case 'M':
        text.AppendFormat("%02d", GetMinutes());
        break;
      case 'S':
        text.AppendFormat("%02d", GetSeconds());
        break;
      default:
        // The percent sign is dropped and the letter kept: "%%" gives "%", "%x" gives "x".
        text += *next;
    }
  }
  return text;
}

CTime::CTime(int year, int month, int day, int hour, int minute, int second, int dst) {
  std::tm local{};
  local.tm_year = year - 1900;
  local.tm_mon = month - 1;
  local.tm_mday = day;
  local.tm_hour = hour;
  local.tm_min = minute;
  local.tm_sec = second;
  local.tm_isdst = dst;
  // mktime brings fields outside their range into order, so 32 January becomes 1 February. A time
  // it can't express is stored as -1.
  time_ = std::mktime(&local);
}

CTime::CTime(const SYSTEMTIME& local, int dst)
    : CTime(local.wYear, local.wMonth, local.wDay, local.wHour, local.wMinute, local.wSecond, dst) {
}

CTime::CTime(const FILETIME& time, int) {
  const auto ticks =
      static_cast<std::int64_t>(std::uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime);
  // Ticks are 100 nanoseconds long: 116444736010000000 gives second 1, and fractions are cut off.
  // A FILETIME of zero leaves the time at 0.
  if (ticks != 0) time_ = (ticks - ticksAtEpoch) / 10000000;
}

CTime CTime::GetCurrentTime() {
  FILETIME now;
  GetSystemTimeAsFileTime(&now);
  return now;
}

std::tm* CTime::GetLocalTm(std::tm* result) const {
  std::tm local{};
  return localtime_r(&time_, &local) ? copyTo(result, local) : nullptr;
}

std::tm* CTime::GetGmtTm(std::tm* result) const {
  std::tm utc{};
  return gmtime_r(&time_, &utc) ? copyTo(result, utc) : nullptr;
}

BOOL CTime::GetAsSystemTime(SYSTEMTIME& local) const {
  std::tm time{};
  if (!GetLocalTm(&time)) return FALSE;
  // The weekday stands between month and day in a SYSTEMTIME. Milliseconds are 0 because a CTime
  // has none.
  local = {static_cast<WORD>(time.tm_year + 1900), static_cast<WORD>(time.tm_mon + 1),
           static_cast<WORD>(time.tm_wday),        static_cast<WORD>(time.tm_mday),
           static_cast<WORD>(time.tm_hour),        static_cast<WORD>(time.tm_min),
           static_cast<WORD>(time.tm_sec),         0};
  return TRUE;
}

int CTime::GetYear() const { return GetLocalTm()->tm_year + 1900; }
int CTime::GetMonth() const { return GetLocalTm()->tm_mon + 1; }
int CTime::GetHour() const { return GetLocalTm()->tm_hour; }
int CTime::GetMinute() const { return GetLocalTm()->tm_min; }
int CTime::GetSecond() const { return GetLocalTm()->tm_sec; }
int CTime::GetDayOfWeek() const { return GetLocalTm()->tm_wday + 1; }

CString CTime::Format(LPCSTR format) const { return formatTime(format, *GetLocalTm()); }
CString CTime::Format(UINT formatId) const {
  return Format(CString(MAKEINTRESOURCE(static_cast<int>(formatId))));
}
CString CTime::FormatGmt(LPCSTR format) const { return formatTime(format, *GetGmtTm()); }

CArchive& operator<<(CArchive& archive, CTime time) {
  return archive << static_cast<DWORD>(time.GetTime());
}

CArchive& operator>>(CArchive& archive, CTime& time) {
  DWORD seconds;
  archive >> seconds;
  // The DWORD widens without a sign, so times from 0 to 4294967295 come back as they were stored.
  time = CTime(std::time_t{seconds});
  return archive;
}

CArchive& operator<<(CArchive& archive, CTimeSpan span) {
  return archive << static_cast<LONG>(span.GetTimeSpan());
}

CArchive& operator>>(CArchive& archive, CTimeSpan& span) {
  LONG seconds;
  archive >> seconds;
  span = CTimeSpan(std::time_t{seconds});
  return archive;
}
