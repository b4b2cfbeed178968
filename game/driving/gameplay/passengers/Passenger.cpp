#include "game/driving/gameplay/passengers/Passenger.h"

REGISTER(BaseState)
REGISTER(StateMachine)
REGISTER(Passenger)

void BaseState::OnCreate() { passenger = object->GetInParents<Passenger>(Inactive::Include); }
void BaseState::ChangeState(PassengerState state) {
  if (passenger) passenger->ChangeState(state);
}
void BaseState::ChangeAnimation(AnimState animation) {
  if (passenger) passenger->ChangeAnimation(animation);
}

void BaseState::Face(vec3 position) {
  const vec3 way = position - passenger->transform->WorldPosition();
  if (glm::length(vec2(way.x, way.z)) > 0.01f) passenger->transform->SetWorldRotation(LookRotation({way.x, 0, way.z}));
}

void BaseState::StepTo(vec3 position, float metres) {
  const vec3 here = passenger->transform->WorldPosition(), way = position - here;
  const float remaining = glm::length(way);
  passenger->transform->SetWorldPosition(remaining <= metres ? position : here + way * (metres / remaining));
}

void StateMachine::ChangeState(BaseState* state) {
  if (curState) {
    Log("Exit {} state.", NameOf(curState->passengerState));
    curState->Exit();
  }
  curState = state;
  if (!state) return;
  Log("Entering {} state.", NameOf(state->passengerState));
  state->Enter();
}

void StateMachine::OnUpdate() {
  if (curState) curState->Execute();
}

void Passenger::OnCreate() {
  for (BaseState* state : object->AllInChildren<BaseState>()) AddState(state->passengerState, state);
  ShowParts(passengerMeshes, false);
  if (passengerMeshes.empty()) return;
  SceneObject* shown = Random::OneOf(passengerMeshes).Get();
  if (!shown) return;
  shown->SetActive(true);
  _animator = shown->GetInChildren<Animator>(Inactive::Include);
}

void Passenger::OnStart() {
  if (!curState) ChangeState(PassengerState::Waiting);
}

std::optional<PassengerState> Passenger::State() const {
  return curState ? std::optional(curState->passengerState) : std::nullopt;
}

void Passenger::AddState(PassengerState state, BaseState* component) {
  if (!_states.emplace(state, component).second)
    LogError("[Passenger] {} has two components for the state {}", object->name, NameOf(state));
}

void Passenger::ChangeState(PassengerState state) {
  const auto found = _states.find(state);
  if (found == _states.end() || !found->second)
    return LogError("[Passenger] {} has no component for the state {}", object->name, NameOf(state));
  StateMachine::ChangeState(found->second.Get());
}

void Passenger::ChangeAnimation(AnimState animation) {
  if (!_animator) return;
  _animator->SetNumber("AnimState", float(animation));
  _animator->SetTrigger("ChangeAnimation");
}

void Passenger::TakingIn(Transform* car) {
  carTransform = car;
  ChangeState(PassengerState::RidingIn);
}

void Passenger::TakingOff(Transform* car) {
  carTransform = car;
  ChangeState(PassengerState::TakingOff);
}
