#pragma once
#include "game/Game.h"
#include "game/gameplay/TrackData.h"

// How far a car has come on a course: it counts the waypoints that it passes, in their order.
struct Laps {
  int passed = 0;  // waypoints, over all laps

  void Follow(const TrackData& track, vec3 position);
  int Lap(const TrackData& track) const { return passed / int(track.waypoints.size()); }  // finished ones
  vec3 Last(const TrackData& track) const;  // waypoint that counted, and the one that counts next
  vec3 Next(const TrackData& track) const;
  // Too far away from the way to the next waypoint, so that nothing counts any more.
  bool Astray(const TrackData& track, vec3 position) const;
  // Comparable between cars: waypoints and the share of the way to the next.
  float Progress(const TrackData& track, vec3 position) const;
};
