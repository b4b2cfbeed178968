#pragma once
#include "engine/draw/Material.h"
#include "engine/platform/BundleCache.h"
#include "game/shared/core/Singleton.h"
#include "game/shared/startup/bundles/BundleDownloadFailover.h"
#include "game/shared/startup/bundles/DataAssets.h"
#include "game/shared/startup/bundles/EmbeddedBundleProvider.h"
#include "game/shared/startup/bundles/OnDemandBundles.h"
#include "game/shared/startup/bundles/RemoteAssetBundle.h"

class AssetManager;
struct CarDataInfo;

namespace StandardModule {

// Loads the game's content bundles: files with assets that can be updated without a new build. Reads the catalogue,
// downloads and caches the bundles listed there, and provides their assets by bundle and name. Bundles on demand are
// downloaded when the game first needs them, all others at the start: those of priority 0 first. Each section of this
// class has its own source file.
class AssetManager : public StrictSingleton<::AssetManager>, public DataAssets, public IOnDemandBundleLeaseProvider {
 public:
  static ::AssetManager* instance();

  // Start-up
  static constexpr int AssetBundleCount = 9;  // number of bundles that aren't on demand, for the progress bar
  // The first two are raised even if some bundles have failed to load.
  Event<> onP1BundlesLoaded;                 // the start-up has finished with the bundles of priority 0
  Event<> onAssetBundlesLoaded;              // it has finished with all bundles
  Event<BundleType> onP2BundleLoaded;        // a bundle with a priority above 0 has loaded
  Event<BundleType> onOnDemandBundleLoaded;  // always passes Data; onBundleLoadedByName follows and names the bundle
  // May not be raised for bundles that are already on the device. So check whether a bundle is loaded before you wait
  // for this event.
  Event<const std::string&> onBundleLoadedByName;
  static bool AssetBundlesReady();
  bool BundlesLoading() const { return bundlesToLoad != bundlesLoaded; }
  bool AnyBundlesLoaded() const { return bundlesLoaded > 0 || offlineBundlesLoaded > 0; }
  static std::string BundleVersion();  // "Undefined" until the start-up bundles are ready

  // The catalogue
  static std::string GetBundleName(BundleType type);
  static std::string StripBundleSuffix(std::string name);
  // The version of a bundle that an experiment has chosen for this player. Returns false if there is none.
  bool GetVariantInfo(const std::string& name, std::string& url, ContentHash& hash);
  ContentHash GetRemoteHash(const std::string& name);  // of the version that the player should have
  ContentHash GetLocalHash(const std::string& name);   // of the version on this device
  bool HasRemoteBundle(const std::string& name);
  int CountRemoteBundles(const std::string& partOfName);
  std::vector<std::string> GetRemoteBundleBaseNames(const std::string& prefix);
  virtual bool IsValidBundle(const RemoteAssetBundle&) { return true; }  // false: it isn't downloaded

  // Loaded bundles and their assets. If a required asset is missing, the one that comes with the build is used, from
  // `fallbackPath` or else BUNDLE/ASSET. If that is missing, too, the player is told to restart the game.
  Bundle* GetAssetBundle(const std::string& name);
  Bundle* LoadAssetBundle(const std::string& name);  // from a file that comes with the build
  void UnloadAssetBundle(const std::string& name);
  TextAsset LoadTextAsset(const std::string& bundle, const std::string& asset, bool isRequired = false,
                          const std::string& fallbackPath = {});
  Sprite LoadSprite(const std::string& bundle, const std::string& asset, bool isRequired = false,
                    const std::string& fallbackPath = {});
  std::shared_ptr<Material> LoadMaterial(const std::string& bundle, const std::string& asset, bool isRequired = false,
                                         const std::string& fallbackPath = {});
  // A picture for use inside a text.
  Sprite LoadRichTextSprite(const std::string& bundle, const std::string& asset, bool isRequired = false,
                            const std::string& fallbackPath = {}) {
    return LoadSprite(bundle, asset, isRequired, fallbackPath);
  }
  SceneObject* LoadObjectTemplate(const std::string& bundle, const std::string& asset, bool isRequired = false,
                                  const std::string& fallbackPath = {});
  TextAsset LoadTextAsset(BundleType type, const std::string& asset, bool isRequired = false,
                          const std::string& fallbackPath = {}) override {
    return LoadTextAsset(GetBundleName(type), asset, isRequired, fallbackPath);
  }
  Sprite LoadSprite(BundleType type, const std::string& asset, bool isRequired = false,
                    const std::string& fallbackPath = {}) override {
    return LoadSprite(GetBundleName(type), asset, isRequired, fallbackPath);
  }
  SceneObject* LoadObjectTemplate(BundleType type, const std::string& asset, bool isRequired = false,
                                  const std::string& fallbackPath = {}) override {
    return LoadObjectTemplate(GetBundleName(type), asset, isRequired, fallbackPath);
  }
  static Sprite GetSprite(const std::string& path);  // from the build; cached, even if it is missing
  virtual TextAsset LoadQuestDataSO(BundleType, const std::string&) { return {}; }

