#pragma once
#include "game/Game.h"

namespace GameObjectives {

// The position that the player has to reach next, and the route to it.
class MissionNavigate {
 public:
  explicit MissionNavigate(vec3 targetPoint) : targetPoint(targetPoint) {}

  void setDest(vec3 point) { targetPoint = point; }
  vec3 getTargetPoint() const { return targetPoint; }
  bool closeEnough(vec3 source, float maxDistance) const { return glm::distance(source, targetPoint) < maxDistance; }
  std::vector<vec3> getCorners(vec3 source) const;  // of the route
  std::vector<vec3> getCorners(vec3 source, const std::vector<Ref<SceneObject>>& waypoints,
                               int currentWayPointIndex) const;

 private:
  vec3 targetPoint;
};

}  // namespace GameObjectives
