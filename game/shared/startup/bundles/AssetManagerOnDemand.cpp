#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace StandardModule {
namespace {

using Decision = OnDemandBundleReloadDecision;
using Source = OnDemandBundleReloadSource;

std::string SafeBundleName(const std::string& name) {
  const std::string_view trimmed = Trimmed(name);
  return trimmed.empty() ? "<invalid>" : std::string(trimmed);
}

// Returns whether `names` contains this bundle, with any of its suffixes.
bool HasCopy(const auto& names, const std::string& bundle) {
  return std::ranges::any_of(OnDemandBundleName::copies,
                             [&](std::string_view ending) { return names.contains(bundle + std::string(ending)); });
}

}  // namespace

void AssetManager::SetBundleAsMandatory(const std::string& bundleName) {
  for (const std::string_view ending : OnDemandBundleName::copies)
    _mandatoryBundleTypes.insert(StripBundleSuffix(bundleName) + std::string(ending));
}
void AssetManager::UnsetBundleAsMandatory(const std::string& bundleName) {
  for (const std::string_view ending : OnDemandBundleName::copies)
    _mandatoryBundleTypes.erase(StripBundleSuffix(bundleName) + std::string(ending));
}
bool AssetManager::IsMandatoryBundleAlias(const std::string& name) const {
  const std::string normalized = OnDemandBundleName::TryNormalize(name);
  return !normalized.empty() && HasCopy(_mandatoryBundleTypes, OnDemandBundleName::GetBaseName(normalized));
}
bool AssetManager::IsMandatoryStartupBundle(const RemoteAssetBundle& entry) const {
  return entry.isOnDemand ? IsMandatoryBundleAlias(entry.name) : HasCopy(_mandatoryBundleTypes, entry.name);
}

RemoteAssetBundle* AssetManager::FindOnDemand(const std::string& normalized) {
  for (RemoteAssetBundle& entry : remoteAssetBundles.Bundles())
    if (entry.isOnDemand && !normalized.empty() && entry.name == normalized) return &entry;
  return nullptr;
}

void AssetManager::TryLoadOnDemandBundle(const std::string& bundle, Action<bool> callback) {
  const std::string name = OnDemandBundleName::TryNormalize(bundle);
  const RemoteAssetBundle* entry = FindOnDemand(name);
  OnDemandBundleReloadContext context;
  context.IsReady = initState == InitState::Ready && QvGameManager::Available();
  context.IsOffline = !Device::IsOnline();
  context.IsCatalogOnDemand = entry != nullptr;
  context.IsCurrentVersionLoaded = entry && assetBundles.contains(name) && !entry->updateAvailable;
  context.IsInFlight = _inFlightOnDemandBundleLoads.contains(name);
  std::string uri;
  ContentHash hash;
  if (context.IsReady && entry && TryGetCurrentBundleLocation(*entry, uri, hash)) {
    context.HasExactDiskCache = BundleCache::IsCached(name, hash);
    context.HasExactEmbeddedCopy = _embeddedBundles.TryGetHash(name) == hash;
  }

  const Decision decision = OnDemandBundleReloadPolicy::Evaluate(context);
  if (decision == Decision::JoinInFlight) return _onDemandLoadCallbacks[name].push_back(std::move(callback));
  const Source source = decision == Decision::AlreadyLoaded ? Source::AlreadyLoaded
                                                            : OnDemandBundleReloadPolicy::GetReloadSource(decision);
  if (source == Source::None) {
    LogWarning("[MemoryOptimization] On-demand reload '{}' failed; reason={}.", SafeBundleName(bundle),
               NameOf(decision));
    return callback(false);
  }
  Log("[MemoryOptimization] On-demand reload requested for '{}'; source={}.", name, NameOf(source));
  if (source == Source::AlreadyLoaded) return callback(true);
  _onDemandLoadCallbacks[name] = {std::move(callback)};
  _inFlightOnDemandBundleLoads.insert(name);
  Run(LoadOnDemandBundle(name, source, context.IsOffline));
}

// Finds the version of a bundle that the player should have, and its address. It is the first that exists of these: the
// version of an experiment, of the manifest, of the build, or the last one that this version of the program has
// downloaded.
bool AssetManager::TryGetCurrentBundleLocation(const RemoteAssetBundle& entry, std::string& uri, ContentHash& hash) {
  if (!GetVariantInfo(entry.name, uri, hash)) {
    uri = entry.bundleUri;
    hash = GetRemoteHash(entry.name);
  }
  if (!hash) hash = _embeddedBundles.TryGetHash(entry.name).value_or(ContentHash());
  if (!hash && Preferences::GetString(LAST_BUNDLE_DOWNLOAD_VERSION_KEY) == Device::version) hash = entry.Hash();
  return !uri.empty() && hash;
}

