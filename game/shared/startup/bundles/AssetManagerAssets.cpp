#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/platform/Device.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/NativeDialog.h"

namespace StandardModule {
namespace {

// Returns null if the picture can't be loaded.
Sprite LoadPicture(const std::string& path) {
  Sprite sprite;
  if (!path.empty()) Guard("[AssetManager] " + path, [&] { sprite = Texture::Load(path); });
  return sprite;
}

}  // namespace

Bundle* AssetManager::GetAssetBundle(const std::string& name) {
  const auto* known = Lookup(assetBundles, name);
  return known ? known->bundle.get() : nullptr;
}

Bundle* AssetManager::LoadAssetBundle(const std::string& name) {
  std::shared_ptr<Bundle> bundle;
  Guard("[AssetManager] " + name,
        [&] { bundle = Bundle::Load(Content::Folder() / (name + std::string(Bundle::ending))); });
  if (bundle) assetBundles[name] = {bundle, Device::version, false};
  return bundle.get();
}

void AssetManager::UnloadAssetBundle(const std::string& name) {
  if (const auto gone = assetBundles.extract(name)) gone.mapped().bundle->Unload();
}

// Returns the asset in the Databases bundle that replaces this one in an experiment. Empty if there is none.
std::string AssetManager::GetOverride(const std::string& asset) {
  const auto& catalog = remoteAssetBundles.catalog;
  if (!catalog || catalog->BuildType != BuildType::TestedCombined || !QvGameManager::Available()) return "";
  if (!testedOverrides) {
    const Bundle* databases = GetAssetBundle(GetBundleName(BundleType::Databases));
    const auto text = databases ? databases->Text("TestAssets") : std::nullopt;
    if (!text) return "";
    testedOverrides.emplace();
    Guard("[AssetManager] TestAssets", [&] { FromText(*text, "TestAssets", *testedOverrides); });
  }
  for (const AssetOverride& test : testedOverrides->activeTests)
    if (std::filesystem::path(test.assetPathToOverride).stem() == asset &&
        ::QvGameManager::Instance()->GetExperimentValue(test.experimentName) == test.variant)
      return test.overrideAsset;
  return "";
}

// Looks for an asset in all copies of a bundle, such as "popups_ondemand" and "popups". If the asset is required, falls
// back to the built-in resources.
std::optional<AssetManager::FoundAsset> AssetManager::FindAsset(const std::string& bundle, const std::string& asset,
                                                                std::string_view kind, bool isRequired,
                                                                const std::string& fallbackPath) {
  const auto findIn = [&](const std::string& from, const std::string& name) -> std::optional<FoundAsset> {
    for (const std::string_view copy : OnDemandBundleName::copies)
      if (Bundle* loaded = GetAssetBundle(from + std::string(copy)); loaded && loaded->Text(name, kind))
        return FoundAsset{loaded, name};
    return {};
  };
  if (const std::string tested = GetOverride(asset); !tested.empty())
    if (const auto replaced = findIn(GetBundleName(BundleType::Databases), tested)) return replaced;
  if (const auto found = findIn(bundle, asset)) return found;
  if (!isRequired) return {};
  const std::string path = fallbackPath.empty() ? bundle + "/" + asset : fallbackPath;
  LogWarning("Required asset {} from bundle {} failed to load. Attempting fallback from Resources: {}", asset, bundle,
             path);
  const bool isBuiltIn = kind == "text" ? Resources::Text(path).has_value() : !Resources::Path(path, kind).empty();
  if (isBuiltIn) return FoundAsset{nullptr, path};
  HandleCriticalAssetFailure(bundle, asset);
  return {};
}

void AssetManager::HandleCriticalAssetFailure(const std::string& bundle, const std::string& asset) {
  LogError("CRITICAL ERROR: Required asset {} from bundle {} failed to load and fallback also failed!", asset, bundle);
  if (std::exchange(_criticalErrorDialogShown, true)) return;
  constexpr const char* message = "A critical network error has occurred. The app needs to restart to continue.";
  ShowCriticalError({message, message});
}

TextAsset AssetManager::LoadTextAsset(const std::string& bundle, const std::string& asset, bool isRequired,
                                      const std::string& fallbackPath) {
  const auto found = FindAsset(bundle, asset, "text", isRequired, fallbackPath);
  if (!found) return {};
  return found->bundle ? found->bundle->Text(found->name) : Resources::Text(found->name);
}

std::string AssetManager::FindPath(const std::string& bundle, const std::string& asset, std::string_view kind,
                                   bool isRequired, const std::string& fallbackPath) {
  const auto found = FindAsset(bundle, asset, kind, isRequired, fallbackPath);
  if (!found) return {};
  return found->bundle ? found->bundle->Path(found->name, kind) : found->name;
}

Sprite AssetManager::LoadSprite(const std::string& bundle, const std::string& asset, bool isRequired,
                                const std::string& fallbackPath) {
  return LoadPicture(FindPath(bundle, asset, "picture", isRequired, fallbackPath));
}

std::shared_ptr<Material> AssetManager::LoadMaterial(const std::string& bundle, const std::string& asset,
                                                     bool isRequired, const std::string& fallbackPath) {
  const std::string path = FindPath(bundle, asset, "material", isRequired, fallbackPath);
  std::shared_ptr<Material> material;
  if (!path.empty()) Guard("[AssetManager] " + path, [&] { material = Material::Load(path); });
  return material;
}

SceneObject* AssetManager::LoadObjectTemplate(const std::string& bundle, const std::string& asset, bool isRequired,
                                              const std::string& fallbackPath) {
  const std::string path = FindPath(bundle, asset, "template", isRequired, fallbackPath);
  return path.empty() ? nullptr : Template::Load(path);
}

Sprite AssetManager::GetSprite(const std::string& path) {
  static std::map<std::string, Sprite> spriteCache;
  const auto known = spriteCache.find(path);
  if (known != spriteCache.end()) return known->second;
  return spriteCache[path] = LoadPicture(Resources::Path(path, "picture"));
}

}  // namespace StandardModule
