// Guide lines all over the city: 200 starts by 200 goals, on every stage of the open land. What is wrong with any of
// them is printed, and so is the slowest one, in processor time.
#include <benchmark/benchmark.h>

#include "game/gameplay/GameplayManager.h"
#include "game/missions/MissionDataManager.h"
#include "game/save/LocalBackend.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"
#include "tests/game/city/RouteSurvey.h"

namespace {

void GuideLines(benchmark::State& state) {
  TestApp app;
  SceneObject* object = new SceneObject("__app");
  object->Add<SaveFileManager>();
  PlayerInfo* player = object->Add<PlayerInfo>();
  SaveFileManager::UseBackend(std::make_unique<StandardModules::SaveSystem::Backends::LocalBackend>());
  SaveFileManager::AddOnDataLoaded([] { SaveFileManager::SetIsMigrationRequired(false); });
  for (int i = 0; i < 5; ++i) app.Step();
  GameplayManager::Instance()->SetEnabled(false);  // its flow would begin in the garage
  Scene::LoadNow("game_newroadnetwork", true);
  player->userData->playerTutorialLevel = 5;
  player->userData->currentZoneId = int(state.range(0));
  MissionDataManager::Instance()->missionData.assign(6, {});
  app.Step();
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

BENCHMARK_MAIN();
