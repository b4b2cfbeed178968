#include "game/driving/missions/Mission.h"

void Mission::CleanUp() {
  if (targetObj) Destroy(targetObj.Get());
}

std::vector<vec3> Mission::GetTargetCorners(vec3 from) const {
  return navigator ? navigator->getCorners(from) : std::vector<vec3>();
}

std::vector<vec3> Mission::GetTargetCorners(vec3 from, const std::vector<Ref<SceneObject>>& waypoints,
                                            int currentWaypointIndex) const {
  return navigator ? navigator->getCorners(from, waypoints, currentWaypointIndex) : std::vector<vec3>();
}

bool Mission::IsTargetCloseEnough(vec3 from, float distance) const {
  return navigator && navigator->closeEnough(from, distance);
}
