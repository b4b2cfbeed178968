#pragma once
#include <vector>

#include "engine/base/Members.h"

// A point that people walk to, as the city is built with it.
struct PlannedStep {
  engine::vec3 place{0};
  std::vector<int> next;  // numbers of others
  int junction = -1;      // where its lights say when one may go on; −1: always
};
FIELDS(PlannedStep, place, next, junction)
