#include "game/driving/missions/track/DynamicTrackObjects.h"

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/player/ThisDrive.h"

REGISTER(DynamicTrackObjects)

namespace {

RigidBody* BodyOf(const Ref<SceneObject>& prop) { return prop ? prop->Get<RigidBody>() : nullptr; }

}  // namespace

void DynamicTrackObjects::OnCreate() {
  const RigidBody* firstBody = nullptr;
  for (const auto& prop : dynamicObjects) {
    defaultPoses.emplace_back(prop ? prop->transform->Position() : vec3(0),
                              prop ? prop->transform->WorldRotation() : quat(1, 0, 0, 0));
    if (!firstBody) firstBody = BodyOf(prop);
  }
  SetKinematicOnReset = firstBody && firstBody->Kinematic();
}

void DynamicTrackObjects::OnTriggerEnter(Collider& other) {
  if (!IsPlayersCar(other)) return;
  for (const auto& prop : dynamicObjects)
    if (RigidBody* body = BodyOf(prop)) {
      body->SetKinematic(false);
      if (AddExplosiveForceOnTrigger) body->AddForce({-explosiveForce, 0, 0});
    }
}

void DynamicTrackObjects::Reset() {
  for (size_t i = 0; i < defaultPoses.size() && i < dynamicObjects.size(); ++i) {
    if (!dynamicObjects[i]) continue;
    RigidBody* body = BodyOf(dynamicObjects[i]);
    if (body) {
      body->SetVelocity(vec3(0));
      body->SetAngularVelocity(vec3(0));
      body->SetKinematic(true);
    }
    dynamicObjects[i]->transform->SetPosition(defaultPoses[i].first);
    dynamicObjects[i]->transform->SetWorldRotation(defaultPoses[i].second);
    if (body) body->SetKinematic(SetKinematicOnReset);
  }
}
