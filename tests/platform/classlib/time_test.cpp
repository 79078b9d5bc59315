/*
 * Checks the two time classes: one counts seconds and shows them in local time, the other holds
 * days as a floating-point number. The time zone and the system clock are set by the tests that
 * depend on them, so the expected values do not vary with the machine.
 */
#include "platform/classlib/classlib.h"
#include "platform/kernel/system.h"

TEST(Time, IsLocalAndCountsSeconds) {
  platform::setTimeZone("Europe/Berlin");
  const CTime summer(2000, 7, 1, 12, 0, 0);
  // Berlin is two hours ahead of GMT in July, so noon there is 10:00 GMT.
  EXPECT_EQ(summer.GetTime(), 962445600);
  EXPECT_STREQ(summer.Format("%m/%d/%Y %H:%M"), "07/01/2000 12:00");
  EXPECT_STREQ(summer.FormatGmt("%H:%M"), "10:00");
  // Days count from 1 for Sunday, so 7 is Saturday.
  EXPECT_EQ(summer.GetDayOfWeek(), 7);
  const CTimeSpan span = CTime(2000, 7, 3, 13, 1, 2) - summer;
  EXPECT_STREQ(span.Format("%D days %H:%M:%S"), "2 days 01:01:02");
  // 2 * 24 + 1 = 49; the odd minute and seconds are dropped.
  EXPECT_EQ(span.GetTotalHours(), 49);
  EXPECT_EQ(summer + span, CTime(2000, 7, 3, 13, 1, 2));
}

TEST(Time, FollowsTheSystemsClock) {
  platform::setSystemTime({1999, 12, 5, 31, 23, 59, 0, 0});
  EXPECT_STREQ(CTime::GetCurrentTime().FormatGmt("%Y-%m-%d %H:%M"), "1999-12-31 23:59");
}

TEST(DateTime, HoldsDaysAndMayBeInvalid) {
  const COleDateTime noon(2000, 2, 29, 12, 0, 0);
  // Day 0 is 1899-12-30, and noon adds one half.
  EXPECT_DOUBLE_EQ(noon, 36585.5);
  EXPECT_STREQ(noon.Format("%Y-%m-%d %H:%M:%S %j"), "2000-02-29 12:00:00 060");
  EXPECT_STREQ(noon.Format(), "2/29/2000 12:00:00 PM");
  EXPECT_EQ(COleDateTime().GetStatus(), COleDateTime::valid);
  EXPECT_STREQ(COleDateTime().Format("%Y-%m-%d"), "1899-12-30");
  const COleDateTime wrong(2001, 2, 29, 0, 0, 0);
  EXPECT_EQ(wrong.GetStatus(), COleDateTime::invalid);
  EXPECT_EQ((wrong + COleDateTimeSpan(1.0)).GetStatus(), COleDateTime::invalid);
  EXPECT_EQ(wrong.GetYear(), -1);
}

TEST(DateTime, EverySecondSurvives) {
  // The first two years give dates before day 0, whose numbers are negative.
  for (const int year : {1890, 1899, 1998, 2026}) {
    for (int second = 0; second < 86400; second += 1237) {
      const COleDateTime time(year, 12, 28, second / 3600, second / 60 % 60, second % 60);
      SYSTEMTIME parts;
      ASSERT_TRUE(time.GetAsSystemTime(parts));
      EXPECT_EQ(parts.wDay, 28);
      EXPECT_EQ(parts.wHour * 3600 + parts.wMinute * 60 + parts.wSecond, second) << year;
    }
  }
  const COleDateTime before(1899, 12, 29, 18, 0, 0);
  // The fraction counts forward even before day 0: the 29th is day -1 and 18:00 is 0.75 of it,
  // written -1.75.
  EXPECT_DOUBLE_EQ(before, -1.75);
  // Plain addition would give -1.25, which is 06:00 on the 29th; the right answer is 0.25.
  EXPECT_EQ(before + COleDateTimeSpan(0, 12, 0, 0), COleDateTime(1899, 12, 30, 6, 0, 0));
  // 19:00 is about -1.79, the smaller number but the later time, so raw numbers cannot be compared
  // here.
  EXPECT_LT(before, COleDateTime(1899, 12, 29, 19, 0, 0));
}
