// Every mission of the game can be started: the car is on a street, and there is a route to its goal.
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/missions/Mission.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/TargetGenerator.h"
#include "tests/game/driving/gameplay/RaceFixture.h"
#include "tests/game/driving/missions/Catalogue.h"

namespace {

constexpr int zones = MissionDataManager::MaxZoneCount;

// The parameter is a zone. −1 stands for the events, which are played with all zones open.
struct AllMissions : RaceFixture, testing::WithParamInterface<int> {
  // Starts a mission. Returns what is wrong, or an empty text.
  std::string StartAndCheck(const SharedMission& mission) {
    game->currentMissionData = mission;
    game->ChangeState(GameState::GAME_BEGIN);
    for (int i = 0; i < 400 && game->gameState != GameState::IN_PLAYING; ++i) app.Step(0.05f);
    if (game->gameState != GameState::IN_PLAYING) return "doesn't start";
    const float lent = mission->Condition(ConditionType::PlayerCarId, float(player->CurrentCarId()));
    if (Player()->carId != int(lent)) return "the player doesn't get the borrowed car";
    if (CarManager::Instance()->npcCars.size() != mission->npcCarIds.size()) return "not all rivals are there";
    const vec3 car = Player()->transform->WorldPosition();
    const Hit below = Physics::Ray(car + vec3(0, 3, 0), {0, -1, 0}, 8, Layers::Mask({"Default"}));
    if (!below || below.collider->object->tag != "Road") return "the car isn't on a street";
    if (mission->mType == MissionType::FreeRoam) return "";

    std::vector<vec3> goals;
    if (const RacingTrack* course = game->CurrentTrack()) {
      if (!course->goalPoint) return "its course has no finish line";
      goals.push_back(course->goalPoint->WorldPosition());
    }
    if (goals.empty())
      for (const auto& ride : game->missions) goals.push_back(ride->GetTargetPoint());
    if (goals.empty())
      return fmt::format("no destination; its course is {}", mission->Condition(ConditionType::TrackId, -1));
    // The car jumps there
    if (mission->mType == MissionType::DistanceJump || mission->mType == MissionType::FloorJump) return "";
    std::vector<vec3> way;
    const uint32_t open = uint32_t(NavMeshController::Instance()->GetAreaMask(-1));
    for (const vec3& goal : goals)
      if (Navigation::Route(car, goal, way, open) != RouteStatus::Complete) return "no route leads to the destination";
    return "";
  }
};

TEST_P(AllMissions, CanBePlayed) {
  game = GameplayManager::Instance();
  TargetGenerator& targets = *TargetGenerator::Instance();
  targets.pickupPrefabs = {Template::Load("passengers/luggage")};
  targets.dropoffPrefabs = {Template::Load("passengers/dropoff")};
  app.Run(1);  // the game starts in the garage, with another car
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::LevelLoaded);  // leaves the garage
  ASSERT_EQ(FillCatalogue().GetTotalZoneCount(), zones) << "`zones` has to be the number of zones";
  player->userData->currentZoneId = GetParam() < 0 ? zones - 1 : GetParam();
  const std::vector<SharedMission> missions = MissionsOf(GetParam());
  EXPECT_FALSE(missions.empty());
  for (const SharedMission& mission : missions) {
    EXPECT_EQ(StartAndCheck(mission), "")
        << NameOf(mission->markerType) << " " << mission->MissionNumber << ", " << mission->titleText;
    game->ChangeState(GameState::GAME_END, GameStateData::ToMap());
    app.Step();
  }
}

INSTANTIATE_TEST_SUITE_P(Zones, AllMissions, testing::Range(-1, zones));

}  // namespace
