#include "game/city/guidance/StreetWay.h"

#include "engine/navigation/Navigation.h"
#include "game/city/guidance/NavMeshController.h"

namespace {

constexpr float pointsApart = 6, fromKerb = 3.2f;  // metres; the mesh itself ends a metre before the kerb
constexpr float astray = 25;                       // metres beside the way
constexpr float notAgainFor = 1;                   // seconds

// The shortest way cuts every corner. This moves a point of it sideways until it has room.
vec3 AwayFromKerb(vec3 place, vec3 along) {
  const vec3 aside(along.z, 0, -along.x);
  for (int i = 0; i < 4; ++i) {
    const float room = Navigation::DistanceToEdge(place, fromKerb);
    if (room >= fromKerb - 0.1f) break;
    const float right = Navigation::DistanceToEdge(place + aside, 2 * fromKerb),
                left = Navigation::DistanceToEdge(place - aside, 2 * fromKerb);
    const vec3 moved = place + aside * ((right > left ? 1.f : -1.f) * std::min(fromKerb - room, 1.5f));
    if (!Navigation::Nearest(moved, 0.5f)) break;
    place = moved;
  }
  return place;
}

}  // namespace

Spline FindStreetWay(vec3 from, vec3 to) {
  if (!NavMeshController::Available()) return {};
  const std::vector<vec3> corners = NavMeshController::Instance()->GetCorners(from, to);
  std::vector<vec3> way;
  float owed = 0;  // metres to the next point
  for (size_t i = 1; i < corners.size(); ++i) {
    const vec3 leg = corners[i] - corners[i - 1];
    const float length = glm::length(leg);
    if (length < 0.01f) continue;
    for (; owed < length; owed += pointsApart)
      way.push_back(way.empty() ? from : AwayFromKerb(corners[i - 1] + leg * (owed / length), leg / length));
    owed -= length;
  }
  if (way.empty()) return {};
  way.push_back(to);
  for (int round = 0; round < 3; ++round)
    for (size_t i = 1; i + 1 < way.size(); ++i) way[i] = way[i] * 0.5f + (way[i - 1] + way[i + 1]) * 0.25f;
  return way.size() < 2 ? Spline() : Spline(way);
}

const Spline& StreetWay::To(vec3 wanted, vec3 from) {
  const bool elsewhere = glm::distance(wanted, goal) > 1;
  const bool lost = way.Length() == 0 || glm::distance(way.At(way.Nearest(from)), from) > astray;
  if (elsewhere || (lost && std::abs(Time::now - sought) > notAgainFor)) {
    way = FindStreetWay(from, wanted);
    goal = wanted;
    sought = Time::now;
  }
  return way;
}
