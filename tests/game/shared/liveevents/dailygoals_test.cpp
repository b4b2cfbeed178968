#include "engine/base/File.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/liveevents/dailygoals/DailyGoalHub.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSchedule.h"
#include "game/shared/liveevents/dailygoals/PlayerActivity.h"
#include "tests/game/driving/player/PlayerFixture.h"

using namespace StandardModules::DailyGoals;

namespace {

struct DailyGoals : PlayerFixture {
  static DateTime Moment(const char* text) { return DateTime::Parse(text)->As(TimeKind::Utc); }
  static void Now(const char* text) { Time::SetFakeUtc(Moment(text).Ticks()); }
  static std::string Sample() { return ReadFileOrThrow("content/settings/goals.sample.json"); }
  static void RegisterHooks() {
    for (const DailyGoalDefinition& goal : DailyGoalConfig::Config().goalPool)
      DailyGoalEventDispatcher::RegisteredHooks.insert(goal.goalHook);
  }
  static std::vector<std::string> GoalsOf(const std::string& date, int level, float engagement = 0) {
    std::vector<std::string> texts;
    for (const ActiveDailyGoal& goal :
         DailyGoalSelector::SelectGoals(DailyGoalConfig::Config(), date, level, engagement))
      texts.push_back(fmt::format("{} {} {}", goal.goalId, goal.targetCount, goal.pointReward));
    return texts;
  }
};

}  // namespace

TEST_F(DailyGoals, EventsAndDaysChangeAtTheResetHour) {
  const std::string ranges = fmt::format(
      R"("mode": 1, "ranges": [{{"startTicks": 5, "endTicks": "6"}}, {{"startTicks": "{0}", "endTicks": "{1}"}},
                               {{"startTicks": "{2}", "endTicks": "{3}"}}])",
      Moment("2025-03-10").Ticks(), Moment("2025-03-12").Ticks(), Moment("2025-03-11").Ticks(),
      Moment("2025-03-14").Ticks());
  const std::string week = R"("mode": "weekly")", weekend = R"("mode": "Weekly", "startDay": "friday", "endDay": 0)",
                    month = R"("mode": "Monthly")";
  struct {
    std::string scheduling;
    const char *now, *instance, *date;
  } cases[] = {{"", "2025-03-10T05:59:59", "continuous", "20250309"},
               {"", "2025-03-10T06:00:00", "continuous", "20250310"},
               {week, "2025-03-12T12:00:00", "week_20250310", "20250312"},
               {week, "2025-03-17T05:00:00", "week_20250310", "20250316"},
               {weekend, "2025-03-17T05:00:00", "week_20250314", "20250316"},
               {weekend, "2025-03-17T06:00:00", "", "20250317"},
               {month, "2025-04-01T05:00:00", "month_202503", "20250331"},
               {month, "2025-04-01T06:00:00", "month_202504", "20250401"},
               {ranges, "2025-03-11T12:00:00", "first", "20250311"},
               {ranges, "2025-03-12T00:00:00", "second", "20250311"},
               {ranges, "2025-03-14T00:00:00", "", "20250313"}};
  for (const auto& [scheduling, now, expected, date] : cases) {
    DailyGoalConfig::LoadFromJson(R"({"dailyResetHourUtc": 6, "scheduling": {)" + scheduling + "}}");
    std::string instance = expected;
    if (instance == "first") instance = fmt::format("range_{}", Moment("2025-03-10").Ticks());
    if (instance == "second") instance = fmt::format("range_{}", Moment("2025-03-11").Ticks());
    EXPECT_EQ(DailyGoalSchedule::GetActiveInstance(Moment(now)).Id, instance) << now;
    EXPECT_EQ(DailyGoalSchedule::GetGoalDate(Moment(now)), date) << now;
  }
}

