#include "engine/draw/LineRenderer.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/city/RouteSurvey.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct GuideLine : PlayerFixture {
  static constexpr int lastZone = 5;  // opens the whole city

  void SetUp() override {
    PlayerFixture::SetUp();
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    Scene::LoadNow("game_newroadnetwork", true);
    player->userData->playerTutorialLevel = FirstSteps::Done;
    MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
    app.Step();
  }
};

TEST_F(GuideLine, LeadsThroughOpenAreasInTheDirectionOfTraffic) {
  for (const int zone : {0, 1, lastZone}) {
    SCOPED_TRACE(zone);
    player->userData->currentZoneId = zone;
    RouteSurvey survey;
    survey.Run(12, 12);
    EXPECT_EQ(survey.routes, 144);
    EXPECT_EQ(survey.none, 0);
    EXPECT_TRUE(survey.errors.empty()) << fmt::format("{}", fmt::join(survey.errors, "\n"));
  }
}

TEST_F(GuideLine, FollowsAllWaypointsToTheFinishLine) {
  constexpr float tolerance = 3;  // metres, because bends are rounded
  Preferences::SetInt("experiment-USEGUIDELINE-lastValue", 1);
  QvGameManager* start = (new SceneObject("Start"))->Add<QvGameManager>();
  start->SetEnabled(false);
  start->IsOfflineMode = true;
  auto* car = Copy(Template::Load("Playable Cars/Bellwick")->Get<WayPointTracker>());
  car->Get<RigidBody>()->SetKinematic(true);
  player->userData->currentZoneId = lastZone;
  int courses = 0;
  for (RacingTrack* track : FindAll<RacingTrack>(Inactive::Include)) {
    if (!track->object->GetInParents<RacingMode>(Inactive::Include) || track->IsDragTrack()) continue;
    SCOPED_TRACE(track->level);
    ++courses;
    track->object->SetActive(true);
    const auto [position, heading] = track->GetPlayerGridPosition();
    car->transform->SetWorldPose(position, heading);
    app.Step();
    car->Init(nullptr, track->wayPointsContainer.Get());
    car->CreatePathLineOnGround(track->goalPoint->object);
    const LineRenderer& drawn = *car->object->GetInChildren<LineRenderer>();
    const std::vector<vec3>& line = drawn.Points();
    ASSERT_GT(line.size(), 2u);
    ASSERT_FALSE(drawn.gradient.empty());
    const auto strength = [](const ColourKey& key) { return key.colour.a; };
    const auto [straight, bend] = std::ranges::minmax(drawn.gradient | std::views::transform(strength));
    EXPECT_GT(bend, straight + 0.01f) << "bends have to stand out on the line";
    for (size_t k = 1; k + 1 < line.size(); ++k)
      EXPECT_GT(ground::FlatDot(line[k] - line[k - 1], line[k + 1] - line[k]), 0) << "turns back at point " << k;
    size_t at = 0;
    const auto& waypoints = track->wayPointsContainer->waypoints;
    for (size_t i = 0; i < waypoints.size(); ++i) {
      const vec3 waypoint = waypoints[i]->transform->WorldPosition();
      size_t next = at;
      const auto distanceTo = [&](size_t k) {  // metres from the leg that starts at point `k`
        const vec3 leg = line[k + 1] - line[k];
        const float t = Clamp01(glm::dot(waypoint - line[k], leg) / std::max(glm::dot(leg, leg), 1e-4f));
        return ground::FlatLength(waypoint - (line[k] + leg * t));
      };
      while (next + 1 < line.size() && distanceTo(next) > tolerance) ++next;
      ASSERT_LT(next + 1, line.size()) << "misses waypoint " << i << " at " << waypoint.x << ' ' << waypoint.z;
      at = next;
    }
    EXPECT_LT(ground::FlatLength(line.back() - track->goalPoint->WorldPosition()), 0.5f);
    track->object->SetActive(false);
  }
  EXPECT_GE(courses, 25);
}

TEST_F(GuideLine, LeadsFromThePavementBackToTheRoad) {
  constexpr float toTheKerb = 6.5f, backBy = 25;  // metres
  auto* car = (new SceneObject("Car"))->Add<WayPointTracker>();
  const uint32_t open = ground::OpenAreas();
  int pavements = 0;
  for (int tries = 0; tries < 60; ++tries) {
    const auto [lane, heading] = RouteSurvey::Start(open, 0);
    const vec3 position = lane + vec3(heading.z, 0, -heading.x) * toTheKerb;
    if (WayPointTracker::IsOnRoad(position)) continue;  // an inner lane, or a junction
    ++pavements;
    const vec3 goal = RouteSurvey::Start(open, 0).first;
    SCOPED_TRACE(fmt::format("from {:.0f}, {:.0f} to {:.0f}, {:.0f}", position.x, position.z, goal.x, goal.z));
    car->transform->SetWorldPose(position, LookRotation(heading));
    const Spline line(car->GenerateDirectPathToGoal(position, goal));
    for (float along = backBy; along < line.Length() - backBy; along += 2)
      ASSERT_TRUE(WayPointTracker::IsOnRoad(line.At(along))) << along << " metres from the car";
  }
  EXPECT_GT(pavements, 10);
}

