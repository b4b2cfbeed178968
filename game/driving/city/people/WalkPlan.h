#pragma once
#include <vector>

#include "engine/base/Members.h"

// A point that people walk to, as the city's content lists it.
struct PlannedStep {
  engine::vec3 place{0};
  std::vector<int> next;  // numbers of the points that they may go on to
  int junction = -1;      // the one whose lights people wait for; −1: none
};
FIELDS(PlannedStep, place, next, junction)
