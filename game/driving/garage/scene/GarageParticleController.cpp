#include "game/driving/garage/scene/GarageParticleController.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(GarageParticleController)

namespace {

constexpr vec3 fogScale(1.4f, 2.5f, 0.6f), rarityScale(2.8f, 5, 1.2f);  // relative to the size of the car
constexpr float rarityDepth = 1.8f;                                     // metres below the car's pivot

}  // namespace

vec3 GarageParticleController::GetCarLocalScale() const {
  if (!GarageCarPreviews::Available()) {
    LogWarning("GarageCarPreviews is not available");
    return vec3(0);
  }
  const SceneObject* car = GarageCarPreviews::Instance()->GetCurrentFocusedCar();
  const SceneObject* bottom = nullptr;
  if (car)
    car->Visit([&](const SceneObject& part) {
      if (part.tag == "Player" && part.name.starts_with("Bottom")) bottom = &part;
      return true;
    });
  if (!bottom) return vec3(0);
  const BoxCollider* box = bottom->Get<BoxCollider>();
  if (!box) LogWarning("BoxCollider not found on Bottom object");
  const SceneObject* chassis = car->Child("chassis");
  if (!box || !chassis) return vec3(1);
  Bounds body;
  for (const MeshRenderer* renderer : chassis->AllInChildren<MeshRenderer>()) body.Add(renderer->WorldBounds());
  if (body.Empty()) return vec3(1);
  const vec3 bottomSize = box->size * bottom->transform->WorldScale();
  return {bottomSize.x, body.Size().y, bottomSize.z};
}

std::optional<GarageParticleController::Subject> GarageParticleController::Focused() const {
  const vec3 size = GetCarLocalScale();  // warns when there are no previews
  if (!GarageCarPreviews::Available()) return {};
  SceneObject* car = GarageCarPreviews::Instance()->GetCurrentFocusedCar();
  if (!car) return {};
  if (size != vec3(0)) return Subject{car, size};
  LogWarning("GetCarLocalScale returned Vector3.zero, skipping particle");
  return {};
}

void GarageParticleController::AddFogParticle() {
  if (skinChangeParticleInstance) Destroy(skinChangeParticleInstance.Get());
  const auto subject = Focused();
  if (!subject || !skinChangeParticle) return;
  const Transform& car = *subject->car->transform;
  skinChangeParticleInstance = Copy(skinChangeParticle.Get(), skinChangeParticle->Parent());
  skinChangeParticleInstance->transform->SetWorldPose(car.WorldPosition(), LookRotation(car.Forward()));
  skinChangeParticleInstance->transform->SetScale(subject->size * fogScale);
  skinChangeParticleInstance->SetActive(true);
}

void GarageParticleController::StartRarityParticle(Quality skinQuality) {
  StopRarityParticle();
  const auto subject = Focused();
  Ref<SceneObject> original;  // common and rare skins have none
  if (skinQuality == Quality::Epic) original = epicSkinParticle;
  if (skinQuality == Quality::Legendary) original = legendarySkinParticle;
  if (!subject || !original) return;
  rarityParticleInstance = Copy(original.Get(), subject->car->Parent());
  Transform& effect = *rarityParticleInstance->transform;
  effect.SetPosition({0, -rarityDepth, 0});
  effect.SetScale(subject->size * rarityScale);
  effect.SetWorldRotation(LookRotation(subject->car->transform->Forward()));
  rarityParticleInstance->SetActive(true);
}

void GarageParticleController::StopRarityParticle() {
  if (rarityParticleInstance) Destroy(rarityParticleInstance.Get());
  rarityParticleInstance = nullptr;
}
