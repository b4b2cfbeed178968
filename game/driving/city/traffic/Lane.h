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
  std::string name;
  std::vector<engine::vec3> nodes;  // on the road, 15 to 30 metres apart
  std::vector<LaneTurn> next;
};
FIELDS(Lane, name, nodes, next)
