#include "engine/base/File.h"
#include "engine/draw/LineRenderer.h"
#include "engine/motion/Animator.h"
#include "engine/navigation/Navigation.h"
#include "engine/platform/Preferences.h"
#include "game/driving/city/lanes/LaneNetwork.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/gameplay/MissionDriver.h"
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/PickDropOBJController.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/TargetGenerator.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/vehicles/ParkedCars.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/gameplay/TaxiDriver.h"

namespace {

struct RidesTest : testing::Test, TaxiDriver {
  void SetUp() override { StartUp(); }

  // Puts the car into the ring at `position`, and gives the passenger a moment to notice it.
  void DriveTo(vec3 position) {
    Player()->transform->SetWorldPose(position + vec3(0, 0.5f, 0), {1, 0, 0, 0});
    app.Run(0.2f);
  }
};

TEST_F(RidesTest, AllPassengersAreDeliveredAndTheMissionPaysOnce) {
  auto* canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
  for (const auto& [type, passengers] : {std::pair(MissionType::PickUp, 2), {MissionType::Taxi, 3}}) {
    SCOPED_TRACE(NameOf(type));
    completed = 0;
    const int before = player->Coin();
    GameplayManager::Instance()->playerFinishPosition = 2;  // in an earlier race
    BeginRide(type, passengers);
    ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
    for (const vec3& corner : game->CurrentRide()->GetTargetCorners(Player()->transform->WorldPosition())) {
      const vec3 way = (corner - Player()->transform->WorldPosition()) * vec3(1, 0, 1);
      if (glm::length(way) < 0.5f || type != MissionType::PickUp) continue;
      const vec3 ahead = Player()->transform->Forward();
      EXPECT_GT(glm::dot(ahead, glm::normalize(way)), 0.9f) << "the player doesn't have to turn round at first";
      EXPECT_GT(LaneNetwork::OfCity().CompareDirection(Player()->transform->WorldPosition(), ahead).value_or(-1), 0.9f)
          << "the player has to start in the direction of traffic";
      break;
    }
    for (int i = 0; i < passengers; ++i) {
      ASSERT_GE(game->missions.size(), type == MissionType::Taxi ? 3u : 1u);
      const auto ride = std::dynamic_pointer_cast<PassengerMission>(game->CurrentRide());
      ASSERT_TRUE(ride);
      ride->DroppedOff();  // no passenger is on board yet
      EXPECT_EQ(game->numPassengersDelivered, i);
      const Ref<Passenger> person = ride->start->person;
      const auto entersState = [&](const Passenger& one, const char* wanted, float within) {
        const auto is = [&] { return one.object->GetInChildren<Animator>()->State() == wanted; };
        for (float t = 0; t < within && !is(); t += 0.1f) app.Step(0.1f);
        return is();
      };
      game->gameTime = 200;  // watching the passengers takes some of it
      for (const auto& waiting : game->missions)
        EXPECT_TRUE(entersState(*std::dynamic_pointer_cast<PassengerMission>(waiting)->start->person, "Waving", 40))
            << "waiting passengers wave now and then";
      const auto objectiveMentions = [this](const char* words) {
        return game->GetMissionObjective().find(words) != std::string::npos;
      };
      EXPECT_TRUE(objectiveMentions(type == MissionType::Taxi ? "Pickup Point" : "Pick up"));

      DriveTo(ride->GetTargetPoint());
      EXPECT_EQ(ride->missionState, PassengerMission::MissionState::STARTED);
      EXPECT_FALSE(Player()->canControl) << "the car waits until the passenger has got in";
      EXPECT_TRUE(ride->goal->object->Active());
      EXPECT_TRUE(entersState(*person, "Running", 0.5f));
      const vec3 toCar = (Player()->transform->WorldPosition() - person->transform->WorldPosition()) * vec3(1, 0, 1);
      EXPECT_GT(glm::dot(person->transform->Forward(), glm::normalize(toCar)), 0.9f);
      EXPECT_TRUE(objectiveMentions("Destination"));
      app.Run(4);
      EXPECT_TRUE(Player()->canControl);
      EXPECT_FALSE(person->object->Active()) << "the passenger is aboard";
      const bool ticked = type == MissionType::PickUp;
      if (i == 0) EXPECT_EQ(canvas->DrivingHUD()->pickUpToggle->Active(), ticked);

      DriveTo(ride->GetTargetPoint());
      EXPECT_EQ(game->numPassengersDelivered, i + 1);
      EXPECT_EQ(person->State(), PassengerState::TakingOff);
      EXPECT_TRUE(person->object->Active()) << "the passenger is seen getting out";
      EXPECT_LT(glm::distance(person->transform->WorldPosition(), Player()->transform->WorldPosition()), 3);
      EXPECT_EQ(Player()->canControl, i + 1 < passengers) << "the player can drive on to the next passenger";
      if (i + 1 == passengers) break;
      EXPECT_EQ(canvas->DrivingHUD()->dropToggle->Active(), ticked);
      EXPECT_EQ(canvas->countDownText->textElement->Words(), fmt::format("{}/{}", i + 1, passengers));
      game->RewindGame();  // after a crash right in front of the ring
      app.Run(6);
      EXPECT_FALSE(canvas->DrivingHUD()->dropToggle->ActiveSelf()) << "the next passenger is waiting";
    }
    app.Run(1);
    EXPECT_EQ(game->gameState, GameState::MISSION_SUCCESS);
    EXPECT_EQ(player->Coin() - before, 1000);
    EXPECT_EQ(completed, 1);
    EXPECT_TRUE(canvas->missionCompletePopUp->confetti->Active());
    game->ChangeState(GameState::GAME_END);
    app.Run(8, 0.1f);
    EXPECT_TRUE(FindAll<Passenger>().empty()) << "passengers disappear after their arrival";
  }
}

// The guide line leads to the nearest waiting passenger, then to their destination, then to the next passenger.
TEST_F(RidesTest, TheGuideLineStaysWithOnePassenger) {
  Preferences::SetInt("experiment-USEGUIDELINE-lastValue", 1);
  QvGameManager* start = (new SceneObject("Start"))->Add<QvGameManager>();
  start->SetEnabled(false);
  start->IsOfflineMode = true;
  const auto metres = [&](const class Mission& ride) {
    const vec3 from = Player()->transform->WorldPosition();
    return LengthOf(Player()->Get<WayPointTracker>()->GenerateDirectPathToGoal(from, ride.GetTargetPoint()));
  };
  for (const uint64_t tour : {1, 2, 3}) {
    Random::Seed(tour);
    BeginRide(MissionType::Taxi, 3);
    for (const auto& other : game->missions) EXPECT_GE(metres(*other), metres(*game->CurrentRide()) - 1) << tour;
  }
  const auto leadsAhead = [&] {
    const LineRenderer& line = *Player()->object->GetInChildren<LineRenderer>();
    return line.Enabled() && line.Points().size() > 1 &&
           glm::distance(line.Points().back(), game->CurrentRide()->GetTargetPoint()) < 1.5f;
  };
  const auto ahead = game->CurrentRide();
  EXPECT_TRUE(leadsAhead());
  for (const auto& other : game->missions) {
    Player()->transform->SetWorldPosition(other->GetTargetPoint());
    EXPECT_EQ(game->CurrentRide(), ahead);
  }
  for (int passenger = 0; passenger < 2; ++passenger) {
    EXPECT_TRUE(std::dynamic_pointer_cast<PassengerMission>(game->CurrentRide())->start->object->Active())
        << "the passenger is still there";
    DriveTo(game->CurrentRide()->GetTargetPoint());
    EXPECT_TRUE(leadsAhead()) << "no guide line to where passenger " << passenger << " wants to go";
    app.Run(4);
    DriveTo(game->CurrentRide()->GetTargetPoint());
    EXPECT_TRUE(leadsAhead()) << "no guide line to the passenger after number " << passenger;
    app.Run(1);
  }
}

TEST_F(RidesTest, ARewindKeepsThePassengerAndClearsTheRoad) {
  BeginRide(MissionType::Taxi, 3);
  app.Run(1);
  DriveTo(game->CurrentRide()->GetTargetPoint());
  app.Run(4);
  const auto aboard = game->CurrentRide();
  const vec3 before = Player()->transform->WorldPosition();
  Player()->transform->SetWorldPosition(before + vec3(0, 0, 40));
  TrafficSystem::Instance()->InstantiateTrafficVehicles();
  const TrafficSystemVehicle& other = *TrafficSystem::Instance()->m_spawnedVehicles.front();
  other.transform->SetWorldPosition(before);
  other.object->SetActive(true);
  game->RewindGame();
  app.Run(4);
  ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
  EXPECT_LT(glm::distance(Player()->transform->WorldPosition(), before), 2)
      << "a rewind puts the car back to its earlier position";
  EXPECT_FALSE(other.object->Active()) << "traffic at that position is removed";
  for (const auto& mission : game->missions) {
    const auto ride = std::dynamic_pointer_cast<PassengerMission>(mission);
    EXPECT_TRUE(ride == aboard || !ride->start->object->Active());
  }
  game->ChangeState(GameState::GAME_END);
  app.Run(0.5f);
  BeginRide(MissionType::PickUp, 1);
  EXPECT_EQ(FindAll<Pickup>().size(), 1u) << "passengers of an abandoned tour are removed";
}

TEST_F(RidesTest, RidesUseOnlyOpenStreets) {
  BeginRide(MissionType::PickUp, 1);
  const NavMeshController& streets = *NavMeshController::Instance();
  for (int i = 0; i < 40; ++i) {
    const auto ride = PickDropOBJController::Instance()->GetNewMission(int(MissionType::PickUp), i % 4);
    ASSERT_TRUE(ride);
    std::vector<vec3> way;
    const uint32_t open = uint32_t(streets.GetAreaMask(-1));
    const vec3 from = ride->start->transform->WorldPosition(), to = ride->goal->transform->WorldPosition();
    EXPECT_EQ(Navigation::Route(Player()->transform->WorldPosition(), from, way, open), RouteStatus::Complete);
    EXPECT_EQ(Navigation::Route(from, to, way, open), RouteStatus::Complete);
    EXPECT_GT(glm::distance(from, to), 200);
    EXPECT_NEAR(ride->reward, streets.calculateDistance(from, to) * 0.2f, 5);
    const Passenger& person = *ride->start->person;
    EXPECT_FALSE(WayPointTracker::IsOnRoad(person.transform->WorldPosition()))
        << "the passenger has to wait on the pavement";
    for (const ParkedCar& car : Find<ParkedCars>()->cars)
      EXPECT_GT(std::min(glm::distance(car.position, from), glm::distance(car.position, to)), 7)
          << "a parked car blocks a ring";
    EXPECT_EQ(std::ranges::count_if(person.passengerMeshes, &SceneObject::ActiveSelf, &Ref<SceneObject>::Get), 1);
    ride->CleanUp();
  }
}

TEST_F(RidesTest, RidesAreNotLongerAtTheEdgeOfTheCity) {
  OpenUntil(1);
  BeginRide(MissionType::PickUp, 1);
  const vec3 edge(-54, 85, 758);
  for (int i = 0; i < 40; ++i) {
    const Dropoff* goal = TargetGenerator::Instance()->GenerateRandomDropOffIndicator(edge, 500, 700, 3);
    EXPECT_LT(NavMeshController::Instance()->calculateDistance(edge, goal->transform->WorldPosition()), 1000);
  }
}

TEST_F(RidesTest, AreasOpenWithTheZones) {
  const auto mask = [](std::initializer_list<const char*> names) {
    uint32_t all = 0;
    for (const char* name : names) all |= Navigation::Area(name);
    return int(all);
  };
  uint32_t city = 0;  // all areas
  const Json zones = ParseJson(ReadFileOrThrow("content/city/zones.json"), "zones.json");
  for (const Json& land : zones["lands"]) city |= Navigation::Area(land["area"].get<std::string>());
  const NavMeshController& streets = *NavMeshController::Instance();
  const struct {
    int zone, maxAreaIndex, lands;
  } cases[] = {{0, 3, mask({"Tier0", "Tier1"})},
               {1, -1, mask({"Tier0", "Tier1", "Tier2"})},
               {2, 1, mask({"Tier0", "Tier1", "Tier2"})},
               {3, -1, mask({"Tier0", "Tier1", "Tier2", "Tier4"})},
               {5, 3, mask({"Tier0", "Tier1", "Tier2"})},
               {5, -1, int(city)},
               {5, 0, 0}};
  MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
  app.Step();
  for (const auto& c : cases) {
    player->userData->currentZoneId = c.zone;
    EXPECT_EQ(streets.GetAreaMask(c.maxAreaIndex), c.lands) << c.zone << " " << c.maxAreaIndex;
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::PlayerDataChanged);
    EXPECT_EQ(FindByName("Zones")->Child("GreatWall")->ActiveSelf(), c.zone < 3) << c.zone;
  }
}

