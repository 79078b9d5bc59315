// The clock and the tick count, which all programs of a desktop share, and conversions of times.
#include <fcntl.h>
#include <time.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/shared_memory.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/pace.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

constexpr std::int64_t ticksPerSecond = 10'000'000;
constexpr std::int64_t ticksPerDay = 86400 * ticksPerSecond;

// Lies in memory of the desktop. Starts with zeros: the host's clock and its time since start.
struct SharedClock {
  std::atomic<std::int64_t> tickOrigin;  // milliseconds on the host's count
  std::atomic<std::int64_t> shift;       // added to the host's clock, in 100 ns
  std::atomic<std::uint64_t> hostStart;  // which start of the host the origin belongs to
  std::atomic<std::uint32_t> hurry;      // 0 as 1
};

std::int64_t hostMilliseconds() {
  timespec now;
  clock_gettime(CLOCK_BOOTTIME, &now);
  return now.tv_sec * 1000 + now.tv_nsec / 1'000'000;
}

std::uint64_t thisHostStart() {
  const std::string id = readHostFile("/proc/sys/kernel/random/boot_id").value_or("");
  return std::hash<std::string>{}(id) | 1;
}

SharedClock& sharedClock() {
  static SharedClock& clock = []() -> SharedClock& {
    void* const memory = mapShared(sessionFile("run/clock"), sizeof(SharedClock));
    auto& shared = memory ? *static_cast<SharedClock*>(memory) : *new SharedClock{};
    const std::uint64_t start = thisHostStart();
    if (shared.hostStart.exchange(start) != start) shared.tickOrigin = 0;
    return shared;
  }();
  return clock;
}

std::int64_t pace() { return std::max<std::uint32_t>(1, sharedClock().hurry); }

std::int64_t toTicks(const FILETIME& time) {
  return static_cast<std::int64_t>(std::uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime);
}
FILETIME fromTicks(std::int64_t ticks) {
  return {static_cast<DWORD>(ticks), static_cast<DWORD>(static_cast<std::uint64_t>(ticks) >> 32)};
}

std::int64_t hostTicks() {
  timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  return toTicks(fileTimeOf(now));
}
std::int64_t nowTicks() { return hostTicks() + sharedClock().shift; }

time_t secondsOf(std::int64_t ticks) { return timeOf(fromTicks(ticks)).tv_sec; }

tm localTime(time_t seconds) {
  tm local{};
  localtime_r(&seconds, &local);
  return local;
}

// Local time minus UTC at a moment, in 100 ns.
std::int64_t offsetAt(std::int64_t ticks) {
  return localTime(secondsOf(ticks)).tm_gmtoff * ticksPerSecond;
}

using std::chrono::sys_days;

// The first second in (from, to] with another offset than at `from`.
time_t findChange(time_t from, time_t to) {
  const long offset = localTime(from).tm_gmtoff;
  while (to - from > 1) {
    const time_t middle = from + (to - from) / 2;
    (localTime(middle).tm_gmtoff == offset ? from : to) = middle;
  }
  return to;
}

// "The last Sunday of March at 2:00", as the clock showed just before the change.
SYSTEMTIME ruleFor(time_t change) {
  tm before = localTime(change - 1);
  const int seconds = before.tm_hour * 3600 + before.tm_min * 60 + before.tm_sec + 1;
  SYSTEMTIME rule{};
  rule.wMonth = static_cast<WORD>(before.tm_mon + 1);
  rule.wDayOfWeek = static_cast<WORD>(before.tm_wday);
  rule.wDay = static_cast<WORD>(before.tm_mday > 24 ? 5 : (before.tm_mday - 1) / 7 + 1);
  rule.wHour = static_cast<WORD>(seconds / 3600 % 24);
  rule.wMinute = static_cast<WORD>(seconds / 60 % 60);
  return rule;
}

void copyZoneName(const char* name, WCHAR (&target)[32]) {
  std::size_t i = 0;
  for (; name && name[i] && i < 31; ++i) target[i] = static_cast<unsigned char>(name[i]);
  target[i] = 0;
}

}  // namespace

void setTickCount(DWORD milliseconds) {
  // Rounded up, as the count must not go back when the pace changes.
  sharedClock().tickOrigin = hostMilliseconds() - (milliseconds + pace() - 1) / pace();
}
void restartTickCount() { setTickCount(0); }

void hurryTime(DWORD factor) {
  const DWORD now = GetTickCount();
  sharedClock().hurry = factor;
  setTickCount(now);
}

DWORD hostTimeOf(DWORD milliseconds) {
  return milliseconds == INFINITE ? INFINITE
                                  : static_cast<DWORD>((milliseconds + pace() - 1) / pace());
}

void setSystemTime(const SYSTEMTIME& utc) {
  FILETIME time;
  if (SystemTimeToFileTime(&utc, &time)) sharedClock().shift = toTicks(time) - hostTicks();
}
void useHostClock() { sharedClock().shift = 0; }

