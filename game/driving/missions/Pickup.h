#pragma once
#include "game/Game.h"

class Passenger;
class PassengerMission;

// A ring on the road. When the player's car drives into it, the car is stopped and this step of the ride is done.
class RangeSensor : public Component {
 public:
  bool isPickup = false;
  Ref<Transform> carTransform;                  // the car that has stopped here
  float senseRadius = 10, speedTolerence = 15;  // stored for callers, but without effect: only the trigger counts

  void setMission(const std::shared_ptr<PassengerMission>& mission) { myMission = mission; }
  void setSenseRadius(float radius) { senseRadius = radius; }
  void setSpeedTolerence(float speed) { speedTolerence = speed; }
  void missionSuccess(SceneObject* carPart);  // the passenger gets in or out; `carPart` touched the ring

  void OnTriggerStay(Collider& other) override;
  MEMBERS(RangeSensor, Component, senseRadius, speedTolerence)

 protected:
  std::weak_ptr<PassengerMission> myMission;
};

// Where a passenger waits.
class Pickup : public RangeSensor {
 public:
  Ref<Passenger> person;  // found among the children

  void PickupPassenger();  // the passenger runs to the car
  void OnCreate() override;
  void OnDestroy() override;
  MEMBERS(Pickup, RangeSensor, person)
};

// Where the passenger gets out.
class Dropoff : public RangeSensor {
 public:
  Ref<SceneObject> passenger;       // the passenger in the car; if null, one is created from audiencePrefab
  Ref<SceneObject> audiencePrefab;  // template of a passenger

  void DropOffPassenger();
  MEMBERS(Dropoff, RangeSensor, audiencePrefab)
};