// Records which houses, walls and parked cars a car has hit, by the names that tools/city gives them. Objects with
// other names don't count.
class Bumps : public Component {
 public:
  static constexpr const char* stems[] = {"Building_", "Wall_", "Fence_", "Barrier_", "ParkedCar_"};
  std::vector<std::string> names;
  void OnCollisionEnter(Collision& hit) override {
    const std::string& name = hit.other->object->name;
    for (const char* stem : stems)
      if (name.starts_with(stem)) names.push_back(name);
  }
  MEMBERS(Bumps, Component)
};
REGISTER(Bumps)

TEST_F(GuideLine, IsEnoughToReachTheDestination) {
  constexpr int rides = 50;
  constexpr float pace = 0.8f;  // fraction of what the car can do
  constexpr float arrived = 8;  // metres
  for (const char* stem : Bumps::stems)
    ASSERT_TRUE(std::ranges::any_of(FindAll<BoxCollider>(Inactive::Include),
                                    [&](const BoxCollider* solid) { return solid->object->name.starts_with(stem); }))
        << "nothing in the city is called " << stem;
  player->userData->currentZoneId = lastZone;
  FindByName("Zones")->SetActive(false);
  const uint32_t open = ground::OpenAreas();
  auto* car = Copy(Template::Load("Playable Cars/Bellwick")->Get<VKX_CarControllerV3>());
  car->SetCanControl(true);
  Bumps* bumps = car->object->Add<Bumps>();
  for (int ride = 0; ride < rides; ++ride) {
    const auto [position, heading] = RouteSurvey::Start(open, 0);
    const vec3 goal = RouteSurvey::Start(open, 0).first;
    SCOPED_TRACE(fmt::format("from {:.0f}, {:.0f} to {:.0f}, {:.0f}", position.x, position.z, goal.x, goal.z));
    car->transform->SetWorldPose(position + vec3(0, 0.3f, 0), LookRotation(heading));
    car->rigid->SetVelocity(vec3(0));
    car->rigid->SetAngularVelocity(vec3(0));
    app.Run(0.5f);
    bumps->names.clear();
    const Spline line(car->Get<WayPointTracker>()->GenerateDirectPathToGoal(position, goal));
    PaceDriver driver(*car, {line}, pace);
    const auto left = [&] { return glm::distance(car->transform->WorldPosition(), goal); };
    const float timeout = 20 + line.Length() / 6;  // seconds
    for (float seconds = 0; left() > arrived && seconds < timeout; seconds += Time::fixedStep) {
      driver.Drive(Time::fixedStep).Press(*car);
      app.Step(Time::fixedStep);
    }
    EXPECT_LE(left(), arrived) << "metres from the destination";
    EXPECT_TRUE(bumps->names.empty()) << fmt::format("{}", fmt::join(bumps->names, ", "));
  }
}

// Where there are no lanes, the guide line follows a few key points. Each filter drops points at which the line would
// jut out or turn back.
TEST(KeyPoints, DropDetoursAndZigzags) {
  TestApp app;
  const WayPointTracker& car = *(new SceneObject)->Add<WayPointTracker>();
  using Points = std::vector<vec3>;
  const auto flat = [](std::initializer_list<vec2> positions) {
    Points points;
    for (const vec2 p : positions) points.push_back({p.x, 0, p.y});
    return points;
  };
  const vec3 goal(0, 0, 100);
  const auto start = [&](const Points& points) { return car.RemoveWeirdStartKeyPoints(points, goal); };
  const auto back = [&](const Points& points) { return car.RemoveBacktracksFromPath(points); };
  const auto zigzag = [&](const Points& points) { return car.RemoveLocalZigzags(points); };
  const auto first = [&](const Points& points) { return car.CleanupZigzagFirstKeyPoint(points); };
  const struct {
    const char* what;
    std::function<Points(const Points&)> filter;
    Points points;
    std::vector<int> dropped;
  } cases[] = {
      {"a little aside, but ahead", start, flat({{0, 0}, {2, 10}, {0, 100}}), {}},
      {"juts out", start, flat({{0, 0}, {8, 6}, {0, 100}}), {1}},
      {"leads back", back, flat({{0, 0}, {5, -20}, {0, 50}, {0, 100}}), {1}},
      {"leads back, but so does the next", back, flat({{0, 0}, {5, -20}, {10, -40}, {0, 100}}), {2}},
      {"ten metres apart", zigzag, flat({{0, 0}, {0, 10}, {0, 20}, {0, 30}, {0, 40}, {0, 50}}), {1, 3}},
      {"too few to thin", zigzag, flat({{0, 0}, {0, 10}, {0, 20}}), {}},
      {"far away", first, flat({{0, 0}, {0, 60}, {40, 0}}), {}},
      {"close and off the line", first, flat({{0, 0}, {7, 7.2f}, {0, 40}}), {1}},
  };
  for (const auto& c : cases) {
    Points expected;
    for (size_t i = 0; i < c.points.size(); ++i)
      if (!Contains(c.dropped, int(i))) expected.push_back(c.points[i]);
    EXPECT_EQ(c.filter(c.points), expected) << c.what;
  }
}

