#pragma once
#include "engine/base/Spline.h"
#include "game/Game.h"
#include "game/driving/city/traffic/Lane.h"

// Finds routes along the city's lanes: the shortest drive from a car's position to a point on a street, using the
// correct lane for every turn. U-turns are only made at junctions, or shortly before closed ones. Lengths are metres.
class LaneNetwork {
 public:
  explicit LaneNetwork(const std::vector<Lane>& lanes);
  static const LaneNetwork& OfCity();  // of content city/lanes.json

  // Returns points a few metres apart, from the car to the goal. Only uses streets within `openAreas` of the navigation
  // mesh. Returns nothing if the car or the goal isn't on such a street. Load that mesh before the first call, because
  // the open streets are cached.
  std::vector<vec3> FindRoute(vec3 car, vec3 heading, vec3 goal, uint32_t openAreas) const;

  size_t Count() const { return ways.size(); }
  // Compares a direction with that of the lane at a position: 1 = along it, −1 = against it. Empty if there is no lane.
  std::optional<float> CompareDirection(vec3 position, vec3 direction) const;
  struct LanePoint {
    vec3 position, direction;  // of the lane there
  };
  std::optional<LanePoint> Beside(vec3 position, vec3 direction) const;  // the nearest lane that leads this way

 private:
  static constexpr float sameDirection = 0.7f;               // cosine; about 45 degrees
  static constexpr float uTurnStart = 24, uTurnCentre = 12;  // metres before a closed junction
  static_assert(uTurnStart > uTurnCentre);

  struct Link {  // from a lane of one way to a lane of the next
    size_t way;
    int lane, nextLane;
  };
  // One direction of a street between two junctions, with all its lanes.
  struct Way {
    std::vector<Spline> lanes;  // from the middle of the street outwards
    std::vector<Link> links;
    std::optional<size_t> opposite;
    size_t startJunction = 0, endJunction = 0;  // indices in `junctions`
    Bounds bounds;
    float Length() const { return lanes.front().Length(); }
    vec3 At(float fraction, int lane = 0) const { return lanes[lane].At(fraction * lanes[lane].Length()); }
    vec3 Direction(float fraction, int lane = 0) const {
      return lanes[lane].Direction(fraction * lanes[lane].Length());
    }
    int NearestLane(float fraction, vec3 position) const;
  };
  struct Place {  // a position in the network: beside the ways of a street, or on a junction
    struct OnWay {
      size_t way;
      float fraction;  // position along the way
      float away;      // metres from the way's innermost lane
    };
    std::vector<OnWay> onWays;
    std::optional<size_t> junction;
  };
  struct Open {  // the ways and junctions that a route may use within these areas
    uint32_t areas = 0;
    std::vector<char> ways, junctions;
  };
  struct Leg {  // a part of a route
    size_t way;
    float from = 0, to = 1;  // fractions of the way
  };

  void FindOpposites();
  void FindJunctions();
  const Open& OpenIn(uint32_t areas) const;
  Place Find(vec3 position, const Open& open) const;
  // LaneSearch.cpp
  struct Search;
  float Metres(const Leg& leg) const { return (leg.to - leg.from) * ways[leg.way].Length(); }
  std::optional<Leg> GoalAhead(const std::vector<Place::OnWay>& starts, const Place& goal) const;
  std::vector<Leg> Shortest(const Place& car, vec3 carPosition, vec3 heading, const Place& goal, vec3 goalPosition,
                            const Open& open) const;
  void PlaceUTurns(std::vector<Leg>& legs, const Open& open) const;
  // LaneLine.cpp
  std::vector<vec3> Draw(const std::vector<Leg>& legs, vec3 car, vec3 heading, vec3 goal, const Place& start,
                         const Place& end) const;
  Link ChooseTurn(size_t next, size_t way, int lane) const;
  void AddLeg(std::vector<vec3>& line, const Leg& leg, int lane, int exitLane) const;
  void AddTurn(std::vector<vec3>& line, const Leg& leg, const Leg& onto, const Link& turn) const;

  std::vector<Way> ways;
  std::vector<vec3> junctions;  // their centres
  mutable Open openCache;
};