Routine AssetManager::LoadOnDemandBundle(std::string name, Source source, bool cacheOnly) {
  bool success = false;
  const Finally end([&] {
    Log("[MemoryOptimization] On-demand reload '{}' {}; source={}.", name, success ? "completed" : "failed",
        NameOf(source));
    CompleteOnDemandLoad(name, success);
  });
  if (!cacheOnly && manifest.empty()) {  // the game was started offline
    const auto holder = std::make_shared<Failover::Holder>();
    co_await GetStartupManifest(holder);
    cacheOnly = !ReadManifest(*holder);
  }
  const RemoteAssetBundle* found = FindOnDemand(name);
  if (!found) co_return;
  const RemoteAssetBundle entry = *found;
  // Removes the old copy first, and restores it if the new one can't be loaded.
  const auto old = assetBundles.extract(name);
  if (cacheOnly)
    co_await LoadOnDemandBundleFromExactLocalSource(entry, source);
  else
    co_await DownloadAndCacheAssetBundle(entry, {.skipValidCheck = remoteAssetBundles.Current().skipValidCheck});
  success = assetBundles.contains(name) && !OnDemandUpdateAvailable(name);
  if (old && !assetBundles.contains(name))
    assetBundles[name] = old.mapped();
  else if (old)
    old.mapped().bundle->Unload();
  if (!success) co_return;
  onOnDemandBundleLoaded.Raise(BundleType::Data);  // always Data; the next event names the bundle
  onBundleLoadedByName.Raise(name);
}

Routine AssetManager::LoadOnDemandBundleFromExactLocalSource(RemoteAssetBundle entry, Source source) {
  std::string uri;
  ContentHash hash;
  if (!TryGetCurrentBundleLocation(entry, uri, hash)) co_return;
  std::shared_ptr<Bundle> bundle;
  if (source == Source::ExactDiskCache && BundleCache::IsCached(entry.name, hash)) {
    const auto request = std::make_shared<BundleRequest>(uri, entry.name, hash);
    request->Send();
    co_await request;
    if (!Guard("[MemoryOptimization] Exact disk-cache content of '" + entry.name + "' could not be read",
               [&] { bundle = request->Content(); }))
      co_return;
    if (!bundle)
      LogWarning("[MemoryOptimization] Exact disk-cache load of '{}' failed: {}", entry.name, request->Error());
  } else if (source == Source::EmbeddedCopy && _embeddedBundles.TryGetHash(entry.name) == hash) {
    bundle = _embeddedBundles.Load(entry.name);
  }
  if (Register(entry, bundle, remoteAssetBundles.Current().skipValidCheck)) _bundleWasCached[entry.name] = true;
}

void AssetManager::CompleteOnDemandLoad(const std::string& name, bool success) {
  _inFlightOnDemandBundleLoads.erase(name);
  const auto callbacks = _onDemandLoadCallbacks.extract(name);
  if (!callbacks) return;
  for (const Action<bool>& callback : callbacks.mapped())
    Guard("[MemoryOptimization] On-demand reload completion callback failed.", [&] { callback(success); });
}

bool AssetManager::OnDemandUpdateAvailable(std::string bundleName) {
  if (bundleName.find(OnDemandBundleName::suffix) == std::string::npos) bundleName += OnDemandBundleName::suffix;
  const RemoteAssetBundle* entry = remoteAssetBundles.Find(bundleName);
  return entry && entry->updateAvailable;
}

bool AssetManager::HasLoadedBundle(const std::string& bundle, bool isOnDemand) {
  if (initState != InitState::Ready || !QvGameManager::Available()) return false;
  if (isOnDemand) return assetBundles.contains(OnDemandBundleName::TryNormalize(bundle));
  return HasCopy(assetBundles, bundle);
}

bool AssetManager::EvictCachedOnDemandBundle(const std::string& bundle) {
  const std::string base = StripBundleSuffix(bundle), name = base + std::string(OnDemandBundleName::suffix);
  if (_inFlightOnDemandBundleLoads.contains(name)) {
    LogWarning("[AssetManager] Cannot evict on-demand bundle while it is downloading: {}", name);
    return false;
  }
  UnsetBundleAsMandatory(base);
  UnloadAssetBundle(name);
  bool cached = false;
  for (const BundleCache& cache : BundleCache::All()) {
    cached |= !cache.Versions(name).empty();
    cache.DeleteOthers(name, {});  // all versions
    if (!cache.Versions(name).empty()) {
      LogWarning("[AssetManager] Could not evict cached on-demand bundle: {}", name);
      return false;
    }
  }
  if (cached) Log("[AssetManager] Evicted cached on-demand bundle: {}", name);
  return true;
}

