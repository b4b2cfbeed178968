#include "game/missions/track/WaypointPassed.h"

REGISTER(WaypointPassed)
void WaypointPassed::resetWaypoint() { NotBuilt("WaypointPassed::resetWaypoint"); }
void WaypointPassed::OnEventHappend(Tandrel::EventType) { NotBuilt("WaypointPassed::OnEventHappend"); }
void WaypointPassed::OnTriggerEnter(Collider&) { NotBuilt("WaypointPassed::OnTriggerEnter"); }