TEST_F(DailyGoals, AnInvalidNumberRejectsTheWholeConfig) {
  struct {
    const char* json;
    bool loaded;
    int goals;
  } cases[] = {
      {" ", false, 0},
      {"{", false, 0},
      {R"({"goalPool": {}})", true, 0},
      {R"({"version": null, "goalPool": [{"goalId": null, "goalCountMax": "4.7", "singleRound": 0}]})", true, 1},
      {R"({"goalPool": [{"goalCountMax": null}]})", false, 0},
      {R"({"goalPool": [{"tier": "high"}]})", false, 0},
      {R"({"goalsPerDay": true})", false, 0}};
  for (const auto& [json, loaded, goals] : cases) {
    DailyGoalConfig::LoadFromJson(json);
    EXPECT_EQ(DailyGoalConfig::IsLoaded(), loaded) << json;
    ASSERT_EQ(int(DailyGoalConfig::Config().goalPool.size()), goals) << json;
    if (goals == 0) continue;
    EXPECT_EQ(DailyGoalConfig::Config().goalPool[0].goalCountMax, 4);
    EXPECT_TRUE(DailyGoalConfig::Config().goalPool[0].singleRound);
  }

  DailyGoalConfig::LoadFromJson(R"({"selectionMode": "categoryquota", "levelCurve": {"multiplier": 1.5},
    "goalCategories": [{"category": "A", "color": "#f00"}, {"category": "B", "color": "fade"}],
    "engagementConfig": {"tierThresholds": {"2": 0.5, "all": 1}}})");
  EXPECT_EQ(DailyGoalConfig::Config().selectionMode, DailyGoalSelectionMode::CategoryQuota);
  EXPECT_EQ(DailyGoalConfig::CategoryColor("A")->g, 0);
  EXPECT_EQ(DailyGoalConfig::CategoryColor("B")->g, 1);
  EXPECT_EQ(DailyGoalConfig::Config().engagementConfig.tierThresholds, (std::map<int, float>{{2, 0.5f}}));
  std::vector<int> costs;
  for (int level = 0; level <= 5; ++level) costs.push_back(DailyGoalConfig::GetLevelCost(level));
  EXPECT_EQ(costs, std::vector<int>({-1, 100, 150, 225, 338, 506}));
  EXPECT_EQ(DailyGoalConfig::GetPointsForLevel(3), 475);
  DailyGoalConfig::LoadFromJson(R"({"levelCurve": {"basePoints": 0, "multiplier": 1e30}})");
  EXPECT_EQ(DailyGoalConfig::GetLevelCost(100), 1) << "the cost is never below 1";
}

TEST_F(DailyGoals, EachDayHasItsOwnFixedGoals) {
  EXPECT_EQ(DailyGoalSelector::StableSeed("abc"), 440920331);
  EXPECT_EQ(DailyGoalSelector::StableSeed("202503090"), -1862904608);
  DailyGoalConfig::LoadFromJson(Sample());
  EXPECT_TRUE(GoalsOf("20250309", 0).empty()) << "goals need a hook that the game reports";
  RegisterHooks();
  const auto goals = GoalsOf("20250309", 0);
  EXPECT_EQ(goals.size(), 3u);
  EXPECT_EQ(goals, GoalsOf("20250309", 0));
  std::set<std::vector<std::string>> different;
  for (int day = 10; day < 20; ++day) different.insert(GoalsOf(fmt::format("202503{}", day), 0));
  EXPECT_GT(different.size(), 7u);

  DailyGoalConfig::LoadFromJson(R"({"goalsPerDay": 9, "engagementConfig": {"tierThresholds": {"1": 0.5}}, "goalPool": [
    {"goalId": "own", "goalHook": "wins", "targetSource": "PersonalPercentile", "percentile": 60, "minHistoryRuns": 5,
     "historyMetric": "crowds", "fallbackGoalId": "fixed"},
    {"goalId": "fixed", "goalHook": "wins", "goalCountMin": 7, "goalCountMax": 3, "tier": 1},
    {"goalId": "later", "goalHook": "wins", "minLevel": 1, "goalCountMin": 1, "goalCountMax": 1},
    {"goalId": "unknown", "goalHook": "sails"}]})");
  EXPECT_EQ(GoalsOf("1", 0), std::vector<std::string>());
  EXPECT_EQ(GoalsOf("1", 0, 0.5f), std::vector<std::string>({"fixed 7 0"}));
  SaveFileManager::Set(DailyGoalRunHistory::MetricKey("crowds"), std::vector<int>{3, 9, 1, 7, 5},
                       DailyGoalRunHistory::file);
  EXPECT_EQ(GoalsOf("1", 0), std::vector<std::string>({"own 5 0"}));
  EXPECT_EQ(GoalsOf("1", 1).size(), 2u);
  EXPECT_EQ(DailyGoalRunHistory::TryGetPercentile("crowds", 61, 5), 7);
  EXPECT_EQ(DailyGoalRunHistory::TryGetPercentile("crowds", 60, 6), std::nullopt);
  EXPECT_EQ(DailyGoalRunHistory::TryGetPercentile("crowds", 100, 0), std::nullopt);
}

