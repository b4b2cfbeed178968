#include <gtest/gtest.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Sprites.h"
#include "engine/scene/Layers.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/sound/CarSounds.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/vehicles/Course.h"

namespace {

// A car that receives collisions with an obstacle ahead of it.
struct Wreck {
  TestApp app;
  VKX_CarControllerV3* car;
  SceneObject* wall = new SceneObject("Wall");

  Wreck() {
    (new SceneObject)->Add<QvGameManager>();
    GameplayManager::Instance()->gameState = GameState::IN_PLAYING;
    CarManager::Instance()->trackRewind = false;
    car = CarManager::Instance()->ReplaceCar(0, {0, 0.42f, 0}, quat(1, 0, 0, 0));
    car->useHealth = true;
    wall->Add<BoxCollider>();
  }
  Collision Touch(vec3 velocity, vec3 normal = {0, 0, -1}) const {
    Collision touch;
    touch.other = wall->Get<BoxCollider>();
    touch.relativeVelocity = velocity;
    touch.count = 1;
    touch.contacts[0] = {car->transform->ToWorld({0.3f, 0.1f, 2.1f}), normal};
    return touch;
  }
  void Hit(float speed, vec3 normal = {0, 0, -1}) {
    Collision hit = Touch(normal * speed, normal);
    car->OnCollisionEnter(hit);
  }
  const Mesh& Panel() const {
    for (const MeshRenderer* renderer : car->object->AllInChildren<MeshRenderer>())
      if (renderer->object->name == "Body") return *renderer->levels[0].mesh;
    throw std::runtime_error("no body");
  }
};

}  // namespace

TEST(Crash, DamageDependsOnTheForce) {
  struct Case {
    const char* what;
    float speed;
    vec3 normal;
    float cost;
    void (*prepare)(Wreck&);
  };
  const vec3 wall(0, 0, -1);
  for (const Case& c :
       {Case{"a touch", 9, wall, 0, [](Wreck&) {}}, Case{"a crash", 12, wall, 43, [](Wreck&) {}},
        Case{"the hardest", 60, wall, 50, [](Wreck&) {}}, Case{"a flat landing", 30, {0, 1, 0}, 0, [](Wreck&) {}},
        Case{"a rival", 30, wall, 0, [](Wreck& w) { w.car->externalController = true; }},
        Case{"something soft", 30, wall, 0, [](Wreck& w) { w.car->damageFilter = ~1u; }},
        Case{"before the start", 30, wall, 0,
             [](Wreck&) { GameplayManager::Instance()->gameState = GameState::GAME_BEGIN; }}}) {
    Wreck wreck;
    c.prepare(wreck);
    wreck.Hit(c.speed, c.normal);
    EXPECT_NEAR(100 - wreck.car->health, c.cost, 0.01f) << c.what;
  }
}

TEST(Crash, DentsTheBodyUpToALimitUnlessDisabled) {
  Wreck wreck;
  const std::vector<Vertex> whole = wreck.Panel().Data().vertices;
  const auto deepest = [&] {  // metres by which the front is pushed in
    float most = 0;
    const std::vector<Vertex>& now = wreck.Panel().Data().vertices;
    for (size_t i = 0; i < whole.size(); ++i) most = std::max(most, whole[i].position.z - now[i].position.z);
    return most;
  };
  QvGameManager::Instance()->IsCarDeformationDisabled = 1;
  wreck.Hit(30);
  EXPECT_EQ(deepest(), 0);
  QvGameManager::Instance()->IsCarDeformationDisabled = 0;
  wreck.Hit(30);
  EXPECT_GT(deepest(), 0.03f);
  for (int i = 0; i < 20; ++i) wreck.Hit(60);
  EXPECT_LE(deepest(), wreck.car->maximumDamage + 0.001f);
}

TEST(Crash, DoesNotDentTheNextCarOfTheSameModel) {
  Wreck wreck;
  const std::vector<Vertex> whole = wreck.Panel().Data().vertices;
  wreck.Hit(60);
  std::vector<DrawInstance> blended, sparks;
  ParticleSystem::Collect(blended, sparks);
  EXPECT_FALSE(sparks.empty());
  wreck.car = CarManager::Instance()->ReplaceCar(0, {9, 0.42f, 0}, quat(1, 0, 0, 0));
  const std::vector<Vertex>& now = wreck.Panel().Data().vertices;
  for (size_t i = 0; i < whole.size(); ++i) ASSERT_EQ(now[i].position, whole[i].position);
}

