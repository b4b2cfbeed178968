#pragma once
#include <string>
#include <vector>

#include "engine/base/Members.h"

// A bend, and the speed to which computer drivers must have slowed down there.
struct TrackBend {
  engine::vec3 place{0};
  float speed = 0;  // km/h
};
FIELDS(TrackBend, place, speed)

// A race course as the city's generator lays it out: content city/courses.json.
struct TrackData {
  int number = 0, laps = 1;
  std::string name, dressing;  // a template that stands there during the race
  std::string light = "day";   // the environment in which it is raced
  engine::vec3 start{0}, goal{0};
  float startAngle = 0, goalAngle = 0;
  float startHalfWidth = 8, goalHalfWidth = 8;  // metres of road on each side
  std::vector<engine::vec3> waypoints;
  std::vector<TrackBend> bends;  // after fast straights

  static const std::vector<TrackData>& All();
  static const TrackData* Numbered(int number);  // none: there is no such course
  bool Circuit() const { return laps > 1; }      // else it ends at its goal
  // Where a car of the grid stands: two abreast, the first ones in front. The player is behind them, and sees them
  // since every second row stands further to the right.
  static constexpr int gridSlots = 8;
  static constexpr float gridAside = 2.4f, rowAside = 1.2f;  // metres
  static constexpr float aboveRoad = 0.5f;                   // metres: cars are put there, and drop onto it
  static bool IsDrag(int track) { return track == 6 || track == 38; }
  // Metres to the right of `start`, and ahead of it. On a drag strip each has his own lane.
  static engine::vec2 GridSlot(int track, int slot, float aside = gridAside) {
    const int row = slot / 2;
    const float moved = IsDrag(track) ? 0 : rowAside;
    return {(slot % 2 ? aside : -aside) + (row % 2 ? moved : -moved), -6.f * float(row)};
  }
  engine::vec3 GridPlace(int slot) const;
  engine::quat GridRotation() const;
};
FIELDS(TrackData, number, laps, name, dressing, light, start, goal, startAngle, goalAngle, startHalfWidth,
       goalHalfWidth, waypoints, bends)
