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
    Scene::LoadNow("first_drive");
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

TEST_F(City, StreetsAreOpenWhereRoutesLead) {
  const std::vector<vec3> corners = Navigation::Triangles();
  ASSERT_GT(corners.size(), 300u);
  int closed = 0;
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    const vec3 middle = (corners[i] + corners[i + 1] + corners[i + 2]) / 3.f;
    const Hit hit = Below(middle);
    const bool open =
        hit && hit.collider->object->tag == "Road" && std::abs(hit.point.y - middle.y) < 1.1f && Free(middle, 1);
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
      from = to;
    }
  }
  EXPECT_GE(tracks, 4);
}
