#include "game/driving/vehicles/ai/VKX_AIZones.h"

REGISTER(VKX_AIWaypointsContainer)
REGISTER(VKX_AIBoostZone)
REGISTER(VKX_AIBrakeZone)
REGISTER(VKX_AIBoostZonesContainer)
REGISTER(VKX_AIBrakeZonesContainer)

void VKX_AIWaypointsContainer::GetWaypoints() {
  for (SceneObject* child : object->Children())
    if (child->tag == "Waypoint" && !Contains(waypoints, child)) waypoints.push_back(child);
}
