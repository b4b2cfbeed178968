#pragma once
#include <string>
#include <vector>

#include "engine/base/Members.h"

// A turn across the junction at the end of a lane.
struct PlannedTurn {
  int to = 0;  // index of the lane that it leads into
  bool left = false;
  std::vector<engine::vec3> arc;  // across the junction
};
FIELDS(PlannedTurn, to, left, arc)

// A lane from one junction to the next.
struct PlannedLane {
  std::vector<engine::vec3> nodes;  // on the road; at the last one, cars choose where to go next
  int places = 0;                   // cars may be placed on this many of the first nodes
  bool right = true;                // leads north or east; cars only watch others on the same side of the street
  std::vector<int> ahead;           // index of the lane straight on; empty where the street ends
  std::vector<PlannedTurn> turns;
};
FIELDS(PlannedLane, nodes, places, right, ahead, turns)

// A traffic light for the cars that reach a junction on one street.
struct PlannedLight {
  static constexpr float seenUntil = 420;  // metres up to which its post and its lamps are drawn

  engine::vec3 foot{0};           // position of its post, beyond the junction
  float heading = 0;              // direction of the cars that obey the light, in degrees
  float line = 0;                 // metres from the foot back to the middle of the first waiting car
  engine::vec3 triggerCentre{0};  // centre of the box that covers the cars' lanes, in the light's local space
  engine::vec3 trigger{0};        // size of that box
  std::string lamps;              // names of its meshes, without their endings "_red", "_yellow" and "_green"
};
FIELDS(PlannedLight, foot, heading, line, triggerCentre, trigger, lamps)

struct PlannedJunction {
  engine::vec3 position{0};
  bool dual = false;  // opposite lights are green at the same time
  float green = 5;    // seconds of each green phase
  float walk = 6;     // seconds that pedestrians have to cross
  std::vector<PlannedLight> lights;
};
FIELDS(PlannedJunction, position, dual, green, walk, lights)