  // Bundles on demand. A mandatory one is loaded at the start, like those of priority 0. One that is registered as
  // evictable is unloaded when memory is low, unless it is mandatory or somebody holds a lease on it.
  void TryLoadOnDemandBundle(const std::string& bundle, Action<bool> callback);
  bool OnDemandUpdateAvailable(std::string bundleName);
  bool HasLoadedBundle(const std::string& bundle, bool isOnDemand);
  void SetBundleAsMandatory(const std::string& bundleName);
  void UnsetBundleAsMandatory(const std::string& bundleName);
  bool IsMandatoryBundleAlias(const std::string& name) const;  // of a bundle on demand, with or without its suffix
  bool RegisterPressureEvictableOnDemandBundle(const std::string& baseBundleName);
  [[nodiscard]] std::unique_ptr<OnDemandBundleOwnershipRegistry::Lease> AcquireOnDemandBundleLease(
      const std::string& baseBundleName) override;
  // Frees memory and deletes the downloaded files.
  bool EvictCachedOnDemandBundle(const std::string& bundle);
  // Only frees memory. `unloadAllLoadedObjects` has no effect so far, but is part of the result.
  OnDemandBundleEvictionResult TryEvictOnDemandBundle(const std::string& baseBundleName, bool unloadAllLoadedObjects);

  struct DownloadOptions {
    bool skipValidCheck = false;
    // If false, the first attempt is repeated once after a network failure, without telling the player.
    bool attemptLimit = true;
  };
  Routine DownloadAndCacheAssetBundle(RemoteAssetBundle entry, DownloadOptions options);
  void ClearCache();

  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(AssetManager, Component)

 protected:
  virtual void OnBeforeBundleInit() {}
  static constexpr const char* LAST_BUNDLE_DOWNLOAD_VERSION_KEY = "LastBundleDownloadVersion";

 private:
  struct AssetBundleWrapper {  // only the bundle is read so far
    std::shared_ptr<Bundle> bundle;
    std::string version;
    bool skipValidCheck = false;
  };
  using Failover = BundleDownloadFailover;
  using Entries = std::vector<RemoteAssetBundle>;

  // Start-up
  Routine Init();
  bool ReadCatalogue(const std::string& text);
  Routine InitWithCatalogue();
  bool CanPrepareManifestDuringConsent();
  Routine PrepareManifestDuringConsent();
  Routine GetStartupManifest(std::shared_ptr<Failover::Holder> holder);
  void ReleaseConsentManifest();
  bool ReadManifest(const Failover::Holder& holder);
  Entries SelectPriorityZero();
  Routine LoadPriorityZero(Entries batch);
  Routine LoadRemaining(Entries batch);
  void InvokeCallbacks();
  void UpdateProgressBar();
  Routine AssetBundlesFailed();
  Routine InitBundlesOffline();
  Routine LoadDownloadedBundles(Entries entries);
  bool RegisterOffline(const RemoteAssetBundle& entry, const std::shared_ptr<Bundle>& bundle);
  bool ShouldTryLoadBundleOffline(const RemoteAssetBundle& entry) const;
  bool IsMandatoryStartupBundle(const RemoteAssetBundle& entry) const;  // on demand or not
  void LogTimes(const std::vector<std::string>& head, const char* last, double total) const;

