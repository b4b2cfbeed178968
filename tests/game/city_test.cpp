// What drivers, drivers' routes and the lines on the road rely on, over the whole built city.
#include <gtest/gtest.h>

#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/gameplay/FirstDrive.h"
#include "game/vehicles/CarManager.h"

namespace {

struct City : testing::Test {
  TestApp app;
  uint32_t walls = Layers::Mask({"Building", "Obstacles"}), ground = Layers::Mask({"Default", "Pedestrian"});

  City() {
    Scene::LoadNow("game_base");
    for (int i = 0; i < 5; ++i) app.Step();
  }
  Hit Below(vec3 place) { return Physics::Ray(place + vec3(0, 6, 0), {0, -1, 0}, 20, ground); }
  bool OnRoad(vec3 place) {
    const Hit hit = Below(place);
    return hit && hit.collider->object->tag == "Road";
  }
  bool Free(vec3 place, float around) {
    Collider* found[4];
    return !Physics::OverlapBox(place + vec3(0, 1.2f, 0), vec3(around, 0.6f, around), quat(1, 0, 0, 0), found, walls);
  }
};

// How often one lap leads over the line at the goal, on its street.
int LineCrossings(const TrackData& track) {
  const quat back = glm::inverse(FromEuler({0, track.goalAngle, 0}));
  std::vector<vec3> lap = track.waypoints;
  lap.push_back(track.laps > 1 ? lap.front() : track.goal + FromEuler({0, track.goalAngle, 0}) * vec3(0, 0, 20));
  int crossings = 0;
  for (size_t i = 0; i + 1 < lap.size(); ++i) {
    const vec3 from = back * (lap[i] - track.goal), to = back * (lap[i + 1] - track.goal);
    if ((from.z < 0) != (to.z < 0) && std::abs(glm::mix(from.x, to.x, from.z / (from.z - to.z))) < 15) ++crossings;
  }
  return crossings;
}

}  // namespace

TEST_F(City, SolidThingsHaveTheLayerAndTagOfTheirKind) {
  struct Kind {
    std::string_view stem, layer, tag;
  };
  constexpr Kind kinds[] = {
      {"Road_", "Default", "Road"},           {"Crossing_", "Default", "Road"}, {"Pavement_", "Pedestrian", ""},
      {"Building_", "Building", ""},          {"Wall_", "Obstacles", ""},       {"Fence_", "Obstacles", ""},
      {"Barrier_", "TrafficPassableWall", ""}};
  std::map<std::string_view, int> seen;
  std::set<std::string> names;
  for (const Collider* collider : FindAll<Collider>()) {
    const SceneObject& object = *collider->object;
    for (const Kind& kind : kinds) {
      if (!object.name.starts_with(kind.stem)) continue;
      ++seen[kind.stem];
      EXPECT_EQ(object.layer, Layers::Named(kind.layer)) << object.name;
      EXPECT_EQ(object.tag, kind.tag) << object.name;
      EXPECT_TRUE(names.insert(object.name).second) << object.name << " twice";
    }
  }
  for (const char* stem : {"Road_", "Crossing_", "Pavement_", "Building_"}) EXPECT_GT(seen[stem], 20) << stem;
}

TEST_F(City, StreetsAreWhereTheRestOfTheGameExpectsThem) {
  struct Fixed {
    float x, z, heading, height;
  };
  for (const Fixed& spot : {Fixed{24, 1022, 90, 85.2f},
                            {310, 1054, 95, 85.2f},
                            {-30, 904, 0, 85.2f},
                            {421, 902, 0, 85.2f},
                            {232, 1154, 90, 89}}) {
    const vec3 place(spot.x, spot.height, spot.z), ahead = FromEuler({0, spot.heading, 0}) * vec3(0, 0, 1);
    for (const float metres : {-12.f, 0.f, 12.f})
      EXPECT_TRUE(OnRoad(place + ahead * metres)) << spot.x << ' ' << spot.z << " at " << metres;
    EXPECT_NEAR(Below(place).point.y, spot.height, 0.15f) << spot.x << ' ' << spot.z;
  }
  EXPECT_TRUE(Navigation::Nearest({-130, 85.2f, -85}, 30));  // the emergency start
  Collider* found[1];                                        // at the world's origin cars wait
  EXPECT_EQ(Physics::OverlapBox({0, 0, 0}, {20, 20, 20}, quat(1, 0, 0, 0), found, ~0u, true), 0);
}

