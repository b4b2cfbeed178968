#pragma once
#include "tools/city/Plan.h"

// A track as the game reads it, city/tracks.json.
struct TrackData {
  int number = 0, laps = 1;
  std::string name, dressing;  // a template that stands there during the race
  engine::vec3 start{0}, goal{0};
  float startAngle = 0, goalAngle = 0, goalHalfWidth = 8;
  std::vector<engine::vec3> waypoints;
  float startHalfWidth = 8;  // only what stands there needs it
};
FIELDS(TrackData, number, laps, name, dressing, start, goal, startAngle, goalAngle, goalHalfWidth, waypoints)

TrackData LayTrack(const PlanLayout& layout, const TrackPlan& plan);

// A street that leaves the course at a bend and is closed during the race: drivers go where the road goes on.
struct Closure {
  engine::vec3 middle, facing;
  float half;  // metres
};
std::vector<Closure> CloseSideStreets(const PlanLayout& layout, const TrackPlan& plan);
