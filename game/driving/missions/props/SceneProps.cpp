#include "game/driving/missions/props/SceneProps.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(SteeringHelperToggle)
REGISTER(TargetHit)
REGISTER(DisableChildRenderers)
REGISTER(ResetObject)
REGISTER(Rotate)

namespace {

void HelpSteering(const Collider& other, bool help) {
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (IsPlayersCar(other) && game && game->currentCar) game->currentCar->steeringHelper = help;
}

RigidBody* BodyOfPiece(const Ref<SceneObject>& piece) { return piece ? piece->Get<RigidBody>() : nullptr; }

}  // namespace

void SteeringHelperToggle::OnTriggerEnter(Collider& other) { HelpSteering(other, false); }
void SteeringHelperToggle::OnTriggerExit(Collider& other) { HelpSteering(other, true); }

void TargetHit::OnStart() {
  for (const auto& piece : Wallbreakthrough)
    WallbreakthroughOriginalLocations.push_back(piece ? piece->transform->WorldPosition() : vec3(0));
}

void TargetHit::OnTriggerEnter(Collider& other) {
  constexpr float force = 100;  // newton seconds
  constexpr float radius = 5;   // metres
  constexpr float upwards = 3;  // metres: pushes as if from this far below the car
  if (!IsPlayersCar(other)) return;
  for (const auto& piece : Wallbreakthrough)
    if (RigidBody* body = BodyOfPiece(piece)) {
      body->SetKinematic(false);
      body->AddExplosion(force, other.transform->WorldPosition(), radius, upwards);
    }
}

void TargetHit::ResetTargets() {
  for (size_t i = 0; i < WallbreakthroughOriginalLocations.size(); ++i) {
    if (!Wallbreakthrough[i]) continue;
    if (RigidBody* body = BodyOfPiece(Wallbreakthrough[i])) body->SetKinematic(true);
    Wallbreakthrough[i]->transform->SetWorldPose(WallbreakthroughOriginalLocations[i], {1, 0, 0, 0});
  }
}

int DisableChildRenderers::SwitchRenderers(bool on) {
  const auto renderers = object->AllInChildren<MeshRenderer>(Inactive::Include);
  for (MeshRenderer* renderer : renderers) renderer->SetEnabled(on);
  return int(renderers.size());
}

void DisableChildRenderers::DisableAllRenderers() { Log("Disabled {} Renderers", SwitchRenderers(false)); }
void DisableChildRenderers::EnableAllRenderers() { Log("Enabled {} Renderers", SwitchRenderers(true)); }
void DisableChildRenderers::DestroyAllRenderingComponents() {
  const auto renderers = object->AllInChildren<MeshRenderer>(Inactive::Include);
  for (MeshRenderer* renderer : renderers) Destroy(renderer);
  Log("Destroyed {} rendering components", renderers.size());
}

void ResetObject::OnStart() {
  resetObjectTransformPosition = transform->WorldPosition();
  resetObjectTransformRotation = transform->WorldRotation();
  Tandrel::EventManager::Instance()->AddListener(this);
}

void ResetObject::OnQuit() {
  if (Tandrel::EventManager::Available()) Tandrel::EventManager::Instance()->RemoveListener(this);
}

void ResetObject::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType != Tandrel::EventType::GameStateChanged) return;
  transform->SetWorldPose(resetObjectTransformPosition, resetObjectTransformRotation);
  if (RigidBody* body = Get<RigidBody>()) {
    body->SetKinematic(false);
    body->Halt();
  }
}

void Rotate::OnUpdate() {
  constexpr float degreesPerFrame = 8;
  transform->SetRotation(transform->Rotation() * FromEuler({0, degreesPerFrame, 0}));
}
