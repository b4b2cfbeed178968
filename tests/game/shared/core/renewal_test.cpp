#include "game/shared/core/Renewal.h"

#include <gtest/gtest.h>

#include "game/cards/record/events/QuestTime.h"
#include "game/shared/core/NetworkInfo.h"

namespace {

const DateTime noon(2026, 12, 25, 12);

void StartAt(DateTime clock, bool trusted) {
  NetworkInfo::Instance()->networkedTime = !trusted;  // the time from the network isn't known yet
  Time::SetFakeUtc(clock.Ticks());
}

TEST(Renewal, IsDueOnceADayByTrustedTime) {
  TestApp app;
  const struct {
    const char* name;
    DateTime clock;
    bool trusted, due;
    double left;  // hours
  } cases[] = {
      {"an hour later", noon.AddHours(1), true, false, 23},
      {"a second too early", noon.AddDays(1).AddSeconds(-1), true, false, 0},
      {"a day later", noon.AddDays(1), true, true, 0},
      {"a server that is a little behind", noon.AddSeconds(-0.4), true, false, 24},
      {"a month ahead, by the device alone", noon.AddDays(30), false, false, 0},
      {"a month back", noon.AddDays(-30), false, false, 24},
      {"in 2001", DateTime(2001, 1, 1), false, false, 24},
      {"started while the clock was a month ahead", noon.AddDays(-30), true, true, 24},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    StartAt(c.clock, c.trusted);
    const Renewal deals{noon.Ticks(), TimeSpan::perDay};
    EXPECT_EQ(deals.Due(), c.due);
    EXPECT_NEAR(deals.Left().TotalHours(), c.left, 0.001);
  }
}

// A quest's countdown across restarts, each at a different fraction of a second.
TEST(Renewal, QuestCountdownsStayExactAcrossRestarts) {
  TestApp app;
  StartAt(noon.AddDays(-30), false);
  QuestTime day(86400);  // it begins once the time is known
  const auto restart = [&](DateTime clock, bool trusted) {
    StartAt(clock, trusted);
    QuestTime read;
    FromText(JsonText(ToJson(day)), "time", read);
    read.UpdateTimeRemaining();
    day = read;
  };
  restart(noon, true);
  EXPECT_EQ(day.timeRemaining, 86400);
  for (int i = 1; i <= 1000; ++i) restart(noon.AddSeconds(i * 3.7), true);
  EXPECT_NEAR(day.timeRemaining, 86400 - 3700, 0.01);
  for (const double days : {30., -30., -9490.}) restart(noon.AddDays(days), false);
  restart(noon.AddHours(2), true);
  EXPECT_NEAR(day.timeRemaining, 86400 - 7200, 0.01);
}

}  // namespace
