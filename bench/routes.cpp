// Guide lines all over the city: 200 starts by 200 goals, on every stage of the open land. What is wrong with any of
// them is printed, and so is the slowest one, in processor time.
#include <benchmark/benchmark.h>

#include "game/gameplay/GameplayManager.h"
#include "game/missions/MissionDataManager.h"
#include "tests/game/city/RouteSurvey.h"
#include "tests/game/save/PlayerFixture.h"

namespace {

struct Routes : PlayerFixture {
  void TestBody() override {}
};

void GuideLines(benchmark::State& state) {
  Routes city;
  city.SetUp();
  GameplayManager::Instance()->SetEnabled(false);  // its flow would begin in the garage
  Scene::LoadNow("game_newroadnetwork", true);
  city.player->userData->playerTutorialLevel = 5;
  city.player->userData->currentZoneId = int(state.range(0));
  MissionDataManager::Instance()->missionData.assign(6, {});
  city.app.Step();
  RouteSurvey survey;
  for (auto _ : state) survey.Run(200, 200);
  for (const std::string& fault : survey.faults) fmt::print(stderr, "{}\n", fault);
  state.counters["none"] = survey.none;
  state.counters["off_road"] = survey.offRoad;
  state.counters["against_lane"] = survey.againstLane;
  state.counters["closed_land"] = survey.closedLand;
  state.counters["worst_ms"] = survey.worst;
  state.counters["mean_ms"] = survey.total / survey.routes;
}
BENCHMARK(GuideLines)->Arg(5)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
