// Measures the guide lines, which show the player the way on the road, and the map. Lays guide lines all over the city,
// from 200 starts to 200 destinations each, and prints all errors in them and the slowest time (CPU time). Then
// measures the map frame by frame during a race.
#include <benchmark/benchmark.h>

#include "engine/interface/Canvas.h"
#include "game/driving/missions/RacingMission.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "tests/game/driving/city/RouteSurvey.h"
#include "tests/game/driving/player/NewPlayer.h"
#include "tests/game/driving/vehicles/BareRace.h"

REGISTER(BareRace)

namespace {

// A player who has unlocked all zones up to this one.
struct Player : NewPlayer {
  explicit Player(int zone) {
    StartUp();
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    player->userData->playerTutorialLevel = FirstSteps::Done;
    player->userData->currentZoneId = zone;
    // A zone is only open if it is in this list. Its missions aren't needed here, so empty entries are enough.
    MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
  }
};

void GuideLines(benchmark::State& state) {
  Player player(int(state.range(0)));
  Scene::LoadNow("game_newroadnetwork", true);
  player.app.Step();
  RouteSurvey survey;
  for (auto _ : state) survey.Run(200, 200);
  for (const std::string& error : survey.errors) fmt::print(stderr, "{}\n", error);
  state.counters["none"] = survey.none;
  state.counters["off_road"] = survey.offRoad;
  state.counters["against_lane"] = survey.againstLane;
  state.counters["closed_land"] = survey.closedLand;
  state.counters["worst_ms"] = survey.worst;
  state.counters["mean_ms"] = survey.total / survey.routes;
}
BENCHMARK(GuideLines)->Arg(MissionDataManager::MaxZoneCount - 1)->Iterations(1)->Unit(benchmark::kSecond);

void MapInARace(benchmark::State& state) {
  Player player(0);
  BareRace* race = BareRace::Create();
  race->track = 10;
  while (!race->started) player.app.Step(0.1f);
  GameplayManager& game = *GameplayManager::Instance();
  game.currentCar = race->racers.back().car;
  game.currentMission = std::make_shared<RacingMission>(race->raceTrack.Get());
  game.missions = {game.currentMission};
  MapController* map = Canvas::Show(Template::Load("ui/city_map"))->GetInChildren<MapController>();
  WayPointTracker* tracker = game.currentCar->Get<WayPointTracker>();
  tracker->Init(nullptr, race->raceTrack->wayPointsContainer.Get());
  player.app.Step();
  map->OnPrepareRacing(false, tracker);
  std::vector<Ref<VKX_AICarController>> rivals;
  for (const BareRace::Racer& racer : race->racers)
    if (racer.driver) rivals.push_back(racer.driver);
  map->InitAIOpponentMarkers(rivals);
  map->SetEnabled(false);  // otherwise the app would update it, too; it is updated and measured below
  double worst = 0;
  for (auto _ : state) {
    player.app.Step(1 / 60.f);
    const std::clock_t begun = std::clock();
    map->OnLateUpdate();
    const double seconds = double(std::clock() - begun) / CLOCKS_PER_SEC;
    state.SetIterationTime(seconds);
    worst = std::max(worst, seconds * 1000);
  }
  state.counters["worst_ms"] = worst;
}
BENCHMARK(MapInARace)->Iterations(1800)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
