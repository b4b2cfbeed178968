#include "engine/assets/Resources.h"
#include "game/driving/player/cars/CarData.h"  // up: loads cars
#include "game/shared/startup/SceneOptimizationConfig.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

constexpr const char *dataBundle = "data", *missionBundle = "gamedata", *carBundle = "gameboard",
                     *extraCarBundle = "gameboard_ondemand";

TextAsset Report(TextAsset asset, const std::string& name, const std::string& from) {
  Log("[AssetManager] Loaded {} from {}: {}", name, from, asset ? "SUCCESS" : "FAILED");
  return asset;
}
TextAsset BuiltIn(const char* path) { return Report(Resources::Text(path), path, "Resources"); }
TextAsset FromBundle(Bundle* bundle, const char* name, const char* bundleName, const std::string& label) {
  if (!bundle) return {};
  return Report(bundle->Text(name), label, std::string(bundleName) + " bundle");
}

}  // namespace

TextAsset AssetManager::LoadSkinDb() { return BuiltIn("Databases/SkinsDatabase"); }
TextAsset AssetManager::LoadEngineDb() { return BuiltIn("Databases/EngineDatabase"); }
TextAsset AssetManager::LoadCarDataInfo() { return BuiltIn("Data/CarData"); }

TextAsset AssetManager::LoadRemoteSkinDb() {
  if (!GetAssetBundle(dataBundle)) Log("[AssetManager] Data bundle not loaded - no remote SkinsDatabase available");
  return FromBundle(GetAssetBundle(dataBundle), "SkinsDatabase", dataBundle, "SkinsDatabase");
}
TextAsset AssetManager::LoadRemoteCarDataInfo() {
  if (!GetAssetBundle(dataBundle)) Log("[AssetManager] Data bundle not loaded - no remote CarData available");
  return FromBundle(GetAssetBundle(dataBundle), "CarData", dataBundle, "CarData.json");
}
TextAsset AssetManager::LoadMissionDataInfo() {
  const SceneOptimizationConfig* config = SceneOptimizationConfig::Instance();
  if (config && config->useEasierAIVariant)
    if (auto easier = FromBundle(GetAssetBundle(missionBundle), "Assets/Data/TestAB/MissionData.json", missionBundle,
                                 "MissionData.json"))
      return easier;
  return FromBundle(GetAssetBundle(missionBundle), "MissionData", missionBundle, "MissionData.json");
}
TextAsset AssetManager::LoadRacePassData() {
  return FromBundle(GetAssetBundle(dataBundle), "RacePassData", dataBundle, "RacePassData.asset");
}
TextAsset AssetManager::LoadQuestDataSO(BundleType, const std::string& assetName) {
  const std::string name = std::filesystem::path(assetName).stem();  // bundles know their assets without an ending
  return FromBundle(GetAssetBundle(dataBundle), name.c_str(), dataBundle, assetName);
}
TextAsset AssetManager::LoadCratesData() { return LoadTextAsset(BundleType::Data, "CratesData"); }

std::vector<Sprite> AssetManager::LoadAllAvailableLoadingScreenBackgrounds(int count) {
  std::vector<Sprite> backgrounds;
  for (int i = 0; i < count; ++i) backgrounds.push_back(GetSprite("UI/LoadingScreens/bg" + std::to_string(i)));
  return backgrounds;
}

SceneObject* AssetManager::LoadCarPrefab(const CarDataInfo& car) {
  if (car.DeliveryMethod == DeliveryType::BundleOnDemand) {
    if (HasLoadedBundle(carBundle, true)) return LoadObjectTemplate(extraCarBundle, car.PrefabName);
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
  if (onDemand && HasLoadedBundle(carBundle, true))
    if (const Sprite sprite = LoadSprite(extraCarBundle, name)) return sprite;
  if (const Sprite sprite = GetSprite("Playable Cars/Thumbnails/" + name)) return sprite;
  if (car.DeliveryMethod == DeliveryType::Bundle) return LoadSprite(carBundle, name);
  if (onDemand) LogError("Cannot load car sprite {}, on demand bundle {} is not loaded.", name, extraCarBundle);
  return nullptr;
}

// Also true when the catalogue knows no such bundle. One that was fetched on an earlier day still has to be loaded, or
// its cars would be missing.
bool AssetManager::HasLoadedAdditionalCarsBundle() {
  return HasLoadedBundle(carBundle, true) || !HasRemoteBundle(extraCarBundle);
}
void AssetManager::DownloadAdditionalCarsBundle(Action<bool> callback) {
  if (HasLoadedBundle(carBundle, true)) return callback(true);
  TryLoadOnDemandBundle(carBundle, std::move(callback));
}
bool AssetManager::IsCarBundleRequired(const CarDataInfo* car) {
  return car && car->DeliveryMethod == DeliveryType::BundleOnDemand;
}
bool AssetManager::IsCarBundleLoaded(const CarDataInfo* car) {
  return !IsCarBundleRequired(car) || HasLoadedBundle(carBundle, true);
}
void AssetManager::EnsureCarBundleLoaded(const CarDataInfo* car, Action<bool> callback) {
  if (!IsCarBundleRequired(car)) return callback(car != nullptr);
  DownloadAdditionalCarsBundle(
      {this, [this, callback](bool success) { callback(success && HasLoadedBundle(carBundle, true)); }});
}