  // Downloads
  bool Register(const RemoteAssetBundle& entry, std::shared_ptr<Bundle> bundle, bool skipValidCheck);
  bool UseEmbeddedCopy(const RemoteAssetBundle& entry, ContentHash hash, bool skipValidCheck);
  Routine SendRequest(Failover::Order order);
  enum class Attempt { Loaded, NetworkFailure, BadContent };
  Routine TryDownload(RemoteAssetBundle entry, bool skipValidCheck, int attempt, Attempt* result);
  Routine ShowDownloadFailedPopup(bool retry);
  void InitCache();
  float RequestProgress() const { return _currentWebRequest ? _currentWebRequest->Progress() : 0; }

  // Assets
  struct FoundAsset {
    Bundle* bundle = nullptr;  // null: comes with the build
    std::string name;
  };
  std::string GetOverride(const std::string& asset);
  std::optional<FoundAsset> FindAsset(const std::string& bundle, const std::string& asset, std::string_view kind,
                                      bool isRequired, const std::string& fallbackPath);
  std::string FindPath(const std::string& bundle, const std::string& asset, std::string_view kind, bool isRequired,
                       const std::string& fallbackPath);  // for the loader of this kind; empty if there is none
  void HandleCriticalAssetFailure(const std::string& bundle, const std::string& asset);

  // On demand
  RemoteAssetBundle* FindOnDemand(const std::string& normalized);
  bool TryGetCurrentBundleLocation(const RemoteAssetBundle& entry, std::string& uri, ContentHash& hash);
  Routine LoadOnDemandBundle(std::string name, OnDemandBundleReloadSource source, bool cacheOnly);
  Routine LoadOnDemandBundleFromExactLocalSource(RemoteAssetBundle entry, OnDemandBundleReloadSource source);
  void CompleteOnDemandLoad(const std::string& name, bool success);
  void RegisterEvictionHandler();

  std::map<std::string, AssetBundleWrapper> assetBundles;  // by exact name
  RemoteAssetBundleHandler remoteAssetBundles;
  std::map<std::string, ContentHash> manifest;  // hashes of the current content, by bundle name
  EmbeddedBundleProvider _embeddedBundles;
  // The bundles of priority 0 are loaded first. Unless WaitForAllBundles is set, the state is Ready as soon as they are
  // loaded.
  enum class InitState { NotStarted, LoadingFirst, LoadingRest, Ready };
  InitState initState = InitState::NotStarted;
  bool _coroutineManagingProgressBar = false;
  int bundlesToLoad = 0, bundlesLoaded = 0, offlineBundlesLoaded = 0;
  RoutineHandle _startupInitCoroutine;
  double initStart = 0;
  std::map<std::string, double> _bundleDownloadTimes;
  std::map<std::string, bool> _bundleWasCached;

  // On the very first start, the manifest is fetched while the player reads the consent form.
  std::shared_ptr<BundleRequest> _consentManifestRequest;
  std::optional<std::string> _consentManifestCatalog;  // the catalogue that names this manifest
  std::shared_ptr<BundleRequest> _currentWebRequest;   // one at a time
  bool requestSlotTaken = false;

  std::set<std::string> _mandatoryBundleTypes, _inFlightOnDemandBundleLoads;
  std::map<std::string, std::vector<Action<bool>>> _onDemandLoadCallbacks;
  OnDemandBundleOwnershipRegistry _onDemandBundleOwnership;
  std::optional<TestedAssetOverrides> testedOverrides;
  bool _criticalErrorDialogShown = false;
};

}  // namespace StandardModule

// Provides the games' own assets, with a function for each. The models and pictures of cars are loaded in
// game/driving/player/cars/CarAssets.cpp, because only the driving game needs them.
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
