/*
 * Both overloads of getCorners give NotBuilt the same name, then return an empty list of corners.
 */
#include "game/missions/MissionNavigate.h"

namespace GameObjectives {
std::vector<vec3> MissionNavigate::getCorners(vec3) const {
  NotBuilt("MissionNavigate::getCorners");
  return {};
}
std::vector<vec3> MissionNavigate::getCorners(vec3, const std::vector<Ref<SceneObject>>&, int) const {
  NotBuilt("MissionNavigate::getCorners");
  return {};
}
}  // namespace GameObjectives
