#include "game/driving/city/quality/RiziRodTeleport.h"

#include "engine/physics/RigidBody.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"

namespace Qv::City {
namespace {

VKX_CarControllerV3* PlayersCar() {
  if (VKX_CarControllerV3* car = VKX_SceneManager::Instance().activePlayerVehicle.Get()) return car;
  if (const SceneObject* player = FindByTag("Player"))
    if (VKX_CarControllerV3* car = player->GetInParents<VKX_CarControllerV3>()) return car;
  return Find<VKX_CarControllerV3>();
}

}  // namespace

bool RiziRodTeleport::TeleportActiveVehicle(vec3 position, float yawDegrees) {
  VKX_CarControllerV3* car = PlayersCar();
  if (!car) {
    LogWarning("[RiziRodTeleport] No active VKX_CarControllerV3 found to teleport.");
    return false;
  }
  if (RigidBody* body = car->Get<RigidBody>()) body->Halt();
  car->transform->SetWorldPose(position, FromEuler({0, yawDegrees, 0}));
  return true;
}

}  // namespace Qv::City
