#include "game/gameplay/Laps.h"

namespace {

// After the last one comes the first again, or the goal of a sprint.
vec3 Waypoint(const TrackData& track, int number) {
  const size_t count = track.waypoints.size();
  return !track.Circuit() && size_t(number) >= count ? track.goal : track.waypoints[size_t(number) % count];
}

// How far along the way from one waypoint to the next, which is 1.
float Along(const TrackData& track, int from, vec3 position) {
  const vec3 way = Waypoint(track, from + 1) - Waypoint(track, from);
  return glm::dot(position - Waypoint(track, from), way) / std::max(glm::dot(way, way), 0.01f);
}

constexpr float farFromCourse = 30;  // metres: beyond, nothing counts

}  // namespace

void Laps::Follow(const TrackData& track, vec3 position) {
  while (Along(track, passed, position) >= 1 && glm::distance(position, Waypoint(track, passed + 1)) < farFromCourse)
    ++passed;
}

vec3 Laps::Last(const TrackData& track) const { return Waypoint(track, passed); }
vec3 Laps::Next(const TrackData& track) const { return Waypoint(track, passed + 1); }

bool Laps::Astray(const TrackData& track, vec3 position) const {
  const vec3 nearest = glm::mix(Last(track), Next(track), Clamp01(Along(track, passed, position)));
  return passed > 0 && glm::distance(position, nearest) > farFromCourse;
}

float Laps::Progress(const TrackData& track, vec3 position) const {
  return float(passed) + std::min(Along(track, passed, position), 1.f);
}
