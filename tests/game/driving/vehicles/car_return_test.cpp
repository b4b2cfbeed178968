#include <gtest/gtest.h>

#include "engine/scene/Layers.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "tests/game/driving/vehicles/Course.h"

namespace {

struct Respawn : testing::Test {
  TestApp app;
  VKX_CarControllerV3* car = nullptr;

  Respawn() {
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    Scene::LoadNow("game_newroadnetwork");
    FindByName("Zones")->Child("GreatWall")->SetActive(false);
    CarManager::Instance()->trackRewind = false;
    car = CarManager::Instance()->ReplaceCar(0, {85, 86, 100}, quat(1, 0, 0, 0));
    app.Run(0.5f);
  }
  vec3 Place() const { return car->transform->WorldPosition(); }
  // Puts the car on its roof, gives it time to respawn by itself, and then lets the player ask for another respawn.
  void Throw(vec3 position, float yaw) {
    car->transform->SetWorldPose(position, FromEuler({0, yaw, 180}));
    car->gasInput = 0;
    car->rigid->SetVelocity(vec3(0));
    app.Run(9);  // within three seconds of the first respawn, the request would be ignored
    EXPECT_GT(car->transform->Up().y, -0.1f) << "the car must not stay on its roof";
    car->ForceResetUserCar();
    app.Run(3);
  }
  std::string GroundBelow() const {
    const Hit hit = Physics::Ray(Place(), {0, -1, 0}, 5, ~Layers::Mask({"Car"}));
    return hit ? hit.collider->object->tag : "";
  }
};

}  // namespace

// THROWS=500 runs 500 throws.
TEST_F(Respawn, ACarCanDriveOnFromAnywhere) {
  const TrackData& course = *TrackData::ByNumber(11);
  Random::Seed(3);
  const char* throws = std::getenv("THROWS");
  for (int i = 0; i < (throws ? std::atoi(throws) : 24); ++i) {
    const vec3& waypoint = course.waypoints[size_t(i) % course.waypoints.size()];
    const vec3 aside = FromEuler({0, Random::Range(0.f, 360.f), 0}) * vec3(0, 0, Random::Range(0.f, 40.f));
    Throw(waypoint + aside + vec3(0, 1.5f, 0), Random::Range(0.f, 360.f));
    EXPECT_GT(car->transform->Up().y, 0.98f) << i;
    EXPECT_EQ(GroundBelow(), "Road") << i << " at " << Place().x << ' ' << Place().z;
    const vec3 before = Place();
    car->gasInput = 1;
    app.Run(1.5f);
    EXPECT_GT(glm::distance(Place(), before), 4) << i << " at " << before.x << ' ' << before.z;
  }
}

TEST_F(Respawn, ACarOnAFreeHillRoadStaysThere) {
  constexpr float hill = 87;  // metres; the streets of the plain are lower
  for (const int course : {40, 43, 50}) {
    const auto& way = TrackData::ByNumber(course)->waypoints;
    for (size_t i = 0; i + 1 < way.size(); ++i) {
      if (way[i].y < hill) continue;
      car->transform->SetWorldPose(way[i] + vec3(0, 0.5f, 0), LookRotation(way[i + 1] - way[i]));
      car->rigid->Halt();
      app.Run(4);
      const vec3 before = Place();
      car->ForceResetUserCar();
      app.Run(1);
      EXPECT_LT(glm::distance(Place(), before), 10) << course << " at " << before.x << ' ' << before.z;
    }
  }
}

TEST_F(Respawn, ACarOnACourseFacesTheNextWaypoint) {
  SceneObject* course = new SceneObject("Course");
  VKX_AIWaypointsContainer* container = course->Add<VKX_AIWaypointsContainer>();
  for (const vec3& point : TrackData::ByNumber(11)->waypoints) {
    SceneObject* waypoint = new SceneObject("Waypoint", course);
    waypoint->transform->SetWorldPosition(point);
    container->waypoints.push_back(waypoint);
  }
  WayPointTracker* tracker = car->Get<WayPointTracker>();
  tracker->Init(nullptr, container);
  for (const int next : {4, 12, 20}) {
    tracker->SetCurrentWaypoint(next);
    const vec3 from = tracker->GetPreviousWaypoint(), way = glm::normalize(tracker->GetCurrentWaypoint() - from);
    Throw(from + vec3(way.z, 1.5f, -way.x) * 14.f, 0);
    EXPECT_EQ(GroundBelow(), "Road") << next;
    EXPECT_GT(glm::dot(car->transform->Forward(), glm::normalize(tracker->GetCurrentWaypoint() - Place())), 0.95f)
        << next;
  }
}

TEST_F(Respawn, NeverCrossesTheWallOfAClosedArea) {
  FindByName("Zones")->Child("GreatWall")->SetActive(true);
  constexpr float wall = -388;  // x
  for (const float z : {30.f, 140.f, 360.f}) {
    Throw({wall + 1.5f, 86, z + 3}, 0);
    EXPECT_TRUE(Physics::Ray({wall + 2, 86, z}, {-1, 0, 0}, 4, Layers::Mask({"TrafficPassableWall"})))
        << "the wall is no longer at this position";
    EXPECT_EQ(GroundBelow(), "Road") << z;
    EXPECT_GT(Place().x, wall) << z;
  }
}

