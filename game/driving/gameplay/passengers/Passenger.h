#pragma once
#include "engine/motion/Animator.h"
#include "game/Game.h"

enum class PassengerState {
  Waiting,
  RidingIn,   // runs to the car, and is deactivated once inside
  TakingOff,  // has got out of the car, and celebrates
  Dodging
};
// content/clips/person.json uses their numbers, so add new ones at the end.
enum class AnimState { Idle, Walking, Running, Waving, TakingIn, Celebrating, Dodging1, Dodging2 };

class Passenger;

// One of the states of a passenger. Content adds a component for each of them to the passenger's object.
class BaseState : public Component {
 public:
  PassengerState passengerState = PassengerState::Waiting;
  Ref<Passenger> passenger;  // found in the parent objects

  virtual void Enter() {}
  virtual void Execute() {}  // once a frame
  virtual void Exit() {}
  void ChangeState(PassengerState state);
  void ChangeAnimation(AnimState animation);

  void OnCreate() override;
  MEMBERS(BaseState, Component, passengerState)

 protected:
  void Face(vec3 position);
  void StepTo(vec3 position, float metres);  // towards `position`, but not beyond it
};

class StateMachine : public Component {
 public:
  Ref<BaseState> curState;
  void ChangeState(BaseState* state);
  void OnUpdate() override;
  MEMBERS(StateMachine, Component)
};

// A person who waits at the road, runs to the car, rides along, gets out and celebrates.
class Passenger : public StateMachine {
 public:
  std::vector<Ref<SceneObject>> passengerMeshes;  // one of them is chosen at random
  Ref<Transform> carTransform;                    // the car to get into, or the one just left

  std::optional<PassengerState> State() const;  // empty until the passenger starts
  // Makes the passenger run to this car and get in.
  void TakingIn(Transform* car);
  // Makes the passenger celebrate after getting out of this car.
  void TakingOff(Transform* car);
  void ChangeState(PassengerState state);
  void ChangeAnimation(AnimState animation);
  void AddState(PassengerState state, BaseState* component);

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(Passenger, StateMachine, passengerMeshes)

 private:
  Ref<Animator> _animator;
  std::map<PassengerState, Ref<BaseState>> _states;
};
