#include "game/driving/missions/PassengerMission.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/missions/Pickup.h"
#include "game/shared/core/text/Say.h"

PassengerMission::PassengerMission(Pickup* start, Dropoff* goal, int coins) : start(start), goal(goal) {
  reward = coins;
  MissionObjective = Say("Pick up the <color=#2da9d3>Passenger</color>");
  if (start) navigator.emplace(start->transform->WorldPosition());
}

vec3 PassengerMission::GetTargetPoint() const { return navigator ? navigator->getTargetPoint() : vec3(0); }

float PassengerMission::GetMissionDistance() const {
  if (!start || !goal) return 0;
  return glm::distance(start->transform->WorldPosition(), goal->transform->WorldPosition());
}

void PassengerMission::Show(bool show) {
  ShowPart(start, show && missionState == MissionState::READY);
  ShowPart(goal, show && missionState == MissionState::STARTED);
}

void PassengerMission::CleanUp() {
  Mission::CleanUp();
  if (start) Destroy(start->object);
  if (goal) Destroy(goal->object);
}

void PassengerMission::PickedUp() {
  if (missionState != MissionState::READY) return;
  missionState = MissionState::STARTED;
  if (start) start->PickupPassenger();
  if (goal && navigator) navigator->setDest(goal->transform->WorldPosition());
  MissionObjective = Say("Drop Passenger at the <color=#FFE258>Destination</color>");
  GameplayManager::Instance()->OnMissionPicked(shared_from_this());
}

// The person who got in is the one who gets out.
void PassengerMission::DroppedOff() {
  if (missionState != MissionState::STARTED) return;
  missionState = MissionState::ENDED;
  if (goal) {
    if (start && start->person) goal->passenger = start->person->object;
    goal->DropOffPassenger();
  }
  GameplayManager::Instance()->OnDelivered();
}

Transform* PassengerMission::GetPickupTransform() const { return start ? start->transform : nullptr; }
Transform* PassengerMission::GetDropoffTransform() const { return goal ? goal->transform : nullptr; }
