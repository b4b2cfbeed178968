// Traffic on the streets of the built city.
#include <gtest/gtest.h>

#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/city/traffic/TrafficSystemIntersection.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "tests/game/driving/city/FillStreets.h"

namespace {

struct Traffic : testing::Test {
  TestApp app;
  VKX_CarControllerV3* player = nullptr;

  Traffic() {
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    Scene::LoadNow("game_newroadnetwork");
    for (int i = 0; i < 5; ++i) app.Step();
  }
  void Begin(float density, vec3 position = {60, 86, 140}) {
    player =
        CopyAt(Template::Load("Playable Cars/Bellwick"), position, FromEuler({0, 90, 0}))->Get<VKX_CarControllerV3>();
    player->Get<RigidBody>()->SetKinematic(true);
    FillStreets(*player, density);
  }
  static std::vector<TrafficSystemVehicle*> Driving() { return FindAll<TrafficSystemVehicle>(); }
};

// Returns by how many metres two cars overlap, seen from above. If it is 0 or less, they are apart.
float Overlap(const TrafficSystemVehicle& a, const TrafficSystemVehicle& b) {
  constexpr float halfWidth = 0.9f, farApart = 7;  // metres
  const vec3 way = b.transform->WorldPosition() - a.transform->WorldPosition();
  if (glm::length(way) > farApart) return -1;
  float least = INFINITY;
  for (const auto* car : {&a, &b})
    for (const vec3 axis : {car->transform->Forward(), car->transform->Right()}) {
      const auto reach = [&](const TrafficSystemVehicle& c) {
        return std::abs(glm::dot(c.transform->Forward(), axis)) * c.halfLength +
               std::abs(glm::dot(c.transform->Right(), axis)) * halfWidth;
      };
      least = std::min(least, reach(a) + reach(b) - std::abs(glm::dot(way, axis)));
    }
  return least;
}

// Checks whether cars run red lights, whether the right lamps are lit, and whether pedestrians may walk into traffic.
class RedLights {
 public:
  void Watch(const std::vector<TrafficSystemVehicle*>& cars, float step) {
    constexpr float onJunction = -8;  // metres to the stop position; 8 metres beyond it, a car is on the junction
    constexpr float redGrace = 1.5f;  // seconds of red after which no car may enter
    for (const TrafficSystemIntersection* junction : FindAll<TrafficSystemIntersection>()) {
      const bool drive = std::ranges::any_of(junction->m_lights, [](const auto& light) {
        return light->m_status == TrafficSystemTrafficLight::Status::GREEN;
      });
      for (const auto& kerb : junction->m_pedestrianNodes) {
        intoTraffic += drive && !kerb->m_waitAtNode;
        walks += !kerb->m_waitAtNode;
      }
    }
    for (TrafficSystemTrafficLight* light : FindAll<TrafficSystemTrafficLight>()) {
      using Status = TrafficSystemTrafficLight::Status;
      const bool red = light->m_status == Status::RED;
      const std::pair<const SceneObject*, Status> lamps[] = {{light->m_lightRed.Get(), Status::RED},
                                                             {light->m_lightYellow.Get(), Status::YELLOW},
                                                             {light->m_lightGreen.Get(), Status::GREEN}};
      warnings += light->m_status == Status::YELLOW;
      for (const auto& [lamp, status] : lamps) wrongLamps += lamp->ActiveSelf() != (light->m_status == status);
      float& since = redFor[light];
      since = red ? since + step : 0;
      const BoxCollider& lanes = *light->Get<BoxCollider>();
      for (const TrafficSystemVehicle* car : cars) {
        const vec3 position = car->transform->WorldPosition();
        if (glm::distance(position, light->transform->WorldPosition()) > 45) {
          distances.erase({car, light});  // it may come back along another street
          continue;
        }
        const float aside = std::abs(light->transform->FromWorld(position).x - lanes.centre.x);
        if (aside > lanes.size.x / 2 - 0.5f || glm::dot(car->transform->Forward(), light->transform->Forward()) < 0.9f)
          continue;
        const float left = light->DistanceToLine(position);
        float& before = distances.try_emplace({car, light}, left).first->second;
        const bool crosses = before > onJunction && left <= onJunction;
        crossed += crosses;
        passed += crosses && since > redGrace;
        before = left;
      }
    }
  }
  int crossed = 0, passed = 0, wrongLamps = 0, warnings = 0;  // `passed`: while the light was red
  int intoTraffic = 0, walks = 0;  // kerbs that pedestrians may leave: while cars drive, and in all

