#pragma once
#include "game/Game.h"

// The points of a race course, in order.
class VKX_AIWaypointsContainer : public Component {
 public:
  enum class Type { FollowWaypoints, ChaseThisObject };
  Type type = Type::FollowWaypoints;
  std::vector<Ref<SceneObject>> waypoints;
  Ref<SceneObject> target;  // this and `type` have no effect so far

  void GetWaypoints();  // adds the direct children tagged "Waypoint"
  MEMBERS(VKX_AIWaypointsContainer, Component, type, waypoints, target)
};

// Computer drivers use nitro inside this zone.
class VKX_AIBoostZone : public Component {
 public:
  MEMBERS(VKX_AIBoostZone, Component)
};

// Computer drivers keep to a speed limit inside this zone. Zones of the same kind have to be more than 40 m apart, as
// tools/city places them: drivers notice a zone from afar (VKX_AICarController::detectionRange), and leaving one also
// cancels the next one.
class VKX_AIBrakeZone : public Component {
 public:
  float targetSpeed = 0;  // km/h
  MEMBERS(VKX_AIBrakeZone, Component, targetSpeed)
};

// Lists of the zones of a course. Nothing reads them so far.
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
