#pragma once
#include "game/driving/missions/MissionNavigate.h"

// A mission in progress: where it leads, and what the display says about it.
class Mission : public std::enable_shared_from_this<Mission> {
 public:
  Ref<SceneObject> targetObj;  // its marker on the map, which the map creates when needed
  int reward = 0;              // coins; not paid out so far
  std::optional<GameObjectives::MissionNavigate> navigator;
  std::string MissionObjective;

  virtual ~Mission() = default;
  virtual vec3 GetTargetPoint() const = 0;
  virtual float GetMissionDistance() const = 0;  // metres, in a straight line
  virtual void Show(bool) {}                     // its rings on the road
  virtual void CleanUp();

  std::vector<vec3> GetTargetCorners(vec3 from) const;  // of the route
  std::vector<vec3> GetTargetCorners(vec3 from, const std::vector<Ref<SceneObject>>& waypoints,
                                     int currentWaypointIndex) const;
  bool IsTargetCloseEnough(vec3 from, float distance) const;
};
