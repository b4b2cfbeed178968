#pragma once
#include "engine/draw/Texture.h"
#include "engine/platform/BundleCache.h"
#include "game/core/Singleton.h"
#include "game/garage/CarData.h"
#include "game/startup/bundles/OnDemandBundles.h"
#include "game/startup/bundles/RemoteAssetBundle.h"

class AssetManager;
class BundleDownloadHolder;
class EmbeddedBundleProvider;

namespace StandardModule {

using TextAsset = std::optional<std::string>;
using Sprite = std::shared_ptr<Texture>;  // none when missing

// Brings the game's content bundles: reads the catalogue, fetches and keeps what it names, and hands out the assets by
// bundle and name. Each topic has a source file.
class AssetManager : public StrictSingleton<::AssetManager>, public IOnDemandBundleLeaseProvider {
 public:
  static ::AssetManager* instance();

  // The start
  Event<> onP1BundlesLoaded, onAssetBundlesLoaded;  // those of priority 0; all
  Event<BundleType> onP2BundleLoaded, onOnDemandBundleLoaded;
  Event<const std::string&> onBundleLoadedByName;
  static bool AssetBundlesReady();
  bool BundlesLoading() const { return bundlesToLoad != bundlesLoaded; }
  bool AnyBundlesLoaded() const { return bundlesLoaded >= 1 || offlineBundlesLoaded > 0; }
  static std::string BundleVersion();  // "Undefined" until the start-up bundles are ready

  // The catalogue
  static std::string GetBundleName(BundleType type);
  static std::string StripBundleSuffix(std::string name);
  bool GetVariantInfo(const std::string& name, std::string& url, ContentHash& hash);
  ContentHash GetRemoteHash(const std::string& name);
  ContentHash GetLocalHash(const std::string& name);
  bool HasRemoteBundle(const std::string& name);
  int CountRemoteBundles(const std::string& part);
  std::vector<std::string> GetRemoteBundleBaseNames(const std::string& prefix);
  virtual bool IsValidBundle(const RemoteAssetBundle&) { return true; }

  // Loaded bundles and their assets. A required asset falls back on the built-in one of the same name.
  Bundle* GetAssetBundle(const std::string& name);
  Bundle* LoadAssetBundle(const std::string& name);  // a file of the build
  void UnloadAssetBundle(const std::string& name);
  TextAsset LoadTextAsset(const std::string& bundle, const std::string& asset, bool isRequired = false,
                          const std::string& fallbackPath = {});
  Sprite LoadSprite(const std::string& bundle, const std::string& asset, bool isRequired = false,
                    const std::string& fallbackPath = {});
  SceneObject* LoadObjectTemplate(const std::string& bundle, const std::string& asset, bool isRequired = false,
                                  const std::string& fallbackPath = {});
  TextAsset LoadTextAsset(BundleType type, const std::string& asset, bool isRequired = false,
                          const std::string& fallbackPath = {}) {
    return LoadTextAsset(GetBundleName(type), asset, isRequired, fallbackPath);
  }
  Sprite LoadSprite(BundleType type, const std::string& asset, bool isRequired = false,
                    const std::string& fallbackPath = {}) {
    return LoadSprite(GetBundleName(type), asset, isRequired, fallbackPath);
  }
  static Sprite GetSprite(const std::string& path);  // a built-in one; a missing one is looked for once
  TextAsset LoadLocalizationSettings(bool isRequired = false, const std::string& fallbackPath = {}) {
    return LoadTextAsset(BundleType::Localization, "LocalizationSettings", isRequired, fallbackPath);
  }
  TextAsset LoadLocalizationXML(const std::string& name) { return LoadTextAsset(BundleType::Localization, name); }
  virtual TextAsset LoadQuestDataSO(BundleType, const std::string&) { return {}; }

  // Bundles on demand
  void TryLoadOnDemandBundle(const std::string& bundle, Action<bool> callback);
  bool OnDemandUpdateAvailable(std::string bundleName);
  bool HasLoadedBundle(const std::string& bundle, bool isOnDemand);
  void SetBundleAsMandatory(const std::string& bundleName);
  void UnsetBundleAsMandatory(const std::string& bundleName);
  bool IsMandatoryBundleAlias(const std::string& name) const;
  bool RegisterPressureEvictableOnDemandBundle(const std::string& baseBundleName);
  std::unique_ptr<OnDemandBundleOwnershipRegistry::Lease> AcquireOnDemandBundleLease(
      const std::string& baseBundleName) override;
  bool EvictCachedOnDemandBundle(const std::string& bundle);
  OnDemandBundleEvictionResult TryEvictOnDemandBundle(const std::string& baseBundleName, bool unloadAllLoadedObjects);

  Routine DownloadAndCacheAssetBundle(RemoteAssetBundle entry, int requestCount, bool skipValidCheck,
                                      bool attemptLimit);
  void ClearCache();

  AssetManager();
  ~AssetManager() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(AssetManager, Component)

 protected:
  struct AssetBundleWrapper {
    std::shared_ptr<Bundle> bundle;
    std::string version;
    bool skipValidCheck = false;
  };
  virtual void OnBeforeBundleInit() {}

  std::map<std::string, AssetBundleWrapper> assetBundles;
  RemoteAssetBundleHandler remoteAssetBundles;
  bool initialized = false, initializing = false;
  int bundlesToLoad = 0, bundlesLoaded = 0, offlineBundlesLoaded = 0;
};

}  // namespace StandardModule

using StandardModule::Sprite;
using StandardModule::TextAsset;

// The game's own assets: cars, missions, skins.
class AssetManager : public StandardModule::AssetManager {
 public:
  TextAsset LoadSkinDb();
  TextAsset LoadRemoteSkinDb();
  TextAsset LoadEngineDb();
  TextAsset LoadCarDataInfo();
  TextAsset LoadRemoteCarDataInfo();
  TextAsset LoadMissionDataInfo();
  TextAsset LoadRacePassData();
  TextAsset LoadQuestDataSO(BundleType type, const std::string& assetName) override;
  TextAsset LoadCratesData();
  std::vector<Sprite> LoadAllAvailableLoadingScreenBackgrounds(int count);

  SceneObject* LoadCarPrefab(const CarDataInfo& car);
  Sprite LoadCarPreviewSprite(const CarDataInfo& car);
  bool HasLoadedAdditionalCarsBundle();
  void DownloadAdditionalCarsBundle(Action<bool> callback);
  static bool IsCarBundleRequired(const CarDataInfo* car);
  bool IsCarBundleLoaded(const CarDataInfo* car);
  void EnsureCarBundleLoaded(const CarDataInfo* car, Action<bool> callback);
  MEMBERS(AssetManager, StandardModule::AssetManager)
};
