#pragma once
#include "engine/base/Spline.h"
#include "game/driving/gameplay/passengers/Passenger.h"

// Stands at the road and waves from time to time.
class PassengerWaiting : public BaseState {
 public:
  void Enter() override;
  void Execute() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(PassengerWaiting, BaseState)

 private:
  double nextGesture = 0;  // game time
};

// Runs straight to a target, while the visible body takes a path around the car.
class PassengerRunning : public BaseState {
 public:
  MEMBERS(PassengerRunning, BaseState)

 protected:
  void StartRunning(const std::vector<vec3>& bodyPath);  // the points that the visible body runs past
  // Moves the passenger towards `targetPos`, and returns whether they were already in range before. The range is
  // squared, in m².
  bool AdvanceToTarget(float metres, float squaredRange);
  vec3 targetPos{0};

 private:
  Transform* Body() const;
  Spline path;
  float distance = 0;  // metres from the start to `targetPos`
};

// Runs to the position that the car had at the start, and disappears into it.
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

// Moves aside while a car is too close.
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