TEST_F(Respawn, NeverCrossesTheBarriersOfACourse) {
  const auto& way = TrackData::ByNumber(11)->waypoints;
  for (const auto& [next, layer] :
       {std::pair{4u, "TrafficPassableWall"}, {12u, "TrafficPassableWall"}, {20u, "ClosedRoad"}}) {
    const vec3 ahead = RoadProbes::FlatDirection(way[next] - way[next - 1], {0, 0, 1});
    const vec3 position = way[next - 1] + vec3(0, 0.5f, 0), boards = position + ahead * 3.f;
    BoxCollider* wall = PlaceBox("Barrier", boards, {40, 1.2f, 0.4f});
    wall->object->transform->SetWorldRotation(LookRotation(ahead));
    wall->object->SetActive(false);
    wall->object->layer = Layers::Named(layer);
    wall->object->SetActive(true);
    car->transform->SetWorldPose(position, LookRotation(ahead));
    car->gasInput = 0;
    app.Run(4);
    car->ForceResetUserCar();
    app.Run(0.5f);
    EXPECT_LT(glm::dot(Place() - boards, ahead), 0) << next;
    wall->object->SetActive(false);
  }
}

TEST_F(Respawn, ACarThatFliesOutOfTheCityComesBack) {
  constexpr vec3 out(1, 0, 0);
  for (const float z : {300.f, 700.f}) {  // over a hedge, and over a railing into the harbour
    const vec3 edge(765, 85.6f, z);
    car->transform->SetWorldPose(edge, LookRotation(out));
    app.Run(1);
    car->transform->SetWorldPosition(edge + out * 9.f + vec3(0, 4, 0));
    car->rigid->SetVelocity(out * 60.f);
    app.Run(4);
    EXPECT_EQ(GroundBelow(), "Road") << Place().x << ' ' << Place().y << ' ' << Place().z;
    EXPECT_LT(glm::distance(Place(), edge), 40);
  }
}

TEST(LostCars, LandWhereTheyTookOffIfThereIsNoRoad) {
  Course course(0);
  course.car->transform->SetWorldPose({200, 0.42f, 0}, LookRotation({1, 0, 0}));
  course.app.Run(0.5f);
  course.car->rigid->SetVelocity({50, 8, 0});  // over the edge
  course.app.Run(7);
  EXPECT_NEAR(course.Place().y, 0.42f, 0.2f);
}

// The direction in which a crash has thrown the car doesn't count after a respawn.
TEST_F(Respawn, FacesTheRoadRightAfterACrash) {
  const auto& way = TrackData::ByNumber(11)->waypoints;
  const vec3 ahead = RoadProbes::FlatDirection(way[4] - way[3], {0, 0, 1});
  car->transform->SetWorldPose(way[3] + vec3(0, 0.5f, 0), LookRotation(ahead));
  app.Run(4);
  PlaceBox("Wall", way[3] + ahead * 12.f, {9, 5, 0.6f})->object->transform->SetWorldRotation(LookRotation(ahead));
  car->gasInput = 1;
  car->rigid->SetVelocity(ahead * 25.f);
  app.Run(0.6f);
  car->ForceResetUserCar();
  car->OnUpdate();  // as in the frame of a click
  const vec3 heading = car->transform->Forward();
  app.Run(0.5f);
  EXPECT_GT(glm::dot(car->transform->Forward(), heading), 0.95f);
}

// Only a car that a wall blocks is put back. A player on the handbrake is burning the tyres, another car may still move
// away, and where there is room, the car gets out by itself.
TEST(StuckCars, OnlyCarsBlockedByAWallRespawn) {
  const struct {
    const char* before;
    bool handbrake, moves, room, back, drives;
  } cases[] = {{"a wall in a corner", false, false, false, true, false},
               {"a wall with room beside it", false, false, true, false, true},
               {"a wall, on the handbrake", true, false, true, false, false},
               {"another car", false, true, true, false, false}};
  for (const auto& c : cases) {
    Course course(0);
    BoxCollider* block = PlaceBox("Block", {0, 1, 4}, {6, 2, 1});
    if (c.moves) block->object->Add<RigidBody>()->SetKinematic(true);
    for (const float side : {-2.5f, 2.5f})
      if (!c.room) PlaceBox("Side", {side, 1, 0}, {1, 2, 9});
    if (!c.room) PlaceBox("Behind", {0, 1, -4}, {6, 2, 1});
    course.car->gasInput = 1;
    course.car->handbrakeInput = c.handbrake;
    float highest = 0;
    for (int i = 0; i < 250; ++i) {
      course.app.Step();
      highest = std::max(highest, course.Place().y);
    }
    EXPECT_EQ(highest > 2, c.back) << c.before;
    if (!c.back) EXPECT_EQ(glm::length(course.Place()) > 8, c.drives) << c.before;
  }
}

TEST(StuckCars, RespawningAtTheStartGainsNothing) {
  const auto driven = [](bool asks) {
    Course course(0);
    for (BoxCollider* road : FindAll<BoxCollider>()) road->object->tag = "Road";
    course.car->SetCanControl(false);
    course.app.Run(3);
    course.car->SetCanControl(true);
    course.car->gasInput = 1;
    course.app.Run(0.1f);
    if (asks) course.car->ForceResetUserCar();
    course.app.Run(3);
    return course.Place().z;
  };
  EXPECT_LE(driven(true), driven(false));
}
