#pragma once
#include <string>
#include <vector>

#include "engine/base/Members.h"

// A bend, and the speed to which rivals have to slow down for it.
struct TrackBend {
  engine::vec3 position{0};
  float speed = 0;  // km/h
};
FIELDS(TrackBend, position, speed)

// A race course as laid out by the city generator, from city/courses.json.
struct TrackData {
  int number = 0, laps = 1;
  std::string name, dressing;  // `dressing`: template of the props along the course
  std::string light = "day";   // the environment during the race
  engine::vec3 start{0}, goal{0};
  float startAngle = 0, goalAngle = 0;          // degrees
  float startHalfWidth = 8, goalHalfWidth = 8;  // metres from the middle of the road to its edge
  std::vector<engine::vec3> waypoints;
  std::vector<TrackBend> bends;  // only those after fast straights

  static const std::vector<TrackData>& All();
  static const TrackData* ByNumber(int number);  // null if there is no such course
  bool Circuit() const { return laps > 1; }      // otherwise it ends at `goal`
  // The starting grid has two cars per row, the first ones in front. The player starts behind the rivals, and can see
  // them because every second row is shifted to the right.
  static constexpr int gridSlots = 8;
  static constexpr float gridAside = 2.4f;  // metres from the middle of the grid to a car
  static constexpr float rowAside = 1.2f;   // metres that each row is shifted to the left or right
  static constexpr float rowGap = 6;        // metres from one row to the next
  static constexpr float aboveRoad = 0.5f;  // metres; cars spawn there and drop onto the road
  static constexpr int flightTime = 3;      // seconds of the camera flight; the countdown runs at the same time
  static bool IsDrag(int track) { return track == 6 || track == 38; }
  // Metres to the right of `start`, and ahead of it. On a drag strip each car has its own lane.
  static engine::vec2 GridSlot(int track, int slot, float aside = gridAside) {
    const int row = slot / 2;
    const float rowShift = IsDrag(track) ? 0 : rowAside;
    return {(slot % 2 ? aside : -aside) + (row % 2 ? rowShift : -rowShift), -rowGap * float(row)};
  }
  engine::vec3 GridPosition(int slot) const;
  engine::quat GridRotation() const;
};
FIELDS(TrackData, number, laps, name, dressing, light, start, goal, startAngle, goalAngle, startHalfWidth,
       goalHalfWidth, waypoints, bends)
