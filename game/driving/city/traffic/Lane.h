#pragma once
#include <string>
#include <vector>

#include "engine/base/Members.h"

// Where traffic drives, as content city/lanes.json lists it: one lane from crossing to crossing, and where cars go from
// its end.
struct LaneTurn {
  std::string lane, turn;  // "ahead", "left" or "right"
};
FIELDS(LaneTurn, lane, turn)

struct Lane {
  // The LaneNetwork takes lanes that are nearer to each other than this for those of one street. The city's tool
  // refuses a street whose lanes are farther apart. Metres.
  static constexpr float besideNext = 7.5f;   // from one to the next in the same direction
  static constexpr float besideOncoming = 9;  // between the innermost ones of both directions

  std::string name;
  std::vector<engine::vec3> nodes;  // on the road, 15 to 30 metres apart
  std::vector<LaneTurn> next;
};
FIELDS(Lane, name, nodes, next)
