#include "game/driving/missions/Pickup.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/TargetGenerator.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(RangeSensor)
REGISTER(Pickup)
REGISTER(Dropoff)

namespace {

Transform* CarOfCollider(const SceneObject* child) {
  const auto* car = child ? child->GetInParents<VKX_CarControllerV3>(Inactive::Include) : nullptr;
  return car ? car->transform : nullptr;
}

}  // namespace

// Passengers can't get in before the start, because GameplayManager::OnMissionPicked() would ignore it.
void RangeSensor::OnTriggerStay(Collider& other) {
  const bool playing = GameplayManager::IsIn(GameState::IN_PLAYING);
  if (!playing || !IsPlayersCar(other) || !TargetGenerator::Instance()->source()) return;
  CarManager::Instance()->StopCar(true);
  missionSuccess(other.object);
  GameplayManager::Instance()->CarHitsPassengerPickupPoint();
}

void RangeSensor::missionSuccess(SceneObject* carPart) {
  const auto mission = myMission.lock();
  if (!mission) return;
  carTransform = CarOfCollider(carPart);
  if (isPickup)
    mission->PickedUp();
  else
    mission->DroppedOff();
}

void Pickup::OnCreate() {
  isPickup = true;
  person = object->GetInChildren<Passenger>(Inactive::Include);
}

void Pickup::PickupPassenger() {
  if (person) {
    person->object->SetParent(object->Parent());
    person->TakingIn(carTransform.Get());
  }
  object->SetActive(false);
}

// Also destroys a passenger who is in the car or on the way to it. One who has got out walks away, and is removed
// later.
void Pickup::OnDestroy() {
  if (person && person->State() != PassengerState::TakingOff) Destroy(person->object);
}

void Dropoff::DropOffPassenger() {
  constexpr vec3 door(1.8f, -0.4f, -0.7f);  // metres from the car's pivot, which is above the road
  if (carTransform) {
    const vec3 atDoor = carTransform->ToWorld(door);
    if (!passenger && audiencePrefab) passenger = CopyAt(audiencePrefab.Get(), atDoor, {1, 0, 0, 0}, object->Parent());
    if (passenger) {
      passenger->SetActive(true);
      passenger->transform->SetWorldPosition(atDoor);
      if (Passenger* person = passenger->Get<Passenger>()) person->TakingOff(carTransform.Get());
    }
  }
  object->SetActive(false);
}
