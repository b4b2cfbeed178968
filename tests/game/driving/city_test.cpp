// What cars, routes and guide lines rely on, all over the built city.
#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/base/File.h"
#include "engine/base/Spline.h"
#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/quality/RiziRodTeleport.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/vehicles/ParkedCars.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "tests/engine/navigation/RandomPosition.h"

namespace {

struct City : testing::Test {
  TestApp app;
  uint32_t walls = Layers::Mask({"Building", "Obstacles", "TrafficPassableWall"}),
           ground = Layers::Mask({"Default", "Pedestrian"});

  City() {
    GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
    Scene::LoadNow("game_newroadnetwork");
    for (int i = 0; i < 5; ++i) app.Step();
    Close({});
  }
  // Leaves only these walls active, and no gates.
  void Close(const std::vector<std::string>& standing) {
    for (SceneObject* wall : FindByName("Zones")->Children()) wall->SetActive(Contains(standing, wall->name));
    app.Step();
  }
  Hit Below(vec3 position) { return Physics::Ray(position + vec3(0, 6, 0), {0, -1, 0}, 20, ground); }
  static bool IsGround(const SceneObject& o) { return o.tag == "Road" || o.layer == Layers::Named("Pedestrian"); }
  bool OnRoad(vec3 position) {
    const Hit hit = Below(position);
    return hit && hit.collider->object->tag == "Road";
  }
  bool Free(vec3 position, float around) {
    Collider* found[4];
    return !Physics::OverlapBox(position + vec3(0, 1.2f, 0), vec3(around, 0.6f, around), quat(1, 0, 0, 0), found,
                                walls);
  }
  // Flood-fills everything that a car can reach from a street in Centre, in cells of 3 metres. Calls `visit` for each
  // cell, and tells it whether there is ground. Returns the number of cells.
  size_t Flood(const std::function<void(vec3 position, bool ground)>& visit) {
    constexpr float step = 3;
    const auto centre = [](ivec2 cell) { return vec3(float(cell.x) + 0.13f, 0, float(cell.y) + 0.17f) * step; };
    std::set<std::pair<int, int>> seen;
    std::vector<std::pair<ivec2, float>> open{{{28, 0}, 85.2f}};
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
        // A car doesn't climb benches
        if (hit) open.push_back({next, IsGround(*hit.collider->object) ? hit.point.y : height});
        visit(to, bool(hit));
      }
    }
    return seen.size();
  }
};

// The areas of the navigation mesh, in the order in which they open to a player.
std::vector<std::string> Lands() {
  std::vector<std::string> lands;
  const Json zones = ParseJson(ReadFileOrThrow("content/city/zones.json"), "zones.json");
  for (const Json& land : zones["lands"]) lands.push_back(land["area"]);
  return lands;
}

// Counts how often a lap crosses the finish line, on the street where that line is.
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

TEST_F(City, CollidersHaveTheExpectedNamesLayersAndTags) {
  struct Kind {
    std::string_view stem, layer, tag;
    int least = 21;  // the smallest number of them in the city
    bool guideLineAvoidsIt = false;
  };
  constexpr Kind kinds[] = {{"Road_", "Default", "Road"},    {"Crossing_", "Default", "Road"},
                            {"Pavement_", "Pedestrian", ""}, {"Building_", "Building", ""},
                            {"Wall_", "Obstacles", ""},      {"Fence_", "Obstacles", ""},
                            {"StreetLight_", "Default", ""}, {"TrafficSystem TrafficLight_", "Default", ""},
                            {"Bench_", "Default", ""},       {"Trunk_", "Default", "", 21, true},
                            {"Trash_", "Default", ""},       {"Hydrant_", "Default", ""},
                            {"Planter_", "Default", ""},     {"BusStop_", "Default", ""},
                            {"ParkedCar_", "Default", ""},   {"Post_", "Default", "", 6, true}};
  std::map<std::string_view, int> seen;
  std::set<std::string> names;
  for (const Collider* collider : FindByName("InGameObjects")->AllInChildren<Collider>()) {
    const SceneObject& object = *collider->object;
    if (collider->isTrigger) continue;
    EXPECT_TRUE(names.insert(object.name).second) << object.name << " exists twice";
    const Kind* kind = std::find_if(std::begin(kinds), std::end(kinds), [&](const Kind& k) {
      return object.name.starts_with(k.stem) &&
             object.name.find_first_not_of("0123456789", k.stem.size()) == std::string::npos;
    });
    ASSERT_NE(kind, std::end(kinds)) << object.name;
    ++seen[kind->stem];
    EXPECT_EQ(object.layer, Layers::Named(kind->layer)) << object.name;
    EXPECT_EQ(object.tag, kind->tag) << object.name;
    const vec3 size = collider->GetBounds().Size();
    if (kind->layer == "Obstacles")
      EXPECT_TRUE(RoadProbes::IsRealWallCollider(collider, {1, 0, 0})) << object.name << ": rivals ignore it";
    if (kind->layer != "Default" || !kind->tag.empty()) continue;
    EXPECT_NE(ground::IsRoadsideObject(object.name), kind->guideLineAvoidsIt) << object.name;
    EXPECT_LE(size.x * size.z, 1.5f * 3) << object.name;  // rivals steer round small obstacles only
    const vec3 position = object.transform->WorldPosition();
    if (kind->stem != "ParkedCar_")
      EXPECT_FALSE(Navigation::Nearest({position.x, 85.2f, position.z}, 0.1f)) << object.name << " stands in the road";
  }
  for (const Kind& kind : kinds) EXPECT_GE(seen[kind.stem], kind.least) << kind.stem;
}

