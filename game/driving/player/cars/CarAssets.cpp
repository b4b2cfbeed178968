#include "engine/assets/Resources.h"
#include "game/driving/player/cars/CarData.h"
#include "game/shared/startup/bundles/AssetManager.h"

// Finds the models and pictures of cars. This part of AssetManager is here because only the driving game has cars.

namespace {

constexpr const char* carBundle = "gameboard";
const std::string extraCarBundle = OnDemandBundleName::TryNormalize(carBundle);  // its on-demand copy, with more cars
constexpr bool onDemandCopy = true;

}  // namespace

SceneObject* AssetManager::LoadCarPrefab(const CarDataInfo& car) {
  if (car.DeliveryMethod == DeliveryType::BundleOnDemand) {
    if (HasLoadedBundle(carBundle, onDemandCopy)) return LoadObjectTemplate(extraCarBundle, car.PrefabName);
    LogError("Cannot load car {}, on demand bundle {} is not loaded.", car.PrefabName, extraCarBundle);
    return nullptr;
  }
  const std::string builtIn = Resources::Path("Playable Cars/" + car.PrefabName, "template");
  if (!builtIn.empty()) return Template::Load(builtIn);
  return car.DeliveryMethod == DeliveryType::Bundle ? LoadObjectTemplate(carBundle, car.PrefabName) : nullptr;
}

Sprite AssetManager::LoadCarPreviewSprite(const CarDataInfo& car) {
  const std::string name = car.PrefabName + "_thumb";
  const bool onDemand = car.DeliveryMethod == DeliveryType::BundleOnDemand;
  if (onDemand && HasLoadedBundle(carBundle, onDemandCopy))
    if (const Sprite sprite = LoadSprite(extraCarBundle, name)) return sprite;
  if (const Sprite sprite = GetSprite("Playable Cars/Thumbnails/" + name)) return sprite;
  if (car.DeliveryMethod == DeliveryType::Bundle) return LoadSprite(carBundle, name);
  if (onDemand) LogError("Cannot load car sprite {}, on demand bundle {} is not loaded.", name, extraCarBundle);
  return nullptr;
}

// Also returns true if the catalogue has no such bundle. A bundle that was downloaded in an earlier run doesn't count
// until it is loaded.
bool AssetManager::HasLoadedAdditionalCarsBundle() {
  return HasLoadedBundle(carBundle, onDemandCopy) || !HasRemoteBundle(extraCarBundle);
}
void AssetManager::DownloadAdditionalCarsBundle(Action<bool> callback) {
  if (HasLoadedBundle(carBundle, onDemandCopy)) return callback(true);
  TryLoadOnDemandBundle(carBundle, std::move(callback));
}
bool AssetManager::IsCarBundleRequired(const CarDataInfo* car) {
  return car && car->DeliveryMethod == DeliveryType::BundleOnDemand;
}
bool AssetManager::IsCarBundleLoaded(const CarDataInfo* car) {
  return !IsCarBundleRequired(car) || HasLoadedBundle(carBundle, onDemandCopy);
}
void AssetManager::EnsureCarBundleLoaded(const CarDataInfo* car, Action<bool> callback) {
  if (!IsCarBundleRequired(car)) return callback(car != nullptr);
  DownloadAdditionalCarsBundle(
      {this, [this, callback](bool success) { callback(success && HasLoadedBundle(carBundle, onDemandCopy)); }});
}
