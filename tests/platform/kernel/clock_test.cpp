/*
 * Checks the clock that the programs of a desktop share: tick count, speed, conversion of times,
 * time zones and dates as text. Tests first set the clock or zone to a known value and then
 * compare what the Windows calls return. Where a value must hold beyond this program, an
 * OtherProgram sets it or waits along. Since real time goes on meanwhile, ticks are compared with
 * bounds and local times to the minute.
 */
#include "platform/kernel/processes/local_objects.h"
#include "platform/kernel/processes/pace.h"
#include "platform/kernel/processes/threads.h"
#include "platform/kernel/system.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

// Leaves out the seconds, so that a comparison stands the moment between setting the clock and
// reading it.
std::string text(const SYSTEMTIME& time) {
  char buffer[40];
  std::snprintf(buffer, sizeof buffer, "%04d-%02d-%02d %02d:%02d", time.wYear, time.wMonth,
                time.wDay, time.wHour, time.wMinute);
  return buffer;
}

TEST(Clock, TickCountIsOneForAllProgramsAndWraps) {
  platform::setTickCount(0xFFFF0000);
  EXPECT_GE(GetTickCount(), 0xFFFF0000);
  // The highest value of 32 bits. Five milliseconds later the count has passed zero and is small
  // again; the bound of 60,000 leaves a slow computer a minute.
  platform::setTickCount(0xFFFFFFFF);
  std::this_thread::sleep_for(std::chrono::milliseconds(5));
  EXPECT_LT(GetTickCount(), 60'000u);
  // The count set over there must show here, and works() tells that it has been set.
  OtherProgram other([] { platform::setTickCount(500'000); });
  ASSERT_TRUE(other.works());
  EXPECT_GE(GetTickCount(), 500'000u);
  EXPECT_LT(GetTickCount(), 560'000u);
}

TEST(Clock, HurriesForTests) {
  platform::setTickCount(100'000);
  // A thousand times the speed: a sleep of 30,000 milliseconds takes about 30 real ones.
  platform::hurryTime(1000);
  EXPECT_GE(GetTickCount(), 100'000u);
  const auto began = std::chrono::steady_clock::now();
  OtherProgram other([] { Sleep(30'000); });
  ASSERT_TRUE(other.works());
  Sleep(30'000);
  // Nobody sets this event, so the wait has to last its full time.
  const HANDLE never = platform::addObject(std::make_shared<platform::LocalEvent>(true, false));
  EXPECT_EQ(WAIT_TIMEOUT, WaitForSingleObject(never, 30'000));
  // 100,000 at the start and three times 30,000: the other program's sleep, the own sleep and the
  // wait.
  EXPECT_GE(GetTickCount(), 190'000u);
  EXPECT_LT(std::chrono::steady_clock::now() - began, std::chrono::seconds(30));
  // Going back to normal speed must not take back the time that was gained.
  platform::hurryTime(1);
  EXPECT_GE(GetTickCount(), 190'000u);
}

TEST(Clock, TimesConvertBothWays) {
  // Ticks are 100 nanoseconds since 1601, so 999 milliseconds are 9,990,000 of them, the last
  // digits of the third case. The third number of a time is the day of the week, with Sunday as 0.
  const struct {
    SYSTEMTIME time;
    std::uint64_t ticks;
  } cases[] = {
      {{1601, 1, 1, 1, 0, 0, 0, 0}, 0},
      {{1970, 1, 4, 1, 0, 0, 0, 0}, 116444736000000000},
      {{2000, 2, 2, 29, 23, 59, 59, 999}, 125963423999990000},
  };
  for (const auto& known : cases) {
    FILETIME time;
    SYSTEMTIME back;
    ASSERT_TRUE(SystemTimeToFileTime(&known.time, &time));
    EXPECT_EQ(std::uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime, known.ticks);
    FileTimeToSystemTime(&time, &back);
    // Compares all fields, so the day of the week has to come back right as well.
    EXPECT_EQ(std::memcmp(&back, &known.time, sizeof back), 0) << text(back);
  }
  // 1999 had no 29th of February.
  const SYSTEMTIME wrong{1999, 2, 0, 29, 0, 0, 0, 0};
  FILETIME time;
  EXPECT_FALSE(SystemTimeToFileTime(&wrong, &time));
}

TEST(Clock, ZonesFollowTheDateThatIsSet) {
  // Bias is in minutes and is added to local time to get UTC. For New York in July, 300 - 60 = 240
  // minutes, so 02:00 UTC is 22:00 of the day before. Tokyo has no summer time, hence the zeros.
  const struct {
    const char* zone;
    SYSTEMTIME utc;
    const char* local;
    DWORD state;
    LONG bias, daylightBias;
    WORD standardMonth, standardWeek;
  } cases[] = {
      {"Europe/Berlin",
       {2026, 7, 0, 1, 12, 0, 0, 0},
       "2026-07-01 14:00",
       TIME_ZONE_ID_DAYLIGHT,
       -60,
       -60,
       10,
       5},
      {"Europe/Berlin",
       {2026, 1, 0, 1, 12, 0, 0, 0},
       "2026-01-01 13:00",
       TIME_ZONE_ID_STANDARD,
       -60,
       -60,
       10,
       5},
      {"America/New_York",
       {2026, 7, 0, 1, 2, 0, 0, 0},
       "2026-06-30 22:00",
       TIME_ZONE_ID_DAYLIGHT,
       300,
       -60,
       11,
       1},
      {"Asia/Tokyo",
       {2026, 7, 0, 1, 0, 0, 0, 0},
       "2026-07-01 09:00",
       TIME_ZONE_ID_UNKNOWN,
       -540,
       0,
       0,
       0},
  };
  for (const auto& known : cases) {
    SCOPED_TRACE(known.zone);
    platform::setTimeZone(known.zone);
    platform::setSystemTime(known.utc);
    SYSTEMTIME local;
    GetLocalTime(&local);
    EXPECT_EQ(text(local), known.local);
    TIME_ZONE_INFORMATION zone;
    EXPECT_EQ(GetTimeZoneInformation(&zone), known.state);
    EXPECT_EQ(zone.Bias, known.bias);
    EXPECT_EQ(zone.DaylightBias, known.daylightBias);
    EXPECT_EQ(zone.StandardDate.wMonth, known.standardMonth);
    // In these rules wDay counts weeks of the month, and 5 stands for the last one: Berlin changes
    // on the last Sunday of October, New York on the first of November.
    EXPECT_EQ(zone.StandardDate.wDay, known.standardWeek);
  }
}

TEST(Clock, DatesAndTimesAsText) {
  const SYSTEMTIME time{2001, 3, 0, 4, 0, 7, 9, 0};
  char buffer[80];
  GetDateFormat(LOCALE_USER_DEFAULT, DATE_LONGDATE, &time, nullptr, buffer, 80);
  EXPECT_STREQ(buffer, "Sunday, March 04, 2001");
  GetDateFormat(LOCALE_USER_DEFAULT, 0, &time, nullptr, buffer, 80);
  EXPECT_STREQ(buffer, "3/4/2001");
  GetTimeFormat(LOCALE_USER_DEFAULT, TIME_NOSECONDS, &time, nullptr, buffer, 80);
  EXPECT_STREQ(buffer, "12:07 AM");
  // Quoted letters are copied as they are, and HH gives 24 hours in two digits, so midnight is 00
  // here and 12 above.
  GetTimeFormat(LOCALE_USER_DEFAULT, 0, &time, "HH'h'mm ss", buffer, 80);
  EXPECT_STREQ(buffer, "00h07 09");
}

}  // namespace
