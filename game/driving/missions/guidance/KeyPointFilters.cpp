// Removes key points that make the line jut out, turn back or zigzag. The first point and the goal always stay.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

std::vector<vec3> WithoutSecond(std::vector<vec3> points) {
  points.erase(points.begin() + 1);
  return points;
}

// How well the way from one point to another follows a direction: 1 straight along it, −1 straight back.
float Along(vec3 direction, vec3 from, vec3 to) { return FlatDot(direction, Unit(to - from)); }

}  // namespace

// Removes the second point if it leads away from the goal.
std::vector<vec3> WayPointTracker::RemoveWeirdStartKeyPoints(const std::vector<vec3>& keyPoints, vec3 goal) {
  constexpr float minOffset = 1.5f;     // metres by which the second point has to be off the line
  constexpr float towardsGoal = 0.85f;  // result of Along() from which the point stays
  if (keyPoints.size() < 3) return keyPoints;
  const float lateral = DistancePointToLine(keyPoints[1], keyPoints[0], keyPoints[2]);
  const float alignment = Along(Unit(goal - keyPoints[0]), keyPoints[0], keyPoints[1]);
  if (lateral <= minOffset || alignment >= towardsGoal) return keyPoints;
  Log("[WayPointTracker] Removing weird start key point - lateral: {:.1f}m, alignment: {:.2f}", lateral, alignment);
  return WithoutSecond(keyPoints);
}

// Removes points that lead back, if going straight to the next point is clearly better.
std::vector<vec3> WayPointTracker::RemoveBacktracksFromPath(const std::vector<vec3>& points) {
  constexpr float forwards = 0.1f, clearlyBetter = 0.2f;  // results of Along()
  if (points.size() < 3) return points;
  const vec3 overall = Unit(points.back() - points.front());
  std::vector<vec3> kept{points.front()};
  for (size_t i = 1; i + 1 < points.size(); ++i) {
    const float here = Along(overall, kept.back(), points[i]), next = Along(overall, kept.back(), points[i + 1]);
    if (here >= forwards || next <= here + clearlyBetter) kept.push_back(points[i]);
  }
  kept.push_back(points.back());
  return kept;
}

std::vector<vec3> WayPointTracker::SimplifyKeyPointsLineOfSight(const std::vector<vec3>& keyPoints) const {
  constexpr size_t maxAdvance = 3;    // points by which a jump may advance
  constexpr float maxJump = 150;      // metres that a jump may cover
  constexpr float aroundCar = 200;    // metres from the car within which a jump has to start
  constexpr float shortJump = 20;     // metres; shorter jumps aren't compared with the way along the streets
  constexpr float searchRadius = 30;  // metres
  constexpr float detour = 1.3f;      // multiple of the straight distance
  if (keyPoints.size() < 3) return keyPoints;
  const vec3 car = transform->WorldPosition();
  const auto canJump = [&](vec3 from, vec3 to) {
    const float distance = glm::distance(from, to);
    if (distance > maxJump || glm::distance(car, from) > aroundCar) return false;
    if (Blocked(from, to) || !IsDirectPathOnRoad(from, to)) return false;
    if (distance <= shortJump) return true;
    const StreetRoute route = FindRoute(from, to, searchRadius);
    return !route.complete || route.Length() <= detour * distance;
  };
  std::vector<vec3> kept{keyPoints.front()};
  for (size_t current = 0; current + 1 < keyPoints.size();) {
    size_t best = current + 1;
    while (best + 1 < keyPoints.size() && best < current + maxAdvance &&
           canJump(keyPoints[current], keyPoints[best + 1]))
      ++best;
    kept.push_back(keyPoints[best]);
    current = best;
  }
  if (kept.size() < keyPoints.size())
    Log("[WayPointTracker] Simplified key points from {} to {} using line-of-sight", keyPoints.size(), kept.size());
  return kept;
}

std::vector<vec3> WayPointTracker::RemoveLocalZigzags(const std::vector<vec3>& points) {
  constexpr float tooClose = 15, hairpinWithin = 30, kinkWithin = 25;  // metres
  constexpr float hairpin = 120;                                       // degrees
  constexpr float kink = 0.3f;                                         // result of Along(); anything below is a kink
  if (points.size() < 4) return points;
  std::vector<vec3> kept{points.front()};
  for (size_t i = 1; i + 1 < points.size(); ++i) {
    const vec3 before = kept.back(), here = points[i], next = points[i + 1];
    const float distance = glm::distance(here, before);
    if (distance < tooClose) continue;
    const float turn = FlatAngle(Unit(here - before), Unit(next - here));
    const bool isHairpin =
        distance < hairpinWithin && turn > hairpin && FlatAngle(Unit(here - before), Unit(next - before)) < turn / 2;
    const bool isKink =
        i + 2 < points.size() && distance < kinkWithin && Along(Unit(here - before), before, points[i + 2]) < kink;
    if (!isHairpin && !isKink) kept.push_back(here);
  }
  kept.push_back(points.back());
  return kept;
}

// Removes the second point if it is a kink close to the start.
std::vector<vec3> WayPointTracker::CleanupZigzagFirstKeyPoint(const std::vector<vec3>& keyPoints) {
  constexpr float farAway = 50, minOffset = 5;  // metres
  constexpr float nearStart = 0.4f;             // fraction of the distance to the second point
  constexpr float offsetFraction = 0.3f;        // fraction of the distance to the first point
  if (keyPoints.size() < 3) return keyPoints;
  const float firstDistance = glm::distance(keyPoints[0], keyPoints[1]),
              secondDistance = glm::distance(keyPoints[0], keyPoints[2]);
  if (firstDistance > farAway || firstDistance > nearStart * secondDistance) return keyPoints;
  const float aside = DistancePointToLine(keyPoints[1], keyPoints[0], keyPoints[2]);
  return aside > std::max(offsetFraction * firstDistance, minOffset) ? WithoutSecond(keyPoints) : keyPoints;
}