TEST_F(City, StreetsExistWhereOtherCodeExpectsThem) {
  using Spots = Qv::City::RiziRodTeleport;
  // Testers can teleport their car to these places. DrivingOptions.cpp has the headings.
  for (const auto& [position, heading] : {std::pair(Spots::ArtDecoStripPosition, 90.f),
                                          {Spots::BayfrontBoulevardPosition, 95.f},
                                          {Spots::CausewayCrestPosition, 90.f},
                                          {Spots::WestJoinPosition, 0.f},
                                          {Spots::EastJoinPosition, 0.f}}) {
    constexpr float drop = 0.4f;  // metres from the car's position down to the road
    const vec3 ahead = FromEuler({0, heading, 0}) * vec3(0, 0, 1);
    for (const float metres : {-12.f, 0.f, 12.f})
      EXPECT_TRUE(OnRoad(position + ahead * metres)) << position.x << ' ' << position.z << " at " << metres;
    EXPECT_NEAR(Below(position).point.y, position.y - drop, 0.2f) << position.x << ' ' << position.z;
  }
  for (const char* light : {"day", "night"}) {  // shadows and lamps shine on the ground at this height
    View::SetEnvironment(light);
    EXPECT_NEAR(View::environment.ground, Below(Spots::BayfrontBoulevardPosition).point.y, 0.15f) << light;
  }
  constexpr vec3 emergencyStart = CarManager::FALLBACK_SPAWN_POSITION;
  EXPECT_TRUE(Navigation::Nearest({emergencyStart.x, 85.2f, emergencyStart.z}, 30));
  // In two strips the HUD would show DOWNTOWN (DrivingHUDModernizer::ResolveDistrictAt), although they belong to no
  // open area. So there must not be a street in them.
  for (float x = 530; x < 780; x += 5) EXPECT_FALSE(Navigation::Nearest({x, 85.2f, 540}, 15)) << x;
  for (float x = -600; x < -390; x += 5) EXPECT_FALSE(Navigation::Nearest({x, 85.2f, -70}, 5)) << x;
  Collider* found[1];  // cars wait at the world's origin, so it has to be empty
  EXPECT_EQ(Physics::OverlapBox({0, 0, 0}, {20, 20, 20}, quat(1, 0, 0, 0), found, ~0u, true), 0);
}

