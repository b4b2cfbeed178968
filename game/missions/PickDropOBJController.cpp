/*
 * Registers PickDropOBJController; its methods name themselves to NotBuilt. Both makers of
 * missions then return an empty shared_ptr, the reward is 0 and IsMissionFailed is false.
 */
#include "game/missions/PickDropOBJController.h"

REGISTER(PickDropOBJController)
std::shared_ptr<PassengerMission> PickDropOBJController::GetNewMission(int, int) {
  NotBuilt("PickDropOBJController::GetNewMission");
  return {};
}
std::shared_ptr<PassengerMission> PickDropOBJController::GetNewPickupTutorialMission() {
  NotBuilt("PickDropOBJController::GetNewPickupTutorialMission");
  return {};
}
int PickDropOBJController::GetMissionReward(vec3, vec3) {
  NotBuilt("PickDropOBJController::GetMissionReward");
  return {};
}
bool PickDropOBJController::IsMissionFailed() const {
  NotBuilt("PickDropOBJController::IsMissionFailed");
  return {};
}
