#pragma once
#include "game/Game.h"

// A track as the city's generator lays it: content city/tracks.json.
struct TrackData {
  int number = 0, laps = 1;
  std::string name, dressing;
  vec3 start{0}, goal{0};
  float startAngle = 0, goalAngle = 0, goalHalfWidth = 8;
  std::vector<vec3> waypoints;

  static const TrackData* Numbered(int number);
  bool Circuit() const { return laps > 1; }  // else it ends at its goal
  // Where a car of the grid stands: two abreast, the first ones in front.
  vec3 GridPlace(int slot) const;
  quat GridRotation() const { return FromEuler({0, startAngle, 0}); }
};
FIELDS(TrackData, number, laps, name, dressing, start, goal, startAngle, goalAngle, goalHalfWidth, waypoints)
