#include "engine/navigation/Navigation.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

constexpr float beyondFinish = 55;    // metres that the course continues
constexpr float minSpacing = 1.5f;    // metres between two points of the course
constexpr float nearFinish = 35;      // metres from the last point within which the finish replaces it
constexpr float clearlyAhead = 3.5f;  // metres; a finish farther ahead becomes a point of its own
constexpr float offRouteFrom = 5.5f;  // metres off the planned route
constexpr double replanDelay = 0.35;  // seconds between two routes, at least

// Detours around obstacles on the way to the next point
constexpr float roadNearCar = 12, roadNearPoint = 16;          // metres within which the road is searched for
constexpr float maxDetour = 1.95f;                             // times the direct distance
constexpr float detourAllowance = 50;                          // additional metres
constexpr float detourStep = 16;                               // metres between its points, at most
constexpr int maxDetourSteps = 16;                             // between two corners
constexpr float detourClearance = 3.3f, detourSpacing = 3.5f;  // metres from its points to walls, and to each other

// When a point of the course counts as passed. The radius is smaller in sharp bends and between close points, otherwise
// the car would cut them.
constexpr int maxPassedAtOnce = 3;
constexpr float minRadiusOnStraights = 11.5f;  // metres, however small `nextWaypointPassRadius` is
constexpr float minRadius = 5.2f;              // metres, anywhere
constexpr float radiusFraction = 0.82f;        // fraction of `nextWaypointPassRadius`
constexpr float legFraction = 0.42f;           // fraction of the distance to the next point
constexpr float slightBend = 20;               // degrees
constexpr float toSharpBend = 65;              // additional degrees until it is a sharp one
constexpr float radiusLossInBends = 0.52f;     // fraction by which the radius shrinks in sharp bends
constexpr float besidePoint = 28;              // metres; within this distance, drawing level with the point is enough
constexpr float atTheEnd = 12;                 // metres from the last point of the course, where the sprint is over
constexpr float wellBeyondFinish = 28;         // metres beyond the finish, where it is over in any case

// Appends `point` unless it is too close to the last one. Returns whether it did.
bool AppendApart(std::vector<vec3>& points, vec3 point, float spacing) {
  if (!points.empty() && RoadProbes::HorizontalDist(points.back(), point) <= spacing) return false;
  points.push_back(point);
  return true;
}

float DistToChainXZ(const std::vector<vec3>& chain, vec3 p) {
  float nearest = INFINITY;
  for (size_t i = 0; i + 1 < chain.size(); ++i) {
    const vec3 from = Flat(chain[i]), to = Flat(chain[i + 1]), position = Flat(p);
    nearest = std::min(nearest, glm::distance(position, Lerp(from, to, FractionAlong(position, from, to))));
  }
  return nearest;
}

}  // namespace

// Builds the course from the race's waypoints. In a sprint it continues beyond the finish. Does nothing if the course
// is up to date, unless `force` is set.
void VKX_AICarController::RebuildRacePath(bool force) {
  if (!force && !_racePath.empty() && _cachedPathSource == waypointsContainer &&
      _cachedGoalSource == finishGoalTransform && _cachedLoopFlag == isCircuitLoop)
    return;
  _cachedPathSource = waypointsContainer;
  _cachedGoalSource = finishGoalTransform;
  _cachedLoopFlag = isCircuitLoop;
  _racePath.clear();
  _clearPoints.clear();
  _legs.clear();
  if (!waypointsContainer) return;
  for (const Ref<SceneObject>& waypoint : waypointsContainer->waypoints)
    if (waypoint) AppendApart(_racePath, waypoint->transform->WorldPosition(), minSpacing);
  if (_racePath.empty()) return;

  const SceneObject* finish = finishGoalTransform.Get();
  const size_t count = _racePath.size();
  const auto after = [&](size_t i, vec3 before) {
    if (i + 1 < count) return _racePath[i + 1];
    if (isCircuitLoop) return _racePath[0];
    return finish ? finish->transform->WorldPosition() : _racePath[i] + (_racePath[i] - before);
  };
  const vec3 start = _hasStartOrigin ? _startOriginPos : Position();
  for (size_t i = 0; !isDragRace && i < count; ++i) {
    const vec3 before = i ? _racePath[i - 1] : start;
    _racePath[i] = SanitizePointOntoAsphaltRoad(_racePath[i], after(i, before) - before, laneClearance);
  }
  if (isCircuitLoop) return AnalyseCourse();

  const vec3 last = _racePath.back();
  vec3 way = finish ? finish->transform->WorldPosition() - last : transform->Forward();
  if (count > 1) way = last - _racePath[count - 2];
  const vec3 finishDirection = FlatDirection(way, {0, 0, 1});
  if (!finish) {
    _racePath.push_back(last + finishDirection * beyondFinish);
    return AnalyseCourse();
  }
  // The finish becomes a point of its own, or replaces the last one if that is near it.
  const vec3 goal = finish->transform->WorldPosition();
  const float ahead = glm::dot(Flat(goal - last), finishDirection);
  if (ahead > clearlyAhead || HorizontalDist(goal, last) > nearFinish) {
    _racePath.push_back(goal);
    _racePath.push_back(goal + FlatDirection(goal - last, finishDirection) * beyondFinish);
  } else if (ahead > -nearFinish && count > 1) {
    _racePath.back() = goal;
    _racePath.push_back(goal + finishDirection * beyondFinish);
  } else
    _racePath.push_back(last + finishDirection * beyondFinish);
  AnalyseCourse();
}

