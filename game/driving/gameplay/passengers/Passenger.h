#pragma once
#include "engine/motion/Animator.h"
#include "game/Game.h"

enum class PassengerState {
  Waiting,
  RidingIn,   // runs to the car; once he is in it, he is switched off
  TakingOff,  // has got out of the car, and celebrates
  Dodging
};
// content/clips/person.json knows these by their numbers, so a new one comes last.
enum class AnimState { Idle, Walking, Running, Waving, TakingIn, Celebrating, Dodging1, Dodging2 };

class Passenger;

// One of the things that a passenger can be doing. Content puts one component for each state onto the passenger.
class BaseState : public Component {
 public:
  PassengerState passengerState = PassengerState::Waiting;
  Ref<Passenger> passenger;  // found above it

  virtual void Enter() {}
  virtual void Execute() {}  // once a frame
  virtual void Exit() {}
  void ChangeState(PassengerState state);
  void ChangeAnimation(AnimState animation);

  void OnCreate() override;
  MEMBERS(BaseState, Component, passengerState)

 protected:
  void Face(vec3 place);
  void StepTo(vec3 place, float metres);  // and no further
};

class StateMachine : public Component {
 public:
  Ref<BaseState> curState;
  void ChangeState(BaseState* state);
  void OnUpdate() override;
  MEMBERS(StateMachine, Component)
};

// Somebody who waits at the road, runs to the car, rides along, gets out and is happy.
class Passenger : public StateMachine {
 public:
  std::vector<Ref<SceneObject>> passengerMeshes;  // bodies; one of them is chosen at random
  Ref<Transform> carTransform;                    // the car that he runs to or leaves

  std::optional<PassengerState> State() const;  // none before he first starts
  void TakingIn(Transform* car);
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