TEST_F(GuideLine, LeadsOutOfParksAndOffTheBeach) {
  // Metres at the beginning and at the end of the line that may be off the road
  constexpr float toAStreet = 60, toTheGoal = 25;
  constexpr float groundHeight = 85.3f;  // metres
  auto* car = Copy(Template::Load("Playable Cars/Bellwick")->Get<WayPointTracker>());
  car->Get<RigidBody>()->SetKinematic(true);
  player->userData->currentZoneId = lastZone;
  const uint32_t open = ground::OpenAreas(), houses = Layers::Mask({"Building"});
  ASSERT_NE(houses, 0u);
  const struct {
    vec2 low, high;
  } grounds[] = {
      {{-135, 150}, {75, 350}}, {{210, 260}, {300, 350}}, {{-500, 1065}, {0, 1078}}};  // two parks and the beach
  for (const auto& ground : grounds)
    for (int i = 0; i < 8; ++i) {
      const vec3 position(Random::Range(ground.low.x, ground.high.x), groundHeight,
                          Random::Range(ground.low.y, ground.high.y));
      const vec3 goal = RouteSurvey::Start(open, 0).first;
      SCOPED_TRACE(fmt::format("from {:.0f}, {:.0f} to {:.0f}, {:.0f}", position.x, position.z, goal.x, goal.z));
      car->transform->SetWorldPosition(position);
      const std::vector<vec3> line = car->GenerateDirectPathToGoal(position, goal);
      ASSERT_GT(line.size(), 2u);
      EXPECT_LT(glm::distance(line.back(), goal), 1.5f);
      const Spline way(line);
      for (float along = toAStreet; along < way.Length() - toTheGoal; along += 2)
        ASSERT_TRUE(WayPointTracker::IsOnRoad(way.At(along))) << along << " metres from the car";
      for (size_t k = 0; k + 1 < line.size(); ++k) {
        const vec3 leg = line[k + 1] - line[k];
        if (glm::length(leg) > 0.01f)
          EXPECT_FALSE(Physics::Ray(line[k] + vec3(0, 1, 0), leg, glm::length(leg), houses))
              << line[k].x << ' ' << line[k].z;
      }
    }
}

TEST_F(GuideLine, DrawsASmoothCurveOnTheRoad) {
  auto* car = Copy(Template::Load("Playable Cars/Bellwick")->Get<WayPointTracker>());
  car->Get<RigidBody>()->SetKinematic(true);
  const TrackData& course = *TrackData::ByNumber(10);
  car->transform->SetWorldPose(course.start, FromEuler({0, course.startAngle, 0}));
  std::vector<vec3> route{course.start};
  for (size_t i = 0; i < 8; ++i) route.push_back(course.waypoints[i]);
  const std::vector<vec3> line = car->GenerateSplinePath(route, true);
  ASSERT_EQ(line.size(), 801u);
  EXPECT_EQ(line.back(), route.back());
  for (const vec3& point : line) EXPECT_TRUE(WayPointTracker::IsOnRoad(point)) << point.x << ' ' << point.z;

  const vec3 ahead(0, 0, 1), from(0), to(0, 0, 10);
  EXPECT_FALSE(car->IsPathGoingBackwards({from, to}, ahead, from, to));
  EXPECT_TRUE(car->IsPathGoingBackwards({from, to}, -ahead, from, to));
  EXPECT_TRUE(car->IsPathGoingBackwards({from, {12, 0, 0}, {12, 0, 10}, to}, ahead, from, to)) << "a loop";
}

}  // namespace
