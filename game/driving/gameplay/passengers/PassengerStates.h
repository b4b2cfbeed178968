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

// Runs straight to a place, while his body is seen on a way round the car.
class PassengerRunning : public BaseState {
 public:
  MEMBERS(PassengerRunning, BaseState)

 protected:
  void SetOff(const std::vector<vec3>& round);  // the places of that way
  bool Arrives(float metres, float within);     // after so long a step; within so many m² of `targetPos`
  vec3 targetPos{0};

 private:
  Transform* Body() const;
  Spline way;
  float distance = 0;  // metres from where he set off to `targetPos`
};

// Runs to where the car stood when he set off, and disappears into it.
class PassengerRiding : public PassengerRunning {
 public:
  float speed = 2.5f;  // m/s
  void Enter() override;
  void Execute() override;
  MEMBERS(PassengerRiding, PassengerRunning, speed)

 private:
  bool isApproaching = true;
};

// Runs a few metres ahead of the car, turns round to it and celebrates.
class PassengerLeaving : public PassengerRunning {
 public:
  float speed = 1;  // m/s
  void Enter() override;
  void Execute() override;
  MEMBERS(PassengerLeaving, PassengerRunning, speed)

 private:
  bool isLeaving = true;
  vec3 carPos{0};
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
