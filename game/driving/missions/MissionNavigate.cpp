#include "game/driving/missions/MissionNavigate.h"

#include "game/driving/city/lanes/NavMeshController.h"

namespace GameObjectives {

std::vector<vec3> MissionNavigate::getCorners(vec3 source) const {
  if (!NavMeshController::Available()) return {};
  return NavMeshController::Instance()->GetCorners(source, targetPoint);
}

std::vector<vec3> MissionNavigate::getCorners(vec3 source, const std::vector<Ref<SceneObject>>& waypoints,
                                              int currentWayPointIndex) const {
  if (!NavMeshController::Available()) return {};
  return NavMeshController::Instance()->GetCorners(source, targetPoint, waypoints, currentWayPointIndex);
}

}  // namespace GameObjectives