 private:
  std::map<const TrafficSystemTrafficLight*, float> redFor;
  std::map<std::pair<const TrafficSystemVehicle*, const TrafficSystemTrafficLight*>, float> distances;
};

TEST_F(Traffic, DoesNotCollideAndStopsAtRedLights) {
  struct Case {
    float density;
    uint64_t seed;
    int seconds;
  };
  RedLights lights;
  for (const Case& c : {Case{0.36f, 1, 60}, {1, 2, 30}}) {
    Random::Seed(c.seed);
    Begin(c.density);
    std::map<const TrafficSystemVehicle*, float> driven;
    int touches = 0;
    for (int i = 0; i < c.seconds * 10; ++i) {
      app.Step(0.1f);
      const std::vector<TrafficSystemVehicle*> cars = Driving();
      lights.Watch(cars, 0.1f);
      for (size_t a = 0; a < cars.size(); ++a) {
        driven[cars[a]] += cars[a]->m_velocity * 0.1f;
        for (size_t b = a + 1; b < cars.size(); ++b) touches += Overlap(*cars[a], *cars[b]) > 0.1f;
      }
    }
    EXPECT_NEAR(float(driven.size()), c.density * float(TrafficSystem::Instance()->m_vehicleSpawnCountMax), 1);
    // One pair that overlaps for a second counts ten times
    EXPECT_LE(touches, 10) << "of " << c.seconds * 10 << " moments, seed " << c.seed;
    float sum = 0;
    for (const auto& [car, metres] : driven) sum += metres;
    EXPECT_GT(sum / float(driven.size()) / float(c.seconds), 4) << "m/s on average: too many cars stand still";
  }
  EXPECT_GT(lights.crossed, 0);
  EXPECT_LE(lights.passed, 1);
  EXPECT_EQ(lights.wrongLamps, 0) << "each traffic light shows only the lamp of its status";
  EXPECT_GT(lights.warnings, 0);
  EXPECT_EQ(lights.intoTraffic, 0);
  EXPECT_GT(lights.walks, 0);
}

// At night all cars have their lights on. By day, only the brake lights of braking cars are on.
TEST_F(Traffic, HasLightsAndLeavesRoomAtTheStart) {
  constexpr float room = 30;  // metres
  Begin(1);
  for (const TrafficSystemVehicle* car : Driving())
    EXPECT_GT(glm::distance(car->transform->WorldPosition(), player->transform->WorldPosition()), room);
  for (const bool night : {false, true}) {
    View::SetEnvironment(night ? "night" : "day");
    app.Run(9.8f);
    std::map<const TrafficSystemVehicle*, quat> wheels;
    for (const TrafficSystemVehicle* car : Driving()) wheels[car] = car->m_wheelsFront.at(0)->Rotation();
    app.Run(0.2f);
    int seen = 0, stand = 0, turning = 0;
    std::set<float> paints;
    for (const TrafficSystemVehicle* car : Driving()) {
      if (!car->body || glm::distance(car->transform->WorldPosition(), player->transform->WorldPosition()) > 300)
        continue;
      ++seen;
      stand += car->IsStopped();
      turning += wheels.contains(car) && wheels[car] != car->m_wheelsFront[0]->Rotation();
      paints.insert(car->body->values0.x);
      EXPECT_NE(vec3(car->body->values0), vec3(1)) << car->object->name << " is not painted";
      EXPECT_EQ(car->body->values0.w > 1, night) << "headlights";
      if (car->IsStopped()) EXPECT_GT(car->body->values1.x, 3) << "brake lights at a red light";
      if (night) EXPECT_GT(car->body->values1.x, 1);
    }
    EXPECT_GT(seen, 10);
    EXPECT_GT(stand, 0);
    EXPECT_GT(turning, 0) << "the wheels have to turn";
    EXPECT_GT(Sound::CountPlaying("engines/four_off_2400"), 0);
    EXPECT_GE(paints.size(), 4u);
  }
}

// In a race, most of the traffic is along the course, but none of it is right ahead of the start.
TEST_F(Traffic, IsMostlyAlongTheRaceCourse) {
  constexpr float alongCourse = 70;  // metres from a waypoint
  const std::vector<vec3>& course = TrackData::ByNumber(10)->waypoints;
  std::vector<Ref<SceneObject>> waypoints;
  for (const vec3& position : course) {
    waypoints.push_back(new SceneObject("Waypoint"));
    waypoints.back()->transform->SetWorldPosition(position);
  }
  Begin(0.5f, course[0]);
  const vec3 ahead = glm::normalize(course[1] - course[0]);
  player->transform->SetWorldRotation(LookRotation(ahead));
  TrafficAgentUpdateManager::Instance()->SpawnTrafficForMission(player->object, waypoints, course.back(), 35, 0.5f);
  int near = 0, inTheWay = 0, all = 0;
  for (const TrafficSystemVehicle* car : Driving()) {
    const vec3 position = car->transform->WorldPosition(), there = position - course[0];
    ++all;
    near += std::ranges::any_of(course, [&](vec3 point) { return glm::distance(point, position) < alongCourse; });
    const float along = glm::dot(there, ahead);
    inTheWay += along > 0 && along < 50 && glm::length(there - ahead * along) < 9;
  }
  EXPECT_GT(all, 40);
  EXPECT_GT(near, all / 2);
  EXPECT_EQ(inTheWay, 0);
}

float DistanceToLane(const TrafficSystemVehicle& car) {
  const vec3 position = car.transform->WorldPosition() + car.m_offsetPosVal;
  float nearest = INFINITY;
  for (const TrafficSystemNode* node : FindAll<TrafficSystemNode>())
    for (const auto& next : node->m_connectedNodes) {
      const vec3 from = node->transform->WorldPosition(), way = next->transform->WorldPosition() - from;
      const float share = Clamp01(glm::dot(position - from, way) / glm::dot(way, way));
      nearest = std::min(nearest, glm::distance(position, from + way * share));
    }
  return nearest;
}

// A car that is hit honks once, rolls freely onto the pavement, and is soon back in a lane.
TEST_F(Traffic, ARammedCarHonksAndReturnsToItsLane) {
  Begin(0.35f);
  app.Run(3);
  TrafficSystemVehicle* hit = nullptr;
  for (TrafficSystemVehicle* car : Driving())
    if (car->m_velocity > 6 && !car->IsTurning() &&
        (!hit || car->transform->WorldPosition().z > hit->transform->WorldPosition().z))
      hit = car;
  ASSERT_TRUE(hit);
  const vec3 right = hit->transform->Right();
  player->transform->SetWorldPose(hit->transform->WorldPosition() - right * 3.f, LookRotation(right));
  RigidBody* ram = player->Get<RigidBody>();
  ram->SetKinematic(false);
  ram->SetVelocity(right * 12.f);
  int honks = 0;
  bool honking = false, heard = false;
  for (int i = 0; i < 20; ++i) {
    app.Step(0.05f);
    honks += hit->m_playHornOnCrashProcessing && !honking;
    honking = hit->m_playHornOnCrashProcessing;
    heard |= Sound::CountPlaying("horn") > 0;
  }
  EXPECT_TRUE(hit->CrashDetected);
  EXPECT_EQ(honks, 1);
  EXPECT_TRUE(heard);
  player->transform->SetWorldPosition({60, 86, 140});
  app.Run(2);
  constexpr float kerb = 2.75f;  // metres beside the lane
  EXPECT_GT(DistanceToLane(*hit), kerb + 1);
  app.Run(8);
  EXPECT_FALSE(hit->CrashDetected);
  ASSERT_TRUE(hit->object->Active());
  EXPECT_LT(DistanceToLane(*hit), 0.5f);
}

// A player who roams the city at 90 km/h sees other cars nearly all the time, driving or waiting at a light.
TEST_F(Traffic, IsInSightOfARoamingPlayer) {
  constexpr float speed = 25, inSight = 150, step = 0.1f;  // m/s, metres, seconds
  Camera* eye = (new SceneObject("Eye"))->Add<Camera>();
  const vec3 corners[] = {{90.8f, 85.65f, -280}, {90.8f, 85.65f, 692}, {-492, 85.65f, 692}, {-492, 85.65f, 250}};
  Begin(1, corners[0]);
  RigidBody* body = player->Get<RigidBody>();
  body->SetKinematic(false);
  body->useGravity = false;
  for (Collider* part : player->object->AllInChildren<Collider>()) part->SetEnabled(false);
  int moments = 0, seen = 0, rolling = 0;
  float alone = 0, longest = 0;
  for (size_t leg = 0; leg + 1 < std::size(corners); ++leg) {
    const vec3 way = glm::normalize(corners[leg + 1] - corners[leg]);
    for (float metres = 0; metres < glm::distance(corners[leg], corners[leg + 1]); metres += speed * step) {
      const vec3 position = corners[leg] + way * metres;
      player->transform->SetWorldPose(position, LookRotation(way));
      body->SetVelocity(way * speed);
      eye->transform->SetWorldPose(position - way * 6.f + vec3(0, 2.5f, 0), LookRotation(way));
      app.Step(step);
      const auto cars = Driving();
      int near = 0;
      for (const TrafficSystemVehicle* car : cars) {
        const vec3 there = car->transform->WorldPosition();
        if (glm::distance(there, position) > inSight || !PlayersView::CanSee(there)) continue;
        ++near;
        rolling += car->m_velocity > 0.5f;
      }
      ++moments;
      seen += near;
      alone = near ? 0 : alone + step;
      longest = std::max(longest, alone);
    }
  }
  EXPECT_GE(float(seen) / float(moments), 6);
  EXPECT_GE(float(rolling) / float(moments), 3.7f) << "moving cars in sight; the average over many seeds is above 4";
  EXPECT_LT(longest, 5) << "seconds with no other car in sight";
}

// Returns how many metres of lane there are from the car's next node to the next junction.
float LaneAhead(const TrafficSystemVehicle& car) {
  float length = 0;
  const TrafficSystemNode* at = car.m_nextNode.Get();
  while (at && at->m_connectedNodes.size() == 1 && at->m_connectedChangeLaneNodes.empty() && length < 200) {
    const TrafficSystemNode* next = at->m_connectedNodes.front().Get();
    length += glm::distance(at->transform->WorldPosition(), next->transform->WorldPosition());
    at = next;
  }
  return length;
}

// Returns a moving car with a long lane ahead.
TrafficSystemVehicle* FindCarOnLongLane() {
  TrafficSystemVehicle* found = nullptr;
  for (TrafficSystemVehicle* car : FindAll<TrafficSystemVehicle>())
    if (car->m_velocity > 6 && !car->TrafficLight && LaneAhead(*car) > 60 &&
        glm::distance(car->transform->WorldPosition(), car->m_nextNode->transform->WorldPosition()) > 12)
      found = car;
  return found;
}

// When the player stops right in front of a car, it honks at most once and drives round, as do all cars behind it.
TEST_F(Traffic, DrivesRoundAStoppedPlayer) {
  int passed = 0, honked = 0;
  for (const uint64_t seed : {1, 2, 3}) {
    Random::Seed(seed);
    Begin(1);
    app.Run(5);
    TrafficSystemVehicle* first = FindCarOnLongLane();
    ASSERT_TRUE(first);
    const vec3 position = first->m_nextNode->transform->WorldPosition() + vec3(0, 0.4f, 0);
    const vec3 way = glm::normalize(first->m_nextNode->m_connectedNodes[0]->transform->WorldPosition() +
                                    vec3(0, 0.4f, 0) - position);
    player->transform->SetWorldPose(position, LookRotation(way));

    int honks = 0, crashes = 0;
    bool honking = false;
    float firstTook = INFINITY, longest = 0;
    std::map<const TrafficSystemVehicle*, float> waits, before;
    for (float t = 0; t < 120; t += 0.1f) {
      app.Step(0.1f);
      honks += first->m_playHornOnCrashProcessing && !honking;
      honking = first->m_playHornOnCrashProcessing;
      for (const TrafficSystemVehicle* car : Driving()) {
        const vec3 there = car->transform->WorldPosition() - position;
        const float ahead = glm::dot(there, way);
        crashes += car->CrashDetected;
        if (glm::length(there) > 30 || glm::dot(car->transform->Forward(), way) < 0.5f) {
          before.erase(car);
          waits.erase(car);
          continue;
        }
        const bool past = before.contains(car) && before[car] < 0 && ahead >= 0;
        passed += past;
        if (past && car == first) firstTook = std::min(firstTook, t);
        before[car] = ahead;
        waits[car] = ahead < 0 && car->m_velocity < 0.3f ? waits[car] + 0.1f : 0;
        longest = std::max(longest, waits[car]);
      }
    }
    EXPECT_LT(firstTook, 40) << "seconds, seed " << seed;
    EXPECT_LE(honks, 1) << "seed " << seed;  // none if the other lane is free right away
    honked += honks;
    EXPECT_LT(longest, 60) << "seconds behind the player, seed " << seed;
    EXPECT_EQ(crashes, 0) << "seed " << seed;
    Destroy(player->object);
  }
  EXPECT_GE(passed, 4);  // most cars that are out of view turn off before they reach the player
  EXPECT_GE(honked, 1);
}

// A player who stands across the middle of the street, after a spin, is in the way of both directions.
TEST_F(Traffic, StopsForAPlayerAcrossTheStreet) {
  Begin(1);
  app.Run(5);
  const TrafficSystemVehicle* car = FindCarOnLongLane();
  ASSERT_TRUE(car);
  const vec3 left = -car->transform->Right();
  player->transform->SetWorldPose(car->m_nextNode->transform->WorldPosition() + left * 2.3f + vec3(0, 0.4f, 0),
                                  LookRotation(left));
  for (int i = 0; i < 200; ++i) {
    app.Step(0.1f);
    ASSERT_FALSE(car->CrashDetected) << "after " << i / 10 << " s";
  }
}

// A car that turns into the player's street faces the player for a moment, but doesn't use the player's lane.
TEST_F(Traffic, TurnsPastAPlayerWhoWaitsAtAJunction) {
  Begin(0.35f, {312.5f, 85.6f, 127});
  player->transform->SetWorldRotation(quat(1, 0, 0, 0));
  app.Run(12);  // after 10 s, cars pass the player at once
  constexpr vec3 before(281, 85.2f, 137.5f);
  TrafficSystemNode* entry = nullptr;
  for (TrafficSystemNode* node : FindAll<TrafficSystemNode>())
    if (glm::distance(node->transform->WorldPosition(), before) < 3 && !node->m_connectedChangeLaneNodes.empty())
      entry = node;
  ASSERT_TRUE(entry);
  const auto turn = std::ranges::find(entry->m_connectedChangeLaneNodes, TrafficSystem::DriveSide::RIGHT,
                                      [](const auto& node) { return node->m_driveSide; });
  ASSERT_NE(turn, entry->m_connectedChangeLaneNodes.end());
  TrafficSystemVehicle* car = Driving().front();
  car->PlaceOn(*entry, {*turn});
  const auto hasLeft = [&] { return car->transform->WorldPosition().z < 115; };
  for (int i = 0; i < 600 && !hasLeft(); ++i) {  // the light may be red at first
    app.Step(0.1f);
    ASSERT_FALSE(car->CrashDetected) << "after " << i / 10 << " s";
  }
  EXPECT_TRUE(hasLeft());
}

TEST(Junction, LeavesTheLeftTurnPhaseWhenDeactivated) {
  using System = TrafficSystemIntersection::IntersectionSystem;
  TestApp app;
  SceneObject* object = new SceneObject("Crossing");
  TrafficSystemTrafficLight* light = (new SceneObject("Light", object))->Add<TrafficSystemTrafficLight>();
  object->SetActive(false);
  TrafficSystemIntersection* junction = object->Add<TrafficSystemIntersection>();
  junction->m_intersectionSystem = System::DUAL;
  junction->m_lightsA = {light};
  object->SetActive(true);
  junction->AddToPriorityLightQueue(light);
  app.Run(light->m_greenDuration + junction->m_yellowDuration + junction->m_redDuration + 1);
  EXPECT_EQ(junction->m_intersectionSystem, System::SINGLE);
  object->SetActive(false);
  EXPECT_EQ(junction->m_intersectionSystem, System::DUAL);
}

}  // namespace
