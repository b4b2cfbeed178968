#include "game/driving/missions/props/ResetObject.h"

#include "engine/physics/RigidBody.h"

REGISTER(ResetObject)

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
