/*
 * Ties a pickup and a dropoff to a reward when an errand is made; the remaining methods hand their
 * names to NotBuilt. The getters then give value-initialised results, which for both transforms
 * means null.
 */
#include "game/missions/PassengerMission.h"

#include "game/missions/Pickup.h"

// In the initialiser list the outer name is the member and the inner one the parameter.
PassengerMission::PassengerMission(Pickup* start, Dropoff* goal, int gold) : start(start), goal(goal) { reward = gold; }
vec3 PassengerMission::GetTargetPoint() const {
  NotBuilt("PassengerMission::GetTargetPoint");
  return {};
}
float PassengerMission::GetMissionDistance() const {
  NotBuilt("PassengerMission::GetMissionDistance");
  return {};
}
void PassengerMission::Show(bool) { NotBuilt("PassengerMission::Show"); }
void PassengerMission::CleanUp() { NotBuilt("PassengerMission::CleanUp"); }
void PassengerMission::PickedUp() { NotBuilt("PassengerMission::PickedUp"); }
void PassengerMission::DroppedOff() { NotBuilt("PassengerMission::DroppedOff"); }
Transform* PassengerMission::GetPickupTransform() const {
  NotBuilt("PassengerMission::GetPickupTransform");
  return {};
}
Transform* PassengerMission::GetDropoffTransform() const {
  NotBuilt("PassengerMission::GetDropoffTransform");
  return {};
}