TEST_F(RidesTest, RoutesTurnRoundBeforeAClosedArea) {
  constexpr float startX = 460, junctionX = 430;  // x coordinates on a street whose far end is closed
  OpenUntil(1);
  BeginRide(MissionType::PickUp, 1);
  Player()->ResetCar({startX, 85.8f, 467.75f}, LookRotation({1, 0, 0}));
  app.Run(1);
  Player()->SetCanControl(true);
  const auto x = [this] { return Player()->transform->WorldPosition().x; };
  MissionDriver driver(0.85f);
  for (const double began = Time::now; x() > junctionX && Time::now - began < 40 && driver.FindRoute();)
    DriveOn(driver);
  EXPECT_LE(x(), junctionX);
}

TEST(Errands, CountDownInRealSeconds) {
  TestApp app;
  const struct {
    float limit, seconds;
    std::vector<float> left;
    bool over;
  } cases[] = {{3, 5.5f, {2, 1, 0}, true}, {0, 2.5f, {-1, -2}, false}, {30, 1.5f, {29}, false}};
  Time::scale = 0;  // a pause does not stop them
  for (const auto& c : cases) {
    std::vector<float> left;
    GameObjectives::TimeErrand timer(c.limit,
                                     [&](GameObjectives::PickupDropoff*, float seconds) { left.push_back(seconds); });
    app.Run(c.seconds);
    EXPECT_EQ(left, c.left) << c.limit;
    EXPECT_EQ(timer.timeOut(), c.over) << c.limit;
  }
}

