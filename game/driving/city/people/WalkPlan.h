#pragma once
#include <vector>

#include "engine/base/Members.h"

constexpr float peopleSeenUntil = 160;  // metres at which their models end

// A waypoint for pedestrians, as listed in the city's content.
struct PlannedStep {
  engine::vec3 position{0};
  // Indices of the points that can come next. On a pavement, its two directions come first, and then the ways across
  // the street: NearbyPeople only places pedestrians on the first two.
  std::vector<int> next;
  int junction = -1;  // the one whose lights pedestrians wait for; −1: none
};
FIELDS(PlannedStep, position, next, junction)