bool AssetManager::RegisterPressureEvictableOnDemandBundle(const std::string& baseBundleName) {
  const std::string name = OnDemandBundleName::TryNormalize(baseBundleName);
  if (!FindOnDemand(name)) {
    LogWarning("[MemoryOptimization] Pressure-eviction registration rejected for invalid on-demand bundle '{}'.",
               SafeBundleName(baseBundleName));
    return false;
  }
  if (_onDemandBundleOwnership.registeredBundles.insert(name).second)
    Log("[MemoryOptimization] Registered pressure-evictable on-demand bundle '{}'.", name);
  return true;
}

std::unique_ptr<OnDemandBundleOwnershipRegistry::Lease> AssetManager::AcquireOnDemandBundleLease(
    const std::string& baseBundleName) {
  const std::string name = OnDemandBundleName::TryNormalize(baseBundleName);
  if (FindOnDemand(name)) return _onDemandBundleOwnership.Acquire(name);
  LogWarning("[MemoryOptimization] On-demand bundle lease rejected for invalid bundle '{}'.",
             SafeBundleName(baseBundleName));
  return nullptr;
}

OnDemandBundleEvictionResult AssetManager::TryEvictOnDemandBundle(const std::string& baseBundleName,
                                                                  bool unloadAllLoadedObjects) {
  const std::string name = OnDemandBundleName::TryNormalize(baseBundleName);
  OnDemandBundleEvictionContext context{.NormalizedBundleName = name};
  if (!name.empty()) {
    context.IsCatalogOnDemand = FindOnDemand(name) != nullptr;
    context.IsRegistered = _onDemandBundleOwnership.registeredBundles.contains(name);
    context.IsMandatory = IsMandatoryBundleAlias(name);
    context.IsInFlight = _inFlightOnDemandBundleLoads.contains(name);
    context.ActiveLeaseCount = _onDemandBundleOwnership.GetLeaseCount(name);
    context.IsLoaded = assetBundles.contains(name);
    context.HasValidBundleReference = context.IsLoaded && assetBundles[name].bundle;
  }
  const auto result = OnDemandBundleEvictionExecutor::Execute(context, unloadAllLoadedObjects, [&](bool) {
    UnloadAssetBundle(name);
    return !assetBundles.contains(name);
  });
  if (result.WasEvicted())
    Log("[MemoryOptimization] Evicted on-demand bundle '{}'; unloadAllLoadedObjects={}, activeLeases={}.", name,
        unloadAllLoadedObjects ? "True" : "False", result.ActiveLeaseCount);
  else
    Log("[MemoryOptimization] Refused on-demand bundle eviction '{}'; reason={}, activeLeases={}.",
        SafeBundleName(name), NameOf(result.Status), result.ActiveLeaseCount);
  return result;
}

namespace {

// Unloads bundles if memory is critically low, but none that are in use. Assets that were taken from a bundle remain
// valid.
struct OnDemandBundleEvictor : StandardModules::Performance::Memory::IMemoryPressureHandler {
  Ref<AssetManager> owner;
  const std::set<std::string>* registered = nullptr;  // the bundles that may be unloaded

  Routine HandleMemoryPressure(MemoryPressure pressure) override {
    const auto* coordinator = MemoryPressureCoordinator::IfAvailable();
    if (!owner || !coordinator || !coordinator->OptimizationsEnabled || pressure != MemoryPressure::Critical) co_return;
    for (const std::string& name : std::set(*registered))
      owner->TryEvictOnDemandBundle(OnDemandBundleName::GetBaseName(name), false);
  }
};

}  // namespace

// Priority 0 calls this handler before all others, because loading a bundle again affects the player least.
void AssetManager::RegisterEvictionHandler() {
  static MemoryPressureCoordinator::Token registration;
  auto* coordinator = MemoryPressureCoordinator::IfAvailable();
  if (registration || !coordinator) return;
  auto handler = std::make_shared<OnDemandBundleEvictor>();
  handler->owner = this;
  handler->registered = &_onDemandBundleOwnership.registeredBundles;
  registration = coordinator->RegisterHandler(handler, 0);
}

}  // namespace StandardModule
