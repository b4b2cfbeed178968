#pragma once
#include <string>
#include <vector>

#include "engine/base/Members.h"

// Where a car can go from the end of a lane.
struct LaneTurn {
  std::string lane;
  std::string turn;  // "ahead", "left" or "right"
};
FIELDS(LaneTurn, lane, turn)

// A lane from one junction to the next, as listed in content city/lanes.json.
struct Lane {
  // LaneNetwork treats two lanes as parts of one street if they are closer together than this, in metres. The city's
  // tool refuses streets whose lanes are farther apart.
  static constexpr float besideNext = 7.5f;   // neighbours in the same direction
  static constexpr float besideOncoming = 9;  // the innermost lanes of both directions

  std::string name;
  std::vector<engine::vec3> nodes;  // on the road, 12 to 35 metres apart
  std::vector<LaneTurn> next;
};
FIELDS(Lane, name, nodes, next)
