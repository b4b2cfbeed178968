#include "game/gameplay/GameplayManager.h"
#include "game/missions/MissionDataManager.h"
#include "tests/game/city/RouteSurvey.h"
#include "tests/game/save/PlayerFixture.h"

namespace {

struct GuideLine : PlayerFixture {
  void SetUp() override {
    PlayerFixture::SetUp();
    GameplayManager::Instance()->SetEnabled(false);  // its flow would begin in the garage
    Scene::LoadNow("game_newroadnetwork", true);
    player->userData->playerTutorialLevel = 5;
    app.Step();
  }
};

TEST_F(GuideLine, LeadsEverywhereOpenInTheRightLane) {
  MissionDataManager::Instance()->missionData.assign(6, {});
  for (const int zone : {0, 1, 5}) {
    SCOPED_TRACE(zone);
    player->userData->currentZoneId = zone;
    RouteSurvey survey;
    survey.Run(12, 12);
    EXPECT_EQ(survey.routes, 144);
    EXPECT_EQ(survey.none, 0);
    EXPECT_TRUE(survey.faults.empty()) << fmt::format("{}", fmt::join(survey.faults, "\n"));
  }
}

}  // namespace