void VKX_AICarController::AnalyseCourse() {
  FindBends();
  BuildLine();
}

vec3 VKX_AICarController::GetPrevPathPoint(int i) const {
  if (_racePath.empty()) return Position();
  if (i > 0) return _racePath[size_t(i) - 1];
  if (isCircuitLoop) return _racePath.back();
  return _hasStartOrigin ? _startOriginPos : Position() - transform->Forward() * 10.f;
}

vec3 VKX_AICarController::GetNextPathPoint(int i) const {
  const size_t count = _racePath.size();
  if (!count) return Position() + transform->Forward() * 10.f;
  if (size_t(i) + 1 < count) return _racePath[size_t(i) + 1];
  if (isCircuitLoop) return _racePath[0];
  return count == 1 ? _racePath[0] + transform->Forward() * 25.f : 2.f * _racePath.back() - _racePath[count - 2];
}

float VKX_AICarController::ComputeDeflectionRad(vec3 in, vec3 corner, vec3 out) {
  const vec3 a = Flat(corner - in), b = Flat(out - corner);
  if (glm::length(a) < 0.5f || glm::length(b) < 0.5f) return 0;
  return std::acos(glm::clamp(glm::dot(glm::normalize(a), glm::normalize(b)), -1.f, 1.f));
}

bool VKX_AICarController::IsOnFinalLeg() const {
  return !isCircuitLoop && finishGoalTransform && _pathIdx == int(_racePath.size()) - 1;
}

void VKX_AICarController::PassPoint() {
  const int count = int(_racePath.size());
  const int waypoints = waypointsContainer ? std::max(int(waypointsContainer->waypoints.size()), 1) : count;
  if (_pathIdx == _bend.last) LeaveBend();
  ++_pathIdx;
  ++totalWaypointPassed;
  _nearestSoFar = INFINITY;
  _lastProgress = Time::fixedNow;
  if (isCircuitLoop && _pathIdx >= count) {
    _pathIdx = 0;
    ++lap;
  }
  for (const Bend& bend : _bends)
    if (bend.first == _pathIdx) EnterBend(bend);
  currentWaypoint = glm::clamp(_pathIdx, 0, waypoints - 1);
}

// Whether the car is close to the next point, or has drawn level with it. The last point of a sprint is never passed.
bool VKX_AICarController::HasReachedNextPoint() const {
  if (!isCircuitLoop && _pathIdx == int(_racePath.size()) - 1) return false;
  const vec3 car = Position(), point = _racePath[_pathIdx];
  const vec3 from = GetPrevPathPoint(_pathIdx), to = GetNextPathPoint(_pathIdx);
  const float in = HorizontalDist(from, point), out = HorizontalDist(point, to), away = HorizontalDist(car, point);
  const bool isLevel = in > 2 && glm::dot(Flat(car - from), Flat(point - from) / in) >= in - 0.5f;
  if (isLevel && away <= besidePoint) return true;

  const float bend = Clamp01((glm::degrees(ComputeDeflectionRad(from, point, to)) - slightBend) / toSharpBend);
  float radius = std::max(float(nextWaypointPassRadius) * radiusFraction, minRadiusOnStraights);
  radius *= 1 - radiusLossInBends * bend;
  if (in > 1) radius = std::min(radius, legFraction * in);
  if (out > 1) radius = std::min(radius, legFraction * out);
  return away <= std::max(radius, minRadius);
}

