#include "game/city/guidance/WayPointTracker.h"

REGISTER(WayPointTracker)
void WayPointTracker::Init(GuideArrowControl*, VKX_AIWaypointsContainer*) { NotBuilt("WayPointTracker::Init"); }
void WayPointTracker::Reset() { NotBuilt("WayPointTracker::Reset"); }
void WayPointTracker::SetCurrentWaypoint(int) { NotBuilt("WayPointTracker::SetCurrentWaypoint"); }
bool WayPointTracker::HasCoveredAllWayPoints() const {
  NotBuilt("WayPointTracker::HasCoveredAllWayPoints");
  return {};
}
int WayPointTracker::MaxWayPoints() const {
  NotBuilt("WayPointTracker::MaxWayPoints");
  return {};
}
vec3 WayPointTracker::GetPreviousWaypoint() const {
  NotBuilt("WayPointTracker::GetPreviousWaypoint");
  return {};
}
vec3 WayPointTracker::GetCurrentWaypoint() const {
  NotBuilt("WayPointTracker::GetCurrentWaypoint");
  return {};
}
void WayPointTracker::CreatePathLineOnGround(SceneObject*) { NotBuilt("WayPointTracker::CreatePathLineOnGround"); }
void WayPointTracker::SetGuidelineEnabled(bool) { NotBuilt("WayPointTracker::SetGuidelineEnabled"); }
void WayPointTracker::DestroyPathLineOnGround() { NotBuilt("WayPointTracker::DestroyPathLineOnGround"); }
bool WayPointTracker::IsDragRace() const {
  NotBuilt("WayPointTracker::IsDragRace");
  return {};
}
void WayPointTracker::OnCreate() { NotBuilt("WayPointTracker::OnCreate"); }
void WayPointTracker::OnUpdate() { NotBuilt("WayPointTracker::OnUpdate"); }
void WayPointTracker::OnTriggerEnter(Collider&) { NotBuilt("WayPointTracker::OnTriggerEnter"); }
