#pragma once
#include <chrono>

#include "engine/assets/Content.h"
#include "engine/base/File.h"
#include "engine/navigation/Navigation.h"
#include "game/driving/city/lanes/LaneNetwork.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "tests/engine/navigation/RandomPosition.h"

// Generates guide lines from random lanes to random places on the open streets, and checks them every two metres. The
// city has to be loaded.
struct RouteSurvey {
  int routes = 0, none = 0, beyond = 0;              // `none`: no route found; `beyond`: does not end at the goal
  int offRoad = 0, againstLane = 0, closedLand = 0;  // routes with at least one such point
  double total = 0;                                  // milliseconds, over all routes
  double worst = 0;                                  // milliseconds, the slowest route
  double length = 0;                                 // metres, over all routes
  std::vector<std::string> errors;                   // what is wrong, where, and on which route

  void Run(int starts, int goals) {
    WayPointTracker* car = (new SceneObject("Car"))->Add<WayPointTracker>();
    const uint32_t open = uint32_t(NavMeshController::Instance()->GetAreaMask(-1));
    // The first route also loads the lanes, which must not count in the measured times.
    car->GenerateDirectPathToGoal(vec3(91, 85.2f, 134), vec3(91, 85.2f, 200));
    for (int i = 0; i < starts; ++i) {
      const auto [position, heading] = Start(open);
      car->transform->SetWorldPose(position, LookRotation(heading));
      for (int k = 0; k < goals; ++k) CheckRoute(*car, RandomPosition(open), open);
    }
    Destroy(car->object);
  }

  // Returns a random position on or beside a lane, and the direction of traffic there.
  static std::pair<vec3, vec3> Start(uint32_t open, float aside = 1.5f) {
    static const auto lanes =
        FromJsonOrThrow<std::vector<Lane>>(ParseJson(Content::ReadOrThrow("city/lanes.json"), "lanes"), "lanes");
    for (int tries = 0;; ++tries) {
      if (tries == 10000) throw std::runtime_error(fmt::format("no open street, areas {}", open));
      const Lane& lane = lanes[Random::Range(0, int(lanes.size()))];
      const size_t node = size_t(Random::Range(0, int(lane.nodes.size()) - 1));
      const vec3 heading = glm::normalize(lane.nodes[node + 1] - lane.nodes[node]);
      const vec3 position = Lerp(lane.nodes[node], lane.nodes[node + 1], Random::Value()) +
                            vec3(heading.z, 0, -heading.x) * Random::Range(-aside, aside);
      if (Navigation::Nearest(position, 1.5f, open)) return {position + vec3(0, 0.4f, 0), heading};
    }
  }

 private:
  void CheckRoute(WayPointTracker& car, vec3 goal, uint32_t open) {
    const vec3 from = car.transform->WorldPosition();
    const auto begun = std::clock();
    const std::vector<vec3> line = car.GenerateDirectPathToGoal(from, goal);
    const double spent = double(std::clock() - begun) * 1000 / CLOCKS_PER_SEC;
    ++routes;
    total += spent;
    worst = std::max(worst, spent);
    if (line.size() < 2) {
      ++none;
      return;
    }
    bool off = false, against = false, closed = false;
    const auto note = [&](bool& flag, bool wrong, const char* what, vec3 position) {
      if (wrong && !flag)
        errors.push_back(fmt::format("{} at {:.0f}, {:.0f} from {:.0f}, {:.0f} to {:.0f}, {:.0f}", what, position.x,
                                     position.z, from.x, from.z, goal.x, goal.z));
      flag |= wrong;
    };
    constexpr float endZone = 25;  // metres from either end within which the line may cross its own street
    float metres = 0, lineLength = 0;
    for (size_t i = 1; i < line.size(); ++i) lineLength += glm::distance(line[i - 1], line[i]);
    length += lineLength;
    for (size_t i = 1; i < line.size(); ++i) {
      const float leg = glm::distance(line[i - 1], line[i]);
      const int pieces = std::max(1, int(leg / 2));
      for (int s = 0; s < pieces; ++s) {
        const vec3 position = Lerp(line[i - 1], line[i], float(s) / float(pieces));
        const float at = metres + leg * float(s) / float(pieces);
        note(off, !WayPointTracker::IsOnRoad(position), "off the road", position);
        note(closed, !Navigation::Nearest(position, 2.5f, open), "on closed land", position);
        if (at > endZone && at < lineLength - endZone && leg > 0.1f)
          note(against, LaneNetwork::OfCity().CompareDirection(position, line[i] - line[i - 1]).value_or(1) < -0.5f,
               "against a lane", position);
      }
      metres += leg;
    }
    bool misses = false;
    note(misses, glm::distance(vec2(line.back().x, line.back().z), vec2(goal.x, goal.z)) > 1, "ends", line.back());
    offRoad += off;
    againstLane += against;
    closedLand += closed;
    beyond += misses;
  }
};
