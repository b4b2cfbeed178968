#pragma once
#include <string>
#include <vector>

#include "engine/base/Members.h"

// Where traffic drives and which lights stop it, as the city's content lists it. Numbers of lanes count from 0.
struct PlannedTurn {
  int to = 0;  // the lane that it leads into
  bool left = false;
  std::vector<engine::vec3> arc;  // over the crossing
};
FIELDS(PlannedTurn, to, left, arc)

// One lane from crossing to crossing.
struct PlannedLane {
  std::vector<engine::vec3> nodes;  // on the road; at the last one cars choose where they go on
  int places = 0;                   // how many of the first nodes are good to put a car on
  bool right = true;                // its drive side: cars only watch others on their own
  std::vector<int> ahead;           // the lane straight on; none where the street ends
  std::vector<PlannedTurn> turns;
};
FIELDS(PlannedLane, nodes, places, right, ahead, turns)

struct PlannedLight {
  engine::vec3 foot{0};                       // beyond the crossing
  float heading = 0;                          // of the cars that obey it, in degrees
  float line = 0;                             // metres from the foot back to where the first car stands
  engine::vec3 triggerCentre{0}, trigger{0};  // over their lanes, in the light's own space
  std::string lamps;                          // "LAMPS_red", "_yellow" and "_green" are its meshes
};
FIELDS(PlannedLight, foot, heading, line, triggerCentre, trigger, lamps)

struct PlannedJunction {
  engine::vec3 place{0};
  bool dual = false;          // lights that face each other are green together
  float green = 5, walk = 6;  // seconds
  std::vector<PlannedLight> lights;
};
FIELDS(PlannedJunction, place, dual, green, walk, lights)
