#pragma once
#include "game/gameplay/TrackData.h"
#include "tools/city/Plan.h"

TrackData LayTrack(const PlanLayout& layout, const TrackPlan& plan);

// A street that leaves the course at a bend and is closed during the race: drivers go where the road goes on.
struct Closure {
  engine::vec3 middle, facing;
  float half;  // metres
};
std::vector<Closure> CloseSideStreets(const PlanLayout& layout, const TrackPlan& plan);
