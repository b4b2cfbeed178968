#include "tools/city/Race.h"

using namespace engine;

namespace {

// Sharp corners become arcs that a car can drive.
std::vector<vec2> RoundCorners(const std::vector<vec2>& path) {
  std::vector<vec2> line{path.front()};
  for (size_t i = 1; i + 1 < path.size(); ++i) {
    const vec2 a = path[i - 1], b = path[i], c = path[i + 1], in = glm::normalize(b - a), out = glm::normalize(c - b);
    if (glm::dot(in, out) > 0.85f) {
      line.push_back(b);
      continue;
    }
    const float radius = std::min({20.f, glm::distance(a, b) * 0.45f, glm::distance(b, c) * 0.45f});
    for (int k = 0; k <= 4; ++k) {
      const float t = float(k) / 4;
      line.push_back(glm::mix(glm::mix(b - in * radius, b, t), glm::mix(b, b + out * radius, t), t));
    }
  }
  line.push_back(path.back());
  return line;
}

// 30 to 60 m apart on the straight, closer in bends.
std::vector<vec2> Space(const std::vector<vec2>& line) {
  std::vector<vec2> points;
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    const float length = glm::distance(line[i], line[i + 1]);
    const int pieces = std::max(1, int(std::round(length / 42)));
    for (int k = 0; k < pieces; ++k) {
      const vec2 p = glm::mix(line[i], line[i + 1], float(k) / float(pieces));
      if (points.empty() || glm::distance(points.back(), p) > 7) points.push_back(p);
    }
  }
  return points;
}

// Of the street there: half its carriageway.
float HalfWidthAt(const PlanLayout& layout, vec2 place) {
  for (const StreetPiece& piece : layout.pieces)
    if (piece.Holds(place)) return piece.kind.half;
  return INFINITY;
}

}  // namespace

TrackData LayTrack(const PlanLayout& layout, const TrackPlan& plan) {
  const float y = layout.plan.ground;
  TrackData track;
  track.number = plan.number;
  track.laps = plan.laps;
  track.name = plan.name;
  track.start = {plan.start.x, y, plan.start.y};
  track.startAngle = plan.start.z;
  track.goal = {plan.goal.x, y, plan.goal.y};
  track.goalAngle = plan.goal.z;
  track.goalHalfWidth = std::min(track.goalHalfWidth, HalfWidthAt(layout, plan.goal));
  track.startHalfWidth = std::min(track.startHalfWidth, HalfWidthAt(layout, plan.start));
  const vec2 goal(plan.goal.x, plan.goal.y),
      ahead(std::sin(glm::radians(plan.goal.z)), std::cos(glm::radians(plan.goal.z)));
  for (const vec2 p : Space(RoundCorners(plan.path))) {
    if (glm::distance(p, {plan.start.x, plan.start.y}) < 20 && track.waypoints.empty()) continue;
    if (glm::dot(p - goal, ahead) > -2 && glm::distance(p, goal) < 60 && track.waypoints.size() > 4) continue;
    track.waypoints.push_back({p.x, y, p.y});
  }
  if (glm::distance(track.waypoints.back(), track.goal) > 35)
    track.waypoints.push_back(track.goal - 12.f * vec3(ahead.x, 0, ahead.y));
  track.dressing = "city/track_" + std::to_string(plan.number);
  return track;
}

std::vector<Closure> CloseSideStreets(const PlanLayout& layout, const TrackPlan& plan) {
  std::vector<Closure> closures;
  for (size_t i = 1; i + 1 < plan.path.size(); ++i) {
    const vec2 b = plan.path[i], in = glm::normalize(b - plan.path[i - 1]), out = glm::normalize(plan.path[i + 1] - b);
    if (glm::dot(in, out) > 0.5f) continue;
    for (const StreetPiece& p : layout.pieces) {
      if (!p.crossing || !p.Holds(b)) continue;
      const vec2 middle = p.Centre(), half((p.x1 - p.x0) / 2, (p.z1 - p.z0) / 2);
      for (const vec2 way : {in, -out}) {
        const vec2 across(std::abs(way.y), std::abs(way.x));
        const vec2 mouth = middle + way * (glm::dot(glm::abs(way), half) + 3.f);
        const float road = glm::dot(across, half);
        float pavement = 0;  // closed from house to house
        for (const auto& [name, kind] : layout.plan.classes)
          if (std::abs(kind.half - road) < 0.1f) pavement = kind.pavement;
        closures.push_back({{mouth.x, layout.plan.ground, mouth.y}, {-way.x, 0, -way.y}, road + pavement});
      }
    }
  }
  return closures;
}
