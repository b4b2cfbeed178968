#pragma once
#include "engine/base/Spline.h"
#include "game/driving/gameplay/passengers/Passenger.h"

// Stands at the road and waves now and then.
class PassengerWaiting : public BaseState {
 public:
  void Enter() override;
  void Exit() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(PassengerWaiting, BaseState)
};

// Runs to where the car stood when he set off, and disappears into it. He is seen on a way round it, to a door.
class PassengerRiding : public BaseState {
 public:
  float speed = 2.5f;  // m/s
  void Enter() override;
  void Execute() override;
  MEMBERS(PassengerRiding, BaseState, speed)

 private:
  void ShowOnWay();
  void ShowBodyAt(vec3 place, quat heading);
  bool isApproaching = true;
  vec3 targetPos{0};
  Spline way;
  float distance = 0;  // metres from where he set off to `targetPos`
};

// Runs a few metres ahead of the car, turns round to it and celebrates.
class PassengerLeaving : public BaseState {
 public:
  float speed = 1;  // m/s
  void Enter() override;
  void Execute() override;
  MEMBERS(PassengerLeaving, BaseState, speed)

 private:
  bool isLeaving = true;
  vec3 targetPos{0}, carPos{0};
};

// Jumps aside as long as a car is too near.
class PassengerDodging : public BaseState {
 public:
  float speed = 4;  // m/s
  void Enter() override;
  void Execute() override;
  void OnTriggerStay(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(PassengerDodging, BaseState, speed)

 private:
  Ref<Transform> carTransform;
};
