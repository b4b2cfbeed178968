#include "game/driving/missions/props/TargetHit.h"

#include "engine/physics/RigidBody.h"
#include "game/driving/player/ThisDrive.h"

REGISTER(TargetHit)

namespace {

RigidBody* BodyOfPiece(const Ref<SceneObject>& piece) { return piece ? piece->Get<RigidBody>() : nullptr; }

}  // namespace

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
