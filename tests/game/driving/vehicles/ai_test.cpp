#include <gtest/gtest.h>

#include "game/driving/gameplay/CarManager.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "tests/engine/physics/PlaceBox.h"

namespace {

struct Rivals : testing::Test {
  TestApp app;

  static VKX_AIWaypointsContainer* Course(std::initializer_list<float> along) {
    SceneObject* course = new SceneObject("Waypoints");
    for (const float z : along) {
      SceneObject* waypoint = new SceneObject("Waypoint", course);
      waypoint->tag = "Waypoint";
      waypoint->transform->SetPosition({0, 0, z});
    }
    VKX_AIWaypointsContainer* container = course->Add<VKX_AIWaypointsContainer>();
    container->GetWaypoints();
    return container;
  }
  static VKX_CarControllerV3* Car(vec3 position) {
    CarManager* cars = CarManager::Instance();
    cars->trackRewind = false;
    return cars->ReplaceCar(112, position, quat(1, 0, 0, 0), {.isRival = true});
  }
};

TEST_F(Rivals, DistinguishWallsFromDrivableObjects) {
  const vec3 facing(0, 0, -1);
  const struct {
    const char* name;
    vec3 size;
    vec3 normal;
    bool wall;
  } cases[] = {{"Building_1", {10, 2, 10}, facing, true}, {"Kerb_1", {1, 0.5f, 1}, facing, false},
               {"Stage_1", {10, 1, 10}, facing, false},   {"Building_2", {10, 2, 10}, {0, 0.5f, 0.8f}, false},
               {"bigRAMP", {10, 2, 10}, facing, false},   {"townfloor_3", {10, 2, 10}, facing, false}};
  for (const auto& c : cases)
    EXPECT_EQ(RoadProbes::IsRealWallCollider(PlaceBox(c.name, vec3(0), c.size), c.normal), c.wall) << c.name;
  EXPECT_FALSE(RoadProbes::IsRealWallCollider(PlaceBox("Building_4", vec3(0), vec3(5), true), facing));
  EXPECT_FALSE(RoadProbes::IsRealWallCollider(nullptr, facing));
  const Collider* parked = Car({0, 0.5f, 0})->object->GetInChildren<BoxCollider>();
  EXPECT_FALSE(RoadProbes::IsRealWallCollider(parked, facing));
}

TEST_F(Rivals, ReleaseTheThrottleWhenTheyAreStopped) {
  VKX_CarControllerV3* car = Car({0, 0.5f, 0});
  VKX_AICarController* driver = car->object->Add<VKX_AICarController>();
  app.Step();
  car->canControl = true;
  driver->gasInput = 1;
  driver->StopCar();
  app.Run(0.1f);
  EXPECT_EQ(car->gasInput, 0) << "burning nitro would show flames behind a car that stands still";
}

TEST_F(Rivals, DriveThroughTheFinishOfASprintAndRoundACircuit) {
  VKX_AICarController* driver = (new SceneObject)->Add<VKX_AICarController>();
  driver->waypointsContainer = Course({0, 1.2f, 40, 80});
  SceneObject* finish = new SceneObject("GoalPoint");
  driver->finishGoalTransform = finish;
  const auto path = [&](bool loop, float goal) {
    finish->transform->SetPosition({0, 0, goal});
    driver->isCircuitLoop = loop;
    driver->RebuildRacePath(true);
    std::vector<float> along;
    for (const vec3& point : driver->RacePath()) along.push_back(point.z);
    return along;
  };
  // The second waypoint is too close to the first one to count. A sprint goes on for 55 m beyond the finish.
  EXPECT_EQ(path(false, 120), (std::vector<float>{0, 40, 80, 120, 175}));
  EXPECT_EQ(path(false, 70), (std::vector<float>{0, 40, 70, 125})) << "the finish replaces a point beyond it";
  EXPECT_EQ(path(true, 120), (std::vector<float>{0, 40, 80}));
}

TEST_F(Rivals, ObeyBrakeAndBoostZones) {
  for (float z = 0; z < 500; z += 90) PlaceBox("Road_1", {0, -0.5f, z}, {90, 1, 90});
  const auto zone = [](float z) { return PlaceBox("Zone", {0, 1, z}, {20, 4, 60}, true)->object; };
  zone(120)->Add<VKX_AIBrakeZone>()->targetSpeed = 40;
  zone(300)->Add<VKX_AIBoostZone>();
  VKX_CarControllerV3* car = Car({0, 0.42f, 0});
  car->useNOS = true;
  VKX_AICarController* driver = car->object->Add<VKX_AICarController>();
  driver->waypointsContainer = Course({40, 80, 120, 160, 200, 240, 280, 320, 360, 400});
  app.Run(1);
  driver->StartFollowingWayPoints();
  float slow = 0, boost = 0, before = 0;
  while (car->transform->WorldPosition().z < 330) {
    app.Step();
    const float z = car->transform->WorldPosition().z;
    if (z < 60) before = car->speed;
    if (z > 135 && z < 150) slow = car->speed;
    if (z > 270) boost = std::max(boost, car->boostInput);
  }
  EXPECT_GT(before, 45);
  EXPECT_LT(slow, 45);
  EXPECT_GT(boost, 1.1f);
}

TEST_F(Rivals, ReverseAwayFromAWallAndDriveOn) {
  PlaceBox("Road_1", {0, -0.5f, 40}, {200, 1, 300});
  PlaceBox("Building_1", {0, 2, 6}, {5, 4, 1});
  VKX_CarControllerV3* car = Car({0, 0.42f, 2.6f});
  app.Run(1);
  VKX_AICarController* driver = car->object->Add<VKX_AICarController>();
  driver->waypointsContainer = Course({40, 80, 120});
  driver->StartFollowingWayPoints();
  bool backed = false;
  for (int i = 0; i < 1500 && driver->totalWaypointPassed < 2; ++i) {
    app.Step();
    backed |= car->direction == -1;
  }
  EXPECT_TRUE(backed);
  EXPECT_GE(driver->totalWaypointPassed, 2);
}

}  // namespace