TEST_F(City, PiecesOfStreetAreHandyAndLieRoundTheirMiddle) {
  for (const Collider* collider : FindAll<Collider>()) {
    const SceneObject& object = *collider->object;
    if (object.tag != "Road") continue;
    const Bounds bounds = collider->GetBounds();
    const vec3 size = bounds.high - bounds.low;
    if (object.name.starts_with("Road_")) {
      EXPECT_GE(glm::length(size), 20) << object.name;
      EXPECT_LE(std::max(size.x, size.z), 120) << object.name;
    }
    for (const vec3 middle : {object.transform->Position(), (bounds.low + bounds.high) * 0.5f})
      EXPECT_EQ(Below(middle).collider, collider) << object.name;
  }
}

// Floods the city from one street, a car's width at a time.
TEST_F(City, NobodyDrivesOffTheGround) {
  constexpr float step = 3;
  const auto centre = [](ivec2 cell) { return vec3(float(cell.x) + 0.13f, 0, float(cell.y) + 0.17f) * step; };
  std::set<std::pair<int, int>> seen;
  std::vector<std::pair<ivec2, float>> open{{{28, 0}, 85.2f}};
  int holes = 0;
  while (!open.empty()) {
    const auto [cell, height] = open.back();
    open.pop_back();
    for (const ivec2 way : {ivec2(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
      const ivec2 next = cell + way;
      if (seen.contains({next.x, next.y})) continue;
      vec3 from = centre(cell), to = centre(next);
      from.y = to.y = height;
      if (Physics::Ray(from + vec3(0, 0.8f, 0), to - from, step, walls) || !Free(to, 0.5f)) continue;
      seen.insert({next.x, next.y});
      const Hit hit = Below(to);
      if (hit)
        open.push_back({next, hit.point.y});
      else if (++holes < 5)
        ADD_FAILURE() << "nothing at " << to.x << ' ' << to.z;
    }
  }
  EXPECT_EQ(holes, 0);
  EXPECT_GT(seen.size(), 50000u);
}

TEST_F(City, StreetsAreOpenWhereRoutesLead) {
  const std::vector<vec3> corners = Navigation::Triangles();
  ASSERT_GT(corners.size(), 300u);
  int closed = 0;
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    const vec3 middle = (corners[i] + corners[i + 1] + corners[i + 2]) / 3.f;
    const Hit hit = Below(middle);
    const bool open = hit && hit.collider->object->tag == "Road" && std::abs(hit.point.y - middle.y) < 1.1f &&
                      Free(middle, 1) &&
                      !Physics::Ray(middle + vec3(0, 5, 0), {0, -1, 0}, 20, Layers::Mask({"Pedestrian"}));
    if (!open && ++closed < 5)
      ADD_FAILURE() << middle.x << ' ' << middle.y << ' ' << middle.z << " meets "
                    << (hit ? hit.collider->object->name : "nothing");
  }
  EXPECT_EQ(closed, 0);
}

TEST_F(City, CarsCanAppearAtEveryStartPoint) {
  std::map<std::string, int> points;
  for (const StartPoint* point : FindAll<StartPoint>()) {
    const vec3 place = point->Position();
    ++points[point->object->tag];
    EXPECT_TRUE(OnRoad(place) && Free(place, 2.5f) && Navigation::Nearest(place, 1)) << point->object->name;
  }
  EXPECT_EQ(points, (std::map<std::string, int>{
                        {"startPoint", 8}, {"TutorialNineSpawnPoint", 1}, {"TutorialTwoSpawnPoint", 1}}));
}

TEST_F(City, EveryTrackCanBeDriven) {
  int tracks = 0;
  std::vector<vec3> route;
  for (int number = 1; number <= 80; ++number) {
    const TrackData* track = TrackData::Numbered(number);
    if (!track) continue;
    ++tracks;
    for (int slot = 0; slot < 8; ++slot)
      EXPECT_TRUE(OnRoad(track->GridPlace(slot))) << "track " << number << " slot " << slot;
    EXPECT_TRUE(OnRoad(track->goal)) << "track " << number;
    vec3 from = track->start;
    for (size_t i = 0; i < track->waypoints.size(); ++i) {
      const vec3 to = track->waypoints[i];
      EXPECT_TRUE(OnRoad(to) && Free(to, 3.2f)) << "track " << number << " waypoint " << i;
      EXPECT_EQ(Navigation::Route(from, to, route), RouteStatus::Complete) << "track " << number << " waypoint " << i;
      EXPECT_LT(glm::distance(from, to), 60) << "track " << number << " waypoint " << i;
      from = to;
    }
    EXPECT_GE(glm::distance(track->start, track->waypoints.front()), 20) << "track " << number;
    EXPECT_LE(glm::distance(track->goal, track->waypoints.back()), 35) << "track " << number;
    EXPECT_EQ(LineCrossings(*track), 1) << "track " << number;
  }
  EXPECT_GE(tracks, 4);
}
