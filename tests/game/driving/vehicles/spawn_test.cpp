// Where cars appear, and with which numbers.
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct Spawning : PlayerFixture {
  CarManager* cars = CarManager::Instance();
  void AddPoint(const char* tag, vec3 position) {
    SceneObject* object = new SceneObject("Point");
    object->tag = tag;
    object->transform->SetPosition(position);
    object->Add<StartPoint>();
    cars->PrepareSpawnPoints();
  }
  void Play(int number, bool multiplayer = false) {
    auto mission = std::make_shared<MissionData>();
    mission->MissionNumber = number;
    mission->IsMultiplayer = multiplayer;
    GameplayManager::Instance()->currentMissionData = mission;
  }
  vec3 PlaceOf(VKX_CarControllerV3* car) { return car->transform->WorldPosition(); }
};

}  // namespace

TEST_F(Spawning, TutorialMissionsStartAtTheirOwnPoints) {
  AddPoint("startPoint", {100, 1, 0});
  AddPoint("TutorialTwoSpawnPoint", {200, 1, 0});
  AddPoint("TutorialNineSpawnPoint", {300, 1, 0});
  const struct {
    int mission, tutorial;
    float x;
  } cases[] = {{2, FirstSteps::FirstDrive, 200}, {7, FirstSteps::FirstDrive, 300}, {7, FirstSteps::Done, 100}};
  for (const auto& c : cases) {
    player->userData->playerTutorialLevel = c.tutorial;
    Play(c.mission);
    EXPECT_EQ(PlaceOf(cars->SpawnCar(0)), vec3(c.x, 1, 0)) << "mission " << c.mission;
  }
}

TEST_F(Spawning, OnlinePlayersStartApart) {
  SceneObject* city = new SceneObject("City");
  city->SetActive(false);
  city->Add<NavMesh>()->file = "city";
  city->SetActive(true);
  const vec3 onRoad(80, 85.2f, 0);  // a lane of the city
  AddPoint("startPoint", onRoad);
  Play(1, true);
  std::set<std::pair<int, int>> places;
  for (int i = 0; i < 40; ++i) {
    const vec3 position = cars->DetermineValidStartPoint()->position, off = position - onRoad;
    EXPECT_TRUE(off.x == 0 && off.y == 0 && off.z <= 0 && off.z >= -18) << "the position is beside the lane";
    EXPECT_TRUE(Navigation::Nearest(position, 0.2f)) << "a wheel is on the kerb";
    places.emplace(int(std::lround(off.x)), int(std::lround(off.z)));
  }
  EXPECT_EQ(places.size(), 4u);
}

TEST_F(Spawning, AStartPointIsFreeOnceItsCarIsGone) {
  AddPoint("startPoint", {0, 1, 0});
  StartPoint* point = cars->startPoints[0].Get();
  point->object->SetActive(false);
  BoxCollider* zone = point->object->Add<BoxCollider>();
  zone->isTrigger = true;
  zone->size = {4, 4, 6};
  point->object->SetActive(true);
  const VKX_CarControllerV3* car = cars->ReplaceCar(0, {0, 1, 0}, quat(1, 0, 0, 0));
  app.Run(0.5f);
  EXPECT_FALSE(point->CanUse());
  Destroy(car->object);
  app.Run(0.1f);
  EXPECT_TRUE(point->CanUse());
}

TEST_F(Spawning, PartLevelsChangeTheMatchingStats) {
  AddPoint("startPoint", {0, 1, 0});
  player->UnlockCar(1, ResourceType::Coin, false);
  player->userData->ownedCars.Change([](std::vector<CarSaveData>& owned) {
    for (const auto& [part, level] : {std::pair("Engine", 3), {"Turbo", 4}, {"Body", 2}, {"Brakes", 5}, {"Wheels", 4}})
      owned[0].carPartLevel[part] = level;
  });
  const std::vector<CarStat>& stats = CarDataManager::Instance()->GetCarData(1)->StatInfo;
  const VKX_CarControllerV3* car = cars->SpawnCar(1);
  EXPECT_EQ(car->engineTorque, stats[3].EngineTorque * stats[3].Pull);
  EXPECT_EQ(car->maxspeed, stats[2].MaxSpeed);
  EXPECT_EQ(car->brakeTorque, stats[5].BrakeTorque * stats[5].Hold);
  Play(1);  // without AllowUpgrades, no upgrades count
  EXPECT_EQ(cars->SpawnCar(1)->maxspeed, stats[0].MaxSpeed);
}

TEST_F(Spawning, CarsSpawnWithTheirSelectedSkin) {
  AddPoint("startPoint", {0, 1, 0});
  player->GrantFreeCar({0});
  Skins::SkinDb& skins = *Skins::SkinDb::Instance();
  for (const char* paint : {"pipkin-gilt", "pipkin-tide"}) {
    skins.SetSelectedSkinForCar(0, paint);
    const VKX_CarControllerV3* car = cars->SpawnCar(0);
    app.Run(0.2f);
    EXPECT_EQ(car->object->GetInChildren<CarSkinMaterialSwapper>()->paint, skins.GetSelectedSkinByCarID(0)->material)
        << paint;
  }
  for (const int rival : {100, 110, 111}) {
    const VKX_CarControllerV3* car = cars->SpawnCar(rival, {.isRival = true});
    EXPECT_EQ(car->object->GetInChildren<CarSkinMaterialSwapper>()->paint,
              CarPaint::Load(CarDataManager::Instance()->GetCarData(rival)->SkinMaterialPath))
        << rival;
  }
}

TEST_F(Spawning, ARewindReturnsToTheOldestRecordedPosition) {
  AddPoint("startPoint", {40, 1, 0});
  cars->trackRewind = true;
  VKX_CarControllerV3* car = cars->SpawnCar(0);
  app.Run(0.5f);
  const vec3 first = PlaceOf(car);
  app.Run(1);
  car->ResetCar({90, 1, 0}, quat(1, 0, 0, 0));
  cars->SetCarToRewindPoint();
  app.Run(3.2f);
  EXPECT_LT(glm::distance(PlaceOf(car), first), 1);
  EXPECT_FALSE(car->rigid->Kinematic());
  for (const Collider* part : car->object->AllInChildren<Collider>())
    EXPECT_TRUE(part->Enabled()) << part->object->name;

  cars->StopCar(true);  // discards the recorded path
  const float last = PlaceOf(car).x;
  cars->SetCarToRewindPoint();
  app.Run(0.5f);
  EXPECT_NEAR(PlaceOf(car).x, last, 0.1f);

  car = cars->ReplaceCar(0, {300, 1, 0}, quat(1, 0, 0, 0));
  app.Run(0.5f);
  cars->SetCarToRewindPoint();
  app.Run(3.2f);
  EXPECT_NEAR(PlaceOf(car).x, 300, 1) << "a rewind must not lead back into the previous race";
}
