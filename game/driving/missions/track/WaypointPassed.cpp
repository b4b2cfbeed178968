#include "game/driving/missions/track/WaypointPassed.h"

#include "engine/physics/Collider.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(WaypointPassed)
REGISTER(WaypointMeshRendererControl)

namespace {

constexpr float normalFadeSpeed = 250;  // km/h at which the marker's fade-out plays at its normal speed

}  // namespace

void WaypointPassed::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  FindCar();
}

void WaypointPassed::FindCar() { currentCar = CurrentCar(); }

void WaypointPassed::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::CarLoaded) FindCar();
}

void WaypointPassed::resetWaypoint() {
  if (waypointRenderer) waypointRenderer->SetEnabled(true);
  if (Collider* trigger = Get<Collider>()) trigger->SetEnabled(true);
  for (const auto& animator : {waypointAnim, waypointAnimMaterial})
    if (animator) animator->speed = 1;
}

void WaypointPassed::OnTriggerEnter(Collider& other) {
  if (!IsPlayersCar(other) || !waypointAnim || !waypointAnimMaterial) return;
  const VKX_CarControllerV3* car = other.object->GetInParents<VKX_CarControllerV3>();
  if (!car || car != currentCar || car->externalController) return;
  if (Collider* trigger = Get<Collider>()) trigger->SetEnabled(false);
  for (const auto& animator : {waypointAnim, waypointAnimMaterial}) {
    animator->speed = car->speed / normalFadeSpeed;
    animator->SetTrigger("Passed");
  }
}

void WaypointMeshRendererControl::finishedFadeAnimation() {
  if (MeshRenderer* marker = Get<MeshRenderer>()) marker->SetEnabled(false);
}
