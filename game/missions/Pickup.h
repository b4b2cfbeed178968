/*
 * Declares the rings where passengers get in and out. RangeSensor holds the limits and the
 * mission, while Pickup and Dropoff add their people and override missionSuccess, which does
 * nothing in the base.
 */
#pragma once
#include "game/Game.h"

class Passenger;
class PassengerMission;

// A ring on the road that notices a car which stops in it.
class RangeSensor : public Component {
 public:
  bool isPickup = false;
  float senseRadius = 10, speedTolerence = 15;

  void setMission(const std::shared_ptr<PassengerMission>& mission) { myMission = mission; }
  void setSenseRadius(float radius) { senseRadius = radius; }
  void setSpeedTolerence(float speed) { speedTolerence = speed; }
  virtual void missionSuccess(SceneObject*) {}

  MEMBERS(RangeSensor, Component, senseRadius, speedTolerence)

 protected:
  // Weak, so a ring doesn't keep its mission alive. Lock it and check the result before each use,
  // as it's empty once the last owner lets go.
  std::weak_ptr<PassengerMission> myMission;
};

// Where somebody waits.
class Pickup : public RangeSensor {
 public:
  Ref<Passenger> person;
  Ref<Transform> carTransform;

  void PickupPassenger();
  void missionSuccess(SceneObject* car) override;
  MEMBERS(Pickup, RangeSensor, person)
};

// Where he gets out.
class Dropoff : public RangeSensor {
 public:
  Ref<SceneObject> passenger;
  Ref<SceneObject> audiencePrefab;
  Ref<Transform> carTransform;

  void DropOffPassenger();
  void missionSuccess(SceneObject* car) override;
  MEMBERS(Dropoff, RangeSensor, audiencePrefab)
};