TEST_F(City, StreetSegmentsHaveAUsefulSizeAndCentre) {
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

TEST_F(City, TheGroundHasNoHoles) {
  int holes = 0;
  const size_t seen = Flood([&](vec3 position, bool ground) {
    if (!ground && ++holes < 5) ADD_FAILURE() << "no ground at " << position.x << ' ' << position.z;
  });
  EXPECT_EQ(holes, 0);
  EXPECT_GT(seen, 50000u);
}

// Which walls are active depends on the player's zone. ZoneWallsByZone in tools/city/main.cpp sets them, except for the
// great wall, which GameScene.cpp activates. Every open area can be reached, and nothing behind the walls can.
TEST_F(City, ZoneWallsLeaveNoGaps) {
  const struct {
    int zone;
    std::vector<std::string> walls, closed;
  } cases[] = {{0, {"NorthWall", "GreatWall"}, {"Tier2", "Tier4", "Tier7"}},
               {1, {"GreatWall", "ShoreWall"}, {"Tier4", "Tier7"}},
               {3, {"ShoreWall"}, {"Tier7"}}};
  const std::vector<std::string> lands = Lands();
  for (const auto& c : cases) {
    SCOPED_TRACE(c.zone);
    Close(c.walls);
    uint32_t closed = 0, reached = 0;
    for (const std::string& land : c.closed) closed |= Navigation::Area(land);
    int behind = 0;
    constexpr float toWall = 12;  // metres of closed street before the wall
    Flood([&](vec3 position, bool) {
      for (const std::string& land : lands)
        if (const uint32_t area = Navigation::Area(land); Navigation::Nearest(position, 1, area)) reached |= area;
      if (!Navigation::Nearest(position, 1, closed) || Navigation::Nearest(position, toWall, ~closed)) return;
      if (++behind < 5) ADD_FAILURE() << "a gap in the walls at " << position.x << ' ' << position.z;
    });
    EXPECT_EQ(behind, 0);
    for (const std::string& land : lands) {
      const uint32_t area = Navigation::Area(land);
      if (!(area & closed)) EXPECT_TRUE(reached & area) << land << " is cut off";
    }
  }
}

TEST_F(City, EveryLaneIsClearAndConnected) {
  const Json lanes = ParseJson(Content::ReadOrThrow("city/lanes.json"), "lanes");
  ASSERT_GT(lanes.size(), 400u);
  std::map<std::string, const Json*> named;
  for (const Json& lane : lanes) named[lane["name"]] = &lane;
  const auto node = [](const Json& lane, size_t i) {
    const Json& n = lane["nodes"][i];
    return vec3(n[0].get<float>(), n[1].get<float>(), n[2].get<float>());
  };
  for (const Json& lane : lanes) {
    const size_t count = lane["nodes"].size();
    const std::string name = lane["name"];
    for (size_t i = 0; i + 1 < count; ++i)
      for (int k = 0; k < 5; ++k) {
        const vec3 position = glm::mix(node(lane, i), node(lane, i + 1), float(k) / 5);
        const auto mesh = Navigation::Nearest(position, 1.1f);
        const vec3 high = position + vec3(0, 50, 0);
        EXPECT_TRUE(OnRoad(position)) << name << " at " << position.x << ' ' << position.z;
        EXPECT_TRUE(mesh && Free(position, 2.1f)) << name << " at " << position.x << ' ' << position.z;
        EXPECT_FALSE(Physics::Ray(position + vec3(0, 5, 0), {0, -1, 0}, 20, Layers::Mask({"Pedestrian"}))) << name;
        EXPECT_NEAR(Physics::Ray(high, {0, -1, 0}, 60, ground).point.y, position.y, 0.3f)
            << name << " lies below a road";
      }
    ASSERT_FALSE(lane["next"].empty()) << name << " is a dead end";
    for (const Json& next : lane["next"]) {
      const Json& other = *named.at(next["lane"]);
      const vec3 way[] = {node(lane, count - 2), node(lane, count - 1), node(other, 0), node(other, 1)};
      EXPECT_LT(glm::distance(way[1], way[2]), 45) << name;
      for (int k = 0; k < 2; ++k)
        EXPECT_GT(glm::dot(glm::normalize(way[k + 1] - way[k]), glm::normalize(way[k + 2] - way[k + 1])), -0.17f)
            << name << " turns back at " << way[k + 1].x << ' ' << way[k + 1].z;
    }
  }
}

// Areas open in this order, and a player never has to leave the open ones to reach any part of them.
TEST_F(City, EachAreaIsReachableThroughEarlierAreas) {
  uint32_t open = 0;
  std::vector<vec3> route;
  for (const std::string& land : Lands()) {
    const uint32_t area = Navigation::Area(land);
    ASSERT_NE(area, 0u) << land;
    open |= area;
    const vec3 home = *Navigation::Nearest({85, 85.2f, 100}, 20);
    for (int i = 0; i < 40; ++i) {
      const vec3 position = RandomPosition(area);
      EXPECT_EQ(Navigation::Route(home, position, route, open), RouteStatus::Complete)
          << land << ' ' << position.x << ' ' << position.z;
    }
  }
  const uint32_t shore = Navigation::Area("Tier7");  // only two streets lead there
  for (float x = -600; x < 770; x += 5) {
    const bool join = std::abs(x + 30) < 9 || std::abs(x - 421) < 9;
    EXPECT_EQ(Navigation::Nearest({x, 85.2f, 945}, 1, ~shore).has_value(), join) << x;
  }
}

TEST_F(City, CarsCanSpawnAtEveryStartPoint) {
  std::map<std::string, int> points;
  for (const StartPoint* point : FindAll<StartPoint>()) {
    const vec3 position = point->Position();
    ++points[point->object->tag];
    EXPECT_TRUE(OnRoad(position) && Free(position, 2.5f) && Navigation::Nearest(position, 1)) << point->object->name;
    EXPECT_TRUE(Navigation::Nearest(position, 1, Navigation::Area("Tier0"))) << point->object->name;
    const vec3 ahead = point->transform->Forward(), right = point->transform->Right();
    for (float metres = -18; metres <= 40; metres += 2)  // other players start behind
      EXPECT_TRUE(OnRoad(position + ahead * metres) && Free(position + ahead * metres, 1.2f))
          << point->object->name << " isn't free at " << metres;
    EXPECT_GT(Navigation::DistanceToEdge(position - right * 2.f, 20), Navigation::DistanceToEdge(position, 20))
        << point->object->name << " is on the left side of the street";
  }
  EXPECT_EQ(points, (std::map<std::string, int>{
                        {"startPoint", 8}, {"TutorialNineSpawnPoint", 1}, {"TutorialTwoSpawnPoint", 1}}));
  // The first ride needs a straight street with a passenger on it, and the street where the passenger wants to go.
  const vec3 first = FindByTag("TutorialTwoSpawnPoint")->transform->WorldPosition();
  for (float metres = 0; metres <= 130; metres += 5) EXPECT_TRUE(OnRoad(first + vec3(0, 0, metres))) << metres;
  EXPECT_TRUE(OnRoad(first + vec3(150, 0, 50)));
}

TEST_F(City, FullThrottleFromEveryStartFollowsTheStreet) {
  CarManager* manager = CarManager::Instance();
  manager->trackRewind = false;
  for (const StartPoint* point : FindAll<StartPoint>())
    for (const float behind : {0.f, 18.f}) {
      const vec3 position = point->Position() - point->transform->Forward() * behind;
      VKX_CarControllerV3* car = manager->ReplaceCar(0, position, point->Rotation());
      app.Run(0.5f);
      car->gasInput = 1;
      app.Run(3);
      const vec3 reached = car->transform->WorldPosition();
      EXPECT_TRUE(OnRoad(reached) && car->speed > 30 && glm::distance(position, reached) > 10)
          << point->object->name << ": " << car->speed << " km/h after " << glm::distance(position, reached) << " m";
    }
}

TEST_F(City, EveryTrackCanBeDriven) {
  ASSERT_FALSE(TrackData::All().empty());
  std::vector<vec3> route;
  for (const TrackData& track : TrackData::All()) {
    const int number = track.number;
    SceneObject* dressing = CopyObject(Template::Load(track.dressing));
    app.Step();
    for (int slot = 0; slot < TrackData::gridSlots; ++slot)
      EXPECT_TRUE(OnRoad(track.GridPosition(slot))) << "track " << number << " slot " << slot;
    const vec3 ahead = FromEuler({0, track.goalAngle, 0}) * vec3(0, 0, 1);
    for (float metres = 0; metres <= (RacingTrack::IsDragLevel(number) ? 250 : 60); metres += 10)
      EXPECT_TRUE(OnRoad(track.goal + ahead * metres))
          << "track " << number << ' ' << metres << " m past its finish line";
    if (track.Circuit())
      EXPECT_GT(glm::dot(track.GridPosition(TrackData::gridSlots - 1) - track.goal, ahead), 0) << "track " << number;
    vec3 from = track.start;
    for (size_t i = 0; i < track.waypoints.size(); ++i) {
      const vec3 to = track.waypoints[i];
      EXPECT_TRUE(OnRoad(to) && Free(to, 3.2f)) << "track " << number << " waypoint " << i;
      EXPECT_EQ(Navigation::Route(from, to, route), RouteStatus::Complete) << "track " << number << " waypoint " << i;
      EXPECT_LT(glm::distance(from, to), 60) << "track " << number << " waypoint " << i;
      from = to;
    }
    EXPECT_GE(glm::distance(track.start, track.waypoints.front()), 20) << "track " << number;
    EXPECT_LE(glm::distance(track.goal, track.waypoints.back()), 35) << "track " << number;
    EXPECT_EQ(LineCrossings(track), 1) << "track " << number;
    for (const BoxCollider* boards : dressing->AllInChildren<BoxCollider>()) {
      if (!boards->object->name.starts_with("RoadBlocker_")) continue;
      constexpr float widestPavement = 8, narrowestCar = 1.7f;  // metres
      for (const float end : {-0.49f, 0.49f}) {
        const vec3 position = boards->transform->ToWorld(vec3(end, 0.4f, -0.49f) * boards->size);
        const Hit house = Physics::Ray(position, -boards->transform->Forward(), widestPavement - boards->size.z, walls);
        EXPECT_FALSE(house && house.distance > narrowestCar)
            << "track " << number << ": cars get behind the boards at " << position.x << ' ' << position.z;
      }
    }
    Destroy(dressing);
    app.Step();
  }
}

// A player who drives along the kerb or on the pavement all the way still passes each waypoint, and is never told to
// turn round. One who drives the wrong way is told so.
TEST_F(City, OnlyWrongWayDriversAreToldToTurnRound) {
  WayPointTracker* tracker = (new SceneObject("Car"))->Add<WayPointTracker>();
  tracker->nextWaypointPassRadius =
      Template::Load("Playable Cars/Pipkin")->Get<WayPointTracker>()->nextWaypointPassRadius;
  GuideArrowControl* arrow = (new SceneObject("Arrow"))->Add<GuideArrowControl>();
  const std::vector<RacingTrack*> tracks = FindAll<RacingTrack>(Inactive::Include);
  ASSERT_FALSE(tracks.empty());
  for (RacingTrack* track : tracks) {
    std::vector<vec3> positions{track->startingPoint->WorldPosition()};
    for (const auto& waypoint : track->wayPointsContainer->waypoints)
      positions.push_back(waypoint->transform->WorldPosition());
    const Spline way(positions);
    for (const float aside : {-9.f, -5.f, 5.f, 9.f}) {
      const auto drive = [&](float metres, float direction) {
        const vec3 ahead = way.Direction(metres);
        tracker->transform->SetWorldPose(way.At(metres) + vec3(ahead.z, 0, -ahead.x) * aside,
                                         LookRotation(ahead * direction));
        tracker->OnUpdate();
      };
      drive(0, 1);
      tracker->Init(arrow, track->wayPointsContainer.Get());
      drive(2, -1);
      EXPECT_TRUE(arrow->wrongWay) << track->level;
      for (float metres = 0; metres < way.Length(); metres += 2) {
        drive(metres, 1);
        ASSERT_FALSE(arrow->wrongWay) << track->level << ", " << aside << " m aside, after " << metres << " m";
      }
      EXPECT_TRUE(tracker->HasCoveredAllWayPoints()) << track->level << ", " << aside << " m aside";
    }
  }
}

// No two courses feel like the same one when they are raced one after the other.
TEST_F(City, CoursesShareAtMostHalfOfTheirRoute) {
  constexpr float spacing = 8, near = 9;  // metres
  struct Way {
    int number;
    std::vector<std::pair<vec3, vec3>> places;  // positions and directions
  };
  std::vector<Way> ways;
  for (const TrackData& track : TrackData::All()) {
    if (Contains(VKX_PhotonNetwork::LiveRaceTrackId, track.number)) continue;
    const Spline line(track.waypoints, track.Circuit());
    ways.push_back({track.number, {}});
    for (float at = 0; at < line.Length(); at += spacing)
      ways.back().places.push_back({line.At(at), line.Direction(at)});
  }
  for (const Way& way : ways)
    for (const Way& other : ways) {
      if (&way == &other) continue;
      const auto shared = std::count_if(way.places.begin(), way.places.end(), [&](const auto& place) {
        return std::any_of(other.places.begin(), other.places.end(), [&](const auto& there) {
          return glm::distance(place.first, there.first) < near && glm::dot(place.second, there.second) > 0.7f;
        });
      });
      EXPECT_LE(float(shared) / float(way.places.size()), 0.5f) << way.number << " and " << other.number;
    }
}

TEST_F(City, SeamsDoNotJoltCarsAndKerbsDoNotStopThem) {
  CarManager* manager = CarManager::Instance();
  manager->trackRewind = false;
  const auto place = [&](vec3 at, float heading) {
    VKX_CarControllerV3* car = manager->ReplaceCar(50, at, FromEuler({0, heading, 0}));
    app.Run(1);
    car->gasInput = 1;
    return car;
  };
  VKX_CarControllerV3* car = place({85, 85.65f, -290}, 0);
  const float level = car->transform->WorldPosition().y;
  while (car->transform->WorldPosition().z < 500) {  // over a dozen street segments
    app.Step();
    ASSERT_NEAR(car->transform->WorldPosition().y, level, 0.04f) << car->transform->WorldPosition().z;
  }
  EXPECT_GT(car->speed, 200);
  car = place({200, 85.65f, 150}, 40);
  app.Run(2.5f);
  EXPECT_GT(car->transform->WorldPosition().x, 207) << "stuck at the kerb";
  EXPECT_EQ(Below(car->transform->WorldPosition()).collider->material, "pavement");  // it slows cars down
  EXPECT_EQ(Below({-100, 85.2f, 170}).collider->material, "grass");                  // grass does, too
}

TEST_F(City, CarsKeepTheirSpeedAlongRailings) {
  constexpr float railing = 777.9f, pace = 30;  // metres east, m/s
  CarManager* manager = CarManager::Instance();
  manager->trackRewind = false;
  const quat heading = FromEuler({0, 3, 0});
  VKX_CarControllerV3* car = manager->ReplaceCar(0, {railing - 2, 85.8f, 700}, heading);
  app.Run(1);
  const float height = car->transform->WorldPosition().y;
  for (float z = 700; z < 730; ++z) {
    car->ResetCar({railing - 1.2f, height, z}, heading);
    car->SetCanControl(true);
    car->ResumeAt(heading * vec3(0, 0, pace));
    car->gasInput = 1;
    app.Run(0.8f);
    EXPECT_GT(glm::length(car->rigid->Velocity()), 0.8f * pace) << "from " << z;
  }
}

TEST_F(City, EveryCarComesToRestOnItsWheels) {
  CarManager* manager = CarManager::Instance();
  manager->trackRewind = false;
  for (const CarDataInfo& data : CarDataManager::Instance()->staticData->CarsData) {
    ASSERT_TRUE(CarManager::Model(data)) << data.PrefabName;
    const VKX_CarControllerV3* car =
        manager->ReplaceCar(data.Id, {85, 86.1f, 100}, quat(1, 0, 0, 0), {.isControllable = false});
    app.Run(2);
    const Transform& at = *car->transform;
    EXPECT_TRUE(at.Up().y > 0.999f && std::abs(at.WorldPosition().y - 85.6f) < 0.12f && car->speed < 0.5f)
        << data.PrefabName << " at " << at.WorldPosition().y << ", leaning " << at.Up().y << ", speed " << car->speed;
  }
}

// Distant parked cars are drawn as boxes. Up close, each is a full model, however many the player has passed.
TEST_F(City, ParkedCarsAreFullModelsUpClose) {
  Camera* eye = (new SceneObject("Eye"))->Add<Camera>();
  const ParkedCars& parked = *Find<ParkedCars>();
  ASSERT_FALSE(parked.cars.empty());
  for (size_t i = 0; i < parked.cars.size(); i += 10) {
    const vec3 position = parked.cars[i].position, paint = parked.cars[i].paint;
    eye->transform->SetWorldPosition(position + vec3(0, 2, 0));
    app.Step();
    const auto models = parked.object->AllInChildren<MeshRenderer>();
    EXPECT_TRUE(std::ranges::any_of(models,
                                    [&](const MeshRenderer* car) {
                                      return car->Enabled() &&
                                             glm::distance(car->transform->WorldPosition(), position) < 0.1f &&
                                             glm::distance(vec3(car->values0), paint * paint) < 0.01f;
                                    }))
        << position.x << ' ' << position.z;
  }
}
