#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "tests/InAnotherRun.h"
#include "tests/StepUntil.h"

namespace {

using Stat = StandardModule::PlayerStat;

const char* hoursKey = "startup:lastSevenFirstStartupHours";

bool Started() {
  return QvGameManager::Available() && QvGameManager::Instance()->Stage() == LoadingStage::EndOfStartup;
}

// Records the events of one name that the game sends from now on.
struct RecordedEvents : Object {
  std::vector<Stat> events;
  explicit RecordedEvents(std::string name) {
    Stat::OnSendPlayerStat.Add(this, [this, name](Stat& stat) {
      if (stat.eventName == name) events.push_back(stat);
    });
  }
};

}  // namespace

TEST(StartupTracking, ReportsTheStartUpTimeWithoutPauses) {
  TestApp app;
  RecordedEvents login("login");
  App::Start();
  app.Run(0.5f);
  App::SetFocused(false);
  app.Run(40);
  App::SetFocused(true);
  App::SetPaused(true);
  Time::AdvanceFakeClock(40);
  App::SetPaused(false);
  ASSERT_TRUE(StepUntil(app, Started));
  app.Run(1);
  ASSERT_EQ(login.events.size(), 1u);
  EXPECT_LT(std::stof(login.events[0].type), 20);
  EXPECT_EQ(login.events[0].score, 1);
  EXPECT_EQ(login.events[0].boss_info, "false_NOT_DETERMINED_1_0_False_True_False_");
}

TEST(StartupTracking, TheNextRunReportsAnAbortedStart) {
  TestApp app;
  InAnotherRun([&] {
    App::Start();
    app.Run(0.2f);
    App::SetPaused(true);
    std::_Exit(0);  // the system ends it
  });
  RecordedEvents quit("startup_quit");
  App::Start();
  ASSERT_TRUE(StepUntil(app, Started));
  ASSERT_EQ(quit.events.size(), 1u);
  const Stat& event = quit.events[0];
  constexpr int inFirstField = 10;  // stages whose seconds are in the first field; the others are in the second one
  EXPECT_EQ(std::ranges::count(event.type, '_') + 1, inFirstField) << event.type;
  EXPECT_EQ(std::ranges::count(event.type_2, '_') + 1, loadingStageCount - inFirstField) << event.type_2;
  EXPECT_EQ(event.currentLevel, 1);
  EXPECT_NE(event.boss_info.find("scene:0"), std::string::npos) << event.boss_info;
  EXPECT_EQ(QvPrefs::GetString("startup:deferredQuitEvent"), "");
}

// If the service hasn't received the event when the game ends, the next run sends it.
TEST(StartupTracking, AnAbortedStartIsReportedOnce) {
  const auto counted = [] {
    const std::string log = Files::Read(Files::DataFolder() / "analytics.log").value_or("");
    int times = 0;
    for (size_t at = 0; (at = log.find("startup_quit", at)) != std::string::npos; ++at) ++times;
    return times;
  };
  for (const bool atOnce : {false, true}) {
    SCOPED_TRACE(atOnce);
    TestApp app;
    InAnotherRun([&] {
      App::Start();
      StepUntil(app, [&] { return atOnce ? ThisRun().stage >= LoadingStage::LoadSaveData : ThisRun().servicesReady; });
      if (atOnce) Stat().SendEvent("View");  // the first event that is delivered lets all others through
      app.Run(0.1f);
      App::Shutdown();
    });
    EXPECT_EQ(counted(), atOnce);
    for (int run = 0; run < 2; ++run) {
      InAnotherRun([&] {
        App::Start();
        StepUntil(app, Started);
        app.Step();
      });
      EXPECT_EQ(counted(), 1) << run;
    }
  }
}

TEST(FirstSession, IsReportedAtPausesUntilALevelIsCompleted) {
  TestApp app;
  RecordedEvents first("first_session_info");
  App::Start();
  ASSERT_TRUE(StepUntil(app, Started));
  app.Step();
  for (const char* event : {"View", "Level Complete"}) {
    Stat().SendEvent(event);
    app.Run(3);
    App::SetPaused(true);
    App::SetPaused(false);
  }
  ASSERT_EQ(first.events.size(), 1u);
  EXPECT_NEAR(std::stof(first.events[0].type), 3, 0.1f) << "seconds since the first screen";
}

TEST(StartupTracking, FindsTheUsualStartHour) {
  TestApp app;
  const std::pair<std::vector<int>, int> cases[] = {{{-1, -1, -1, -1, -1, -1, -1}, 12},
                                                    {{8, 8, 20, -1, -1, -1, -1}, 8},
                                                    {{8, 20, -1, -1, -1, -1, -1}, 14},
                                                    {{20, 20, 8, 8, 9, -1, -1}, 8}};
  for (const auto& [hours, usual] : cases) {
    QvPrefs::SetIntArr(hoursKey, hours);
    EXPECT_EQ(StartupTracking::GetAverageStartupHour(), usual);
  }
}

TEST(StartupTracking, KeepsTheStartHoursOfSevenDays) {
  TestApp app;
  (new SceneObject)->Add<QvGameManager>();
  const int now = QvGameManager::GetUtcNow().Hour();
  EXPECT_EQ(QvPrefs::GetIntArr(hoursKey), (std::vector<int>{now, -1, -1, -1, -1, -1, -1}));
  StartupTracking::IsFirstDailyStartup = false;
  StartupTracking::Instance()->BeginStartup();
  EXPECT_FALSE(StartupTracking::IsFirstDailyStartup) << "the same day";
  QvPrefs::SetIntArr(hoursKey, {1, 2, 3, 4, 5, 6, 7});
  GameClock::advancingDays = 1;
  StartupTracking::Instance()->BeginStartup();
  EXPECT_TRUE(StartupTracking::IsFirstDailyStartup);
  EXPECT_EQ(QvPrefs::GetIntArr(hoursKey), (std::vector<int>{2, 3, 4, 5, 6, 7, now}));
  QvPrefs::SetIntArr(hoursKey, {});  // a damaged list
  GameClock::advancingDays = 2;
  StartupTracking::Instance()->BeginStartup();
  EXPECT_EQ(QvPrefs::GetIntArr(hoursKey), (std::vector<int>{now, -1, -1, -1, -1, -1, -1}));
}
