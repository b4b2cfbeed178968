#pragma once
#include "game/Game.h"

class Passenger;
class PassengerMission;

// A ring on the road: the player's car stops in it, and its step of the ride is done.
class RangeSensor : public Component {
 public:
  bool isPickup = false;
  Ref<Transform> carTransform;                  // of the car that has stopped here
  float senseRadius = 10, speedTolerence = 15;  // only kept for callers; the trigger alone decides

  void setMission(const std::shared_ptr<PassengerMission>& mission) { myMission = mission; }
  void setSenseRadius(float radius) { senseRadius = radius; }
  void setSpeedTolerence(float speed) { speedTolerence = speed; }
  void missionSuccess(SceneObject* car);  // whose collider has touched it

  void OnTriggerStay(Collider& other) override;
  MEMBERS(RangeSensor, Component, senseRadius, speedTolerence)

 protected:
  std::weak_ptr<PassengerMission> myMission;
};

// Where a passenger waits.
class Pickup : public RangeSensor {
 public:
  Ref<Passenger> person;  // found below it

  void PickupPassenger();  // he runs to the car
  void OnCreate() override;
  void OnDestroy() override;
  MEMBERS(Pickup, RangeSensor, person)
};

// Where the passenger gets out.
class Dropoff : public RangeSensor {
 public:
  Ref<SceneObject> passenger;       // the one in the car; none: one is made from the template
  Ref<SceneObject> audiencePrefab;  // that template

  void DropOffPassenger();
  MEMBERS(Dropoff, RangeSensor, audiencePrefab)
};
