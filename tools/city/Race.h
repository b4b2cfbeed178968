#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// A track as the game reads it, city/tracks.json.
struct TrackData {
  int number = 0, laps = 1;
  std::string name, dressing;  // a mesh that is shown with the track
  engine::vec3 start{0}, goal{0};
  float startAngle = 0, goalAngle = 0, goalHalfWidth = 8;
  std::vector<engine::vec3> waypoints;
};
FIELDS(TrackData, number, laps, name, dressing, start, goal, startAngle, goalAngle, goalHalfWidth, waypoints)

TrackData LayTrack(const PlanLayout& layout, const TrackPlan& plan);

// Gate, grid marks, boards, flags and crowd for the start of a track.
engine::MeshData DressTrack(const TrackData& track, const SignAtlas& signs, Solids& solids);
