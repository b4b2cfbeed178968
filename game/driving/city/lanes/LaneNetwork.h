#pragma once
#include "engine/base/Spline.h"
#include "game/Game.h"
#include "game/driving/city/traffic/Lane.h"

// The lanes of the city as a driver uses them: the shortest way from where a car stands to a place on a street, round
// every corner in the right lane. Lanes that run side by side in one direction count as one way. A driver who has to
// turn round does so at a crossing. Lengths are metres.
class LaneNetwork {
 public:
  explicit LaneNetwork(const std::vector<Lane>& lanes);
  static const LaneNetwork& OfCity();  // of content city/lanes.json

  // Points a few metres apart, from the car to the goal. Only on land that belongs to `openAreas` of the navigation
  // mesh. Empty if the car or the goal is not on such a street. Not to be asked before that mesh is loaded: which
  // streets are open is remembered.
  std::vector<vec3> FindWay(vec3 car, vec3 heading, vec3 goal, uint32_t openAreas) const;

  size_t Count() const { return ways.size(); }
  // How well a direction agrees with the lane at a place: 1 along it, −1 against it; none where there is no lane.
  std::optional<float> Agrees(vec3 place, vec3 direction) const;
  struct OnLane {
    vec3 place, way;  // on it, and where it leads
  };
  std::optional<OnLane> Beside(vec3 place, vec3 direction) const;  // the nearest lane that leads there

 private:
  static constexpr float sameDirection = 0.7f;  // cosine: ways less than about 45 degrees apart lead in one direction

  struct Link {  // from a lane of one way to a lane of the next
    size_t way;
    int lane, nextLane;
  };
  struct Way {
    std::vector<Spline> lanes;  // from the middle of the street outwards
    std::vector<Link> links;
    std::optional<size_t> opposite;
    size_t begins = 0, ends = 0;  // crossings
    Bounds bounds;
    float Length() const { return lanes.front().Length(); }
    vec3 At(float share, int lane = 0) const { return lanes[size_t(lane)].At(share * lanes[size_t(lane)].Length()); }
    vec3 Direction(float share, int lane = 0) const {
      return lanes[size_t(lane)].Direction(share * lanes[size_t(lane)].Length());
    }
    int NearestLane(float share, vec3 place) const;
  };
  struct Place {  // where something is: beside ways, or on a crossing
    struct Beside {
      size_t way;
      float share, away;
    };
    std::vector<Beside> beside;
    std::optional<size_t> crossing;
  };
  struct Open {  // which parts of the city may be used
    uint32_t areas = 0;
    std::vector<char> ways, crossings;
  };
  struct Leg {
    size_t way;
    float from = 0, to = 1;  // shares
  };

  void JoinSides();
  void FindCrossings();
  const Open& OpenIn(uint32_t areas) const;
  Place Find(vec3 place, const Open& open) const;
  // LaneSearch.cpp
  struct Search;
  std::vector<Leg> Shortest(const Place& car, vec3 at, vec3 heading, const Place& goal, vec3 to,
                            const Open& open) const;
  void TurnBeforeWalls(std::vector<Leg>& legs, const Open& open) const;
  // LaneLine.cpp
  std::vector<vec3> Draw(const std::vector<Leg>& legs, vec3 car, vec3 heading, vec3 goal, const Place& start,
                         const Place& end) const;
  Link TurnInto(size_t next, size_t way, int lane) const;
  void AddLeg(std::vector<vec3>& line, const Leg& leg, int lane, int leave) const;
  void AddTurn(std::vector<vec3>& line, const Leg& leg, const Leg& onto, const Link& turn) const;

  std::vector<Way> ways;
  std::vector<vec3> crossings;  // their middles
  mutable Open known;
};