TEST_F(DailyGoals, PointsLastForAnEventAndGoalsForADay) {
  Now("2025-03-12T12:00:00");
  DailyGoalConfig::LoadFromJson(Sample());
  RegisterHooks();
  DailyGoalManager::Initialize(Sample(), nullptr);
  const std::string first = DailyGoalUserData::ActiveGoals().at(0).uniqueId;
  DailyGoalUserData::SetProgress(250, 2);
  DailyGoalUserData::CountCompleted("Table");
  EXPECT_EQ(DailyGoalUserData::PointsIntoCurrentLevel(), 30) << "100 and 120 points were needed for level 2";

  (new SceneObject)->Add<DailyGoalManager>();
  std::vector<ActiveDailyGoal> goals = DailyGoalUserData::ActiveGoals();
  goals[0].totalCount = 1;
  DailyGoalUserData::SaveGoals(goals);
  app.Run(31, 1);  // the day is checked every 30 seconds
  EXPECT_EQ(DailyGoalUserData::FindGoal(first)->totalCount, 1) << "today's progress counts all day";
  Now("2025-03-13T00:00:00");
  NetworkInfo::Instance()->networkedTime = true;
  app.Run(31, 1);
  EXPECT_TRUE(DailyGoalUserData::FindGoal(first)) << "the device's clock may be wrong";
  NetworkInfo::Instance()->networkedTime = false;
  app.Run(31, 1);
  EXPECT_FALSE(DailyGoalUserData::FindGoal(first));
  EXPECT_EQ(DailyGoalUserData::Points(), 250);
  Now("2025-03-17T00:00:00");
  app.Run(31, 1);
  EXPECT_EQ(DailyGoalUserData::Points() + DailyGoalUserData::GetCompletedCount("Table"), 0);
  EXPECT_EQ(DailyGoalUserData::ActiveGoals().size(), 3u);
}

TEST_F(DailyGoals, ABreakOfHalfAnHourEndsASession) {
  Now("2025-03-12T12:00:00");
  EngagementTracker::BeginForeground();
  Now("2025-03-12T12:08:00");
  EngagementTracker::EndForeground();
  EngagementTracker::EndForeground();
  Now("2025-03-12T12:37:59");
  EngagementTracker::BeginForeground();
  EXPECT_EQ(EngagementTracker::TotalSessions(), 1);
  EngagementTracker::EndForeground();
  Now("2025-03-12T13:07:59");
  EngagementTracker::BeginForeground();
  EXPECT_EQ(EngagementTracker::TotalSessions(), 2);
  EXPECT_EQ(EngagementTracker::DaysTracked(), 1);
  EXPECT_EQ(EngagementTracker::TotalForegroundSeconds(), 480);
  EXPECT_NEAR(EngagementTracker::Score(), (2 / 3.f * 0.5f + 0.25f) / 2, 1e-5)
      << "two sessions of 240 seconds, where three of 480 are usual";
  Now("2024-03-12T12:00:00");  // the clock was ahead
  EngagementTracker::EndForeground();
  EXPECT_EQ(EngagementTracker::TotalForegroundSeconds(), 480);
}

TEST_F(DailyGoals, ScreensShowTheirQueuedEvents) {
  Now("2025-03-12T12:00:00");
  DailyGoalConfig::LoadFromJson(Sample());
  RegisterHooks();
  DailyGoalManager::Refresh();
  const std::string goal = DailyGoalUserData::ActiveGoals().at(0).uniqueId;
  using Type = DailyGoalEventType;
  UI::DailyGoalDisplay* card = (new SceneObject)->Add<UI::DailyGoalDisplay>();
  UI::PostGameGoalDisplay* results = (new SceneObject)->Add<UI::PostGameGoalDisplay>();
  int sequences = 0;
  results->OnSequenceComplete.Add([&] { ++sequences; });
  results->_goalDisplay = card;
  DailyGoalUserData::SetPendingEvents({{Type::Progress, goal, 1, 3, 0},
                                       {Type::Progress, "of yesterday", 0, 1, 0},
                                       {Type::Progress, goal, 0, 1, 0},
                                       {Type::Completed, goal, 3, 3, 20},
                                       {Type::AllGoalsBonus, "", 0, 0, 30}});
  results->Play();
  EXPECT_TRUE(card->IsAnimating());
  app.Run(1.2f);
  EXPECT_EQ(sequences, 1);
  EXPECT_EQ(DailyGoalUserData::PendingEvents().size(), 1u) << "the bonus is left for the hub";
  (new SceneObject)->Add<UI::DailyGoalHubPopup>();
  EXPECT_TRUE(DailyGoalUserData::PendingEvents().empty());

  const std::pair<TimeSpan, const char*> times[] = {{TimeSpan::Hours(24), "1d 0h"},
                                                    {TimeSpan::Minutes(60), "1h 0m"},
                                                    {TimeSpan::Seconds(3599), "59m 59s"},
                                                    {TimeSpan::Seconds(-1), "0m 0s"}};
  for (const auto& [time, text] : times) EXPECT_EQ(UI::DailyGoalScheduleTimer::Format(time), text);
}