void setTimeZone(const std::string& name) {
  setHostVariable("TZ", name);
  tzset();
}

}  // namespace platform

using namespace platform;

DWORD GetTickCount() {
  return static_cast<DWORD>((hostMilliseconds() - sharedClock().tickOrigin) * pace());
}

void GetSystemTimeAsFileTime(FILETIME* time) { *time = fromTicks(nowTicks()); }

void GetSystemTime(SYSTEMTIME* time) {
  const FILETIME now = fromTicks(nowTicks());
  FileTimeToSystemTime(&now, time);
}

void GetLocalTime(SYSTEMTIME* time) {
  const std::int64_t now = nowTicks();
  const FILETIME local = fromTicks(now + offsetAt(now));
  FileTimeToSystemTime(&local, time);
}

BOOL SystemTimeToFileTime(const SYSTEMTIME* time, FILETIME* fileTime) {
  const std::chrono::year_month_day date{std::chrono::year(time->wYear),
                                         std::chrono::month(time->wMonth),
                                         std::chrono::day(time->wDay)};
  if (time->wYear < 1601 || time->wYear > 30827 || !date.ok() || time->wHour > 23 ||
      time->wMinute > 59 || time->wSecond > 59 || time->wMilliseconds > 999) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  constexpr sys_days start = std::chrono::year(1601) / 1 / 1;
  const std::int64_t days = (sys_days(date) - start).count();
  const std::int64_t seconds = time->wHour * 3600 + time->wMinute * 60 + time->wSecond;
  *fileTime =
      fromTicks(days * ticksPerDay + seconds * ticksPerSecond + time->wMilliseconds * 10'000);
  return TRUE;
}

BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* time) {
  const std::int64_t ticks = toTicks(*fileTime);
  if (ticks < 0) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  constexpr sys_days start = std::chrono::year(1601) / 1 / 1;
  const std::int64_t days = ticks / ticksPerDay;
  // The calendar repeats every 400 years; the library's own ends in 32767.
  const std::int64_t cycles = days / 146097;
  const sys_days day = start + std::chrono::days(days % 146097);
  const std::chrono::year_month_day date(day);
  const std::int64_t rest = ticks % ticksPerDay / 10'000;
  time->wYear = static_cast<WORD>(int(date.year()) + 400 * cycles);
  time->wMonth = static_cast<WORD>(unsigned(date.month()));
  time->wDay = static_cast<WORD>(unsigned(date.day()));
  time->wDayOfWeek = static_cast<WORD>(std::chrono::weekday(day).c_encoding());
  time->wHour = static_cast<WORD>(rest / 3'600'000);
  time->wMinute = static_cast<WORD>(rest / 60'000 % 60);
  time->wSecond = static_cast<WORD>(rest / 1000 % 60);
  time->wMilliseconds = static_cast<WORD>(rest % 1000);
  return TRUE;
}

LONG CompareFileTime(const FILETIME* first, const FILETIME* second) {
  const std::uint64_t one = static_cast<std::uint64_t>(toTicks(*first));
  const std::uint64_t other = static_cast<std::uint64_t>(toTicks(*second));
  return one < other ? -1 : one > other ? 1 : 0;
}

DWORD GetTimeZoneInformation(TIME_ZONE_INFORMATION* zone) {
  *zone = {};
  const time_t now = secondsOf(nowTicks());
  tm january = localTime(now);
  january = {};
  january.tm_year = localTime(now).tm_year;
  january.tm_mday = 1;
  january.tm_isdst = -1;
  const time_t begin = mktime(&january);

  // Daylight time is the greater of the year's two offsets.
  const long current = localTime(now).tm_gmtoff;
  long standard = current;
  std::vector<time_t> changes;
  for (time_t day = begin; day < begin + 365 * 86400; day += 86400) {
    const long offset = localTime(day).tm_gmtoff;
    standard = std::min(standard, offset);
    if (localTime(day + 86400).tm_gmtoff != offset) changes.push_back(findChange(day, day + 86400));
  }
  zone->Bias = static_cast<LONG>(-standard / 60);
  const bool daylightNow = current > standard;
  copyZoneName(localTime(now).tm_zone, daylightNow ? zone->DaylightName : zone->StandardName);
  if (changes.size() != 2) return TIME_ZONE_ID_UNKNOWN;

  for (const time_t change : changes) {
    const tm after = localTime(change);
    const bool toDaylight = after.tm_gmtoff > standard;
    (toDaylight ? zone->DaylightDate : zone->StandardDate) = ruleFor(change);
    copyZoneName(after.tm_zone, toDaylight ? zone->DaylightName : zone->StandardName);
    if (toDaylight) zone->DaylightBias = static_cast<LONG>((standard - after.tm_gmtoff) / 60);
  }
  return daylightNow ? TIME_ZONE_ID_DAYLIGHT : TIME_ZONE_ID_STANDARD;
}