TEST_F(RidesTest, ErrandsReplaceEachOtherAndTimeOut) {
  BeginRide(MissionType::PickUp, 1);
  PickDropOBJController& errands = *PickDropOBJController::Instance();
  errands.CancelCurrentMission();
  EXPECT_FALSE(errands.IsMissionFailed());
  errands.StartNewMission();
  errands.NextLongPickup();
  ASSERT_EQ(errands.GetPickDropObjs().size(), 1u);
  const std::shared_ptr<PickDropOBJController::Errand> errand = errands.currentMission;
  EXPECT_EQ(errands.missionTime, int(errand->getTimeLimit()));
  EXPECT_GE(errand->getGameObjective().getBounty(), 50);
  EXPECT_EQ(errands.GetCurrentTargetPoint(), errand->getTargetPoint());

  Time::scale = 0;
  app.Run(5.5f, 0.1f);
  EXPECT_EQ(errands.missionTime, int(std::floor(errand->getTimeLimit() - 5)));
  errands.ResetTimer();
  EXPECT_EQ(errands.missionTime, int(errand->getTimeLimit()));
  app.Run(errand->getTimeLimit() + 2, 0.1f);
  EXPECT_TRUE(errands.IsMissionFailed());
  errands.CancelCurrentMission();
  EXPECT_TRUE(errands.GetPickDropObjs().empty());
}

}  // namespace
