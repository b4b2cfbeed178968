#include "game/driving/missions/guidance/WayPointTracker.h"

#include "engine/physics/Collider.h"
#include "game/driving/city/lanes/SplineContainer.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(WayPointTracker)

namespace {

// The player has left the course once the squared distance to the waypoint has grown by this much, in square metres.
constexpr float offCourseSquared = 10000;

float Squared(vec3 v) { return glm::dot(v, v); }

}  // namespace

void WayPointTracker::OnCreate() {
  _carController = Get<VKX_CarControllerV3>();
  if (Get<VKX_AICarController>() || followLineSplineContainer) return;
  followLineSplineContainer = object->GetInChildren<SplineContainer>();
  if (followLineSplineContainer) return;
  if (const LineRenderer* line = object->GetInChildren<LineRenderer>())
    followLineSplineContainer = line->object->Add<SplineContainer>();
}

void WayPointTracker::Init(GuideArrowControl* guideArrow, VKX_AIWaypointsContainer* course) {
  guideArrowControl = guideArrow;
  waypointsContainer = course;
  canFollowWaypoints = false;
  ResumeFrom(0);
  if (!course) return LogError("Unassigned Waypoint container for WaypointTracker.");
  if (!MaxWayPoints()) return LogError("Waypoints Container Doesn't Have Any Waypoints!");
  canFollowWaypoints = true;
}

void WayPointTracker::Reset() {
  waypointsContainer = nullptr;
  canFollowWaypoints = false;
  ResumeFrom(0);
}

void WayPointTracker::SetCurrentWaypoint(int index) {
  const bool changed = index != _currentWaypoint;
  _currentWaypoint = index;
  passedLast = false;
  currentWaypointStarted = transform->WorldPosition();
  nextWaypointDirection = GetCurrentWaypoint() - currentWaypointStarted;
  if (changed) onWayPointChanged.Raise();
}

void WayPointTracker::ResumeFrom(int index) {
  _totalWaypointPassed = index;
  SetCurrentWaypoint(index);
}

CourseProgress WayPointTracker::Progress() const {
  return {.waypoint = _currentWaypoint,
          .passed = _totalWaypointPassed,
          .passedLast = passedLast,
          .touchedWaypoint = lastTouchedWaypoint};
}

void WayPointTracker::RestoreProgress(const CourseProgress& progress) {
  SetCurrentWaypoint(progress.waypoint);
  _totalWaypointPassed = progress.passed;
  passedLast = progress.passedLast;                // after SetCurrentWaypoint(), which resets it
  lastTouchedWaypoint = progress.touchedWaypoint;  // the waypoints after this one count again
}

int WayPointTracker::MaxWayPoints() const { return waypointsContainer ? int(waypointsContainer->waypoints.size()) : 0; }

bool WayPointTracker::HasCoveredAllWayPoints() const {
  return !waypointsContainer || _currentWaypoint == MaxWayPoints() - 1;
}

vec3 WayPointTracker::GetCurrentWaypoint() const {
  if (_currentWaypoint >= MaxWayPoints()) return vec3(0);
  return waypointsContainer->waypoints[_currentWaypoint]->transform->WorldPosition();
}

vec3 WayPointTracker::GetPreviousWaypoint() const {
  if (!MaxWayPoints() || _currentWaypoint == 0) return currentWaypointStarted;
  return waypointsContainer->waypoints[size_t(_currentWaypoint) - 1]->transform->WorldPosition();
}

void WayPointTracker::OnUpdate() {
  wrongWay = false;
  if (!canFollowWaypoints || _currentWaypoint >= MaxWayPoints()) return;
  const vec3 waypoint = GetCurrentWaypoint(), car = transform->WorldPosition();
  const bool isOffCourse = Squared(car - waypoint) > Squared(currentWaypointStarted - waypoint) + offCourseSquared;
  const bool facesBackwards = glm::dot(transform->Forward(), nextWaypointDirection) < 0;
  wrongWay = isOffCourse || facesBackwards;
  if (guideArrowControl) {
    guideArrowControl->wrongWay = wrongWay;
    Transform& arrow = *guideArrowControl->transform;
    const vec3 way = waypoint - arrow.WorldPosition();
    if (way.x != 0 || way.z != 0) arrow.SetWorldRotation(LookRotation({way.x, 0, way.z}));
  }
  const vec2 apart(waypoint.x - car.x, waypoint.z - car.z);
  if (useDistanceWaypoints && glm::dot(apart, apart) < float(nextWaypointPassRadius * nextWaypointPassRadius))
    IncrementWaypoint();
}

// A car has several colliders, but each waypoint that it drives through only counts once.
void WayPointTracker::OnTriggerEnter(Collider& other) {
  if (!canFollowWaypoints || useDistanceWaypoints || other.object->tag != "Waypoint") return;
  if (lastTouchedWaypoint == &other) return;
  lastTouchedWaypoint = &other;
  IncrementWaypoint();
}

void WayPointTracker::IncrementWaypoint() {
  if (passedLast) return;
  ++_totalWaypointPassed;
  passedLast = _currentWaypoint >= MaxWayPoints() - 1;
  if (!passedLast) SetCurrentWaypoint(_currentWaypoint + 1);
}