TEST(Crash, SoundsDependOnTheForce) {
  struct Case {
    const char* what;
    vec3 way;  // velocity of the wall relative to the car, in m/s
    const char *hit, *along;
  };
  for (const Case& c : {Case{"hardly a touch", {0, 0, -1}, "", ""}, Case{"a touch", {0, 0, -2}, "knock", ""},
                        Case{"a bump", {0, 0, -9}, "knock", ""}, Case{"a crash", {0, 0, -14}, "crash", ""},
                        Case{"along a wall", {8, 0, -1}, "", "scrape_wall"},
                        Case{"into it and along", {8, 0, -4}, "knock", "scrape_wall"}}) {
    Wreck wreck;
    wreck.car->SetEnabled(false);
    Collision touch = wreck.Touch(c.way);
    for (Component* component :
         {static_cast<Component*>(wreck.car), static_cast<Component*>(wreck.car->Get<CarSounds>())})
      component->OnCollisionEnter(touch);
    const auto heard = [](std::string_view kind) {
      int count = 0;
      for (const char* ending : {"", "_1", "_2", "_3"}) count += Sound::CountPlaying(std::string(kind) + ending);
      return count;
    };
    for (const char* kind : {"knock", "crash"}) EXPECT_EQ(heard(kind), std::string_view(c.hit) == kind) << c.what;
    wreck.app.Run(0.1f);
    EXPECT_EQ(heard("scrape_wall"), std::string_view(c.along) == "scrape_wall") << c.what;
    wreck.app.Run(1);
    EXPECT_EQ(heard("scrape_wall"), 0) << c.what;
  }
}

TEST(Crash, ACarKeepsPartOfItsSpeed) {
  struct Case {
    const char* into;
    vec3 size;
    float across;     // metres to the side, from the car's middle to that of the obstacle
    float kept;       // the smallest fraction of the speed that is left half a second later
    bool ahead;       // whether the car still points along the road
    float fast = 30;  // m/s
  };
  for (const Case& c :
       {Case{"a lamp", {0.2f, 4, 0.2f}, 0.3f, 0.6f, true}, Case{"a tree, dead on", {0.4f, 1.4f, 0.4f}, 0, 0.3f, true},
        Case{"the corner of a house", {10, 12, 10}, -5.4f, 0.6f, true},
        Case{"a wall, dead on", {60, 5, 0.6f}, 0, 0.2f, false},
        Case{"a lamp, after another crash", {0.2f, 4, 0.2f}, 0.1f, 0.4f, true, 4}}) {
    Course course(0);
    constexpr float nose = 2.6f;          // metres from the car's middle to its front
    constexpr float impactAfter = 0.18f;  // seconds until the impact
    PlaceBox("Thing", {c.across, c.size.y / 2, nose + impactAfter * c.fast + c.size.z / 2}, c.size);
    course.car->gasInput = 1;
    course.car->rigid->SetVelocity({0, 0, c.fast});
    course.app.Run(0.7f);
    EXPECT_GT(glm::length(course.car->rigid->Velocity()), c.kept * c.fast) << c.into;
    EXPECT_EQ(course.car->transform->Forward().z > 0.95f, c.ahead) << c.into;
  }
}

TEST(Crash, TwoPostsDoNotStopACarLikeAWall) {
  Course course(0);
  constexpr float fast = 30;  // m/s
  for (const float across : {0.3f, -0.25f}) PlaceBox("Post", {across, 2, 8}, {0.2f, 4, 0.2f});
  course.car->gasInput = 1;
  course.car->rigid->SetVelocity({0, 0, fast});
  course.app.Run(0.7f);
  EXPECT_GT(course.car->speed, 0.4f * 3.6f * fast);
  EXPECT_LT(course.car->speed, 0.9f * 3.6f * fast);
}

TEST(Crash, CarsCannotGetBehindTheBarriersOfACourse) {
  for (const char* layer : {"Default", "ClosedRoad", "TrafficPassableWall"}) {
    Course course(0);
    SceneObject* way = new SceneObject("Course");
    VKX_AIWaypointsContainer* container = way->Add<VKX_AIWaypointsContainer>();
    for (const float z : {60.f, 200.f, 400.f}) {
      SceneObject* waypoint = new SceneObject("Waypoint", way);
      waypoint->transform->SetWorldPosition({-8, 0, z});
      container->waypoints.push_back(waypoint);
    }
    course.car->Get<WayPointTracker>()->Init(nullptr, container);
    // The car hits the end of the boards, slightly from behind
    BoxCollider* boards = PlaceBox("Boards", {-0.3f, 1, 40}, {0.6f, 2, 30});
    boards->object->SetActive(false);
    boards->object->layer = Layers::Named(layer);
    boards->object->SetActive(true);
    course.car->gasInput = 1;
    course.car->rigid->SetVelocity({0, 0, 20});
    course.app.Run(3);
    EXPECT_GT(course.Place().z, 40) << layer;
    EXPECT_EQ(course.Place().x < 0, std::string_view(layer) != "Default") << layer;
  }
}

