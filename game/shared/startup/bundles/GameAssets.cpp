#include "engine/assets/Resources.h"
#include "game/shared/startup/SceneOptimizationConfig.h"
#include "game/shared/startup/bundles/AssetManager.h"

// The part of AssetManager that loads the data of the driving game.
namespace {

constexpr const char *dataBundle = "data", *missionBundle = "gamedata";

TextAsset Report(TextAsset asset, const std::string& name, const std::string& from) {
  Log("[AssetManager] Loaded {} from {}: {}", name, from, asset ? "SUCCESS" : "FAILED");
  return asset;
}
TextAsset BuiltIn(const char* path) { return Report(Resources::Text(path), path, "Resources"); }
TextAsset FromBundle(Bundle* bundle, const char* name, const char* bundleName, const std::string& nameInLog) {
  if (!bundle) return {};
  return Report(bundle->Text(name), nameInLog, std::string(bundleName) + " bundle");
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
  const std::string name = std::filesystem::path(assetName).stem();  // asset names in bundles have no ending
  return FromBundle(GetAssetBundle(dataBundle), name.c_str(), dataBundle, assetName);
}
TextAsset AssetManager::LoadCratesData() { return LoadTextAsset(BundleType::Data, "CratesData"); }

std::vector<Sprite> AssetManager::LoadAllAvailableLoadingScreenBackgrounds(int count) {
  std::vector<Sprite> backgrounds;
  for (int i = 0; i < count; ++i) backgrounds.push_back(GetSprite("UI/LoadingScreens/bg" + std::to_string(i)));
  return backgrounds;
}
