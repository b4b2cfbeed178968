#include "game/driving/missions/props/CollectibleObject.h"

#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(CollectibleObject)

namespace {

constexpr const char *starEffect = "StarCollected", *gemEffect = "GemCollected", *partEffect = "CarPartCollected";
constexpr float spinSpeed = 80;      // degrees per second
constexpr float effectDuration = 3;  // seconds

}  // namespace

void CollectibleObject::OnEnable() {
  collected = particleInstantiated = false;
  if (Child) Child->SetActive(true);
}

void CollectibleObject::OnUpdate() {
  if (Child) Child->transform->SetRotation(glm::angleAxis(glm::radians(spinSpeed * float(Time::now)), vec3(0, 1, 0)));
}

bool CollectibleObject::IsLocalPlayersCar(const Collider& other) {
  if (!IsPlayersCar(other)) return false;  // also true for the cars of other players
  const VKX_CarControllerV3* car = other.object->GetInChildren<VKX_CarControllerV3>();
  if (!car) car = other.object->GetInParents<VKX_CarControllerV3>();
  return car && car->IsPlayer();
}

void CollectibleObject::ShowEffect() {
  if (particleInstantiated || effectName.empty()) return;
  particleInstantiated = true;
  const SceneObject* model = Template::Load("InGameAssets/Effects/" + effectName);
  if (!model) return;
  SceneObject* effect = CopyObject(model);
  effect->transform->SetWorldPosition((Child ? Child->transform : transform)->WorldPosition());
  Destroy(effect, effectDuration);
}

void CollectibleObject::Take() {
  collected = true;
  object->SetActive(false);
}

// A star counts on contact, everything else once the car has driven through it.
void CollectibleObject::OnTriggerEnter(Collider& other) {
  if (collected || !IsLocalPlayersCar(other)) return;
  ShowEffect();
  if (Child) Child->SetActive(false);
  if (effectName != starEffect) return;
  Take();
  FreeRoamMode::Instance()->StarCollected();
}

void CollectibleObject::OnTriggerExit(Collider& other) {
  if (collected || effectName == starEffect || !IsLocalPlayersCar(other)) return;
  Take();
  FreeRoamMode& mode = *FreeRoamMode::Instance();
  if (effectName == gemEffect)
    mode.GemCollected();
  else if (effectName == partEffect)
    mode.PartCollected();
  else if (effectName.empty())
    mode.BarrelCollected();
  else
    LogError("[CollectibleObject] {} is taken, but counts as nothing: effect {}", object->name, effectName);
}