TEST(Crash, CarsDoNotGetStuckBetweenHydrantAndWall) {
  constexpr float wall = 6, hydrant = 10, pace = 24;  // metres to the side and ahead, m/s
  for (const float across : {3.2f, 3.6f, 4.f, 4.4f})
    for (const float degrees : {5, 12, 20, 30}) {
      Course course(0);
      PlaceBox("Wall", {wall + 1, 3, 60}, {2, 6, 200});
      PlaceBox("Hydrant", {across, 0.5f, hydrant}, {0.4f, 1, 0.4f});
      const quat turned = glm::angleAxis(glm::radians(degrees), vec3(0, 1, 0));
      const vec3 ahead = turned * vec3(0, 0, 1);
      course.car->transform->SetWorldPose(vec3(across, 0.42f, hydrant) - ahead * (hydrant / ahead.z), turned);
      course.app.Step();
      course.car->gasInput = 1;
      course.car->rigid->SetVelocity(ahead * pace);
      float slowest = pace;
      for (int i = 0; i < 100; ++i) {
        course.app.Step();
        slowest = std::min(slowest, glm::length(course.car->rigid->Velocity()));
      }
      EXPECT_GT(slowest, 0.25f * pace) << across << " m across, at " << degrees << " degrees";
      EXPECT_GT(course.car->transform->Forward().z, 0.95f) << "along the wall";
    }
}

TEST(Crash, ScrapingAlongAWallCostsSpeed) {
  Course course(0);
  PlaceBox("Wall", {2.2f, 3, 100}, {2, 6, 240});
  course.car->gasInput = 1;
  course.car->rigid->SetVelocity({0, 0, 24});
  course.car->steerInput = 0.3f;
  course.app.Run(2);
  EXPECT_LT(glm::length(course.car->rigid->Velocity()), 22);
  course.app.Run(4);
  EXPECT_GT(glm::length(course.car->rigid->Velocity()), 10) << "the car must not get stuck at the wall";
}

TEST(Crash, CarsSlideAlongTheShortPiecesOfAGuardRail) {
  constexpr float pace = 30, piece = 1.8f;  // m/s, metres
  const struct {
    float radius, aside;  // metres; `aside`: from the middle of the car to the rail
  } bends[] = {{100, 1.5f}, {60, 2}};
  for (const auto& [radius, aside] : bends)
    for (const float from : {0.f, 0.36f, 0.72f, 1.08f, 1.44f}) {
      Course course(0);
      for (float way = from - 10; way < 50; way += piece) {
        const float angle = way / radius;
        const vec3 at(radius * std::cos(angle) - radius + aside, 1, radius * std::sin(angle));
        BoxCollider* rail = PlaceBox("Rail", at, {0.5f, 5, piece + 0.3f});
        rail->transform->SetAngles({0, -glm::degrees(angle), 0});
        rail->continues = true;
      }
      course.app.Step();
      course.car->gasInput = 1;
      course.car->rigid->SetVelocity({0, 0, pace});
      course.app.Run(0.8f);
      EXPECT_GT(glm::length(course.car->rigid->Velocity()), 0.7f * pace) << "from " << from << ", radius " << radius;
    }
}

TEST(Crash, CarsDoNotGetThroughAGuardRailBehindALamp) {
  constexpr float rail = 4.2f, lamp = 0.7f, ahead = 20, piece = 4, pace = 30;  // metres to the side and ahead, m/s
  const struct {
    float degrees;  // between the car's way and the rail
    float aside;    // metres from the middle of the car to the lamp
    float joint;    // metres
  } cases[] = {{65, 0.6f, 2}, {90, -0.6f, 0}, {90, 0.2f, 0}};
  for (const auto& c : cases)
    for (const bool continues : {true, false}) {  // false: the end of a rail, or a fence
      Course course(0);
      for (float way = c.joint; way < 2 * ahead; way += piece) {
        BoxCollider* box = PlaceBox("Rail", {rail, 1, way}, {0.5f, 5, piece + 0.3f});
        box->object->layer = Layers::Named("Obstacles");
        box->continues = continues;
      }
      PlaceBox("Lamp", {lamp, 2, ahead}, {0.2f, 4, 0.2f});
      const quat heading = FromEuler({0, c.degrees, 0});
      course.car->transform->SetWorldPose(vec3(lamp, 0.42f, ahead) - heading * vec3(c.aside, 0, 6), heading);
      course.app.Step();
      course.car->gasInput = 1;
      course.car->rigid->SetVelocity(heading * vec3(0, 0, pace));
      course.app.Run(1.5f);
      EXPECT_LT(course.Place().x, rail) << c.degrees << " degrees, " << c.aside << " m aside";
    }
}
