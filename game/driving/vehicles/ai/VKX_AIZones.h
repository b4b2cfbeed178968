#pragma once
#include "game/Game.h"

// The points of a race course, in their order.
class VKX_AIWaypointsContainer : public Component {
 public:
  enum class Type { FollowWaypoints, ChaseThisObject };
  Type type = Type::FollowWaypoints;
  std::vector<Ref<SceneObject>> waypoints;
  Ref<SceneObject> target;

  void GetWaypoints();  // adds the direct children tagged "Waypoint"
  MEMBERS(VKX_AIWaypointsContainer, Component, type, waypoints, target)
};

// Inside, computer drivers use nitro.
class VKX_AIBoostZone : public Component {
 public:
  MEMBERS(VKX_AIBoostZone, Component)
};

// Inside, computer drivers keep to a speed. Zones of one kind lie more than 40 m apart, as tools/city places them:
// drivers notice each from afar (VKX_AICarController::noticesFrom), and leaving one ends what the next one says.
class VKX_AIBrakeZone : public Component {
 public:
  float targetSpeed = 0;  // km/h
  MEMBERS(VKX_AIBrakeZone, Component, targetSpeed)
};

// They keep the zones of a course together.
class VKX_AIBoostZonesContainer : public Component {
 public:
  std::vector<Ref<SceneObject>> boostZones;
  MEMBERS(VKX_AIBoostZonesContainer, Component, boostZones)
};
class VKX_AIBrakeZonesContainer : public Component {
 public:
  std::vector<Ref<SceneObject>> brakeZones;
  MEMBERS(VKX_AIBrakeZonesContainer, Component, brakeZones)
};
