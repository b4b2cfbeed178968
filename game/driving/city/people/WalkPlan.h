#pragma once
#include <vector>

#include "engine/base/Members.h"

// A point that people walk to, as the city's content lists it.
struct PlannedStep {
  engine::vec3 place{0};
  // Numbers of the points that they may go on to. On a pavement its two directions come first, then the ways over the
  // street: NearbyPeople puts people only onto the first two.
  std::vector<int> next;
  int junction = -1;  // the one whose lights people wait for; −1: none
};
FIELDS(PlannedStep, place, next, junction)
