// When a channel is looked at next, and how long a download will take.
#include "suite/update/patchcore/channel/schedule.h"

#include <gtest/gtest.h>

#include "suite/update/patchcore/dialogs/time_estimator.h"

namespace {

// Checks the bounds of a channel's next delay and the remaining time worked out from progress,
// with fixed inputs.
struct Period {
  DWORD minutes, earliest, latest;
};

TEST(Schedule, ComesUpToAQuarterEarlier) {
  // Both ends must really be reached by the random values 0 to 99: 100 minutes gives 76 to 100,
  // while 3 and 4 stay whole. The last row fits a DWORD, but a 32-bit product with a percentage
  // would overflow.
  for (const auto& [minutes, earliest, latest] :
       std::vector<Period>{{0, 0, 0},
                           {3, 3, 3},
                           {4, 4, 4},
                           {100, 76, 100},
                           {180, 136, 180},
                           {43200, 32832, 43200},
                           {4'000'000'000, 3'040'000'000, 4'000'000'000}}) {
    DWORD least = 0xFFFFFFFF, most = 0;
    for (int random = 0; random < 100; ++random) {
      const DWORD delay = ChannelSchedule::Scatter(minutes, random);
      least = std::min(least, delay);
      most = std::max(most, delay);
    }
    EXPECT_EQ(least, earliest) << minutes;
    EXPECT_EQ(most, latest) << minutes;
  }
}

TEST(Schedule, OfANewChannelIsShortOnce) {
  constexpr int day = 24 * 60 * 60;
  ChannelSchedule schedule("SOFTWARE\\Quorvanta Network\\5.0\\Updates\\New");
  // The same object is used throughout, since only its first delay is short. Halving in whole
  // numbers makes the lower bounds 2 and 15 days.
  for (const int atMost : {5, 30, 30}) {
    schedule.SetNext();
    ASSERT_TRUE(schedule.GetDue());
    const auto days = (*schedule.GetDue() - CTime::GetCurrentTime()).GetTotalSeconds() / day;
    EXPECT_LE(days, atMost);
    EXPECT_GE(days, atMost / 2);
  }
}

TEST(TimeEstimator, GoesByThePaceOfTheLastTenth) {
  TimeEstimator estimator;
  estimator.SetPosition(0, 1000);
  estimator.SetPosition(5, 1015);
  EXPECT_STREQ(estimator.GetText(), "");
  // Ten percent took 20 seconds, so the other ninety need 180.
  estimator.SetPosition(10, 1020);
  EXPECT_STREQ(estimator.GetText(), "Estimated time remaining: 3 min,");
  estimator.SetPosition(20, 1030);
  estimator.CountDown();
  EXPECT_STREQ(estimator.GetText(), "Estimated time remaining: 1 min,19 sec");
  // This tenth took 523 seconds; seven more make 3661, which is 1 hour, 1 minute and 1 second.
  estimator.SetPosition(30, 1030 + 523);
  EXPECT_STREQ(estimator.GetText(), "Estimated time remaining: 1 hr,1 min,1 sec");
  estimator.SetPosition(100, 2000);
  EXPECT_STREQ(estimator.GetText(), "");
}

}  // namespace