// Whether the car is at the end of the course, or well beyond the finish.
bool VKX_AICarController::HasFinishedSprint() const {
  if (isCircuitLoop) return false;
  const int last = int(_racePath.size()) - 1;
  const vec3 car = Position(), end = _racePath.back();
  if (_pathIdx == last && HorizontalDist(car, end) <= atTheEnd) return true;
  if (!finishGoalTransform || _pathIdx < std::max(last - 1, 1)) return false;
  const vec3 beyond = Flat(car - finishGoalTransform->transform->WorldPosition());
  return glm::dot(beyond, glm::normalize(Flat(end - _racePath[size_t(last) - 1]))) > wellBeyondFinish;
}

// Passes up to `maxPassedAtOnce` points in one step, so that a car which was carried past them doesn't turn back.
void VKX_AICarController::PassPoints() {
  _pathIdx = glm::clamp(_pathIdx, 0, int(_racePath.size()) - 1);
  for (int passed = 0; passed < maxPassedAtOnce && HasReachedNextPoint(); ++passed) PassPoint();
  _completedSprintRunThrough = HasFinishedSprint();
}

// Plans the route to the next point of the course if that point is new, or if the car has left its route.
void VKX_AICarController::UpdateSegment() {
  const bool isNewLeg = _pathIdx != _lastNavPathIdx || _activeSegmentCorners.size() < 2;
  const bool offRoute = !isNewLeg && !IsOnFinalLeg() && Time::now - _lastNavRefreshTime > replanDelay &&
                        DistToChainXZ(_activeSegmentCorners, Position()) > offRouteFrom;
  if (!isNewLeg && !offRoute) return;
  const vec3 previous = GetPrevPathPoint(_pathIdx);
  // Starts at the previous point, because that route can be kept for the next lap. A car that is off its route starts
  // from where it is.
  vec3 origin = _pathIdx == _lastNavPathIdx ? Position() : previous;
  if (_pathIdx == 0 && !isCircuitLoop && _hasStartOrigin) origin = _startOriginPos;
  _legs.resize(_racePath.size());
  std::vector<vec3>& leg = _legs[_pathIdx];
  if (origin == previous && !leg.empty()) {
    _activeSegmentCorners = leg;
  } else {
    BuildActiveRoadSegment(origin, previous, _racePath[_pathIdx]);
    if (origin == previous) leg = _activeSegmentCorners;
  }
  _lastNavPathIdx = _pathIdx;
  _lastNavRefreshTime = Time::now;
}

// Finds a route around whatever blocks the direct way, unless it would be too long.
bool VKX_AICarController::FindDetour(vec3 origin, vec3 target) {
  const auto from = engine::Navigation::Nearest(origin, roadNearCar),
             to = engine::Navigation::Nearest(target, roadNearPoint);
  if (!from || !to || engine::Navigation::Route(*from, *to, _navPath) != RouteStatus::Complete) return false;
  float length = 0;
  for (size_t i = 0; i + 1 < _navPath.size(); ++i) length += HorizontalDist(_navPath[i], _navPath[i + 1]);
  return _navPath.size() > 1 && length <= maxDetour * HorizontalDist(origin, target) + detourAllowance;
}

void VKX_AICarController::BuildActiveRoadSegment(vec3 origin, vec3 previous, vec3 current) {
  std::vector<vec3>& chain = _activeSegmentCorners;
  chain = {previous, current};
  if (IsOnFinalLeg()) return;
  const vec3 target = SanitizePointOntoAsphaltRoad(current, current - previous, laneClearance);
  chain[1] = target;
  if (IsDirectSegmentClearOnRoad(origin, target) || !FindDetour(origin, target)) return;

  chain = {origin};
  for (size_t i = 0; i + 1 < _navPath.size(); ++i) {
    const vec3 a = _navPath[i], b = _navPath[i + 1];
    const int steps = glm::clamp(int(std::ceil(HorizontalDist(a, b) / detourStep)), 1, maxDetourSteps);
    const bool isLastLeg = i + 2 == _navPath.size();  // it ends at the target, which is added below
    for (int k = 1; k <= (isLastLeg ? steps - 1 : steps); ++k) {
      const vec3 point = Lerp(a, b, float(k) / float(steps));
      AppendApart(chain, SanitizePointOntoAsphaltRoad(point, b - a, detourClearance), detourSpacing);
    }
  }
  if (chain.size() == 1 || HorizontalDist(chain.back(), target) > 1) chain.push_back(target);
}
